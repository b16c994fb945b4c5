#include "engine/form/calculated_fields.h"

#include <algorithm>
#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/form/field_order.h"
#include "engine/form/formula.h"
#include "engine/form/grid_text.h"
#include "engine/form/token_list.h"
#include "platform/codepage.h"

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

std::optional<std::string> dataValue(const DataValue* value) {
    if (!value || !value->hasValue()) return std::nullopt;
    return platform::cp932FromUtf16(value->text);
}

std::optional<std::string> cellValue(const GridValue* value, std::int32_t column,
                                     std::int32_t row) {
    if (!value || !value->rows[row - 1]) return std::nullopt;
    const TokenList cells(platform::cp932FromUtf16(value->rows[row - 1]->text), kCellSeparator);
    return std::string(cells[column - 1]);
}

}  // namespace

bool hasFormula(std::string_view fieldText) {
    std::size_t tab = fieldText.find('\t');
    if (tab != std::string_view::npos) tab = fieldText.find('\t', tab + 1);
    if (tab == std::string_view::npos) return false;
    const std::size_t end = fieldText.find('\t', tab + 1);
    return end != std::string_view::npos && end > tab + 1;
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
    const FormulaValues lookup{.field = [&](std::string_view name) -> std::optional<std::string> {
                                   const auto found = dataFields.find(name);
                                   if (found == dataFields.end()) return std::nullopt;
                                   return dataValue(values.data(kind, found->second));
                               },
                               .cell = [&](std::string_view name, std::int32_t column,
                                           std::int32_t row) -> std::optional<std::string> {
                                   const auto found = grids.find(name);
                                   if (found == grids.end()) return std::nullopt;
                                   const GridText grid(section.text(GRID, found->second));
                                   const std::int32_t rows = grid.number(GridItem::kRowCount);
                                   if (column < 1 || column > grid.number(GridItem::kColumnCount) ||
                                       row < 1 || row > std::min(rows, kGridRows))
                                       return std::nullopt;
                                   return cellValue(values.grid(found->second), column, row);
                               }};

    for (const Calculated& field : fields) {
        std::string text = section.text(kind, field.record);
        if (section.record<TextRecord>(kind, field.record)->lineFeed >= 2)
            std::erase_if(text, [](char c) { return c == '\r' || c == '\n'; });
        const TokenList parts(std::move(text));
        auto result = evaluateFormula(parts[kExpressionToken], parts[kMaskToken], lookup);
        if (result == "0") result->clear();
        store(parts[0], result);
    }
}

}  // namespace ox
