#include "controls/viewer/input_fields.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <functional>
#include <tuple>

#include "engine/api/field_format.h"
#include "engine/form/field_names.h"
#include "engine/form/field_values.h"
#include "engine/job/job_context.h"
#include "platform/codepage.h"

namespace ox::controls {

namespace {

constexpr std::size_t kLongestNumber = 20;

FieldKey keyOf(const InputField& field) {
    return {field.page, field.label, field.name, field.column, field.row};
}

// Up to and with the last "_"; a name without one is a group of its own.
std::u16string_view groupOf(std::u16string_view button) {
    return button.substr(0, button.rfind(u'_') + 1);
}

// Calls visit(text, value) for each option until it gives true.
template <class Visit>
void visitOptions(std::u16string_view options, Visit visit) {
    while (!options.empty()) {
        const std::size_t end = std::min(options.find(u'\n'), options.size());
        const std::u16string_view line = options.substr(0, end);
        const std::size_t colon = std::min(line.find(u':'), line.size());
        if (visit(line.substr(0, colon), line.substr(std::min(colon + 1, line.size())))) return;
        options.remove_prefix(std::min(end + 1, options.size()));
    }
}

// As the edit mask shows a typed text. What does not fit is shown as it was typed, in a cell not at
// all.
std::u16string shown(const MaskSettings& settings, const InputField& field) {
    const std::string mask = platform::cp932FromUtf16(field.mask);
    if (!field.isCell() && mask.starts_with('!')) return field.value;
    auto [result, text] = formatByMaskW(settings, mask, field.value);
    if (field.isCell()) return text.value_or(u"");
    return text && (result == kOk || !text->empty()) ? *text : field.value;
}

}  // namespace

std::size_t InputFields::Hash::operator()(const FieldKey& key) const {
    std::size_t hash = std::hash<std::u16string_view>()(key.name);
    for (const std::int32_t part : {key.page, key.label, key.column, key.row})
        hash = hash * 1000003 + static_cast<std::size_t>(part);
    return hash;
}

InputFields::InputFields(std::vector<FieldItem> items) {
    fields_.reserve(items.size());
    index_.reserve(items.size());
    for (FieldItem& item : items) {
        InputField field;
        static_cast<FieldItem&>(field) = std::move(item);
        field.isCalculated = !field.enabled;
        if (const auto known = find(keyOf(field)))
            fields_[*known] = std::move(field);
        else
            add(std::move(field));
    }
}

void InputFields::add(InputField field) {
    const Index index = fields_.size();
    fields_.push_back(std::move(field));
    index_.emplace(Hash()(keyOf(fields_.back())), index);
    pages_[fields_.back().page].push_back(index);
}

std::vector<InputFields::Index> InputFields::ofPage(std::int32_t page) const {
    const auto found = pages_.find(page);
    return found == pages_.end() ? std::vector<Index>() : found->second;
}

std::optional<InputFields::Index> InputFields::find(const FieldKey& key) const {
    const auto [first, last] = index_.equal_range(Hash()(key));
    for (auto found = first; found != last; ++found)
        if (keyOf(fields_[found->second]) == key) return found->second;
    return std::nullopt;
}

InputField& InputFields::edit(Index index) {
    ++revisions_[fields_[index].page];
    fields_[index].isChanged = true;
    return fields_[index];
}

InputField& InputFields::editOrAdd(const FieldKey& key) {
    if (const auto known = find(key)) return edit(*known);
    InputField field;
    field.isChanged = true;
    field.kind = key.column > 0 ? FieldItemKind::kGridCell : FieldItemKind::kBookmark;
    field.page = key.page;
    field.label = key.label;
    field.name = key.name;
    field.column = key.column;
    field.row = key.row;
    add(std::move(field));
    return fields_.back();
}

std::int32_t InputFields::revision(std::int32_t page) const {
    const auto found = revisions_.find(page);
    return found == revisions_.end() ? 0 : found->second;
}

void InputFields::setValue(Index index, std::u16string value) {
    if (fields_[index].value != value) edit(index).value = std::move(value);
}

std::int32_t InputFields::groupLimit(const InputField& button, std::u16string_view group) const {
    if (group.empty()) return 1;
    const std::u16string first = std::u16string(group) + u"1";
    const auto found = find({button.page, button.label, first});
    const std::int32_t limit = found ? fields_[*found].selectionLimit : 0;
    return std::max(limit > 0 ? limit : button.selectionLimit, 1);
}

bool InputFields::toggle(Index index) {
    const InputField& button = fields_[index];
    if (button.isSelected() || button.kind == FieldItemKind::kCheckBox) {
        setValue(index, button.isSelected() ? u"0" : u"1");
        return true;
    }
    const std::u16string_view group = groupOf(button.name);
    std::vector<Index> selected;
    for (const Index other : pages_.at(button.page)) {
        const InputField& field = fields_[other];
        if (field.kind == FieldItemKind::kRadioButton && field.label == button.label &&
            !group.empty() && groupOf(field.name) == group && field.isSelected())
            selected.push_back(other);
    }
    const std::int32_t limit = groupLimit(button, group);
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
        if (!text.empty()) choices.emplace_back(text);
        return false;
    });
    return choices;
}

