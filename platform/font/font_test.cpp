/*
 * Checks fonts through GDI-style calls: text is measured in, or written to, a memory context, and
 * the extents, metrics or pixels are compared. FontTest holds the context and covers sizes, names
 * and tables; PageTest adds a white bitmap and compares whole pages or the box around the ink. A
 * test selects a font before it measures or writes, and clears the page between two pictures, as
 * the ink would otherwise add up. Many expected numbers belong to particular faces, so results
 * depend on which fonts answer to the names. The last test uses no fixture and lets six threads
 * draw the same page at once.
 */
#include "platform/font.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <fstream>
#include <map>
#include <thread>
#include <vector>

#include "platform/codepage.h"
#include "platform/draw/canvas.h"
#include "platform/files.h"
#include "platform/font/font_face.h"
#include "platform/font/text_out.h"
#include "tests/support/temp_folder.h"
#include "tests/support/user_font.h"

namespace platform::inline oxlayer {
namespace {

// The context is a member with an initialiser, so it exists before the constructor of a derived
// fixture runs and can be used there.
class FontTest : public testing::Test {
  protected:
    ~FontTest() override { DeleteDC(dc); }

    // Faces are given in UTF-8.
    void select(const char* face, int height, int width = 0, int escapement = 0, int weight = 400) {
        // Height follows the sign rule of CreateFont: positive is the whole cell, negative the em
        // without internal leading. Escapement is in tenths of a degree, so 900 is a quarter turn.
        const HFONT font = CreateFontA(height, width, escapement, 0, weight, 0, 0, 0,
                                       DEFAULT_CHARSET, 0, 0, 0, 0, cp932FromUtf8(face).c_str());
        SelectObject(dc, font);
        // The handle goes at once although the font is still selected: the tests go on measuring
        // and writing with it, so the context has to keep the font alive by itself.
        DeleteObject(font);
    }
    SIZE extent(const char* text) const {
        // The length handed over counts bytes of code page 932, not characters: 漢 is two bytes
        // there, A is one.
        const std::string bytes = cp932FromUtf8(text);
        SIZE size;
        EXPECT_TRUE(GetTextExtentPoint32A(dc, bytes.data(), static_cast<int>(bytes.size()), &size));
        return size;
    }
    std::string faceInUse() const {
        char name[200];
        GetTextFaceA(dc, sizeof name, name);
        // Turned back to UTF-8 so that the answer compares directly with the literals given to
        // select.
        return utf8From932(name);
    }
    TEXTMETRIC metrics() const {
        TEXTMETRIC m;
        EXPECT_TRUE(GetTextMetricsA(dc, &m));
        return m;
    }

