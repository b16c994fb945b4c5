// The fields of the open document as their reader fills them in.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/form/field_names.h"
#include "engine/recording/field_items.h"
#include "engine/recording/player.h"

namespace ox::controls {

struct InputField : FieldItem {
    bool isCalculated = false;  // from the others; what is typed does not count
    std::optional<double> minimum;
    std::optional<double> maximum;
    std::u16string options;  // of a combo box or list: a line for each, "text" or "text:value"
    // Where the value of a chosen option goes: a field, or a cell where column and row are above 0.
    std::u16string referenceName;
    std::int32_t referenceColumn = 0;
    std::int32_t referenceRow = 0;
    // The recorded value, once anything of the field was changed.
    std::optional<std::u16string> recorded;
    bool isChanged() const { return recorded.has_value(); }
    bool hasOwnValue() const { return recorded && value != *recorded; }

    bool isCell() const { return kind == FieldItemKind::kGridCell; }
    bool isButton() const {
        return kind == FieldItemKind::kRadioButton || kind == FieldItemKind::kCheckBox;
    }
    bool isText() const {
        return kind == FieldItemKind::kText || kind == FieldItemKind::kComboBox ||
               kind == FieldItemKind::kList;
    }
    bool isSelected() const { return value == u"1"; }
    // Whether somebody at the window can change it.
    bool takesInput() const { return enabled && !isCalculated && width > 0; }
};

// Which field is meant. Column and row are 0 for all but cells.
struct FieldKey {
    std::int32_t page = 1;
    std::int32_t label = 1;
    std::u16string_view name;
    std::int32_t column = 0;
    std::int32_t row = 0;
    std::int32_t drawing = 1;  // of the label number, which may be several receipts

    bool operator==(const FieldKey&) const = default;
};

// Good as long as the field.
FieldKey keyOf(const InputField& field);

// Pages are read when somebody asks for their fields, and given up again: only what was changed
// stays in memory for certain. What a call gives by reference is good until the fields of another
// page are asked for.
class InputFields {
  public:
    // A field's page and its place there, which it keeps.
    struct Index {
        std::int32_t page = 0;
        std::size_t place = 0;
    };

    // Without a document there are none. `changed`: values that were saved with it.
    explicit InputFields(std::shared_ptr<const ReportDocument> document,
                         std::vector<InputField> changed = {});

    std::int32_t pageCount() const { return document_ ? document_->pageCount() : 0; }
    std::vector<Index> ofPage(std::int32_t page);
    std::optional<Index> find(const FieldKey& key);
    // In all drawings of its label, whatever the key says.
    std::vector<Index> findAll(FieldKey key);
    const InputField& operator[](Index index) { return page(index.page).fields[index.place]; }
    // For everything but the key.
    InputField& edit(Index index);
    // As edit; a field that the document does not have is added, and has no place on its page.
    InputField& editOrAdd(const FieldKey& key);

    // Counts the changes of a page, so that pictures of it can be told from older ones.
    std::int32_t revision(std::int32_t page) const;

    void setValue(Index index, std::u16string value);
    bool wasFilledIn() const { return wasFilledIn_; }  // by setValue
    // Check boxes and radio buttons. False when the group takes no more.
    bool toggle(Index index);
    // Gives a chosen option's value to the field that the list names, in its own drawing if it is
    // there.
    void passOn(Index list);
    // The texts to choose from.
    static std::vector<std::u16string> choicesOf(const InputField& field);

    // The field of the same page that the keyboard goes to next, label by label. From nothing: the
    // first one. Only fields that text is typed into take part.
    std::optional<Index> next(std::int32_t page, std::optional<Index> from, bool backwards = false);

    // Puts the values for the label of a page that is drawn now in place of the recorded ones.
    void fill(Job& job, const PlayedLabel& label);
    void fillBookmark(Job& job, std::int32_t page);

  private:
    struct Page {
        std::vector<InputField> fields;
        // By the hash of their keys; the names themselves lie in fields, which grows.
        std::unordered_multimap<std::size_t, std::size_t> places;
        std::unordered_map<std::int32_t, std::int32_t> drawings;  // how many a label has

        std::optional<std::size_t> find(const FieldKey& key) const;
        InputField& add(InputField field);
        InputField& findOrAdd(const FieldKey& key);
    };

    Page& page(std::int32_t number);
    static std::size_t memoryOf(const Page& page);
    void giveUpPages();
    void fillGrid(Job& job, const PlayedLabel& label, const FieldRef& grid,
                  const std::u16string& name);
    std::int32_t groupLimit(const InputField& button, std::u16string_view group);

    std::shared_ptr<const ReportDocument> document_;
    std::unordered_map<std::int32_t, Page> pages_;
    std::size_t memory_ = 0;     // of pages_ in bytes, when they were read
    std::int32_t lastPage_ = 0;  // that was asked for
    std::unordered_map<std::int32_t, std::vector<InputField>> changed_;  // fields of other pages
    std::unordered_map<std::int32_t, std::int32_t> revisions_;
    bool wasFilledIn_ = false;
};

// A typed number, 0 for an empty text.
std::optional<double> numberFromText(std::u16string_view text);

// Whether a typed text may become the field's value.
bool isAccepted(const InputField& field, std::u16string_view text);

}  // namespace ox::controls
