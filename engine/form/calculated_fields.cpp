/*
 * Evaluates the formulas of a section's fields and rewrites field texts when names change.
 * calculateFields runs through the fields with a formula in ascending order over the shared
 * FieldValues, so what store puts there is what later fields read. Fields without a result are
 * hidden or refused in the same values, and a refusal carries over to the next run. The lookup
 * functions tell a refused value, which is nullopt, from an absent one, which is empty text.
 * Renaming works on the text alone.
 */
#include "engine/form/calculated_fields.h"

#include <algorithm>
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

// As it stands in a field or cell, and nothing for one that was refused.
FormulaValues::Value cellValue(const DataValue& cells, std::int32_t column = 1) {
    if (cells.isRefused(column - 1)) return std::nullopt;
    if (!cells.hasValue()) return u"";
    std::u16string_view text = cells.text;
    // Each round drops one cell and its separator: with 11, separator, 22, column 2 removes three
    // characters and leaves 22. Without a separator the minimum takes the whole rest, so a column
    // past the last reads as empty.
    for (std::int32_t i = 1; i < column && !text.empty(); ++i)
        text.remove_prefix(std::min(text.find(char16_t{kCellSeparator}), text.size() - 1) + 1);
    return std::u16string(text.substr(0, text.find(char16_t{kCellSeparator})));
}

struct Calculated {
    std::int32_t order;
    std::string_view name;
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
        fields.push_back(
            {fieldOrder(section, kind, i), section.fieldName(kind, i), TokenList(std::move(text))});
    }
    // The stable sort keeps equal numbers in the order of the records, so unique leaves the first
    // of them. That goes for 0 as well: of several fields whose number was cleared, one is
    // calculated.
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
        // In code page 932 the second byte of a character may equal an ASCII letter. In UTF-8 that
        // cannot happen, so the case is changed there.
        return platform::lowered(platform::utf8FromUtf16(platform::utf16From932(name)));
    };
    // Once the first four characters match, the colon can only stand behind them, so the length of
    // the name does not fall below zero.
    const std::string grid = letters(query.substr(kSum.size(), end - kSum.size()));
    const auto found =
        std::ranges::find(renames, grid, [&](const auto& r) { return letters(r.first); });
    if (found != renames.end()) result.replace(kSum.size(), end - kSum.size(), found->second);
    return result;
}

}  // namespace

// Gives the third token, and only when a TAB closes it: a text that ends right behind its
// expression counts as having none.
std::string_view expressionOf(std::string_view fieldText) {
    std::size_t tab = fieldText.find('\t');
    if (tab != std::string_view::npos) tab = fieldText.find('\t', tab + 1);
    if (tab == std::string_view::npos) return {};
    const std::size_t end = fieldText.find('\t', tab + 1);
    if (end == std::string_view::npos) return {};
    return fieldText.substr(tab + 1, end - tab - 1);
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
    // exchange hands out the old text while the new one is stored, so the comparison tells whether
    // anything changed.
    return std::exchange(fieldText, after) != after;
}

std::vector<std::string> calculateFields(SectionSlot& section, RecordKind kind, FieldValues& values,
                                         const StoreResult& store) {
    std::vector<std::string> missing;
    const std::vector<Calculated> fields = calculatedFields(section, kind);
    if (fields.empty()) return missing;

    const FieldsByName dataFields = fieldsByName(section, kind);
    const FieldsByName grids = fieldsByName(section, GRID);
    // The loop below sets both before each evaluation; the field function then notes whether the
    // formula reads its own field.
    std::string_view own;
    bool readsItself = false;
    const FormulaValues lookup{
        .field = [&](std::string_view name) -> FormulaValues::Value {
            readsItself = readsItself || name == own;
            const auto found = dataFields.find(name);
            if (found == dataFields.end()) return u"";
            return cellValue(values.editData(kind, found->second));
        },
        .cell = [&](std::string_view name, std::int32_t column,
                    std::int32_t row) -> FormulaValues::Value {
            const auto found = grids.find(name);
            if (found == grids.end()) return u"";
            const GridText grid(section.text(GRID, found->second));
            // The limit keeps row - 1 inside the rows of a GridValue, however many the text
            // promises.
            const std::int32_t rows = std::min(grid.number(GridItem::kRowCount), kGridRows);
            if (column < 1 || column > grid.number(GridItem::kColumnCount) || row < 1 || row > rows)
                return u"";
            const GridValue* const value = values.grid(found->second);
            if (!value || !value->rows[row - 1]) return u"";
            return cellValue(*value->rows[row - 1], column);
        },
        .isName =
            [&](std::string_view name) {
                return dataFields.contains(name) || grids.contains(name);
            }};

    // Done for all before the first formula runs, since a field may read one behind it, whose last
    // result is still kept.
    for (const Calculated& field : fields)
        values.editData(kind, dataFields.at(field.name)).isHidden = false;
    std::vector<DataValue*> given;  // over refused ones
    for (const Calculated& field : fields) {
        own = field.name;
        readsItself = false;
        std::string mask(field.parts[kMaskToken]);
        std::erase_if(mask, [](char c) { return c == '\r' || c == '\n'; });
        auto result = evaluateFormula(field.parts[kExpressionToken], mask, lookup);
        if (result.text) {
            // Just the exact text "0" is stored as empty; "0.0" from a mask with decimals stays.
            if (*result.text == u"0") result.text->clear();
            if (!store(own, result)) missing.emplace_back(own);
            continue;
        }
        // Without a refusal, an earlier result is hidden but kept for the next run, while a
        // running total or a caller's value stays visible. With one, a result or running total is
        // emptied and marked as refused. A caller's value is only remembered, as later fields
        // still count it in this run; its pointer must stay valid through their editData calls.
        DataValue& value = values.editData(kind, dataFields.at(own));
        if (!result.isRefused)
            value.isHidden = value.isCalculated && !readsItself;
        else if (value.isCalculated || readsItself || !value.hasValue())
            value = {{}, TextSource::kBytes, {0}, true};
        else
            given.push_back(&value);
        // Blank input is no failure: with an empty field "blank", blank/blank is not reported, but
        // rest/blank with a rest of 5 is.
        if (!value.hasValue() && result.isBlank != true) missing.emplace_back(own);
    }
    // They count in this drawing. A balance that goes on from them would be too low.
    for (DataValue* value : given) *value = {value->text, value->source, {0}, true};
    return missing;
}

}  // namespace ox
