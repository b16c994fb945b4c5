// Edit masks: the rule by which the text of a data field or grid cell is checked and shown. The
// first character of a mask tells its kind:
//
//     @@@@@        right-aligned text of five half-width cells
//     &&&&&        left-aligned text
//     ##,##0.00    a number: "#" a digit or blank, "0" a digit
//     GGGE年M月    a date, with the letters Y M D H N S, E for the year and G for the name of an
//     era
//
// A mask is a date when it has none of the characters of the other kinds.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "engine/form/mask_settings.h"

namespace ox {

// kOk, kBadMask or kTooLong. There may be a text to show after kTooLong too.
template <typename Text>
struct MaskedText {
    std::int32_t result = 0;
    std::optional<Text> text;
};

bool isTextMask(std::string_view mask);
bool isDateMask(std::string_view mask);

// Masks and texts are in code page 932; widths are counted in half-width cells.
MaskedText<std::string> formatByMask(const MaskSettings&, std::string_view mask,
                                     std::string_view value);
MaskedText<std::u16string> formatByMaskW(const MaskSettings&, std::string_view mask,
                                         std::u16string_view value);

// The number of a formula. It never loses digits of its integer part, whatever the mask.
MaskedText<std::string> formatCalculated(const MaskSettings&, std::string_view mask,
                                         std::string number);

// Reads year, month, day, hour, minute and second from the groups of digits in the value; the first
// three may be one group of eight digits. What is missing is zero, and nothing is refused.
std::string formatDateText(std::span<const std::string> eras, std::string_view mask,
                           std::string_view value);

// Nothing is rounded: a value with more digits than the picture does not fit, and a minus needs a
// digit's place. A text that is no number does not fit either.
MaskedText<std::string> formatNumberText(std::string_view picture, std::u16string_view value,
                                         char overflowChar);

}  // namespace ox