void InputFields::passOn(Index list) {
    const InputField& field = fields_[list];
    if (field.referenceName.empty() || field.value.empty()) return;
    std::u16string value;
    visitOptions(field.options, [&](std::u16string_view text, std::u16string_view own) {
        if (text != field.value) return false;
        value = own;
        return true;
    });
    const bool isCell = field.referenceColumn > 0 && field.referenceRow > 0;
    const auto target = find({field.page, field.label, field.referenceName,
                              isCell ? field.referenceColumn : 0, isCell ? field.referenceRow : 0});
    if (target && !value.empty()) setValue(*target, value);
}

std::optional<InputFields::Index> InputFields::next(std::int32_t page,
                                                    std::optional<Index> from) const {
    const auto place = [&](Index index) {
        const InputField& field = fields_[index];
        return std::tuple(field.label, field.order, field.isCell(), index);
    };
    std::optional<Index> first;  // of the page
    std::optional<Index> next;   // behind `from`
    for (const Index index : ofPage(page)) {
        const InputField& field = fields_[index];
        const bool takesText = field.enabled && !field.isCalculated && field.width > 0 &&
                               (field.isCell() || field.kind == FieldItemKind::kText ||
                                field.kind == FieldItemKind::kComboBox);
        if (!takesText) continue;
        if (!first || place(index) < place(*first)) first = index;
        if (from && place(index) > place(*from) && (!next || place(index) < place(*next)))
            next = index;
    }
    return next ? next : first;
}

void InputFields::fill(Job& job, const PlayedLabel& label) const {
    const MaskSettings settings = maskSettings(job);
    const SectionSlot& section = job.form.section();
    for (const FieldRef& field : listFields(section, DataFields::kAll)) {
        if (field.kind == BIG) continue;
        const std::u16string name = platform::utf16From932(nameOf(section, field));
        if (field.kind != GRID) {
            const auto found = find({label.page, label.label, name});
            if (!found || fields_[*found].isCalculated) continue;
            const InputField& input = fields_[*found];
            DataValue& value = job.fieldValues->editData(field.kind, field.index);
            if (input.value.empty())
                value = {};
            else
                value = {input.isButton() ? input.value : shown(settings, input),
                         TextSource::kUnits};
            continue;
        }
        for (std::int32_t row = 1; row <= kGridRows; ++row) {
            std::u16string cells;
            bool hasValue = false;
            std::int32_t column = 1;
            while (const auto found = find({label.page, label.label, name, column, row})) {
                const InputField& cell = fields_[*found];
                if (column++ > 1) cells += kCellSeparator;
                if (cell.value.empty()) continue;
                cells += shown(settings, cell);
                hasValue = true;
            }
            if (column == 1) break;  // there are no more rows
            auto& stored = job.fieldValues->editGrid(field.index).rows[row - 1];
            stored.reset();
            if (hasValue) stored = DataValue{std::move(cells), TextSource::kUnits};
        }
    }
}

double numberFromText(std::u16string_view text) {
    if (text.size() > kLongestNumber) return 0;
    std::string digits = platform::cp932FromUtf16(text);
    std::erase(digits, ',');
    digits.erase(0, digits.find_first_not_of(' '));
    // Otherwise strtod would read words and hexadecimal numbers too.
    digits.resize(std::min(digits.find_first_not_of("0123456789+-.eE"), digits.size()));
    return std::strtod(digits.c_str(), nullptr);
}

bool isAccepted(const InputField& field, std::u16string_view text) {
    if (!field.numeric || (!field.minimum && !field.maximum)) return true;
    const double number = numberFromText(text);
    return text.size() <= kLongestNumber && !(field.minimum && number < *field.minimum) &&
           !(field.maximum && number > *field.maximum);
}

}  // namespace ox::controls
