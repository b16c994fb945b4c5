/*
 * Holds the fields of a document while they are filled in, and puts their values into a job when a
 * label is played again. A page is loaded when it is first asked for: its items come from the
 * document, and changes waiting in changed_ are laid over them. When the loaded pages take too
 * much memory, all but the last one used are dropped and their changed fields go back to changed_.
 * Changes go through edit or editOrAdd, which raise the revision of the page and keep the first
 * value in `recorded`; a revision of 0 lets fill and fillBookmark skip a page without loading it.
 */
#include "controls/viewer/input_fields.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <functional>
#include <tuple>

#include "engine/api/field_format.h"
#include "engine/form/field_names.h"
#include "engine/form/field_values.h"
#include "engine/form/number_text.h"
#include "engine/job/job_context.h"
#include "platform/codepage.h"

namespace ox::controls {

namespace {

// In UTF-16 units. It binds numberFromText alone; shownValue calls readNumber without it.
constexpr std::size_t kLongestNumber = 20;

// The page is left out, since each Page has its own `places`. Different keys may share a hash, so
// Page::find compares the whole key afterwards.
std::size_t hashOf(const FieldKey& key) {
    std::size_t hash = std::hash<std::u16string_view>()(key.name);
    for (const std::int32_t part : {key.label, key.drawing, key.column, key.row})
        hash = hash * 1000003 + static_cast<std::size_t>(part);
    return hash;
}

// Takes over all that can be changed; the rest is as the form says.
void takeInput(InputField& field, InputField given) {
    // Must come before the value is overwritten. given.recorded is not looked at: when a page is
    // loaded again, the value from the document becomes the recorded one anew.
    if (!field.recorded) field.recorded = field.value;
    // Only these two kinds are taken over; a cell or button stays what it is, whatever a table
    // says.
    if (given.kind == FieldItemKind::kComboBox || given.kind == FieldItemKind::kList)
        field.kind = given.kind;
    field.value = std::move(given.value);
    field.order = given.order;
    field.maximumLength = given.maximumLength;
    field.enabled = given.enabled;
    field.numeric = given.numeric;
    field.multiline = given.multiline;
    field.minimum = given.minimum;
    field.maximum = given.maximum;
    field.options = std::move(given.options);
    field.referenceName = std::move(given.referenceName);
    field.referenceColumn = given.referenceColumn;
    field.referenceRow = given.referenceRow;
}

// Up to and with the last "_"; a name without one is a group of its own.
std::u16string_view groupOf(std::u16string_view button) {
    // "size_2" gives "size_". Without "_" rfind gives npos, npos + 1 wraps to 0 and the group is
    // empty, which callers take as no group.
    return button.substr(0, button.rfind(u'_') + 1);
}

// Calls visit(text, value) for each option until it gives true.
template <class Visit>
void visitOptions(std::u16string_view options, Visit visit) {
    // Each line is "text:value", split at its first colon: "Red:1\nBlue" calls visit("Red", "1")
    // and then visit("Blue", ""). A line break at the very end adds no option, but a blank line in
    // between is visited with two empty texts. The minimums keep npos and the end of the text in
    // range.
    while (!options.empty()) {
        const std::size_t end = std::min(options.find(u'\n'), options.size());
        const std::u16string_view line = options.substr(0, end);
        const std::size_t colon = std::min(line.find(u':'), line.size());
        if (visit(line.substr(0, colon), line.substr(std::min(colon + 1, line.size())))) return;
        options.remove_prefix(std::min(end + 1, options.size()));
    }
}

MaskedText<std::u16string> shownCell(const MaskSettings& settings, const InputField& cell) {
    return formatByMaskW(settings, platform::cp932FromUtf16(cell.mask), cell.value);
}

// As the edit mask shows a typed text. What does not fit is shown as it was typed, in a cell not at
// all; formulas use it where it is a number.
DataValue shownValue(const MaskSettings& settings, const InputField& field) {
    DataValue value{field.value, TextSource::kUnits};
    const std::string mask = platform::cp932FromUtf16(field.mask);
    if (field.isButton() || field.value.empty() || mask.starts_with('!')) return value;
    const auto now = formatByMaskW(settings, mask, field.value);
    // An empty text is taken only with kOk; with another result it would wipe out what was typed.
    // Where the mask gives nothing usable, a text that reads as a number, or one in a field that
    // is not numeric, goes out as typed and is not refused.
    if (now.text && (now.result == kOk || !now.text->empty()))
        value.text = *now.text;
    else if (!field.numeric || readNumber(field.value))
        return value;
    // Reached with a masked text that did not fully fit, or with a numeric field whose text is no
    // number. The value has one part only, hence place 0.
    if (now.result != kOk) value.refused = {0};
    return value;
}

}  // namespace

FieldKey keyOf(const InputField& field) {
    return {field.page, field.label, field.name, field.column, field.row, field.drawing};
}

InputFields::InputFields(std::shared_ptr<const ReportDocument> document,
                         std::vector<InputField> changed)
    : document_(std::move(document)) {
    for (InputField& field : changed) {
        // Makes revision() positive before the page is loaded, so that fill and tableOf do not
        // pass over it.
        ++revisions_[field.page];
        changed_[field.page].push_back(std::move(field));
    }
}

std::optional<std::size_t> InputFields::Page::find(const FieldKey& key) const {
    const auto [first, last] = places.equal_range(hashOf(key));
    for (auto found = first; found != last; ++found)
        if (keyOf(fields[found->second]) == key) return found->second;
    return std::nullopt;
}

InputField& InputFields::Page::add(InputField field) {
    // Noted before the field is appended, while size() is still its future index, and before the
    // move empties its name.
    places.emplace(hashOf(keyOf(field)), fields.size());
    // The highest drawing of each label, up to which findAll counts.
    std::int32_t& last = drawings[field.label];
    last = std::max(last, field.drawing);
    return fields.emplace_back(std::move(field));
}

InputField& InputFields::Page::findOrAdd(const FieldKey& key) {
    if (const auto known = find(key)) return fields[*known];
    InputField field;
    // The document has no such item, so the kind is guessed from the key: cells have a column of 1
    // or more. takeInput may still turn it into a list or combo box.
    field.kind = key.column > 0 ? FieldItemKind::kGridCell : FieldItemKind::kBookmark;
    field.page = key.page;
    field.label = key.label;
    field.name = key.name;
    field.column = key.column;
    field.row = key.row;
    field.drawing = key.drawing;
    return add(std::move(field));
}

// An estimate taken when a page is loaded or kept. Names are not counted, nor is what is typed
// later.
std::size_t InputFields::memoryOf(const Page& page) {
    std::size_t size = page.fields.size() * sizeof(InputField);
    for (const InputField& field : page.fields)
        size += (field.value.size() + field.mask.size() + field.options.size()) * sizeof(char16_t);
    return size;
}

InputFields::Page& InputFields::page(std::int32_t number) {
    if (const auto known = pages_.find(number); known != pages_.end()) {
        lastPage_ = number;
        return known->second;
    }
    constexpr std::size_t kMostMemory = 40'000'000;
    // Must run before lastPage_ moves on: the page used just before this one survives, so a caller
    // may hold a field of it while one more page loads, but not longer. As the check comes before
    // loading, the total can exceed the limit by the page loaded next.
    if (memory_ > kMostMemory) giveUpPages();
    Page& page = pages_[lastPage_ = number];
    // A number outside the document gives a page without recorded items, to which fields can still
    // be added.
    if (number >= 1 && number <= pageCount())
        for (FieldItem& item : fieldItemsOf(*document_, number)) {
            InputField field;
            static_cast<FieldItem&>(field) = std::move(item);
            // Set from the document's own state, before takeInput can change `enabled`.
            field.isCalculated = !field.enabled;
            page.add(std::move(field));
        }
    // Taken out of changed_, because from here on the loaded page holds the changes; giveUpPages
    // puts them back.
    if (auto changed = changed_.extract(number))
        for (InputField& field : changed.mapped()) {
            InputField& own = page.findOrAdd(keyOf(field));
            takeInput(own, std::move(field));
        }
    memory_ += memoryOf(page);
    return page;
}

// All but the last one, which callers may still have a field of.
void InputFields::giveUpPages() {
    // The last page is in pages_ whenever this is called, as only loading a page raises memory_.
    // Moving its node out and in again leaves the Page at its address, so references to its fields
    // stay valid.
    auto last = pages_.extract(lastPage_);
    for (auto& [number, page] : pages_)
        for (InputField& field : page.fields)
            if (field.isChanged()) changed_[number].push_back(std::move(field));
    pages_.clear();
    memory_ = memoryOf(last.mapped());
    pages_.insert(std::move(last));
}

std::vector<InputFields::Index> InputFields::ofPage(std::int32_t number) {
    // Indexes instead of references, so that callers can go on using them after other pages were
    // loaded.
    std::vector<Index> all(page(number).fields.size());
    for (std::size_t place = 0; place < all.size(); ++place) all[place] = {number, place};
    return all;
}

std::optional<InputFields::Index> InputFields::find(const FieldKey& key) {
    const auto place = page(key.page).find(key);
    return place ? std::optional(Index{key.page, *place}) : std::nullopt;
}

std::vector<InputFields::Index> InputFields::findAll(FieldKey key) {
    std::vector<Index> all;
    const auto drawings = page(key.page).drawings.find(key.label);
    if (drawings == page(key.page).drawings.end()) return all;
    // The drawing in the given key does not matter: all from 1 to the highest of this label are
    // tried, and those without the field are passed over. The page is loaded already, so find
    // gives up no pages and `drawings` stays valid.
    for (key.drawing = 1; key.drawing <= drawings->second; ++key.drawing)
        if (const auto found = find(key)) all.push_back(*found);
    return all;
}

InputField& InputFields::edit(Index index) {
    // Counts even if the caller then writes the same value; setValue compares first to avoid that.
    ++revisions_[index.page];
    InputField& field = page(index.page).fields[index.place];
    if (!field.recorded) field.recorded = field.value;
    return field;
}

InputField& InputFields::editOrAdd(const FieldKey& key) {
    ++revisions_[key.page];
    InputField& field = page(key.page).findOrAdd(key);
    // For a field just added this is the empty text, so anything typed differs from it.
    if (!field.recorded) field.recorded = field.value;
    return field;
}

std::int32_t InputFields::revision(std::int32_t page) const {
    const auto found = revisions_.find(page);
    return found == revisions_.end() ? 0 : found->second;
}

void InputFields::setValue(Index index, std::u16string value) {
    // Without this, confirming an untouched field would raise the revision and count as filled in.
    if ((*this)[index].value == value) return;
    edit(index).value = std::move(value);
    wasFilledIn_ = true;
}

std::int32_t InputFields::groupLimit(const InputField& button, std::u16string_view group) {
    // A button outside any group has only itself to limit.
    if (group.empty()) return 1;
    // The first button of the group sets the limit for all: for "size_3" that is "size_1" in the
    // same label and drawing. If it is missing or has no limit above 0, the button's own counts,
    // and never less than 1.
    const std::u16string first = std::u16string(group) + u"1";
    const auto found = find({button.page, button.label, first, 0, 0, button.drawing});
    const std::int32_t limit = found ? (*this)[*found].selectionLimit : 0;
    return std::max(limit > 0 ? limit : button.selectionLimit, 1);
}

bool InputFields::toggle(Index index) {
    const InputField& button = (*this)[index];
    // A selected radio button is switched off like a check box, so a group can end up with none
    // selected.
    if (button.isSelected() || button.kind == FieldItemKind::kCheckBox) {
        setValue(index, button.isSelected() ? u"0" : u"1");
        return true;
    }
    const std::u16string_view group = groupOf(button.name);
    // Gathered before anything is changed, so that a refusal below leaves the group as it was.
    std::vector<Index> selected;
    for (const Index other : ofPage(button.page)) {
        const InputField& field = (*this)[other];
        if (field.kind == FieldItemKind::kRadioButton && field.label == button.label &&
            field.drawing == button.drawing && !group.empty() && groupOf(field.name) == group &&
            field.isSelected())
            selected.push_back(other);
    }
    const std::int32_t limit = groupLimit(button, group);
    // With a limit of 1 the new button replaces the selected one. With a limit of 3 and three
    // selected, nothing changes and the caller gets false.
    if (limit == 1)
        for (const Index other : selected) setValue(other, u"0");
    else if (std::ssize(selected) >= limit)
        return false;
    setValue(index, u"1");
    return true;
}

std::vector<std::u16string> InputFields::choicesOf(const InputField& field) {
    std::vector<std::u16string> choices;
    visitOptions(field.options, [&](std::u16string_view text, std::u16string_view) {
        // An option without a text cannot be chosen; its value is passed over too.
        if (!text.empty()) choices.emplace_back(text);
        return false;
    });
    return choices;
}

void InputFields::passOn(Index list) {
    const InputField& field = (*this)[list];
    if (field.referenceName.empty() || field.value.empty()) return;
    std::u16string value;
    // With options "Red:1\nBlue:2" the choice "Blue" passes on "2". The first option with the same
    // text counts. A typed text that is no option leaves `value` empty, and the target keeps what
    // it has.
    visitOptions(field.options, [&](std::u16string_view text, std::u16string_view own) {
        if (text != field.value) return false;
        value = own;
        return true;
    });
    // Both numbers are needed for a cell; otherwise the reference means a plain field, whose key
    // has 0 for both.
    const bool isCell = field.referenceColumn > 0 && field.referenceRow > 0;
    const FieldKey target{field.page,
                          field.label,
                          field.referenceName,
                          isCell ? field.referenceColumn : 0,
                          isCell ? field.referenceRow : 0,
                          field.drawing};
    if (value.empty()) return;
    // The target in the same drawing comes first, then the lowest drawing of the label on this
    // page that has one.
    if (const auto own = find(target))
        setValue(*own, value);
    else if (const auto others = findAll(target); !others.empty())
        setValue(others.front(), value);
}

std::optional<InputFields::Index> InputFields::next(std::int32_t page, std::optional<Index> from,
                                                    bool backwards) {
    const auto place = [&](Index index) {
        const InputField& field = (*this)[index];
        // Label and drawing come before the order within them; at the same order, items precede
        // cells. The place in the page comes last, so no two fields of a page compare equal.
        return std::tuple(field.label, field.drawing, field.order, field.isCell(), index.place);
    };
    const auto isBefore = [&](Index a, Index b) {
        return backwards ? place(b) < place(a) : place(a) < place(b);
    };
    std::optional<Index> first;  // of the page
    std::optional<Index> next;   // behind `from`
    for (const Index index : ofPage(page)) {
        const InputField& field = (*this)[index];
        const bool takesText =
            field.takesInput() && (field.isCell() || field.kind == FieldItemKind::kText ||
                                   field.kind == FieldItemKind::kComboBox);
        if (!takesText) continue;
        // Going backwards isBefore is turned round, so `first` is then the last field of the page.
        if (!first || isBefore(index, *first)) first = index;
        if (from && isBefore(*from, index) && (!next || isBefore(index, *next))) next = index;
    }
    // Behind the last field it starts again at the first, and a lone field leads to itself.
    // Nothing comes back only when no field of the page takes text.
    return next ? next : first;
}

void InputFields::fill(Job& job, const PlayedLabel& label) {
    if (revision(label.page) == 0) return;
    const MaskSettings& settings = job.masks;
    const SectionSlot& section = job.form.section();
    for (const FieldRef& field : listFields(section, DataFields::kAll)) {
        if (field.kind == BIG) continue;
        const std::u16string name = platform::utf16From932(nameOf(section, field));
        if (field.kind == GRID) {
            fillGrid(job, label, field, name);
            continue;
        }
        const auto found = find({label.page, label.label, name, 0, 0, label.drawing});
        // Fields the document recorded as not enabled keep what the job has for them, even if a
        // saved table gave them another value.
        if (!found || (*this)[*found].isCalculated || !(*this)[*found].hasOwnValue()) continue;
        job.fieldValues->editData(field.kind, field.index) = shownValue(settings, (*this)[*found]);
    }
}

void InputFields::fillBookmark(Job& job, std::int32_t page) {
    constexpr std::size_t kLongestBookmark = 100;
    if (revision(page) == 0) return;
    // The bookmark belongs to the page, so it is kept under label 1 whichever label is played.
    const auto bookmark = find({page, 1, kBookmarkName});
    if (bookmark && (*this)[*bookmark].hasOwnValue())
        job.document.pageBookmark = (*this)[*bookmark].value.substr(0, kLongestBookmark);
}

// Cells beside a changed one stay as they were recorded.
void InputFields::fillGrid(Job& job, const PlayedLabel& label, const FieldRef& grid,
                           const std::u16string& name) {
    const MaskSettings& settings = job.masks;
    const GridValue* const recorded = job.fieldValues->grid(grid.index);
    // Rebuilds each row from the recorded text and the changed cells. With "|" for the separator,
    // a recorded "a|b|c" whose second cell was changed to "x" becomes "a|x|c".
    for (std::int32_t row = 1; row <= kGridRows; ++row) {
        std::u16string_view rest;
        if (recorded && recorded->rows[row - 1]) rest = recorded->rows[row - 1]->text;
        DataValue cells{{}, TextSource::kUnits};
        bool isChanged = false;
        std::int32_t column = 1;
        while (const auto found =
                   find({label.page, label.label, name, column, row, label.drawing})) {
            const std::u16string_view before = rest.substr(0, rest.find(kCellSeparator));
            // Also drops the separator; the minimum covers the last cell, which has none behind
            // it. This is done for changed cells too, or the later ones would get the wrong text.
            rest.remove_prefix(std::min(before.size() + 1, rest.size()));
            const InputField& cell = (*this)[*found];
            const std::int32_t place = column++ - 1;
            if (place > 0) cells.text += kCellSeparator;
            // Takes over the refused mark along with the text, as the new row replaces the
            // recorded one whole.
            if (!cell.hasOwnValue()) {
                cells.text += before;
                if (recorded && recorded->rows[row - 1] &&
                    recorded->rows[row - 1]->isRefused(place))
                    cells.refused.push_back(place);
            } else if (!cell.value.empty()) {
                // An emptied cell never gets here: it stays empty and is not refused.
                const auto [result, text] = shownCell(settings, cell);
                cells.text += text.value_or(u"");
                if (result != kOk) cells.refused.push_back(place);
            }
            isChanged = isChanged || cell.hasOwnValue();
        }
        // Not even a first cell was found in this row.
        if (column == 1) break;  // there are no more rows
        // Rows without a change are not written, so the job keeps them as they are.
        if (isChanged) job.fieldValues->editGrid(grid.index).rows[row - 1] = std::move(cells);
    }
}

std::optional<double> numberFromText(std::u16string_view text) {
    if (text.size() > kLongestNumber) return std::nullopt;
    const auto number = readNumber(text);
    return number ? std::optional(number->value()) : std::nullopt;
}

bool isAccepted(const InputField& field, std::u16string_view text) {
    // Without limits even a numeric field takes any text here; the mask deals with it later in
    // shownValue.
    if (!field.numeric || (!field.minimum && !field.maximum)) return true;
    const auto number = numberFromText(text);
    // Both limits belong to the range: from 1 to 10, "10" is accepted and "10.5" is not. With a
    // limit set, a text that is no number is refused.
    return number && !(field.minimum && *number < *field.minimum) &&
           !(field.maximum && *number > *field.maximum);
}

}  // namespace ox::controls
