// The fields of the open document as their reader fills them in.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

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
    bool isChanged = false;  // since the document was made

    bool isCell() const { return kind == FieldItemKind::kGridCell; }
    bool isButton() const {
        return kind == FieldItemKind::kRadioButton || kind == FieldItemKind::kCheckBox;
    }
    bool isText() const {
        return kind == FieldItemKind::kText || kind == FieldItemKind::kComboBox ||
               kind == FieldItemKind::kList;
    }
    bool isSelected() const { return value == u"1"; }
};

// Which field is meant. Column and row are 0 for all but cells.
struct FieldKey {
    std::int32_t page = 1;
    std::int32_t label = 1;
    std::u16string_view name;
    std::int32_t column = 0;
    std::int32_t row = 0;

    bool operator==(const FieldKey&) const = default;
};

class InputFields {
  public:
    using Index = std::size_t;

    InputFields() = default;
    explicit InputFields(std::vector<FieldItem> items);

    const std::vector<InputField>& all() const { return fields_; }
    std::vector<Index> ofPage(std::int32_t page) const;
    std::optional<Index> find(const FieldKey& key) const;
    const InputField& operator[](Index index) const { return fields_[index]; }
    // For everything but the key.
    InputField& edit(Index index);
    // As edit; a field that the document does not have is added, and has no place on its page.
    InputField& editOrAdd(const FieldKey& key);

    // Counts the changes of a page, so that pictures of it can be told from older ones.
    std::int32_t revision(std::int32_t page) const;

    void setValue(Index index, std::u16string value);
    // Check boxes and radio buttons. False when the group takes no more.
    bool toggle(Index index);
    // Gives a chosen option's value to the field that the list names.
    void passOn(Index list);
    // The texts to choose from.
    static std::vector<std::u16string> choicesOf(const InputField& field);

    // The field of the same page that the keyboard goes to next, label by label. From nothing: the
    // first one. Only fields that text is typed into take part.
    std::optional<Index> next(std::int32_t page, std::optional<Index> from) const;

    // Sets the values for the label of a page that is drawn now.
    void fill(Job& job, const PlayedLabel& label) const;

  private:
    struct Hash {
        std::size_t operator()(const FieldKey& key) const;
    };

    std::int32_t groupLimit(const InputField& button, std::u16string_view group) const;
    void add(InputField field);

    std::vector<InputField> fields_;
    // Keys by hash; the names themselves lie in fields_, which grows.
    std::unordered_multimap<std::size_t, Index> index_;
    std::unordered_map<std::int32_t, std::vector<Index>> pages_;
    std::unordered_map<std::int32_t, std::int32_t> revisions_;
};

// A typed number. Commas between its digits do not count; 0 for what is none.
double numberFromText(std::u16string_view text);

// Whether a typed text may become the field's value.
bool isAccepted(const InputField& field, std::u16string_view text);

}  // namespace ox::controls
