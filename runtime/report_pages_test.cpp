// Pages of report documents, read back on a machine that has nothing of the one that made them.
#include <fstream>
#include <functional>
#include <utility>

#include "engine/form/units.h"
#include "engine/recording/field_items.h"
#include "engine/recording/player.h"
#include "engine/text/test_page.h"
#include "runtime/test_job.h"

namespace ox {
namespace {

using test::FormPage;
using test::FormWriter;

// A test calls begin() to start a report job without an output path, draws its pages, and calls
// finished() to end the job and read the document back from memory. The form file and the
// character file exist only between these two calls.
class ReportPages : public test::JobTest {
  protected:
    void begin(const FormWriter& form) {
        form.save(path("form.oxf"));
        std::ofstream(path("user.dat"), std::ios::binary) << externalCharFile({0xF040});
        job = oxCreate(OX_KIND_REPORT, 0, 0, 0, 0, 0, "");
        ASSERT_GT(job, 0) << oxGetOpenError();
        // The file defines one character, 0xF040 in code page 932, which is U+E000 in the wide
        // strings of the tests.
        ASSERT_EQ(oxSetString(job, OX_TEXT_EXTERNAL_CHARS, path("user.dat").c_str()), 0);
        ASSERT_EQ(oxSetForm(job, path("form.oxf").c_str(), 1, "", 100, 0, 0), 0);
        ASSERT_EQ(oxStartDoc(job, "Test", ""), 0);
    }

