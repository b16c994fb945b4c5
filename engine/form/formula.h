// Arithmetic expressions of calculated fields: names of other fields, numbers, + - * / and
// parentheses, as in (price+10)*quantity or total[2:3], a grid cell by column and row.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>

namespace ox {

// Names and expressions are in code page 932.
struct FormulaValues {
    // The text that stands in a field or cell: empty where there is none, which counts as 0, and
    // nothing for a value that was refused, over which the formula fails.
    using Value = std::optional<std::u16string>;
    std::function<Value(std::string_view name)> field;
    std::function<Value(std::string_view name, std::int32_t column, std::int32_t row)> cell;
    std::function<bool(std::string_view name)> isName;
};

struct FormulaResult {
    std::optional<std::u16string> text;  // nothing when the formula fails
    bool isNumber = false;
    // Of a formula that fails:
    bool isRefused = false;         // it reads a refused value
    std::optional<bool> isBlank{};  // all values that it reads are blank or 0; none: it reads none
};

// The fields and grids that an expression calculates with.
std::unordered_set<std::string> operandNames(
    std::string_view expression, const std::function<bool(std::string_view name)>& isName);

using FieldRenames = std::unordered_map<std::string, std::string>;  // to the new from the old name
// The expression with the new names of fields and grids. Where 月 gets another name, 1月 keeps its
// own if it is among them too.
std::string renameOperands(std::string_view expression, const FieldRenames& renames);

// The result, cut to the decimals of the field's mask; an empty mask has none. An expression that
// is a name alone copies that field's value, which need not be a number. A name may begin with
// digits, as 1月 does; they are a number where the form has only the name behind them.
FormulaResult evaluateFormula(std::string_view expression, std::string_view mask,
                              const FormulaValues& values);

}  // namespace ox
