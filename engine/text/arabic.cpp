/*
 * Cuts text into stretches of digits and Arabic units and reverses those with at least one Arabic
 * unit; a plain number or another character is copied as it stands. A space ends a stretch, so
 * words keep their order.
 */
#include "engine/text/arabic.h"

#include "engine/text/text_chars.h"

namespace ox {
namespace {

bool isDigit(char16_t unit) {
    return (unit >= u'0' && unit <= u'9') || (unit >= u'０' && unit <= u'９') ||
           (unit >= 0x0660 && unit <= 0x0669) || (unit >= 0x06F0 && unit <= 0x06F9);
}
bool isArabic(char16_t unit) {
    return unit >= 0x0600 && unit <= 0x08FF;
}

std::u16string reverseArabicRun(std::u16string_view run) {
    std::u16string reversed;
    reversed.reserve(run.size());
    // Takes units from the end: a whole number, or a letter with the marks after it. With letters
    // A and B and a mark m, ABm12 becomes 12BmA.
    for (std::size_t end = run.size(); end > 0;) {
        std::size_t start = end - 1;
        if (isDigit(run[start]))
            while (start > 0 && isDigit(run[start - 1])) --start;
        else
            while (start > 0 && isCombiningMark(run[start])) --start;
        reversed += run.substr(start, end - start);
        end = start;
    }
    return reversed;
}

}  // namespace

std::u16string reorderArabicText(std::u16string_view text) {
    std::u16string reordered;
    reordered.reserve(text.size());
    for (std::size_t start = 0; start < text.size();) {
        std::size_t end = start;
        bool arabic = false;
        for (; end < text.size() && (isDigit(text[end]) || isArabic(text[end])); ++end)
            arabic = arabic || isArabic(text[end]);
        // A character outside such a stretch is taken alone, or the loop would not advance.
        if (end == start) ++end;
        const std::u16string_view part = text.substr(start, end - start);
        reordered += arabic ? reverseArabicRun(part) : std::u16string(part);
        start = end;
    }
    return reordered;
}

}  // namespace ox
