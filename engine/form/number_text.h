// The one reader of amounts as people and spreadsheets write them, in values, formulas, graphs and
// conditions.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace ox {

struct WrittenNumber {
    // A "-" only before what is not zero, then digits with at most one point: leading and trailing
    // zeros stay as they were written. Empty for a text of blanks.
    std::string digits;
    bool hasUnit = false;  // such as that of 25個 or 10%, which is not part of the number
};

// Full-width characters are read like half-width ones; commas or blanks may group the digits, a
// currency sign or 円 may stand beside them. Negative are -1, △1, ▲1, 1- and (1). A dash alone
// stands for zero. Nothing for any other text.
std::optional<WrittenNumber> readNumber(std::u16string_view text);

}  // namespace ox
