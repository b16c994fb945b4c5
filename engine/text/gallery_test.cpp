// Every way to set a text, on pages to look at (see TestPage::save). Here each text must have its
// ink at the same place in the picture and in the PDF.
#include <gtest/gtest.h>

#include <functional>

#include "engine/output/draw_state.h"
#include "engine/output/text_state.h"
#include "engine/text/test_page.h"
#include "engine/text/text_frame.h"

using namespace ox;

namespace {

constexpr char16_t kMixed[] =
    u"請求書No.2024-15の「お支払い期限」は、来月末日（31日）です。Please pay by bank transfer. "
    u"ｶﾅとABCも混ぜて、行末の処理を確かめます。";
constexpr char16_t kShort[] = u"縦と横ABC「漢字」12、かな。";

// Draws each cell on both pages at the same place and compares the ink in the end. Settings such
// as useExternalChars and mixVerticalPitch reach only the cells added after them, and finish comes
// last because it ends the PDF.
class Gallery {
  public:
    explicit Gallery(const std::string& name, bool olderForm = false) : name_(name) {
        for (TestPage* page : {&picture_, &pdf_})
            page->context.text->sizeBasedFontWidth = olderForm;
        pdf_.context.pdfWriter->setFontMode(olderForm);
    }

    void useExternalChars(const std::string& file) {
        for (TestPage* page : {&picture_, &pdf_}) page->context.text->externalCharFile = file;
    }

    // Saves both pages before the first assertion, so that they can be looked at when a comparison
    // fails. A failed ASSERT returns from here and leaves the remaining cells unchecked, while a
    // failed EXPECT goes on.
    void finish() {
        picture_.save(name_);
        pdf_.save(name_);
        const GreyPage picture = greyPicture(picture_);
        const GreyPage pdf = greyPdf(pdf_.finishPdf());
        ASSERT_EQ(pdf.pixels.size(), std::size_t(pdf.width) * pdf.height);
        for (const Cell& cell : cells_) {
            SCOPED_TRACE(platform::utf8FromUtf16(cell.title));
            const platform::RECT ink = picture.ink(cell.box);
            const platform::RECT pdfInk = pdf.ink(cell.box);
            // A cell without ink would compare nothing, so the picture must show some before its
            // edges are held against those of the PDF.
            ASSERT_GT(ink.right, ink.left);
            constexpr std::int32_t kTolerance = 2;
            EXPECT_NEAR(ink.left, pdfInk.left, kTolerance);
            EXPECT_NEAR(ink.top, pdfInk.top, kTolerance);
            // With an underline of kind 1 to 4 the right edges may lie 2 + 8 = 10 pixels apart,
            // the other edges still 2.
            EXPECT_NEAR(ink.right, pdfInk.right, kTolerance + cell.lastGap);
            EXPECT_NEAR(ink.bottom, pdfInk.bottom, kTolerance);
        }
    }

    // For the texts that follow: in vertical lines half-width characters take half the pitch, and a
    // gap parts them from full-width ones.
    void mixVerticalPitch() {
        for (TestPage* page : {&picture_, &pdf_})
            page->context.text->scriptGap = page->context.text->pitchPerSlot = true;
    }

