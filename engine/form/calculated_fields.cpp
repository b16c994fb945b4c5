#include "engine/form/calculated_fields.h"

#include <algorithm>
#include <set>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/form/field_order.h"
#include "engine/form/grid_text.h"
#include "engine/form/token_list.h"
#include "platform/codepage.h"
#include "platform/settings_file.h"

namespace ox {
namespace {

constexpr std::int32_t kMaskToken = 1;
constexpr std::int32_t kExpressionToken = 2;
constexpr std::int32_t kQueryToken = 3;

using FieldsByName = std::unordered_map<std::string_view, std::int32_t>;

// The first field of each name.
FieldsByName fieldsByName(const SectionSlot& section, RecordKind kind) {
    FieldsByName fields;
    for (std::int32_t i = 0; i < section.count(kind); ++i)
        if (isFieldHead(section, kind, i)) fields.emplace(section.fieldName(kind, i), i);
    return fields;
}

OperandValue operandOf(const DataValue& value, std::int32_t cell, std::u16string_view shown) {
    const CountsAs as = value.countsAs(cell);
    std::u16string text(shown);
    if (as == CountsAs::kHundredths) text += u'%';
    return {std::move(text), as == CountsAs::kUnknown, as == CountsAs::kNothing};
}

OperandValue cellValue(const GridValue* value, std::int32_t column, std::int32_t row) {
    if (!value || !value->rows[row - 1]) return {};
    const DataValue& cells = *value->rows[row - 1];
    std::u16string_view text = cells.text;
    for (std::int32_t i = 1; i < column && !text.empty(); ++i)
        text.remove_prefix(std::min(text.find(char16_t{kCellSeparator}), text.size() - 1) + 1);
    return operandOf(cells, column - 1, text.substr(0, text.find(char16_t{kCellSeparator})));
}

struct Calculated {
    std::int32_t order;
    TokenList parts;
};

// By their order numbers.
std::vector<Calculated> calculatedFields(SectionSlot& section, RecordKind kind) {
    std::vector<Calculated> fields;
    clearInvalidOrders(section, kind);
    for (std::int32_t i = 0; i < section.count(kind); ++i) {
        if (!isFieldHead(section, kind, i)) continue;
        std::string text = section.text(kind, i);
        if (!hasFormula(text)) continue;
        fields.push_back({fieldOrder(section, kind, i), TokenList(std::move(text))});
    }
    std::ranges::stable_sort(fields, {}, &Calculated::order);
    const auto sameOrder = [](const auto& a, const auto& b) { return a.order == b.order; };
    fields.erase(std::unique(fields.begin(), fields.end(), sameOrder), fields.end());
    return fields;
}

// SUM[items:3] as a query is the sum of a column of the grid "items".
std::string renameSummedGrid(std::string_view query, const FieldRenames& renames) {
    constexpr std::string_view kSum = "sum[";
    std::string result(query);
    const std::size_t end = query.find(':');
    if (end == std::string_view::npos || platform::lowered(query.substr(0, kSum.size())) != kSum)
        return result;
    // Reading the data finds the grid whatever the case of its letters.
    const auto letters = [](std::string_view name) {
        return platform::lowered(platform::utf8FromUtf16(platform::utf16From932(name)));
    };
    const std::string grid = letters(query.substr(kSum.size(), end - kSum.size()));
    const auto found =
        std::ranges::find(renames, grid, [&](const auto& r) { return letters(r.first); });
    if (found != renames.end()) result.replace(kSum.size(), end - kSum.size(), found->second);
    return result;
}

}  // namespace

bool hasFormula(std::string_view fieldText) {
    std::size_t tab = fieldText.find('\t');
    if (tab != std::string_view::npos) tab = fieldText.find('\t', tab + 1);
    if (tab == std::string_view::npos) return false;
    const std::size_t end = fieldText.find('\t', tab + 1);
    return end != std::string_view::npos && end > tab + 1;
}

bool renameInFormula(std::string& fieldText, const FieldRenames& renames) {
    const TokenList parts(fieldText);
    std::string after;
    for (std::int64_t part = 0; part < std::ssize(parts); ++part) {
        if (part > 0) after += '\t';
        const std::string_view text = parts[part];
        after += part == kExpressionToken ? renameOperands(text, renames)
                 : part == kQueryToken    ? renameSummedGrid(text, renames)
                                          : std::string(text);
    }
    return std::exchange(fieldText, after) != after;
}

void calculateFields(FormModel& form, RecordKind kind, const FieldValues& values,
                     const StoreResult& store) {
    SectionSlot& section = form.section();
    std::vector<Calculated> fields = calculatedFields(section, kind);
    if (fields.empty()) return;

    const FieldsByName dataFields = fieldsByName(section, kind);
    const FieldsByName grids = fieldsByName(section, GRID);
    // One of another section is not on this page: it is blank.
    const auto notHere = [&elsewhere =
                              form.namesElsewhere[form.currentPage]](std::string_view name) {
        return OperandValue{{}, !elsewhere.contains(name)};
    };
    const FormulaValues lookup{
        .field = [&](std::string_view name) -> OperandValue {
            const auto found = dataFields.find(name);
            if (found == dataFields.end()) return notHere(name);
            const DataValue* value = values.data(kind, found->second);
            return value ? operandOf(*value, 0, value->text)
                         : OperandValue{{}, values.hasFailed(kind, found->second)};
        },
        .cell = [&](std::string_view name, std::int32_t column, std::int32_t row) -> OperandValue {
            const auto found = grids.find(name);
            if (found == grids.end()) return notHere(name);
            const GridText grid(section.text(GRID, found->second));
            const std::int32_t rows = grid.number(GridItem::kRowCount);
            if (column < 1 || column > grid.number(GridItem::kColumnCount) || row < 1 ||
                row > std::min(rows, kGridRows))
                return {};
            return cellValue(values.grid(found->second), column, row);
        },
        .isName =
            [&](std::string_view name) {
                return dataFields.contains(name) || grids.contains(name) || !notHere(name).failed;
            }};

    std::set<std::string, std::less<>> waiting;
    for (const Calculated& field : fields) waiting.emplace(field.parts[0]);
    const auto isReady = [&](const Calculated& field) {
        return std::ranges::none_of(
            operandsOf(field.parts[kExpressionToken], lookup.isName),
            [&](Operand used) { return !used.isCell && waiting.contains(used.name); });
    };
    while (!fields.empty()) {
        const auto next = std::ranges::find_if(fields, isReady);
        if (next == fields.end()) break;
        std::string mask(next->parts[kMaskToken]);
        std::erase_if(mask, [](char c) { return c == '\r' || c == '\n'; });
        auto result = evaluateFormula(next->parts[kExpressionToken], mask, lookup);
        if (result.text == u"0") result.text.clear();
        store(next->parts[0], result);
        waiting.erase(std::string(next->parts[0]));
        fields.erase(next);
    }
    for (const Calculated& field : fields) store(field.parts[0], {});  // a circle
}

void findNamesElsewhere(FormModel& form,
                        const std::function<const SectionSlot*(std::int32_t page)>& pageAt) {
    auto& elsewhere = form.namesElsewhere[form.currentPage];
    elsewhere.clear();
    if (form.directory.size() < 2) return;  // the only page
    const SectionSlot& section = form.section();
    const RecordKind kind = form.dataFieldKind();
    std::set<std::string, std::less<>> missing;
    for (std::int32_t i = 0; i < section.count(kind); ++i) {
        if (!isFieldHead(section, kind, i)) continue;
        const std::string text = section.text(kind, i);
        if (!hasFormula(text)) continue;
        const TokenList parts(text);
        for (const bool withDigits : {false, true})
            for (const Operand& used :
                 operandsOf(parts[kExpressionToken], [=](std::string_view) { return withDigits; }))
                missing.emplace(used.name);
    }
    // Moves the names that a section has.
    const auto find = [&](const SectionSlot& page, std::set<std::string, std::less<>>& found) {
        for (const RecordKind fieldKind : {kind, GRID})
            for (std::int32_t i = 0; i < page.count(fieldKind) && !missing.empty(); ++i)
                if (isFieldHead(page, fieldKind, i))
                    if (const auto name = missing.find(page.fieldName(fieldKind, i));
                        name != missing.end())
                        found.insert(missing.extract(name));
    };
    std::set<std::string, std::less<>> here;
    find(section, here);
    for (std::int32_t page = 1; !missing.empty() && std::size_t(page) <= form.directory.size();
         ++page)
        if (const SectionSlot* other = page == form.currentPage ? nullptr : pageAt(page))
            find(*other, elsewhere);
}

}  // namespace ox