    const HDC dc = CreateCompatibleDC(0);
};

TEST_F(FontTest, JapaneseCellsAreOneEmHighAndHalfAnEmWide) {
    for (const char* face : {"ＭＳ 明朝", "ＭＳ ゴシック", "MS 明朝", "MS ｺﾞｼｯｸ", "MS Mincho",
                             "@ＭＳ 明朝", "@ＭＳ ゴシック"}) {
        // With no internal leading the cell is as high as the em, so both signs must give the same
        // size. The mixed text has two full-width characters and four half-width ones (A, B, ｱ and
        // the backslash): 2 * 3360 + 4 * 1680 = 13440.
        for (int height : {3360, -3360}) {
            select(face, height);
            EXPECT_EQ(extent("漢").cx, 3360) << face;
            EXPECT_EQ(extent("漢字ABｱ\\").cx, 2 * 3360 + 4 * 1680) << face;
            EXPECT_EQ(extent("A").cy, 3360) << face;
        }
        // The name comes back just as it was asked for, spelling and "@" included, even where
        // several names lead to one face.
        EXPECT_EQ(faceInUse(), face);
        EXPECT_EQ(metrics().tmCharSet, SHIFTJIS_CHARSET);
        EXPECT_EQ(metrics().tmInternalLeading, 0);
    }
}

TEST_F(FontTest, WidthCountsAverageCharacters) {
    // The average character of this face is half an em, so 1500 at an em of 3000 is the natural
    // width and must change nothing. A width of 3000 then doubles the glyphs.
    select("ＭＳ 明朝", -3000, 1500);
    const int forced = extent("Ｗ").cx;
    select("ＭＳ 明朝", -3000);
    EXPECT_EQ(extent("Ｗ").cx, forced);
    select("ＭＳ 明朝", -3000, -3000);
    EXPECT_EQ(extent("Ｗ").cx, 2 * forced) << "the sign has no meaning";

    // 904 of 2048 is the average width of the western face that all reports use.
    select("Arial", -2048, 904);
    const int natural = extent("W").cx;
    select("Arial", -2048);
    EXPECT_EQ(extent("W").cx, natural);
    // At an em of 2048 pixels one pixel is one unit of the 2048 in the em, so the extent is the
    // advance in the font's own units, free of rounding.
    EXPECT_EQ(natural, 1933);
}

TEST_F(FontTest, CellAndCharacterHeight) {
    // A cell of 100 splits into 81 above the baseline and 19 below. With 10 of internal leading,
    // 90 pixels remain for the em; the negative height further down makes the em 100 and lets the
    // cell grow beyond it.
    select("Arial", 100);
    TEXTMETRIC m = metrics();
    EXPECT_EQ(m.tmHeight, 100);
    EXPECT_EQ(m.tmAscent, 81);
    EXPECT_EQ(m.tmDescent, 19);
    EXPECT_EQ(m.tmInternalLeading, 10);
    EXPECT_EQ(m.tmCharSet, ANSI_CHARSET);
    select("Arial", -100);
    m = metrics();
    EXPECT_EQ(m.tmHeight - m.tmInternalLeading, 100);
    EXPECT_GT(m.tmHeight, 100);
}

TEST_F(FontTest, ExtentsDoNotTurn) {
    select("Times New Roman", 40);
    const SIZE level = extent("Report");
    // The line now runs straight up the page, yet the extent is still told along the line and
    // across it, so width and height do not change places.
    select("Times New Roman", 40, 0, 900);
    EXPECT_EQ(extent("Report").cx, level.cx);
    EXPECT_EQ(extent("Report").cy, level.cy);
}

TEST_F(FontTest, NamesOfSubstitutesAreTold) {
    for (const char* face : {"Arial", "Times New Roman", "Courier New", "IPA明朝", "IPAMincho"}) {
        select(face, 20);
        EXPECT_EQ(faceInUse(), face);
    }
    // A name that nothing answers to must not be echoed as if it were there; the face really used
    // is told, and it can still measure text.
    for (const char* face : {"CN-EAN128S", "No such face", "存在しない明朝"}) {
        select(face, 20);
        EXPECT_NE(faceInUse(), face);
        EXPECT_GT(extent("A").cx, 0);
    }
    // With room for two bytes the name is cut to "A" and its terminator, and the result counts
    // both. The third byte keeps its 9, which shows that nothing was written past the room given.
    char shortRoom[3] = {9, 9, 9};
    select("Arial", 20);
    EXPECT_EQ(GetTextFaceA(dc, 2, shortRoom), 2);
    EXPECT_STREQ(shortRoom, "A");
    EXPECT_EQ(shortRoom[2], 9);
}

TEST_F(FontTest, TablesAreThoseOfTheFaceInUse) {
    select("@ＭＳ 明朝", 100);
    OUTLINETEXTMETRIC outline;
    ASSERT_TRUE(GetOutlineTextMetricsA(dc, sizeof outline, &outline));
    EXPECT_EQ(outline.otmTextMetrics.tmAscent + outline.otmTextMetrics.tmDescent, 100);

    const auto table = [this](const char* name) {
        // A table tag is its four characters packed with the first in the highest byte, as in the
        // font file. The blank in "cvt " therefore counts.
        return fontFace(dc)->table(
            static_cast<std::uint32_t>(name[0] << 24 | name[1] << 16 | name[2] << 8 | name[3]));
    };
    const std::span<const std::uint8_t> head = table("head");
    ASSERT_EQ(head.size(), 54u);
    // Bytes 18 and 19 of "head" hold the units per em, high byte first. Agreement with otmEMSquare
    // shows that table and metrics come from one face.
    EXPECT_EQ(head[18] << 8 | head[19], outline.otmEMSquare);
    EXPECT_TRUE(table("none").empty());
    for (const char* needed : {"maxp", "cvt ", "fpgm", "glyf", "hhea", "hmtx", "loca", "name",
                               "post", "prep", "cmap", "OS/2"})
        EXPECT_FALSE(table(needed).empty()) << needed;
}

TEST_F(FontTest, FamiliesComeOnceInOneOrderWithVerticalTwins) {
    std::vector<std::string> first, second;
    std::map<std::string, int> count;
    EnumFontFamiliesA(dc, nullptr,
                      [&](const LOGFONT& font, const TEXTMETRIC* m, std::uint32_t type) {
                          EXPECT_TRUE(m);
                          first.push_back(utf8From932(font.lfFaceName));
                          ++count[first.back()];
                          EXPECT_TRUE(type == TRUETYPE_FONTTYPE || first.back() != "Arial");
                          return 1;
                      });
    EnumFontFamiliesA(dc, nullptr, [&](const LOGFONT& font, const TEXTMETRIC*, std::uint32_t) {
        second.push_back(utf8From932(font.lfFaceName));
        // Returning 0 ends the enumeration, so exactly three names arrive: 1 is returned after the
        // first and second, 0 after the third. They must be the first three of the full run.
        return second.size() < 3 ? 1 : 0;
    });
    EXPECT_EQ(second, std::vector(first.begin(), first.begin() + 3));
    for (const char* name :
         {"ＭＳ 明朝", "@ＭＳ 明朝", "ＭＳ ゴシック", "Arial", "Times New Roman"})
        EXPECT_EQ(count[name], 1) << name;
    EXPECT_FALSE(count.contains("@Arial"));
    // As many different names as calls means that no family came twice. A name missing above would
    // also show here, since count[name] adds it.
    EXPECT_EQ(count.size(), first.size());
}

// Pixels of a page that is not white, as the box around the ink and its count.
class PageTest : public FontTest {
  protected:
    static constexpr int kSide = 200;
    PageTest() {
        SelectObject(dc, bitmap);
        clear();
        SetBkMode(dc, TRANSPARENT);
    }
    ~PageTest() override { DeleteObject(bitmap); }
    void clear() {
        const RECT all{0, 0, kSide, kSide};
        FillRect(dc, &all, GetStockObject(WHITE_BRUSH));
    }
    void write(int x, int y, std::string_view bytes) {
        EXPECT_TRUE(TextOutA(dc, x, y, bytes.data(), static_cast<int>(bytes.size())));
    }
    std::vector<std::uint32_t> page() const {
        // The view is fetched anew for each copy. The top byte of a pixel is masked off because
        // only the colour matters: white is 0xFFFFFF whatever that byte holds.
        const PixelView view = findDc(dc)->canvas->pixels();
        std::vector<std::uint32_t> copy;
        for (int y = 0; y < kSide; ++y)
            for (int x = 0; x < kSide; ++x) copy.push_back(view.row(y)[x] & 0xFFFFFF);
        return copy;
    }
    RECT inkBox() const {
        // Starts inside out, so a page without ink gives left 200 and right 0; tests use that to
        // tell whether anything was drawn. Right and bottom lie one past the last ink pixel.
        RECT box{kSide, kSide, 0, 0};
        const auto pixels = page();
        for (int y = 0; y < kSide; ++y)
            for (int x = 0; x < kSide; ++x)
                if (pixels[y * kSide + x] != 0xFFFFFF)
                    box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x + 1),
                           std::max(box.bottom, y + 1)};
        return box;
    }

