// Arithmetic expressions of calculated fields: names of other fields, numbers, + - * / and
// parentheses, as in (price+10)*quantity or total[2:3], a grid cell by column and row.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace ox {

// Values by name, in code page 932; nothing for an unknown name or a field without a value, which
// then counts as 0.
struct FormulaValues {
    std::function<std::optional<std::string>(std::string_view name)> field;
    std::function<std::optional<std::string>(std::string_view name, std::int32_t column,
                                             std::int32_t row)>
        cell;
};

// The result, cut to the decimals of the field's mask. Nothing when the expression or its numbers
// fail or the mask is empty. An expression that is a name alone copies that field's value, which
// need not be a number.
std::optional<std::string> evaluateFormula(std::string_view expression, std::string_view mask,
                                           const FormulaValues& values);

}  // namespace ox
