#include "engine/form/calculated_fields.h"

#include <algorithm>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/form/field_order.h"
#include "engine/form/grid_text.h"
#include "engine/form/token_list.h"

namespace ox {
namespace {

constexpr std::int32_t kMaskToken = 1;
constexpr std::int32_t kExpressionToken = 2;

using FieldsByName = std::unordered_map<std::string_view, std::int32_t>;

// The first field of each name.
FieldsByName fieldsByName(const SectionSlot& section, RecordKind kind) {
    FieldsByName fields;
    for (std::int32_t i = 0; i < section.count(kind); ++i)
        if (isFieldHead(section, kind, i)) fields.emplace(section.fieldName(kind, i), i);
    return fields;
}

OperandValue cellValue(const GridValue* value, std::int32_t column, std::int32_t row) {
    if (!value || !value->rows[row - 1]) return {};
    const DataValue& cells = *value->rows[row - 1];
    std::u16string_view text = cells.text;
    for (std::int32_t i = 1; i < column && !text.empty(); ++i)
        text.remove_prefix(std::min(text.find(char16_t{kCellSeparator}), text.size() - 1) + 1);
    return {std::u16string(text.substr(0, text.find(char16_t{kCellSeparator}))),
            cells.hasFailed(column - 1)};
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
    if (!hasFormula(fieldText)) return false;
    const std::size_t begin = fieldText.find('\t', fieldText.find('\t') + 1) + 1;
    const std::size_t length = fieldText.find('\t', begin) - begin;
    const std::string before = fieldText.substr(begin, length);
    const std::string after = renameOperands(before, renames);
    fieldText.replace(begin, length, after);
    return after != before;
}

void calculateFields(SectionSlot& section, RecordKind kind, const FieldValues& values,
                     const StoreResult& store) {
    struct Calculated {
        std::int32_t order;
        std::int32_t record;
    };
    std::vector<Calculated> fields;
    clearInvalidOrders(section, kind);
    for (std::int32_t i = 0; i < section.count(kind); ++i)
        if (isFieldHead(section, kind, i) && hasFormula(section.text(kind, i)))
            fields.push_back({fieldOrder(section, kind, i), i});
    if (fields.empty()) return;
    std::ranges::stable_sort(fields, {}, &Calculated::order);
    const auto sameOrder = [](const auto& a, const auto& b) { return a.order == b.order; };
    fields.erase(std::unique(fields.begin(), fields.end(), sameOrder), fields.end());

    const FieldsByName dataFields = fieldsByName(section, kind);
    const FieldsByName grids = fieldsByName(section, GRID);
    const FormulaValues lookup{
        .field = [&](std::string_view name) -> OperandValue {
            const auto found = dataFields.find(name);
            if (found == dataFields.end()) return {};
            const DataValue* value = values.data(kind, found->second);
            return {value ? value->text : std::u16string(), values.hasFailed(kind, found->second)};
        },
        .cell = [&](std::string_view name, std::int32_t column, std::int32_t row) -> OperandValue {
            const auto found = grids.find(name);
            if (found == grids.end()) return {};
            const GridText grid(section.text(GRID, found->second));
            const std::int32_t rows = grid.number(GridItem::kRowCount);
            if (column < 1 || column > grid.number(GridItem::kColumnCount) || row < 1 ||
                row > std::min(rows, kGridRows))
                return {};
            return cellValue(values.grid(found->second), column, row);
        }};

    for (const Calculated& field : fields) {
        std::string text = section.text(kind, field.record);
        if (section.record<TextRecord>(kind, field.record)->lineFeed >= 2)
            std::erase_if(text, [](char c) { return c == '\r' || c == '\n'; });
        const TokenList parts(std::move(text));
        auto result = evaluateFormula(parts[kExpressionToken], parts[kMaskToken], lookup);
        if (result.text == u"0") result.text.clear();
        store(parts[0], result);
    }
}

}  // namespace ox