    const HBITMAP bitmap = CreateBitmap(kSide, kSide, 1, 32, nullptr);
};

TEST_F(PageTest, LinesTurnAboutTheTopLeftOfTheCell) {
    // An opaque background fills the whole cell with blue, so the ink box is the box of the line
    // and not that of the letters. Six half-width letters at height 20 make it 60 by 20; at 900 it
    // rises from the point written to, giving x 100 to 120 and y 40 to 100.
    SetBkMode(dc, OPAQUE);
    SetBkColor(dc, RGB(0, 0, 255));
    struct Case {
        int escapement;
        RECT box;
    };
    for (auto [escapement, box] :
         {Case{0, {100, 100, 160, 120}}, Case{900, {100, 40, 120, 100}},
          Case{1800, {40, 80, 100, 100}}, Case{2700, {80, 100, 100, 160}}}) {
        clear();
        select("ＭＳ ゴシック", 20, 0, escapement);
        write(100, 100, "ABCDEF");
        const RECT ink = inkBox();
        EXPECT_EQ(ink.left, box.left) << escapement;
        EXPECT_EQ(ink.top, box.top) << escapement;
        EXPECT_EQ(ink.right, box.right) << escapement;
        EXPECT_EQ(ink.bottom, box.bottom) << escapement;
    }
}