    std::shared_ptr<const ReportDocument> finished() {
        EXPECT_EQ(oxEndDoc(job), 0);
        // A negative result would turn into a huge size, so it is raised to 0 and the buffer stays
        // empty.
        std::vector<std::uint8_t> bytes(
            static_cast<std::size_t>(std::max(oxGetLong(job, OX_GET_DOCUMENT_SIZE), 0)));
        EXPECT_EQ(oxGetDocument(job, reinterpret_cast<char*>(bytes.data())), 0);
        // The member becomes 0 here, so the destructor of JobTest does not close the job a second
        // time.
        EXPECT_EQ(oxClose(std::exchange(job, 0)), 0);
        // Both files go before the document is read and played. What the pictures show of them
        // must therefore come from the document itself.
        std::filesystem::remove(path("form.oxf"));
        std::filesystem::remove(path("user.dat"));
        ReadError error{};
        return ReportDocument::read(std::move(bytes), "", error);
    }
};

// 96 dots an inch, which is 15 twips each.
test::RenderedPage played(const std::shared_ptr<const ReportDocument>& document,
                          std::int32_t page) {
    Player player(document, {.output = {.kind = 12}});
    EXPECT_EQ(player.begin(), 0);
    EXPECT_EQ(player.playPage(page), 0) << player.failedCall();
    // This refers to bytes inside the player, so the picture has to be made before the player goes
    // out of scope.
    const auto& png = player.job().image.imageOutput;
    return test::renderPng({reinterpret_cast<const char*>(png.data()), png.size()});
}

constexpr std::int32_t kMargin = 567;  // twips, of the forms here

// The character is a triangle: ink in the lower left half of its square.
TEST_F(ReportPages, ExternalCharactersComeWithEachKindOfText) {
    // 45 points of 20 twips are 900 twips, or 60 pixels of the played page.
    constexpr std::int32_t kLeft = 3000, kTop = 4500, kSize = 900;  // 45 points
    struct Way {
        const char* name;
        std::function<void(FormPage&, int font)> design;
        std::function<void(std::int32_t job)> draw;
    };
    // Takes any arguments, so it can stand for a design as well as for a draw.
    const auto nothing = [](auto&&...) {};
    const auto freely = [](const auto& drawText) {
        return [=](std::int32_t job) {
            // Free text is placed in 0.01 mm, the form in twips: 3000 twips become 3000 * 2540 /
            // 1440 = 5291, cut to a whole number.
            const auto place = [](std::int32_t twips) { return twips * 2540 / 1440; };
            oxSetFont(job, test::sjis("ＭＳ 明朝").c_str(), 450, 0, 0, 100, 0);
            EXPECT_EQ(
                drawText(job, place(kLeft), place(kTop), place(kLeft + 4000), place(kTop + 1500)),
                0);
        };
    };
    const auto field = [=](FormPage& page, int font) {
        page.data(kLeft, kTop, 4000, 1500, font, 450, "name", "&&&&");
    };
    const Way kWays[] = {
        {"text of the form",
         [=](FormPage& page, int font) { page.text(kLeft, kTop, 4000, 1500, font, 450, "\uE000"); },
         nothing},
        {"value", field,
         [](std::int32_t job) { EXPECT_EQ(oxSetFieldTextW(job, u"name", u"\uE000"), 0); }},
        {"cell of a grid",
         [=](FormPage& page, int font) {
             page.grid(kLeft, kTop, 4000, 1500, font, 450,
                       "rows\t1\t2\t&&\t1500\t0\t0\t0\t&&\t2500\t0\t0\t0");
         },
         [](std::int32_t job) { EXPECT_EQ(oxSetFieldGridW(job, u"rows", 1, u"\uE000,x"), 0); }},
        {"free text", nothing, freely([](std::int32_t job, auto... box) {
             return oxDrawText(job, box..., 0, 0, 0, 0, 0, 0, 0, test::sjis("\uE000").c_str());
         })},
        {"free wide text", nothing, freely([](std::int32_t job, auto... box) {
             return oxDrawTextW(job, box..., 0, 0, 0, 0, 0, 0, 0, u"\uE000");
         })},
    };
    // Each way has a form and a job of its own, so a character that one way brought along cannot
    // help the next.
    for (const Way& way : kWays) {
        FormWriter form;
        const int font = form.addFont("ＭＳ 明朝");
        way.design(form.addPage(), font);
        begin(form);
        way.draw(job);
        EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
        EXPECT_EQ(oxEndPage(job), 0);
        const test::RenderedPage page = played(finished(), 1);
        // Mean of a box of 6 by 6 pixels around a point of the character's square. For x = 225 and
        // y = 675 the centre is (567 + 3000 + 225) / 15 = 252 across and (567 + 4500 + 675) / 15 =
        // 382 down.
        const auto brightness = [&](std::int32_t x, std::int32_t y) {
            const std::int32_t px = (kMargin + kLeft + x) / 15, py = (kMargin + kTop + y) / 15;
            return page.mean({px - 3, py - 3, px + 3, py + 3}, 0);
        };
        // Both checks are needed: a missing character leaves the first spot light, and a solid box
        // in its place darkens the second.
        EXPECT_LT(brightness(kSize / 4, kSize * 3 / 4), 50) << way.name;
        EXPECT_GT(brightness(kSize * 3 / 4, kSize / 4), 200) << way.name;
    }
}

TEST_F(ReportPages, EachHasItsOwnPaperAndValues) {
    struct Page {
        std::int32_t form, width, height;  // 0.01 mm
        std::u16string value;
    };
    const Page kPages[] = {{1, 21000, 29700, u"first"},
                           {2, 15000, 10000, u"ticket"},
                           {1, 21000, 29700, u"third"},
                           {2, 15000, 10000, u"last"}};
    FormWriter form;
    const int font = form.addFont("ＭＳ 明朝");
    // The first two entries describe form pages 1 and 2 in that order, so the numbers in kPages
    // match the order of addPage().
    for (const Page& each : {kPages[0], kPages[1]}) {
        FormPage& page = form.addPage();
        page.header.page.paperKind = each.form == 1 ? 5 : 11;  // A4, free size
        page.header.page.paperWidth = hundredthMmToTwips(each.width);
        page.header.page.paperHeight = hundredthMmToTwips(each.height);
        // The field is 1000 twips down on form page 1 and 2000 on page 2, which lets the picture
        // tell which of them was drawn.
        page.data(1000, 1000 * each.form, 3000, 400, font, 200, "name", "&&&&&&&&");
    }
    begin(form);
    for (const Page& each : kPages) {
        EXPECT_EQ(oxSetForm(job, path("form.oxf").c_str(), each.form, "", 100, 0, 0), 0);
        EXPECT_EQ(oxSetFieldTextW(job, u"name", each.value.c_str()), 0);
        EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
        EXPECT_EQ(oxEndPage(job), 0);
    }
    const auto document = finished();
    ASSERT_TRUE(document);
    ASSERT_EQ(document->pageCount(), 4);
    // Each page starts where the one before it ended: at 0, then near 29700, 39700 and 69400.
    std::int32_t top = 0;
    for (std::int32_t number = 1; number <= 4; ++number) {
        const Page& asked = kPages[number - 1];
        const DocumentPage& page = document->page(number);
        // The sizes went through whole twips on their way, hence the 0.2 mm of tolerance.
        EXPECT_NEAR(page.width, asked.width, 20) << number;
        EXPECT_NEAR(page.height, asked.height, 20) << number;
        EXPECT_EQ(page.top, top) << number;
        top += page.height;
        std::vector<std::u16string> values;
        for (const FieldItem& item : fieldItemsOf(*document, number))
            if (item.name == u"name") values.push_back(item.value);
        // Exactly one value, that of this page: one left over from the page before would show
        // here.
        EXPECT_EQ(values, std::vector{asked.value});
        const test::RenderedPage picture = played(document, number);
        // 21000 * 96 / 2540 is 793 pixels after the cut, 15000 gives 566.
        EXPECT_NEAR(picture.width, asked.width * 96 / 2540, 1) << number;
        EXPECT_NEAR(picture.height, asked.height * 96 / 2540, 1) << number;
        const auto brightness = [&](std::int32_t form) {
            const std::int32_t x = (kMargin + 1000) / 15, y = (kMargin + 1000 * form) / 15;
            return picture.mean({x, y, x + 40, y + 26}, 0);
        };
        EXPECT_LT(brightness(asked.form), 240) << number;
        // 3 - form turns 1 into 2 and 2 into 1. The place of the other form's field must be pure
        // white.
        EXPECT_EQ(brightness(3 - asked.form), 255) << number;
    }
}

}  // namespace
}  // namespace ox
