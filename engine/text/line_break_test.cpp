/*
 * Checks where splitLines breaks a text by comparing the strings that its lines hold. The helper
 * lines gives the characters made-up sizes, so no font is needed and a frame can be counted in
 * half-width cells. It then cuts the lines out of the text again by their character ranges, which
 * leaves out the line ends.
 */
#include "engine/text/line_break.h"

#include <gmock/gmock.h>

#include <string>

using namespace ox;
using testing::ElementsAre;

namespace {

constexpr std::int64_t kCell = 100;

// The lines of a text in a frame of so many half-width cells.
std::vector<std::u16string> lines(std::u16string_view text, int cells, BreakRules rules = {}) {
    std::vector<TextChar> chars = splitCharacters(text, TextSource::kUnits);
    for (TextChar& c : chars) {
        c.width = static_cast<std::int32_t>(c.fullWidth ? 2 * kCell : kCell);
        c.height = 2 * kCell;
    }
    // Extents are in thousandths, so 8 cells are 8 x 100 x 1000 = 800000. This and the two
    // character sets replace whatever the caller's rules hold.
    rules.extent = cells * kCell * 1000;
    rules.lineHeadChars = u"、。」ー";
    rules.lineEndChars = u"「（";
    std::vector<std::u16string> result;
    for (const TextLine& line : splitLines(chars, rules)) {
        std::u16string& out = result.emplace_back();
        for (std::size_t i = line.first; i < line.last; ++i) out += chars[i].of(text);
    }
    return result;
}

BreakRules with(bool wordWrap, bool kinsoku) {
    BreakRules rules;
    rules.wordWrap = wordWrap;
    rules.kinsoku = kinsoku;
    return rules;
}
const BreakRules kKinsoku = with(false, true);
const BreakRules kWrap = with(true, false);

TEST(LineBreak, AnyLineEndEndsALine) {
    const auto expected = ElementsAre(u"あ", u"", u"い", u"う");
    EXPECT_THAT(lines(u"あ\r\n\r\nい\r\nう\r\n", 20), expected);
    EXPECT_THAT(lines(u"あ\n\nい\nう", 20), expected);
    EXPECT_THAT(lines(u"あ\r\rい\rう\r", 20), expected);
    EXPECT_THAT(lines(u"", 20), ElementsAre());
}

TEST(LineBreak, FillsTheFrameExactly) {
    EXPECT_THAT(lines(u"漢字かな交じり文", 8), ElementsAre(u"漢字かな", u"交じり文"));
    EXPECT_THAT(lines(u"漢字かなabc", 7), ElementsAre(u"漢字か", u"なabc"));
    EXPECT_THAT(lines(u"漢字", 1), ElementsAre(u"漢", u"字"));  // at least one character
    BreakRules pitch;
    pitch.pitch = kCell * 1000;
    // Three characters and the two pitches between them take 6 + 2 = 8 cells; the third needs no
    // pitch behind it.
    EXPECT_THAT(lines(u"漢字かな", 8, pitch), ElementsAre(u"漢字か", u"な"));
}

TEST(LineBreak, SignsThatMayNotBeginOrEndALineAreTakenAlong) {
    EXPECT_THAT(lines(u"漢字かな、交じり", 8), ElementsAre(u"漢字かな", u"、交じり"));
    EXPECT_THAT(lines(u"漢字かな、交じり", 8, kKinsoku), ElementsAre(u"漢字かな、", u"交じり"));
    EXPECT_THAT(lines(u"漢字か「交じり」", 8, kKinsoku), ElementsAre(u"漢字か「交", u"じり」"));
    // A line of one character is left alone, so here the comma does begin a line.
    EXPECT_THAT(lines(u"漢、字", 2, kKinsoku), ElementsAre(u"漢", u"、", u"字"));
    // With both rules on, a second character may hang over: first the bracket, then the full stop.
    EXPECT_THAT(lines(u"漢字かな」。文", 8, with(true, true)), ElementsAre(u"漢字かな」。", u"文"));
}

TEST(LineBreak, WordsStayWhole) {
    // Seven cells hold "the qui", and the break moves back to the start of the cut word.
    EXPECT_THAT(lines(u"the quick fox", 7, kWrap), ElementsAre(u"the ", u"quick ", u"fox"));
    EXPECT_THAT(lines(u"a well-known way", 8, kWrap), ElementsAre(u"a well-", u"known ", u"way"));
    EXPECT_THAT(lines(u"請求書invoice", 9, kWrap), ElementsAre(u"請求書", u"invoice"));
    EXPECT_THAT(lines(u"incomprehensible", 6, kWrap), ElementsAre(u"incomp", u"rehens", u"ible"));
}

TEST(LineBreak, IndentShortensTheFirstLineOrAllOthers) {
    BreakRules rules;
    rules.indent = 2 * kCell * 1000;
    // Of 6 cells the first line of each paragraph has 4, two characters, and the others have 6.
    EXPECT_THAT(lines(u"一二三四五六七\n一二三四", 6, rules),
                ElementsAre(u"一二", u"三四五", u"六七", u"一二", u"三四"));
    rules.indent = -rules.indent;
    EXPECT_THAT(lines(u"一二三四五六七", 6, rules), ElementsAre(u"一二三", u"四五", u"六七"));
}

TEST(LineBreak, CharactersOfSeveralUnitsAreNotTorn) {
    EXPECT_THAT(lines(u"𠮷𠮷野家", 4), ElementsAre(u"𠮷𠮷", u"野家"));
    EXPECT_THAT(lines(u"\u0915\u093F\u0915", 2), ElementsAre(u"\u0915\u093F", u"\u0915"));
    const char16_t cut[] = {u'あ', 0xD842};  // half a pair at the end
    EXPECT_THAT(lines({cut, 2}, 2), ElementsAre(u"あ", std::u16string(1, char16_t{0xD842})));
}

TEST(LineBreak, ALongTextHasNoLimitInALine) {
    const std::u16string text(5000, u'漢');
    EXPECT_THAT(lines(text, 10000), ElementsAre(text));
}

}  // namespace