TEST_F(PageTest, VerticalFaceStandsUprightInATurnedLine) {
    select("ＭＳ 明朝", 60);
    write(100, 100, "\x8A\xBF");  // 漢
    const auto plain = page();
    clear();
    select("@ＭＳ 明朝", 60, 0, 2700);
    // At 2700 the line runs down and its cell lies left of the starting point. Starting at x 160
    // puts the 60 pixel cell at 100 to 160 both ways, just where the level one stood.
    write(160, 100, "\x8A\xBF");
    EXPECT_EQ(page(), plain);

    // The comma moves to the upper right of its cell.
    clear();
    write(160, 100, "\x81\x41");
    EXPECT_GT(inkBox().left, 130);
    EXPECT_LT(inkBox().bottom, 130);

    // Latin letters lie on their side.
    clear();
    write(160, 100, "I");
    EXPECT_GT(inkBox().right - inkBox().left, inkBox().bottom - inkBox().top);
}

TEST_F(PageTest, GreyOnlyWhereAskedFor) {
    select("ＭＳ 明朝", 40);
    const auto greys = [this] {
        int count = 0;
        // Black text on a white page without smoothing leaves only those two values, so any third
        // colour is a grey edge.
        for (std::uint32_t pixel : page()) count += pixel != 0 && pixel != 0xFFFFFF;
        return count;
    };
    write(10, 10, "\x8A\xBF\x8E\x9A");
    EXPECT_EQ(greys(), 0);
    clear();
    setTextSmoothing(dc, true);
    write(10, 10, "\x8A\xBF\x8E\x9A");
    EXPECT_GT(greys(), 100);
}

TEST_F(PageTest, CodesWithoutACharacterLookAlike) {
    select("ＭＳ 明朝", 100);
    write(0, 0, "\xF8\xFE");
    // The page for a missing character serves as the pattern. The check for ink guards against all
    // of these codes agreeing merely because nothing was drawn.
    const auto missing = page();
    EXPECT_LT(inkBox().left, inkBox().right);
    for (const char* code : {"\xF8\xFF", "\xF0\x7F", "\x85\x40"}) {
        clear();
        write(0, 0, code);
        EXPECT_EQ(page(), missing);
    }
    clear();
    const auto empty = page();
    write(0, 0, "\xF0\x40\xF9\xFC");  // for characters of the user, who has none
    EXPECT_EQ(page(), empty);
    EXPECT_TRUE(hasGlyph(dc, U'漢'));
    EXPECT_FALSE(hasGlyph(dc, 0xE000));
}

