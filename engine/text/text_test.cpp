#include "engine/output/text_state.h"
#include "engine/text/object_text.h"

#include <gmock/gmock.h>

#include <cstring>
#include <functional>

#include "engine/text/arabic.h"
#include "engine/text/char_writer.h"
#include "engine/text/test_page.h"
#include "engine/text/text_chars.h"

using namespace ox;
using testing::ElementsAre;

namespace {

// Stores a text over as many records as it needs; its first record is the result.
template <RecordKind kind>
auto& store(SectionSlot& section, std::string_view text) {
    // Rounds up, so a text of exactly kTextPiece bytes takes one record and one byte more takes
    // two. The text must not be empty: it would get no record, but the first one is written below
    // in any case.
    const auto count = static_cast<std::int32_t>((text.size() + kTextPiece - 1) / kTextPiece);
    section.resize(kind, count);
    auto records = section.records<kind>();
    for (std::int32_t i = 0; i < count; ++i) {
        records[i].valid = 1;
        const std::string_view piece = text.substr(std::size_t(i) * kTextPiece, kTextPiece);
        // The last piece may be shorter than the field, so only its own bytes are copied and no
        // terminator is added.
        std::memcpy(records[i].text, piece.data(), piece.size());
    }
    // Only the first record knows the length, in bytes and for all pieces together. It has to fit
    // into 16 bits with a sign.
    records[0].textLen = static_cast<std::int16_t>(text.size());
    return records[0];
}

TEST(StoredText, IsJoinedFromItsRecords) {
    // The text has 37 bytes: 31 digits, the line break at offsets 31 and 32, then "last". The join
    // must neither lose nor double anything at the seam of two records.
    SectionSlot section;
    const std::string text = "0123456789012345678901234567890\r\nlast";
    auto& record = store<TEXT>(section, text);
    EXPECT_EQ(joinTextString(section, TEXT, 0), text);
    // store() returns a reference into the section, so this changes the stored record and the next
    // join sees it.
    record.lineFeed = 2;  // a single line
    EXPECT_EQ(joinTextString(section, TEXT, 0), "0123456789012345678901234567890last");
    EXPECT_EQ(joinTextString(section, TEXT, 7), "");

    // Five UTF-16 units are stored as ten raw bytes; the unicode flag makes the reader take them
    // as units again.
    constexpr std::u16string_view kWide = u"縦と横\r\n";
    const std::string bytes(reinterpret_cast<const char*>(kWide.data()), kWide.size() * 2);
    store<TEXT2>(section, bytes).unicode = 1;
    EXPECT_EQ(joinText2StringW(section, 0), kWide);
}

// The items are separated by tabs. A tab with nothing behind it still means that there is a mask,
// an empty one. Without a tab the result is false, yet the string is overwritten with the whole
// text, so callers must go by the result.
TEST(StoredText, TheMaskOfAFieldIsItsSecondItem) {
    SectionSlot section;
    std::string mask;
    store<DATA2>(section, "amount\t###,##0\t\t\t0");
    EXPECT_TRUE(getDataMask(section, DATA2, 0, mask));
    EXPECT_EQ(mask, "###,##0");
    store<DATA2>(section, "name\t");
    EXPECT_TRUE(getDataMask(section, DATA2, 0, mask));
    EXPECT_EQ(mask, "");
    store<DATA2>(section, "name");
    EXPECT_FALSE(getDataMask(section, DATA2, 0, mask));
    EXPECT_EQ(mask, "name");
}

// ASCII and half-width kana count 1, kanji and kana 2, also a kanji that is a surrogate pair: 1 +
// 1 + 2 + 2 = 6. Combining marks, zero-width characters and variation selectors add nothing.
// leftByWidthW stops before the character that would pass the limit: of three kana in 5 cells two
// remain, as the third would need 6. A surrogate pair is dropped whole.
TEST(TextWidths, CountHalfWidthCells) {
    EXPECT_EQ(widthOfW(u"aｱあ𩸽"), 6);
    EXPECT_EQ(widthOfW(u"¥é\u00A0×"), 5);
    EXPECT_EQ(widthOfW(u"\uFEFFか\u3099\u200B葛\U000E0102"), 4);
    EXPECT_EQ(leftByWidthW(u"あいう", 5), u"あい");
    EXPECT_EQ(leftByWidthW(u"aあい", 4), u"aあ");
    EXPECT_EQ(leftByWidthW(u"𩸽", 1), u"");
}

// Three characters remain: the kana with its voicing mark, the kanji with its variation selector,
// and the e with its accent. The zero-width space and the word joiner yield none. Each takes one
// slot, so a mark does not widen the line.
TEST(TextChars, InvisibleOnesAreNoneAndMarksBelongToTheirLetter) {
    const auto chars =
        splitCharacters(u"\u200Bか\u3099\u2060葛\U000E0102e\u0301", TextSource::kUnits);
    ASSERT_EQ(chars.size(), 3U);
    for (const TextChar& c : chars) EXPECT_EQ(c.slots, 1U) << c.start;
}

// The letters come out in the order in which they are drawn from left to right. In the second case
// alef, beh, 12, teh becomes teh, 12, beh, alef: the run is reversed, but the digits inside keep
// their order. A vowel mark stays behind its own letter, and text without Arabic is unchanged.
TEST(ArabicText, WordsAreTurnedRoundButNotTheirNumbers) {
    EXPECT_EQ(reorderArabicText(u"No. \u0627\u0628\u062A 漢"), u"No. \u062A\u0628\u0627 漢");
    EXPECT_EQ(reorderArabicText(u"\u0627\u062812\u062A"), u"\u062A12\u0628\u0627");
    EXPECT_EQ(reorderArabicText(u"\u0627\u064E\u0628"), u"\u0628\u0627\u064E");  // with a mark
    EXPECT_EQ(reorderArabicText(u"12 abc"), u"12 abc");
}

// The list holds pairs of a face and its substitute, with "*" standing for every other face.
// Quotes keep a comma inside a name. No match gives an empty string.
TEST(PdfSubstitutes, AreFoundByFaceOrForAll) {
    EXPECT_EQ(substituteFace("Arial,B,*,\"C, D\"", "Arial"), "B");
    EXPECT_EQ(substituteFace("Arial,B,*,\"C, D\"", "Other"), "C, D");
    EXPECT_EQ(substituteFace("Arial,B", "Other"), "");
    EXPECT_EQ(substituteFace("", "Other"), "");
}

// The ends of the lines of a page, in tenths of a millimetre.
std::vector<std::int32_t> lineEnds(const GreyPage& page, double lineHeight, std::size_t lines) {
    // Works only for a page 100 mm wide with a frame that begins 5 mm from the top, as both
    // numbers are built in. Each band leaves out 1 mm at its top and bottom, so that ink of the
    // neighbouring lines does not count. With 800 pixels across, a line that ends at pixel 616
    // gives 770, that is 77 mm.
    std::vector<std::int32_t> ends;
    const double perMm = page.width / 100.0;
    for (std::size_t line = 0; line < lines; ++line) {
        const auto y = [&](double mm) { return static_cast<std::int32_t>((5 + mm) * perMm); };
        const double top = static_cast<double>(line) * lineHeight;
        const platform::RECT ink = page.ink({0, y(top + 1), page.width, y(top + lineHeight - 1)});
        ends.push_back(static_cast<std::int32_t>(ink.right * 10 / perMm));
    }
    return ends;
}

// The PDF is the reference, and the pictures have to end each of the first 20 lines at the same
// place. The tolerance is 1.2 mm, less than the 1.85 mm of a half-width cell, so a break that
// moves by even one narrow character is noticed.
TEST(TextBlock, BreaksAlikeOnEveryOutput) {
    Text2Record record = TestPage::frame(5, 5, 72.3, 90);
    record.kinsoku = 1;
    record.bold = 1;  // small signs leave ink, too
    std::u16string text;
    // The growing run of x, from none to six, shifts the sentences against the line ends, so that
    // breaks fall on different characters.
    for (int i = 0; i < 30; ++i)
        text += u"改行の位置は、Resolutionによらない。(" + std::u16string(i % 7, u'x') + u")";
    constexpr double kLineHeight = 10.5 * 25.4 / 72;

    TestPage pdf(100, 100, 600, OutputKind::kPdf);
    pdf.draw(record, text);
    const auto expected = lineEnds(greyPdf(pdf.finishPdf()), kLineHeight, 20);
    for (const std::int32_t dpi : {96, 203, 600}) {
        TestPage page(100, 100, dpi);
        page.draw(record, text);
        const auto ends = lineEnds(greyPicture(page), kLineHeight, 20);
        for (std::size_t line = 0; line < ends.size(); ++line)
            EXPECT_NEAR(ends[line], expected[line], 12) << "line " << line << " at " << dpi;
    }
}

// Draws each stored object through its own function and compares the pixels with those of the
// expected text drawn directly. Without a value, DATA and DATA2 show the mask, which is the second
// item of the stored text; with one they show the value.
TEST(ObjectText, IsThatOfTheObjectOrItsValue) {
    constexpr std::u16string_view kStored = u"縦と横ABC\t#,##0";
    const std::string bytes = platform::cp932FromUtf16(kStored);
    const std::string wideBytes(reinterpret_cast<const char*>(kStored.data()), kStored.size() * 2);
    const DataValue narrow{u"値\r\n12", TextSource::kBytes};
    const DataValue wide{u"𩸽\r\n12", TextSource::kUnits};

    const Text2Record frame = TestPage::frame(5, 5, 40, 10);
    using Draw = std::function<void(OutputContext&)>;
    struct Case {
        std::u16string_view shown;
        std::string_view stored;
        Draw draw;
    };
    // Assigns only the TextRecord part, so the fields that DataRecord or Data2Record add keep
    // their defaults while frame and font equal those of the expected page.
    const auto record = [&]<class Record>(Record record) {
        static_cast<TextRecord&>(record) = frame;
        return record;
    };
    // The returned function keeps the pointer, not the value, so narrow and wide must live until
    // the cases have run.
    const auto data = [&](const DataValue* value, std::uint8_t lineFeed = 0) -> Draw {
        return [=](OutputContext& context) {
            DataRecord field = record(DataRecord{});
            field.lineFeed = lineFeed;
            drawDataObjectString(context, 0, field, value);
        };
    };
    const auto data2 = [&](const DataValue* value) -> Draw {
        return [=](OutputContext& context) {
            drawData2ObjectString(context, 0, record(Data2Record{}), value);
        };
    };
    const auto text2 = [&](std::int16_t unicode) -> Draw {
        return [=](OutputContext& context) {
            Text2Record text = frame;
            text.unicode = unicode;
            drawText2ObjectString(context, 0, text);
        };
    };
    // The line break in a value is CR LF and is drawn like a single LF. With lineFeed 2 it is
    // dropped, and "12" follows on the same line.
    const Case cases[] = {
        {kStored, bytes, [&](OutputContext& context) { drawTextObjectString(context, 0, frame); }},
        {kStored, bytes, text2(0)},
        {kStored, wideBytes, text2(1)},
        {u"#,##0", bytes, data(nullptr)},
        {u"#,##0", bytes, data2(nullptr)},
        {u"値\n12", bytes, data(&narrow)},
        {u"値12", bytes, data(&narrow, 2)},
        {u"𩸽12", bytes, data(&wide, 2)},
        {u"𩸽\n12", bytes, data2(&wide)},
    };
    for (const Case& c : cases) {
        TestPage expected(50, 20, 96);
        expected.draw(frame, c.shown);
        TestPage page(50, 20, 96);
        page.draw(frame, u"");  // selects the font
        SectionSlot& section = page.context.form.section();
        // The same bytes go into all four kinds; the draw function of the case reads the one it is
        // for.
        store<TEXT>(section, c.stored);
        store<DATA>(section, c.stored);
        store<TEXT2>(section, c.stored);
        store<DATA2>(section, c.stored);
        c.draw(page.context);
        EXPECT_EQ(page.pixels(), expected.pixels()) << platform::utf8FromUtf16(c.shown);
    }
}

// What a PDF reader finds on the page.
std::string textOf(TestPage& page) {
    // The reader is another process and needs a complete file: the temporary stream closes it at
    // the end of its statement, before popen runs. At most 10000 bytes of the answer are kept.
    const std::string path = testing::TempDir() + "ox_text.pdf";
    std::ofstream(path, std::ios::binary) << page.finishPdf();
    FILE* reader = popen(("pdftotext -raw " + path + " -").c_str(), "r");
    std::string text(10000, '\0');
    text.resize(std::fread(text.data(), 1, text.size(), reader));
    pclose(reader);
    std::remove(path.c_str());
    return text;
}

// Drops blanks, line breaks and other control characters and sorts the rest, since a reader may
// find the pieces of a page in another order. "1,234 円" becomes ",1234円". A lost or doubled digit
// is still noticed, a changed order is not.
std::u16string sortedInk(std::u16string text) {
    std::erase_if(text, [](char16_t c) { return c <= u' ' || c == u'\u3000'; });
    std::ranges::sort(text);
    return text;
}

// Draws on a PDF page and checks that the ink stays within the frame, with one pixel of tolerance.
// If whole is set, every character must be found in the PDF as well. The picture of the PDF has
// 144 pixels to the inch, so twips are divided by 10. An angle of 270 needs the "@" face, whose
// letters are turned for vertical lines.
void expectInFrame(const Text2Record& record, std::u16string_view text, bool whole = true) {
    TestPage page(100, 100, 600, OutputKind::kPdf);
    const bool vertical = record.angle == 270;
    page.draw(record, text, vertical ? u"@ＭＳ 明朝" : u"ＭＳ 明朝");
    if (whole) {
        EXPECT_EQ(sortedInk(platform::utf16FromUtf8(textOf(page))),
                  sortedInk(std::u16string(text)));
    }
    // Finishes the page again after textOf() has done so; the helper relies on finishPdf() giving
    // the document each time.
    const GreyPage look = greyPdf(page.finishPdf());
    const platform::RECT ink = look.ink({0, 0, look.width, look.height});
    const auto pixels = [](std::int32_t twips) { return twips / 10; };
    EXPECT_GE(ink.left, pixels(record.sx) - 1);
    EXPECT_GE(ink.top, pixels(record.sy) - 1);
    EXPECT_LE(ink.right, pixels(record.sx + record.width) + 1);
    EXPECT_LE(ink.bottom, pixels(record.sy + record.height) + 1);
}

// Where texts are cut at their frames, such a text is shown as elsewhere.
void expectWholeWhenClipped(const Text2Record& record, std::u16string_view text,
                            std::u16string_view face = u"ＭＳ 明朝") {
    // Draws the text without and with clipping. Equal pixels mean that clipping took nothing away,
    // so no ink lay outside the area that is kept.
    std::vector<std::uint8_t> looks[2];
    for (const bool clip : {false, true}) {
        TestPage page(60, 60, 96);
        page.context.form.header.clipTextToFrame = clip;
        page.draw(record, text, face);
        looks[clip] = page.pixels();
    }
    EXPECT_TRUE(looks[0] == looks[1]);
}

// Two letters of 3.7 mm fill a line of 8 mm. The full stop and the bracket behind そこ may not begin
// the next one, so they hang out of the frame, and clipping must not cut them. This is tried with
// four alignments, across and down.
TEST(TextBlock, SignsThatMayNotBeginALineHangOutWhole) {
    for (std::int16_t align = 0; align < 4; ++align) {
        for (const bool vertical : {false, true}) {
            SCOPED_TRACE(std::to_string(align) + (vertical ? " down" : " across"));
            Text2Record record =
                vertical ? TestPage::frame(20, 20, 20, 8) : TestPage::frame(20, 20, 8, 20);
            record.kinsoku = record.wordWrap = 1;
            record.align = align;
            record.direction = vertical;
            expectWholeWhenClipped(record, u"そこ。」\nはい。");
        }
    }
    // Nothing comes closer together for them.
    TestPage page(60, 60, 96);
    // The frame ends at 28 mm. The ink of the bracket must reach beyond that, which it would not
    // do if the three letters were squeezed into the frame.
    Text2Record record = TestPage::frame(20, 20, 8, 20);
    record.kinsoku = record.bold = 1;
    page.draw(record, u"はい）");
    const auto pixels = [](double mm) { return static_cast<std::int32_t>(mm * 96 / 25.4); };
    EXPECT_GT(greyPicture(page).ink({0, 0, page.width(), page.height()}).right, pixels(28));
}

// The frame has room for about six and a half half-width cells, fewer than any of these codes
// needs. None may lose its end, as what is left would read as another number.
TEST(TextBlock, CodesKeepTheirEndInANarrowFrame) {
    Text2Record record = TestPage::frame(20, 20, 12, 9);
    for (const std::u16string_view text :
         {u"1,234,567", u"￥1,234,567-", u"  1,234,567個", u"1,234,567 円", u"(１，２３４，５６７)",
          u"$12,345,678.90\r\n", u"03-1234-5678", u"2026/10/12 10:30", u"丸の内1-2-34", u"R8.10.12",
          u"12,345-", u"INV-2026-0412/A"}) {
        SCOPED_TRACE(platform::utf8FromUtf16(text));
        // Line feed, alignment and pitch change from text to text, each with a cycle of its own,
        // so that many combinations occur without a loop for each. Each text is then drawn across,
        // in upright columns and turned by 270 degrees.
        record.lineFeed = (record.lineFeed + 2) % 5;
        record.align = (record.align + 1) % 4;
        record.charPitch = record.charPitch == 127 ? 130 : 127;
        record.direction = record.angle = 0;
        expectInFrame(record, text);
        record.direction = 1;  // upright
        expectInFrame(record, text);
        record.angle = 270;
        expectInFrame(record, text);
    }
}

TEST(TextBlock, LongNumbersKeepTheirEndInAFrameOfHalfTheirLength) {
    constexpr std::u16string_view kPayment = u"91012345678901234567890123456789012345678942";
    constexpr std::u16string_view kAccount = u"GB29 NWBK 6016 1331 9268 19";
    // The 44 digits need 81.5 mm, so 42 mm is just over half of that. The account number has 27
    // cells and needs 50 mm. A height of 5 mm leaves no room for a second line, so the end has to
    // get into the first.
    for (const auto& [text, width] : {std::pair{kPayment, 79}, {kPayment, 42}, {kAccount, 47}}) {
        Text2Record record = TestPage::frame(10, 20, width, 5);
        for (record.lineFeed = 0; record.lineFeed < 5; ++record.lineFeed)
            expectInFrame(record, text);
    }
}

// The counterpart of the test above. These 43 cells need 79.6 mm, a little more than twice the
// frame, and with more than 24 characters TextRoom takes the text for a list that breaks. A line
// is 14 pixels high here, so 6 more prove a second one.
TEST(TextBlock, LongTextsBreakWhereTheyHaveRoom) {
    TestPage page(100, 60, 96);
    page.draw(TestPage::frame(20, 20, 39, 9), u"10:00 開場 11:00 開演 12:30 休憩 13:30 再開");
    const platform::RECT ink = greyPicture(page).ink({0, 0, page.width(), page.height()});
    EXPECT_GT(ink.bottom - ink.top, 14 + 6);
}

TEST(TextBlock, ANameHasTheRoomOfTheBlanksInFrontOfIt) {
    constexpr std::u16string_view kName = u"          山田　太郎";
    Text2Record record = TestPage::frame(20, 20, 0, 5);
    for (record.lineFeed = 0; record.lineFeed < 5; ++record.lineFeed) {
        // The name takes 10 cells and the blanks another 10. In each of these widths the name fits
        // but not all the blanks, so they have to give way.
        for (const std::int32_t cells : {10, 11, 19}) {
            record.width = cells * record.fontSize;
            expectInFrame(record, kName);
        }
        // Of one that is too long the beginning is shown.
        TestPage page(60, 60, 96, OutputKind::kPdf);
        record.width = 5 * record.fontSize;
        page.draw(record, kName);
        EXPECT_THAT(textOf(page), testing::StartsWith("山田"));
    }
}

TEST(TextBlock, AmountsOfOneMaskEndAtOnePlace) {
    const auto expectInLine = [](const Text2Record& record) {
        std::vector<std::int32_t> ends;
        // All four are 10 cells long, as one mask makes them, and end in the same digit, so that
        // the margin inside the last glyph is equal and the right ends can be compared.
        for (const std::u16string_view text :
             {u"         4", u"    -1,234", u" 1,234,564", u"-1,234,564"}) {
            TestPage page(60, 30, 300);
            page.draw(record, text);
            const platform::RECT ink = greyPicture(page).ink({0, 0, page.width(), page.height()});
            ends.push_back(ink.right);
            EXPECT_LT(ink.bottom - ink.top, 50);  // one line
        }
        const auto [first, last] = std::ranges::minmax(ends);
        EXPECT_LE(last - first, 3) << record.width;
    };
    // Ten cells need 18.5 mm, so the widths go from far too narrow to more than enough.
    for (double width = 8; width < 24; width += 0.7)
        expectInLine(TestPage::frame(20, 5, width, 5.5));
    // Exactly as wide as the mask, and high enough for several lines: the room below must not
    // tempt the text to break.
    Text2Record asWideAsTheMask = TestPage::frame(20, 5, 0, 15);
    asWideAsTheMask.width = 10 * asWideAsTheMask.fontSize;
    expectInLine(asWideAsTheMask);
}

TEST(TextBlock, ASingleLineHoldsACodeWithinItsFrame) {
    // Ten cells need 18.5 mm.
    Text2Record record = TestPage::frame(20, 20, 17.6, 9);  // half a digit too narrow
    for (record.lineFeed = 2; record.lineFeed < 5; ++record.lineFeed)
        expectInFrame(record, u"2026/10/12");
}

// Numbers of the mask #,##0.## in a column that is a digit too narrow.
TEST(TextBlock, BlanksBehindANumberKeepDecimalPointsInLine) {
    Text2Record record = TestPage::frame(20, 5, 0, 4);
    // Seven cells for texts of eight. The blanks behind the number stand for decimals that are
    // left out, so they must keep their width.
    record.width = 7 * record.fontSize;
    std::vector<std::int32_t> ends;
    for (const std::u16string_view text : {u"   12.55", u"   12.5 ", u"    5   "}) {
        TestPage page(60, 20, 254);
        page.draw(record, text);
        ends.push_back(greyPicture(page).ink({0, 0, page.width(), page.height()}).right);
    }
    // One cell in pixels, 18.5. "12.5 " has one blank behind it and must end one cell before
    // "12.55"; "5   " has three and must end three cells before.
    constexpr double kDigit = 10.5 / 2 * 254 / 72;
    EXPECT_NEAR(ends[0] - ends[1], kDigit, 2);
    EXPECT_NEAR(ends[0] - ends[2], 3 * kDigit, 2);
}

// Frames are so many digits wide and lines high.
TEST(TextBlock, WhatIsSeenKeepsItsPlaceAndItsNumbers) {
    constexpr std::u16string_view kAddress = u"神奈川県横浜市西区みなとみらい15-14-10";
    const std::u16string filled(60, u' ');
    // Heights count lines, and begins and ends are where the ink should start and stop.
    struct Case {
        std::u16string text;
        double width, height;
        std::uint8_t lineFeed;
        std::u16string_view seen;
        double begins, ends;  // digits from the frame's left side
        std::uint8_t wordWrap = 0;
    };
    // Blanks in front stay if there is room, so 東京支店 begins at digit 4. In the fourth case 4
    // blanks and 9 digits do not fit into 10, so the number moves to 0. The address has 38 cells:
    // at a width of about 30 the cut would fall right at its number, so it is narrowed to fit
    // whole; at 20 the cut falls well before the number, and only the beginning is shown.
    const Case cases[] = {
        {u"    東京支店" + filled, 30, 1, 0, u"東京支店", 4, 12},
        {u"  10月分   1,234,500" + filled, 30, 1, 2, u"10月分   1,234,500", 2, 20},
        {u"   1,234,567" + filled, 14.3, 1, 0, u"1,234,567", 3, 12, 1},
        {u"    1,234,567\n税込", 10, 1, 0, u"1,234,567", 0, 9},
        {u"\u3000123 ", 5, 2, 0, u"123", 1, 4},
        {u"金弐拾伍万円", 8, 1, 0, u"金弐拾伍万円", 0, 8},
        {std::u16string(kAddress), 30.5, 1, 2, kAddress, 0, 30.5},
        {std::u16string(kAddress), 31, 1.3, 0, kAddress, 0, 31},
        {std::u16string(kAddress), 20, 1.3, 0, u"神奈川県横浜市西区", 0, 18},
    };
    TestPage page(100, 200, 600, OutputKind::kPdf);
    std::u16string seen;
    Text2Record record = TestPage::frame(10, 0, 0, 0);
    for (const Case& c : cases) {
        // Moves each case down by 720 twips, which are the 72 pixels of the bands measured below.
        record.sy += 720;
        record.width = static_cast<std::int32_t>(c.width * record.fontSize);
        record.height = static_cast<std::int32_t>(c.height * 2 * record.fontSize);
        record.lineFeed = c.lineFeed;
        record.wordWrap = c.wordWrap;
        page.draw(record, c.text);
        seen += c.seen;
    }
    EXPECT_EQ(sortedInk(platform::utf16FromUtf8(textOf(page))), sortedInk(seen));
    const GreyPage look = greyPdf(page.finishPdf());
    std::int32_t top = 0;
    for (const Case& c : cases) {
        // Steps in the same way as record.sy above. The tolerance of 0.4 is less than half a
        // digit, so a text that is off by one cell fails.
        top += 72;
        const platform::RECT ink = look.ink({0, top, look.width, top + 72});
        const double digit = record.fontSize / 10.0, left = record.sx / 10.0;  // pixels
        EXPECT_NEAR((ink.left - left) / digit, c.begins, 0.4) << platform::utf8FromUtf16(c.text);
        EXPECT_NEAR((ink.right - left) / digit, c.ends, 0.4) << platform::utf8FromUtf16(c.text);
    }
}

TEST(TextBlock, ATextOfBlanksLeavesNothing) {
    TestPage page(60, 60, 96);
    Text2Record record = TestPage::frame(20, 20, 5, 8);
    // Without ink the box has its left side at the edge of the page, which is what the check below
    // expects.
    for (record.direction = 0; record.direction < 4; ++record.direction)
        page.draw(record, u" \u3000 \u3000 \u3000 \u3000 \u3000");
    EXPECT_GT(greyPicture(page).ink({0, 0, page.width(), page.height()}).left, page.width() - 1);
}

TEST(TextBlock, ATextAsWideAsItsFrameIsOneLine) {
    for (std::int16_t size = 80; size < 130; size += 5) {
        for (const std::u16string_view text : {u"東京都", u"AB ab"}) {
            Text2Record record = TestPage::frame(20, 5, 0, 20);
            record.fontSize = size;
            // Exactly as wide as the text: six cells of size twips for 東京都. Any rounding up while
            // measuring would push the last letter into a second line.
            record.width = widthOfW(text) * size;
            record.wordWrap = size % 2;
            TestPage page(60, 30, 254);
            page.draw(record, text);
            const platform::RECT ink = greyPicture(page).ink({0, 0, page.width(), page.height()});
            // At 254 dpi a line is about 0.35 * size pixels high and two are 0.7, so half of size
            // lies between them.
            EXPECT_LT(ink.bottom - ink.top, size / 2) << size;
        }
    }
}

// The frame is one digit wide and eight lines high, so the whole number is seen even when it
// breaks and need not be squeezed into 2 mm. More than 7 * 14 pixels of ink prove eight lines.
TEST(TextBlock, DigitsStandBelowEachOtherWhereTheyHaveRoom) {
    TestPage page(60, 60, 96);
    page.draw(TestPage::frame(20, 10, 2, 8 * 3.7), u"12345678");
    const platform::RECT ink = greyPicture(page).ink({0, 0, page.width(), page.height()});
    EXPECT_GT(ink.bottom - ink.top, 7 * 14);
}

// These texts hold too few digits, a line break of their own, or a list longer than 24 characters,
// so they must break instead of being narrowed. Their end may fall below the frame, hence false
// for whole.
TEST(TextBlock, OtherTextsAreNotTakenForCodes) {
    for (const std::u16string_view text :
         {u"2階会議室", u"第2営業部1課", u"1234\r\n5678", u"-----------------",
          u"・・・・・・・・・・", u"Room 7, second floor", u"10, 20, 30, 40, 50, 60, 70"}) {
        TestPage page(100, 100, 600, OutputKind::kPdf);
        Text2Record record = TestPage::frame(20, 20, 10, 9);
        record.bold = 1;  // small signs leave ink, too
        page.draw(record, text);
        const GreyPage look = greyPdf(page.finishPdf());
        // A line is 210 twips high, so the area from 220 twips below the top of the frame starts
        // in the second line. Ink there proves a break.
        const platform::RECT second{0, (record.sy + 220) / 10, look.width, look.height};
        EXPECT_LT(look.ink(second).left, look.width) << platform::utf8FromUtf16(text);
        expectInFrame(record, text, false);
    }
}

// Whatever moves or spreads other texts: its bars must touch.
TEST(TextBlock, ABarcodeFontIsWrittenInOnePieceAtTheCornerOfItsFrame) {
    constexpr std::u16string_view kCode = u"HHHHHH";
    for (const OutputKind kind : {OutputKind::kPng, OutputKind::kPdf})
        for (const std::int16_t align : {1, 3}) {
            SCOPED_TRACE(testing::Message() << static_cast<int>(kind) << ' ' << align);
            Text2Record record = TestPage::frame(20, 30, 60, 20);
            record.align = align;
            // Draws the same letters with the same record, so that the barcode face and Arial
            // differ only by how the face is treated.
            const auto inkOf = [&](std::u16string_view face) {
                TestPage page(100, 60, 144, kind);
                EXPECT_EQ(page.draw(record, kCode, face, TextSource::kBytes), kOk);
                const GreyPage look =
                    kind == OutputKind::kPdf ? greyPdf(page.finishPdf()) : greyPicture(page);
                return look.ink({0, 0, look.width, look.height});
            };
            const auto pixels = [](double mm) { return mm * 144 / 25.4; };
            const platform::RECT code = inkOf(u"CN-EAN128S");
            // The code starts at the left side of the frame with either alignment. Arial, drawn
            // alike, must reach at least 50 pixels further right, which shows that the alignments
            // do move or spread ordinary text.
            EXPECT_NEAR(code.left, pixels(20), 3);
            EXPECT_NEAR(code.top, pixels(30), 10);
            EXPECT_NEAR(code.right, pixels(20) + 6 * 21 * 0.6, 30);
            EXPECT_GT(inkOf(u"Arial").right, code.right + 50);
        }
}

TEST(TextBlock, CombiningMarksReachThePdf) {
    TestPage page(50, 20, 600, OutputKind::kPdf);
    // The marks can only be looked for if the font is in the PDF, so the test stops here if
    // embedding fails.
    ASSERT_EQ(page.context.pdfWriter->embedFont(page.context.view.targetDc, "DejaVu Sans"), 0);
    page.draw(TestPage::frame(5, 5, 40, 10), u"\u05E9\u05B8", u"DejaVu Sans");
    const std::string text = textOf(page);
    // Letter and mark are looked for one by one, as the reader may put them in either order.
    EXPECT_THAT(text, testing::HasSubstr("\u05E9"));
    EXPECT_THAT(text, testing::HasSubstr("\u05B8"));
    EXPECT_EQ(page.context.text->pdfTextError, 0);
}

TEST(TextBlock, KeepsToItsFrame) {
    TestPage page(100, 100, 96);
    Text2Record record = TestPage::frame(20, 20, 40, 15);
    const std::u16string text(500, u'漢');
    page.draw(record, text);  // lines below the frame are left out
    const platform::RECT all{0, 0, page.width(), page.height()};
    // The frame ends at 35 mm. Dividing by 25 instead of 25.4 rounds up a little, and 7 pixels are
    // half a line.
    EXPECT_LE(greyPicture(page).ink(all).bottom, 35 * 96 / 25 + 7);

    TestPage clipped(100, 100, 96);
    clipped.context.form.header.clipTextToFrame = 1;
    record.height /= 2;
    // A letter of 50 points is 17.6 mm high, and the halved frame 7.5 mm.
    record.fontSize = 500;  // less than half of a letter has room
    record.lineFeed = 2;
    clipped.draw(record, u"漢");
    // At 96 dpi a pixel has 15 twips. The ink must end exactly at the frame: lower would mean no
    // clipping, higher that the letter was left out.
    EXPECT_EQ(greyPicture(clipped).ink(all).bottom, (record.sy + record.height) / 15);
    // Drawn on the same page but below the first frame, so it would vanish if the clipping area
    // were still set.
    clipped.draw(TestPage::frame(20, 60, 40, 10), u"漢");  // nothing stays clipped
    EXPECT_GT(greyPicture(clipped).ink(all).bottom, 60 * 96 / 25);
}

TEST(TextBlock, ALineThatFillsItsFrameKeepsItsUnderline) {
    std::uint8_t kind = 0;
    // Steps of 0.1 mm are less than half a pixel at 96 dpi, so the frame meets the pixel grid in
    // different ways and rounding errors show up.
    for (double place = 10; place < 12; place += 0.1) {
        Text2Record record = TestPage::frame(place, place, 30, 30);
        record.fontSize = 200;
        record.height = 2 * record.fontSize;
        // Runs through the kinds 1 to 7 again and again; the line spacing changes along with them
        // from 51 to 57.
        record.underline = kind = kind % 7 + 1;
        record.lineSpacing = 50 + kind;
        expectWholeWhenClipped(record, u"一");
        expectWholeWhenClipped(record, u"一", u"Arial");  // its cells are higher than its size
        // With the sides swapped the frame is exactly one column wide, the same tight case for
        // vertical text.
        std::swap(record.width, record.height);
        record.direction = 1;
        expectWholeWhenClipped(record, u"一");
    }
}

// A 6 without its left side reads as a 5.
TEST(TextBlock, DigitsAreWholeInAColumnAsWideAsTheyAre) {
    Text2Record record = TestPage::frame(20, 20, 0, 35);
    record.direction = 1;
    for (record.fontSize = 60; record.fontSize < 120; record.fontSize += 5) {
        // As wide as one full-width letter, so a digit that stands even slightly off the column
        // would lose a side to the clipping.
        record.width = 2 * record.fontSize;
        expectWholeWhenClipped(record, u"2026/10/12");
    }
}

TEST(TextBlock, VerticalLinesBeginAtTheTopWhateverTheirWidth) {
    for (const std::int16_t percent : {60, 100, 150}) {
        TestPage page(50, 50, 254);
        Text2Record record = TestPage::frame(20, 20, 10, 25);
        record.fontSize = 200;
        record.widthRatio = percent;
        record.direction = 1;
        record.angle = 270;
        page.draw(record, u"■", u"@ＭＳ ゴシック");
        const platform::RECT ink = greyPicture(page).ink({0, 0, page.width(), page.height()});
        // The frame begins at 20 mm, which is pixel 200. The line runs downwards, so the width
        // ratio stretches the sign's own margin along it: 4 pixels at 60 percent, 8 at 100 and 12
        // at 150.
        EXPECT_NEAR(ink.top, 200 + 8 * percent / 100, 2) << percent;  // the sign has a margin
    }
}

// Text that has no room in the last column must not go on beside the frame.
TEST(TextBlock, ColumnsStayInsideTheFrame) {
    for (const std::uint8_t columns : {2, 3, 5}) {
        TestPage page(100, 50, 96);
        Text2Record record = TestPage::frame(20, 10, 40, 15);
        record.columns = columns;
        // Far more letters than the columns can hold, so that the last one overflows for each
        // number of columns.
        page.draw(record, std::u16string(500, u'漢'));
        const platform::RECT ink = greyPicture(page).ink({0, 0, page.width(), page.height()});
        EXPECT_LE(ink.right, 61 * 96 / 25) << int{columns};
    }
}

TEST(ExternalChars, AreAsWideAsKanaInEveryFace) {
    const std::string file = testing::TempDir() + "ox_external_chars";
    // In code page 932 the private character U+E000 has the code F040, so the file has to hold its
    // glyph under that code.
    std::ofstream(file, std::ios::binary) << externalCharFile({0xF040});
    for (const std::u16string_view face : {u"ＭＳ ゴシック", u"Arial", u"Times New Roman"}) {
        TestPage page(50, 20, 254);
        page.context.text->externalCharFile = file;
        page.draw(TestPage::frame(5, 5, 40, 10), u"\uE000", face);
        const platform::RECT ink = greyPicture(page).ink({0, 0, page.width(), page.height()});
        // A full-width letter of 10.5 points is 3.7 mm wide, which is 37 pixels at 254 dpi,
        // whatever widths the face itself has.
        EXPECT_NEAR(ink.right - ink.left, 37, 2) << platform::utf8FromUtf16(face);
    }
    std::remove(file.c_str());
}

// The character must leave no ink, and drawing must not fail, if its glyph cannot be had: from an
// empty file, one with only another character, one that is cut off after 900 bytes and, last, a
// folder instead of a file.
TEST(ExternalChars, AnUnknownOneIsLeftOut) {
    const auto drawWith = [](const std::string& file) {
        TestPage page(50, 20, 96);
        page.context.text->externalCharFile = file;
        page.draw(TestPage::frame(5, 5, 40, 10), u"\uE000");
        // Without ink the right side of the box is 0.
        EXPECT_EQ(greyPicture(page).ink({0, 0, 200, 100}).right, 0);
    };
    const std::string file = platform::temporaryFolder() + "ox_broken_external_chars";
    for (const std::string& content :
         {std::string(), externalCharFile({0xF041}), externalCharFile({0xF040}).substr(0, 900)}) {
        std::ofstream(file, std::ios::binary) << content;
        drawWith(file);
    }
    std::remove(file.c_str());
    drawWith(platform::temporaryFolder());
}

}  // namespace
