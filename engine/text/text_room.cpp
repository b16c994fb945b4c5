#include "engine/text/text_room.h"

#include <algorithm>
#include <string_view>

namespace ox {
namespace {

// A frame that is drawn as wide as its text is narrower in measuring units, by up to this.
constexpr std::int64_t kHair = 2 * 23040;
constexpr std::u16string_view kDigits = u"0123456789０１２３４５６７８９";

constexpr auto isOneOf(std::u16string_view units) {
    return [=](const TextChar& c) { return units.find(c.unit) != units.npos; };
}
constexpr auto isDigit = isOneOf(kDigits);
constexpr auto isBlank = isOneOf(u" \u3000");

std::span<const TextChar> partOf(std::span<const TextChar> chars, const TextLine& line) {
    return chars.subspan(line.first, line.last - line.first);
}

// Half-width blanks in front. A wide one indents a paragraph.
std::size_t paddingOf(std::span<const TextChar> chars) {
    return static_cast<std::size_t>(std::ranges::find_if_not(chars, isOneOf(u" ")) - chars.begin());
}

// A date, time, amount or other number.
bool isCode(std::span<const TextChar> ink) {
    const auto digits = std::ranges::count_if(ink, isDigit);
    const auto blanks = std::ranges::count_if(ink, isBlank);
    return ink.size() > 1 && 3 * digits >= std::ssize(ink) - blanks;
}

// Whether a text that ends there seems to end in another number: right before a digit, or amid
// 5-14-10, 3丁目12番 or 百二十三.
bool cutsNumber(std::span<const TextChar> chars, std::size_t end) {
    constexpr auto isJoint = isOneOf(u" \u3000-,./:()‐−–―ーｰ，．／：（）－丁目番地の");
    const auto isNumeral = [](const TextChar& c) {
        return isDigit(c) || isOneOf(u"〇一二三四五六七八九十百千万億兆零壱弐参伍拾仟阡萬")(c);
    };
    const auto after = chars.subspan(end);
    if (!after.empty() && isDigit(after[0])) return true;
    const auto next = std::ranges::find_if_not(after, isJoint);
    while (end > 0 && isJoint(chars[end - 1])) --end;
    return next != after.end() && isNumeral(*next) && end > 0 && isNumeral(chars[end - 1]);
}

}  // namespace

TextRoom::TextRoom(const TextFrame& frame, const LineRules& rules, bool hidesOverhang)
    : frame_(frame),
      rules_(rules),
      hidesOverhang_(hidesOverhang),
      extent_(TextFrame(frame).nextLine({.startsParagraph = true}).extent) {}

bool TextRoom::isLongerThan(std::int64_t room, std::span<const TextChar> chars) const {
    return lineLength(chars, rules_) > room + kHair;
}

TextLine TextRoom::inkOf(std::span<const TextChar> chars) const {
    const auto end =
        static_cast<std::size_t>(std::ranges::find_if(chars, &TextChar::lineEnd) - chars.begin());
    TextLine ink{0, end, true, true};
    while (ink.last > 0 && isBlank(chars[ink.last - 1])) --ink.last;
    while (ink.first < ink.last && isBlank(chars[ink.first])) ++ink.first;
    // Masks fill numbers up so that their decimal points stand below each other.
    const auto isInNumber = isOneOf(u"0123456789,.-+−△▲¥\\");
    if (ink.first < ink.last && end - ink.last <= 4 &&
        std::ranges::all_of(partOf(chars, ink), isInNumber))
        while (ink.last < end && !isLongerThan(extent_, partOf(chars, {ink.first, ink.last + 1})))
            ++ink.last;
    return ink;
}

TextRoom::Cut TextRoom::cutOf(std::span<const TextChar> chars, std::span<const TextLine> lines,
                              IsOut isOut) const {
    TextFrame frame = frame_;
    // Digits outside the frame may belong to another number.
    const bool isHidden = hidesOverhang_ || isCode(partOf(chars, inkOf(chars)));
    std::size_t count = 0;
    for (const TextLine& line : lines) {
        const LinePlace place = frame.nextLine(line);
        if (count > 0 && (isHidden ? !frame.holds(place) : (frame.*isOut)(place))) break;
        ++count;
    }
    Cut cut{lines[count - 1].last, lines[count - 1].last};
    if (count == 1)
        while (cut.seen > 1 && isLongerThan(extent_, chars.first(cut.seen))) --cut.seen;
    return cut;
}

bool TextRoom::shows(std::span<const TextChar> chars, std::span<const TextLine> lines) const {
    // As most texts: one line, with all that stands around it.
    if (lines.size() == 1 && lines[0].last == chars.size() && !isLongerThan(extent_, chars))
        return true;
    const TextLine ink = inkOf(chars);
    if (ink.first == ink.last) return true;
    // Blanks behind a number may go on in the next line, but not the number.
    std::size_t end = ink.last;
    while (isBlank(chars[end - 1])) --end;
    const std::size_t padding = paddingOf(chars);
    const bool hasRoomInOne = !isLongerThan(extent_, chars.subspan(padding, end - padding));
    return cutOf(chars, hasRoomInOne ? lines.first(1) : lines, &TextFrame::beginsOutside).seen >=
           ink.last;
}

std::span<TextChar> TextRoom::withoutBlanks(std::span<TextChar> chars) const {
    if (std::ranges::none_of(chars, &TextChar::lineEnd)) chars = chars.first(inkOf(chars).last);
    return chars.subspan(paddingOf(chars));
}

bool TextRoom::needsOneLine(std::span<const TextChar> chars,
                            std::span<const TextLine> lines) const {
    if (extent_ <= 0 || std::ranges::any_of(chars, &TextChar::lineEnd)) return false;
    const auto ink = partOf(chars, inkOf(chars));
    if (!isLongerThan(extent_, ink)) return true;
    // Long ones are lists, which break.
    const bool code = isCode(ink);
    if ((!code || ink.size() > 24) && isLongerThan(2 * extent_, ink)) return false;
    const Cut cut = cutOf(chars, lines, &TextFrame::isOutside);
    return code || cutsNumber(chars, cut.seen) || cutsNumber(chars, cut.printed);
}

TextLine TextRoom::onlyLine(std::span<const TextChar> chars) const {
    TextLine line = inkOf(chars);
    while (line.first > 0 && !isLongerThan(extent_, partOf(chars, {line.first - 1, line.last})))
        --line.first;
    return line;
}

}  // namespace ox
