// Arithmetic expressions of calculated fields: names of other fields, numbers, + - * / and
// parentheses, as in (price+10)*quantity or total[2:3], a grid cell by column and row.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace ox {

// The value of a field or cell. A blank one counts as 0.
struct OperandValue {
    std::u16string text;
    bool failed = false;   // refused, not calculated or of an unknown name: nobody knows the value
    bool isBlank = false;  // no value was given, whatever its mask shows
};

// A name that begins with digits, such as 1月, is one only where the form has it. Anywhere else
// they are a number, which the name behind them joins.
using IsName = std::function<bool(std::string_view name)>;

// Names are in code page 932.
struct FormulaValues {
    std::function<OperandValue(std::string_view name)> field;
    std::function<OperandValue(std::string_view name, std::int32_t column, std::int32_t row)> cell;
    IsName isName{};
};

enum class FormulaOutcome : std::uint8_t {
    kValue,
    kBlank,   // no value, as all its fields are blank
    kFailed,  // also for an empty mask
};
struct FormulaResult {
    FormulaOutcome outcome = FormulaOutcome::kFailed;
    std::u16string text;  // of kValue
    bool isNumber = false;
    bool isOfBlanks = false;  // 0, as none of its fields has a value
};

// The names of fields and grids in an expression, as parts of it.
struct Operand {
    std::string_view name;
    bool isCell = false;  // of a grid
};
std::vector<Operand> operandsOf(std::string_view expression, const IsName& isName);

using FieldRenames = std::unordered_map<std::string, std::string>;  // to the new from the old name
// The expression with the new names of fields and grids. Where 月 gets another name, 1月 keeps its
// own if it is among them too.
std::string renameOperands(std::string_view expression, const FieldRenames& renames);

// The result, cut to the decimals of the field's mask. An expression that is a name alone copies
// that field's value, which need not be a number.
FormulaResult evaluateFormula(std::string_view expression, std::string_view mask,
                              const FormulaValues& values);

}  // namespace ox