TEST_F(PageTest, UserCharactersComeFromTheirOwnFont) {
    const auto drawsTheLetter = [this] {
        const ox::test::TempFolder folder;
        // The variable has to be set before the first use of a font here, since a setting once
        // read would not be read again.
        const std::string settings =
            ox::test::settingsWithUserFont(folder.path(), "Courier New", 'H' - 29);
        ::setenv("OXELREPORT_SETTINGS", settings.c_str(), 1);
        select("Courier New", 100);
        write(0, 0, "H");
        const auto letter = page();
        clear();
        write(0, 0, "\xF0\x40");
        return hasGlyph(dc, 0xE000) && page() == letter;
    };
    // The setting is read once in a process.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    // The threadsafe style starts the test program afresh for the child, so the setting is unread
    // there and the variable does not reach other tests. The lambda returns before std::exit,
    // which would not unwind its locals, so the folder object is destroyed properly.
    EXPECT_EXIT(std::exit(drawsTheLetter() ? 0 : 1), testing::ExitedWithCode(0), "");
}

TEST_F(PageTest, ClustersAreOneCharacter) {
    const auto draw = [this](std::u16string_view text) {
        clear();
        EXPECT_TRUE(TextOutW(dc, 20, 20, text.data(), static_cast<int>(text.size())));
        return page();
    };
    const HFONT font = CreateFontA(60, 0, 0, 0, FW_NORMAL, 0, 0, 0, DEFAULT_CHARSET, 0, 0, 0, 0,
                                   cp932FromUtf8("ＭＳ 明朝").c_str());
    const auto width = [font](std::u16string_view text) { return FontRuler(font).extent(text).cx; };
    SelectObject(dc, font);
    // The combining mark must give the same pixels as the ready-made character. か with U+309A has
    // no such single character, so there only a changed picture and the width of one cell can be
    // checked.
    EXPECT_EQ(draw(u"は\u3099"), draw(u"ば"));
    EXPECT_NE(draw(u"か\u309A"), draw(u"か"));
    EXPECT_EQ(width(u"か\u309A"), 60);
    EXPECT_EQ(width(u"葛\U000E0100"), 60);
    // This character takes two UTF-16 units, a surrogate pair, but must measure as one cell of 60
    // and not two.
    EXPECT_EQ(width(u"\U00020B9F"), 60);

    // They lie on their side in a vertical face like all others.
    const auto pair = draw(u"\U00020B9F");
    select("@ＭＳ 明朝", 60);
    // Freed only now because the width lambda holds this handle, and after select has put another
    // font into the context.
    DeleteObject(font);
    EXPECT_NE(draw(u"\U00020B9F"), pair);
}

// Japanese faces have the characters of the standards; names go beyond them.
TEST_F(PageTest, RareCharactersOfNamesShowInEveryFace) {
    const auto draw = [this](const char* face, std::u16string_view text) {
        clear();
        select(face, 100);
        EXPECT_TRUE(TextOutW(dc, 20, 20, text.data(), static_cast<int>(text.size())));
        return page();
    };
    const auto own = draw("SimSun-ExtB", u"𠮷");
    EXPECT_EQ(faceInUse(), "SimSun-ExtB");
    EXPECT_TRUE(hasGlyph(dc, U'𠮷'));
    EXPECT_NE(own, draw("SimSun-ExtB", u"\uFFFF"));
    for (const char* face : {"ＭＳ 明朝", "ＭＳ ゴシック", "Arial"}) {
        // U+FFFF is not a character, so it shows the missing glyph. A different picture means that
        // a real glyph was found, although hasGlyph still denies that the selected face has it.
        EXPECT_NE(draw(face, u"𠮷"), draw(face, u"\uFFFF")) << face;
        EXPECT_FALSE(hasGlyph(dc, U'𠮷'));
    }
}

