/*
 * Turns a value into the text its edit mask shows and reports whether it fitted. The first
 * character of the mask leads to alignText or to formatDateOrNumber, which parts dates from
 * numbers by isDateMask. formatCalculated shortens a number to the width of a text mask first and
 * then takes the same way. Text masks work in either encoding through the overloads of cellsOf and
 * leftCells, while dates and numbers come out in code page 932 and are converted back for wide
 * callers.
 */
#include "engine/api/field_format.h"

#include <algorithm>

#include "engine/form/cut_text.h"
#include "engine/form/error_codes.h"
#include "engine/text/text_chars.h"
#include "platform/codepage.h"

namespace ox {
namespace {

constexpr char kRightAligned = '@';
constexpr char kLeftAligned = '&';

std::size_t cellsOf(std::string_view text) {
    // In code page 932 a character has as many bytes as it fills half-width cells, so the size is
    // the width.
    return text.size();
}
std::size_t cellsOf(std::u16string_view text) {
    return static_cast<std::size_t>(widthOfW(text));
}
std::string_view leftCells(std::string_view text, std::size_t cells) {
    return cutText(text, cells);
}
std::u16string_view leftCells(std::u16string_view text, std::size_t cells) {
    return leftByWidthW(text, static_cast<std::int32_t>(cells));
}

// Columns of old files and databases are filled up with blanks.
bool isBlank(std::u16string_view text) {
    return text.find_first_not_of(u" \u3000") == std::u16string_view::npos;
}
bool isBlank(std::string_view text) {
    return isBlank(platform::utf16From932(text));
}

// The last column of a file comes with the end of its line, which takes no room.
template <typename View>
View withoutLineEnd(View text) {
    while (!text.empty() && (text.back() == '\r' || text.back() == '\n')) text.remove_suffix(1);
    return text;
}

// A mask of one repeated character, which says how wide the text may be.
template <typename Text, typename View>
MaskedText<Text> alignText(bool cutOverflow, std::string_view mask, View value) {
    // Reading mask[0] needs a mask that is not empty, which isTextMask has ensured before both
    // calls.
    if (mask.find_first_not_of(mask[0]) != std::string_view::npos) return {kBadMask, {}};
    const View text = withoutLineEnd(value);
    const std::size_t cells = cellsOf(text);
    if (cells > mask.size()) {
        const View shown = leftCells(text, mask.size());
        // Only blanks are cut off here, so the text still counts as fitting: "ab" with three
        // blanks under "&&&" gives "ab" with one blank and kOk.
        if (isBlank(text.substr(shown.size()))) return {kOk, Text(shown)};
        if (!cutOverflow) return {kTooLong, {}};
        return {kTooLong, Text(shown)};
    }
    const std::size_t indent = mask[0] == kRightAligned ? mask.size() - cells : 0;
    return {kOk, Text(indent, ' ').append(text)};
}

MaskedText<std::string> formatDateOrNumber(const MaskSettings& settings, std::string_view mask,
                                           std::u16string_view value) {
    // Without this check a blank value would come out as a date of zeros.
    if (isDateMask(mask) && isBlank(withoutLineEnd(value))) return {kOk, ""};
    if (isDateMask(mask))
        return {kOk, formatDateText(settings.eras, mask, platform::cp932FromUtf16(value))};
    MaskedText<std::string> number = formatNumberText(mask, value, settings.overflowChar);
    // A number may come back shorter than its picture and is then moved to the right edge: "7"
    // under "#,##0" gets four blanks in front.
    if (number.text && number.text->size() < mask.size())
        number.text->insert(0, mask.size() - number.text->size(), ' ');
    return number;
}

}  // namespace

bool isTextMask(std::string_view mask) {
    return mask.starts_with(kRightAligned) || mask.starts_with(kLeftAligned);
}

bool isDateMask(std::string_view mask) {
    // The mask is walked by whole characters, because the second byte of a double-byte character
    // may equal '@'. An empty mask counts as a date.
    while (!mask.empty()) {
        const std::size_t length = platform::firstCharLength(mask);
        if (length == 1 && std::string_view("\n\r!#&,.0@").find(mask[0]) != std::string_view::npos)
            return false;
        mask.remove_prefix(length);
    }
    return true;
}

MaskedText<std::string> formatByMask(const MaskSettings& settings, std::string_view mask,
                                     std::string_view value) {
    return isTextMask(mask) ? alignText<std::string>(settings.cutOverflow, mask, value)
                            : formatDateOrNumber(settings, mask, platform::utf16From932(value));
}

MaskedText<std::string> formatCalculated(const MaskSettings& settings, std::string_view mask,
                                         std::string number) {
    if (isTextMask(mask) && number.size() > mask.size()) {
        // A number without a point is all integer part: find gives npos, and min makes that the
        // full length.
        const std::size_t whole = std::min(number.find('.'), number.size());
        if (whole > mask.size() || !settings.cutOverflow) {
            if (!settings.overflowChar) return {kTooLong, {}};
            return {kTooLong, std::string(mask.size(), settings.overflowChar)};
        }
        number.resize(mask.size());
        // A cut just behind the point would leave it dangling: "1234.5678" under five places
        // becomes "1234." and then "1234".
        if (number.ends_with('.')) number.pop_back();
    }
    return formatByMask(settings, mask, number);
}

MaskedText<std::u16string> formatByMaskW(const MaskSettings& settings, std::string_view mask,
                                         std::u16string_view value) {
    if (isTextMask(mask)) return alignText<std::u16string>(settings.cutOverflow, mask, value);
    const auto [result, text] = formatDateOrNumber(settings, mask, value);
    if (!text) return {result, {}};
    return {result, platform::utf16From932(*text)};
}

}  // namespace ox