    // The next cell, with a title above its frame.
    void add(std::u16string_view title, double width, double height,
             const std::function<void(Text2Record&)>& set, std::u16string_view text = kMixed,
             std::u16string_view face = u"ＭＳ 明朝") {
        // Three cells of width 60 start at 6, 72 and 138, and the last ends at 198; a fourth would
        // start at 204 and so opens a new row at 6. The row lies lower by the tallest cell plus 8,
        // of which 4 hold the next title.
        if (x_ + width > 205) {
            x_ = 6;
            y_ += rowHeight_ + 8;
            rowHeight_ = 0;
        }
        // Sizes are in tenths of a point: 70 is 7 points, about 2.5 mm, which fits the 4 mm above
        // the frame.
        Text2Record label = TestPage::frame(x_, y_, 200, 4);
        label.fontSize = 70;
        label.fc = 0x909090;
        Text2Record record = TestPage::frame(x_, y_ + 4, width, height);
        set(record);
        // The text comes last, over the frame, and must report 0, so that a missing font or
        // character fails here and not just as a shift of ink later.
        for (TestPage* page : {&picture_, &pdf_}) {
            page->draw(label, title, u"ＭＳ ゴシック");
            drawFrame(*page, record);
            EXPECT_EQ(page->draw(record, text, face), 0);
        }
        // Taken from the picture alone: finish looks up this box in both grey pages, which
        // therefore must share the picture's pixels.
        platform::RECT box = frameBox(picture_, record);
        // The 6 mm between cells are 34 pixels at 144 dpi, so margins of 16 on either side leave
        // neighbouring boxes 2 pixels apart.
        constexpr std::int32_t kMargin = 16;  // half way to the next cell
        cells_.push_back(
            {std::u16string(title),
             {box.left - kMargin, box.top - kMargin, box.right + kMargin, box.bottom + kMargin},
             record.underline >= 1 && record.underline <= 4 ? 8 : 0});
        x_ += width + 6;
        rowHeight_ = std::max(rowHeight_, height);
    }

  private:
    struct Cell {
        std::u16string title;
        platform::RECT box;
        std::int32_t lastGap;  // a dashed line may end with one, in pixels
    };

    static platform::RECT frameBox(const TestPage& page, const Text2Record& record) {
        return pageTransform(page.context).box(record);
    }

    static void drawFrame(TestPage& page, const Text2Record& record) {
        constexpr platform::COLORREF kPaleBlue = 0xE0C0A0;
        if (page.context.outputKind == OutputKind::kPdf) {
            page.context.pdfWriter->setPen({kPaleBlue, 50, 0, kAsBefore, kAsBefore});
        }
        const platform::RECT box = frameBox(page, record);
        const SelectedObject pen(page.context,
                                 platform::CreatePen(platform::PS_SOLID, 1, kPaleBlue));
        // The first corner is repeated because a polyline does not close itself.
        const platform::POINT corners[] = {{box.left, box.top},
                                           {box.right, box.top},
                                           {box.right, box.bottom},
                                           {box.left, box.bottom},
                                           {box.left, box.top}};
        devPolyline(page.context, corners);
    }