TEST_F(PageTest, OutlinesJoinAnOpenPath) {
    select("Arial", 80);
    BeginPath(dc);
    write(10, 10, "O");
    EndPath(dc);
    EXPECT_EQ(inkBox().right, 0) << "nothing is painted yet";
    SelectObject(dc, GetStockObject(BLACK_BRUSH));
    // Without a pen only the inside is painted, so the filled path can be compared with written
    // text; a stroke would thicken the letter.
    SelectObject(dc, GetStockObject(NULL_PEN));
    EXPECT_TRUE(StrokeAndFillPath(dc));
    const auto filled = page();
    clear();
    write(10, 10, "O");
    const auto written = page();
    int different = 0;
    for (std::size_t i = 0; i < filled.size(); ++i) different += filled[i] != written[i];
    EXPECT_LT(different, 40) << "only edge pixels may differ";
    // Row 50 crosses the middle of the O: x 17 lies in its left stroke and x 40 in the hole.
    // Contours filled separately would paint the hole as well.
    EXPECT_NE(filled[(10 + 40) * kSide + 17], 0xFFFFFFu);
    EXPECT_EQ(filled[(10 + 40) * kSide + 40], 0xFFFFFFu) << "the hole stays open";
}

TEST_F(PageTest, GlyphsTooLargeToKeepAreClippedAndAlike) {
    select("Arial", 3000);
    write(-600, -600, "H");
    // Far beyond the bitmap and close to the largest int. Nothing can show, but the call still has
    // to succeed.
    EXPECT_TRUE(TextOutA(dc, 2000000000, 2000000000, "H", 1));
}

TEST(FontThreads, MeasureAndDrawAtTheSameTime) {
    std::vector<std::thread> threads;
    // Sized before a thread starts, since each thread keeps a reference to its own element and a
    // growing vector would move them.
    std::vector<std::vector<std::uint32_t>> pages(6);
    for (auto& page : pages)
        threads.emplace_back([&page] {
            const HDC dc = CreateCompatibleDC(0);
            const HBITMAP bitmap = CreateBitmap(400, 400, 1, 32, nullptr);
            SelectObject(dc, bitmap);
            setTextSmoothing(dc, true);
            // Each thread goes through the same twelve fonts, sizes 20 to 31, turned by 30 degrees
            // more each time, so the threads ask for the same glyphs at the same moment.
            for (int i = 0; i < 12; ++i) {
                const std::string face = cp932FromUtf8(i % 2 ? "@ＭＳ Ｐ明朝" : "ＭＳ Ｐゴシック");
                const HFONT font = CreateFontA(20 + i, 0, 300 * i, 0, 700, i % 3 == 0, 0, 0, 1, 0,
                                               0, 0, 0, face.c_str());
                const HGDIOBJ old = SelectObject(dc, font);
                const std::string text = cp932FromUtf8("同時に書く「文字」ABC");
                SIZE size;
                GetTextExtentPoint32A(dc, text.data(), static_cast<int>(text.size()), &size);
                TextOutA(dc, 200, size.cy * i, text.data(), static_cast<int>(text.size()));
                // The earlier font goes back into the context before this one is deleted.
                SelectObject(dc, old);
                DeleteObject(font);
            }
            const PixelView view = findDc(dc)->canvas->pixels();
            // Copied while the context still exists, as the view points into its canvas. The copy
            // takes the rows as lying one after another without gaps.
            page.assign(view.data, view.data + 400 * 400);
            DeleteDC(dc);
            DeleteObject(bitmap);
        });
    for (auto& thread : threads) thread.join();
    for (const auto& page : pages) EXPECT_EQ(page, pages[0]);
}

}  // namespace
}  // namespace platform::inline oxlayer
