// The one reader of amounts as people and spreadsheets write them, in values, formulas, sums,
// graphs and conditions.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace ox {

struct WrittenNumber {
    // A "-" only before what is not zero, then digits with at most one point: leading and trailing
    // zeros stay as they were written. Empty for a text of blanks.
    std::string digits;

    double value() const;
};

// What stands around a number is dropped: blanks, line ends, quotes, currency signs, marks, units.
// Nothing for a text without a number and for one that may mean another: with digits elsewhere too
// (10-12, 1,5), or with a multiplier (10万, 5K). Full-width characters are read like half-width
// ones; commas or blanks may group the digits. Negative are -1, △1, ▲1, 1- and (1), but the dash
// behind ¥1,000- closes the amount. A dash alone stands for zero.
std::optional<WrittenNumber> readNumber(std::u16string_view text);

// Begins with a digit or % and has no letter, as 10%, １０ and 10×2: in a formula it is no name.
bool isMiswrittenNumber(std::u16string_view text);

}  // namespace ox