    TestPage picture_{210, 297, 144};
    TestPage pdf_{210, 297, 600, OutputKind::kPdf};
    std::vector<Cell> cells_;
    std::string name_;
    double x_ = 6;
    double y_ = 6;
    double rowHeight_ = 0;
};

// On Windows an @ before a face name asks for glyphs that lie on their side; lines turned by 270
// degrees then run downwards with upright characters.
constexpr char16_t kVerticalFace[] = u"@ＭＳ 明朝";
// Called first in a setter, since it overwrites direction and angle: the reversed cell sets
// direction 3 after it.
void downwards(Text2Record& record) {
    record.direction = 1;
    record.angle = 270;
}

TEST(Gallery, HorizontalText) {
    Gallery page("text-horizontal");
    page.add(u"横書き", 60, 28, [](auto&) {});
    page.add(u"禁則", 60, 28, [](auto& r) { r.kinsoku = 1; });
    page.add(u"禁則とワードラップ", 60, 28, [](auto& r) { r.kinsoku = r.wordWrap = 1; });
    const char16_t* aligns[] = {u"左", u"右", u"中央", u"均等割付"};
    // Under 3 the short second line is spread over the whole width too, because layoutLine
    // justifies even the last line of a paragraph when the record asks for it.
    for (std::int16_t align = 0; align < 4; ++align)
        page.add(
            aligns[align], 44, 14, [=](auto& r) { r.align = align; }, u"漢字かなABC\n短い行");
    const char16_t* feeds[] = {u"順改行", u"逆改行", u"改行なし 上", u"改行なし 中",
                               u"改行なし 下"};
    for (std::uint8_t feed = 0; feed < 5; ++feed)
        page.add(
            feeds[feed], 34, 18, [=](auto& r) { r.lineFeed = feed; },
            u"一行目の文字列です。\n二行目");
    page.add(
        u"横書き 逆", 44, 14, [](auto& r) { r.direction = 2; }, kShort);
    // Pitches are stored with 128 as zero: 131 - 128 = 3 points, 126 - 128 = -2 and, between
    // lines, 134 - 128 = 6.
    page.add(
        u"文字間 3pt", 44, 14, [](auto& r) { r.charPitch = 131; }, kShort);
    page.add(
        u"文字間 -2pt", 44, 14, [](auto& r) { r.charPitch = 126; }, kShort);
    page.add(
        u"行間 6pt", 44, 20, [](auto& r) { r.linePitch = 134; }, kShort);
    page.add(u"字下げ 20pt", 60, 24, [](auto& r) { r.indent = 20; });
    page.add(u"ぶら下げ 20pt", 60, 24, [](auto& r) { r.indent = -20; });
    page.add(u"三段組", 66, 24, [](auto& r) { r.columns = 3, r.columnPitch = 8; });
    for (std::uint8_t kind = 1; kind < 8; ++kind)
        page.add(
            u"下線と取消線", 22, 8, [=](auto& r) { r.underline = r.strikeout = kind; }, u"漢字ABC");
    page.add(
        u"長体 60%", 40, 10, [](auto& r) { r.widthRatio = 60; }, kShort);
    page.add(
        u"平体 150%", 70, 14, [](auto& r) { r.widthRatio = 150; }, kShort);
    page.add(
        u"太字 斜体 色", 50, 10, [](auto& r) { r.bold = r.italic = 1, r.fc = 0x2020C0; }, kShort);
    page.add(
        u"Ｐ明朝", 44, 14, [](auto&) {}, kShort, u"ＭＳ Ｐ明朝");
    // Word wrap also justifies each line that it breaks, so the lines before the last fill the
    // width.
    page.add(
        u"Arial", 44, 14, [](auto& r) { r.wordWrap = 1; },
        u"Proportional text wraps between its words.", u"Arial");
    page.add(
        u"袋文字", 44, 14,
        [](auto& r) { r.outline = 1, r.fontSize = 240, r.outlineColor = 0xC04000; }, u"漢字Ag");
    // 𩸽 takes two UTF-16 units and 葛 with its variation selector three, and each must be drawn as
    // one character.
    page.add(
        u"サロゲートペアと異体字", 44, 14, [](auto&) {}, u"魚の𩸽、葛\U000E0100と葛\U000E0101");
    page.add(
        u"60pt 右", 90, 22, [](auto& r) { r.fontSize = 600, r.align = 1; }, u"大きな字");
    page.add(
        u"110pt 中央", 90, 40, [](auto& r) { r.fontSize = 1100, r.align = 2; }, u"大Ag");
    page.finish();
}

TEST(Gallery, VerticalText) {
    Gallery page("text-vertical");
    page.add(u"縦書き", 40, 50, downwards, kMixed, kVerticalFace);
    page.add(
        u"禁則とワードラップ", 40, 50, [](auto& r) { downwards(r), r.kinsoku = r.wordWrap = 1; },
        kMixed, kVerticalFace);
    // Neither turned nor with the @ face: the characters stand one below the other by direction
    // alone.
    page.add(
        u"縦書き 普通の書体", 40, 50, [](auto& r) { r.direction = 1; }, kShort);
    page.add(
        u"縦書き 逆", 40, 50, [](auto& r) { downwards(r), r.direction = 3; }, kShort,
        kVerticalFace);
    const char16_t* aligns[] = {u"上", u"下", u"中央", u"均等割付"};
    for (std::int16_t align = 0; align < 4; ++align)
        page.add(
            aligns[align], 24, 44, [=](auto& r) { downwards(r), r.align = align; },
            u"漢字かなAB。\n短い", kVerticalFace);
    const char16_t* feeds[] = {u"順改行", u"逆改行", u"改行なし 右", u"改行なし 中",
                               u"改行なし 左"};
    for (std::uint8_t feed = 0; feed < 5; ++feed)
        page.add(
            feeds[feed], 24, 30, [=](auto& r) { downwards(r), r.lineFeed = feed; },
            u"一行目です\n二行目", kVerticalFace);
    page.add(
        u"文字間 3pt", 24, 50, [](auto& r) { downwards(r), r.charPitch = 131; }, kShort,
        kVerticalFace);
    page.add(
        u"行間 6pt", 34, 40, [](auto& r) { downwards(r), r.linePitch = 134; }, kShort,
        kVerticalFace);
    page.add(
        u"字下げ", 24, 40, [](auto& r) { downwards(r), r.indent = 20; }, kShort, kVerticalFace);
    page.add(
        u"二段組", 40, 50, [](auto& r) { downwards(r), r.columns = 2, r.columnPitch = 8; }, kMixed,
        kVerticalFace);
    for (std::uint8_t kind = 5; kind < 8; ++kind)
        page.add(
            u"傍線と取消線", 16, 30,
            [=](auto& r) { downwards(r), r.underline = r.strikeout = kind; }, u"漢字ABC",
            kVerticalFace);
    page.add(u"記号", 16, 60, downwards, u"「ー」（〜）…―、。𩸽", kVerticalFace);
    // Comes last, as it holds for the rest of the page. At 130, a pitch of 2 points, a half-width
    // character adds 1 point of pitch and a full-width one 2.
    page.mixVerticalPitch();
    page.add(
        u"混植", 16, 60, [](auto& r) { downwards(r), r.charPitch = 130; }, kShort, kVerticalFace);
    page.finish();
}

TEST(Gallery, TurnedText) {
    Gallery page("text-turned");
    // Takes in the right angles, where sine or cosine is nearly 0, and a slanted angle in each
    // quadrant.
    for (std::int16_t angle : {0, 30, 60, 90, 135, 180, 225, 270, 315})
        page.add(
            u"文字の回転", 60, 12, [=](auto& r) { r.angle = angle; }, u"回転した漢字ABC12");
    page.finish();
}

TEST(Gallery, FormsThatAskForTheOlderWayOfDrawing) {
    Gallery page("text-older", true);
    page.add(u"横書き", 60, 28, [](auto&) {});
    page.add(u"縦書き", 40, 50, downwards, kMixed, kVerticalFace);
    page.add(u"記号", 16, 60, downwards, u"「ー」（〜）…―、。", kVerticalFace);
    page.add(u"Ｐ明朝", 16, 60, downwards, u"縦iWi“é¥_”𩸽書", u"@ＭＳ Ｐ明朝");
    page.add(
        u"文字の回転", 60, 14, [](auto& r) { r.angle = 30; }, kShort);
    page.add(
        u"Arial", 60, 14, [](auto&) {}, u"Western text", u"Arial");
    page.finish();
}

TEST(Gallery, ExternalCharacters) {
    const std::string file = testing::TempDir() + "ox_external_chars";
    // The stream is a temporary that closes at the end of the statement, so the file is complete
    // before a text needs it. In code page 932 the user-defined code F040 stands for U+E000, the
    // character in kText.
    std::ofstream(file, std::ios::binary) << externalCharFile({0xF040});
    Gallery page("text-external");
    page.useExternalChars(file);
    constexpr char16_t kText[] = u"外字\uE000です";
    page.add(
        u"横書き", 60, 14, [](auto&) {}, kText);
    page.add(
        u"長体", 60, 14, [](auto& r) { r.widthRatio = 60; }, kText);
    page.add(
        u"回転", 60, 14, [](auto& r) { r.angle = 30; }, kText);
    page.add(u"縦書き", 16, 40, downwards, kText, kVerticalFace);
    page.add(
        u"縦書き 長体", 16, 40, [](auto& r) { downwards(r), r.widthRatio = 60; }, kText,
        kVerticalFace);
    page.finish();
    // Removed only after finish, when the texts are drawn; a failed assertion there returns to
    // this test, so the file goes in that case too.
    std::remove(file.c_str());
}

}  // namespace
