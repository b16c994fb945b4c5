// Report documents, from the calls that make them to pages that look the same.
#include <fstream>
#include <functional>

#include "engine/recording/player.h"
#include "engine/text/test_page.h"
#include "runtime/test_job.h"
#include "tests/support/rendered_page.h"

namespace ox {
namespace {

using test::FormPage;
using test::FormWriter;
using test::sjis;

using Bytes = std::vector<std::uint8_t>;

constexpr std::int32_t kPng = 12;

class ReportDocuments : public test::JobTest {
  protected:
    ReportDocuments() {
        FormWriter form;
        const int font = form.addFont("ＭＳ 明朝");
        FormPage& page = form.addPage();
        page.box(600, 600, 9000, 900);
        page.text(700, 700, 4000, 500, font, 160, "見積書").bold = 1;
        page.text(5000, 700, 3000, 500, font, 160, "\uE001\uE000");
        page.data(700, 1800, 3000, 400, font, 105, "price", "##,##0");
        page.data(4000, 1800, 3000, 400, font, 105, "氏名", "&&&&&&&&&&");
        page.data(7000, 1800, 3000, 400, font, 105, "total", "##,##0", "price*3");
        page.grid(700, 2400, 6000, 1200, font, 100,
                  "items\t2\t3\t@@@@@\t3000\t0\t0\t0\t#,##0\t3000\t0\t0\t0\t1\t1\t1\t0");
        page.big(700, 4000, 3000, 800, 11, false,
                 "code\t1\t0\t900\t-1\t0\t0\t0\t0\t0\t0\t0\t0\t1\t");
        page.big(4500, 4000, 1500, 1500, 12, false, "photo\t2\t0\t");
        page.big(6500, 4000, 1500, 1500, 12, true, "logo\t2\t0\tlogo.bmp");
        form.save(path("form.oxf"));

        FormWriter list(901);
        for (const char* key : {"head", "line"}) {
            FormPage& section = list.addPage(key);
            section.header.labelHeight = 2000;
            section.box(0, key[0] == 'h' ? 0 : 700, 5000, 900);
            section.data(0, 0, 3000, 400, list.addFont("ＭＳ ゴシック"), 105, "name", "&&&&&&&&");
        }
        list.save(path("list.oxf"));

        savePicture("logo.bmp", 0x2040C0);
        savePicture("photo.bmp", 0x20C040);
        std::ofstream(path("user.dat"), std::ios::binary) << externalCharFile({0xF040});
    }

    void savePicture(const std::string& name, std::uint32_t colour) const {
        Bytes bits(std::size_t{16} * 3 * 16);
        for (std::size_t i = 0; i < bits.size(); ++i)
            bits[i] = static_cast<std::uint8_t>(colour >> i % 3 * 8);
        const Bytes bmp = encodeBmp({16, 16, bits});
        std::ofstream(path(name), std::ios::binary)
            .write(reinterpret_cast<const char*>(bmp.data()), std::ssize(bmp));
    }

    void open(std::int32_t kind, const std::string& output = "") {
        job = oxCreate(kind, 0, 0, 0, 0, 0, output.c_str());
        ASSERT_GT(job, 0) << oxGetOpenError();
    }

    Bytes document() const {
        Bytes bytes(static_cast<std::size_t>(std::max(oxGetLong(job, OX_GET_DOCUMENT_SIZE), 0)));
        EXPECT_EQ(oxGetDocument(job, reinterpret_cast<char*>(bytes.data())), 0);
        return bytes;
    }

    // Every kind of call at least once. The second page draws with what the first one has set.
    void makeCalls(const std::function<void()>& pageEnded) {
        const auto ok = [](std::int32_t result) { EXPECT_GE(result, 0); };
        const Bytes photo = *platform::readFile(path("photo.bmp"));
        const auto size = static_cast<std::int32_t>(photo.size());
        ok(oxSetString(job, OX_TEXT_KEY, "key one"));
        ok(oxSetString(job, OX_TEXT_PICTURE_FOLDER, path("").c_str()));
        ok(oxSetString(job, OX_TEXT_EXTERNAL_CHARS, path("user.dat").c_str()));
        ok(oxSetForm(job, path("form.oxf").c_str(), 1, "", 100, 200, 300));
        ok(oxStartDoc(job, "Test", ""));

        ok(oxSetLong(job, OX_LONG_FORE_COLOUR, 0x0000C0));
        ok(oxSetLong(job, OX_LONG_BACK_COLOUR, 0x00FFFF));
        ok(oxSetLong(job, OX_LONG_LINE_WIDTH, 50));
        ok(oxSetLong(job, OX_LONG_FILL, 9));
        ok(oxSetLong(job, OX_LONG_OUTLINE, 1));
        ok(oxSetLong(job, OX_LONG_PICTURE_FIT, 0));
        ok(oxSetFont(job, sjis("ＭＳ ゴシック").c_str(), 200, 1, 1, 80, 0));
        ok(oxSetString(job, OX_TEXT_CELL_SEPARATOR, ";"));
        ok(oxSetStringW(job, OX_TEXT_BOOKMARK, u"栞"));
        ok(oxSetFieldText(job, "price", "1234"));
        ok(oxSetFieldTextW(job, u"氏名", u"髙橋 \uE000"));
        ok(oxSetFieldGrid(job, "items", 1, "abc;12"));
        ok(oxSetFieldGridW(job, u"items", 2, u"漢字;7"));
        ok(oxSetFieldLong(job, "price", OX_FIELD_COLOUR, 0xC00000));
        ok(oxSetFieldLong(job, "price", OX_FIELD_LINE_DISTANCE, 30));
        ok(oxSetFieldBarcode(job, "code", "490123456789", nullptr));
        ok(oxSetFieldImage(job, "photo", "photo.bmp"));
        ok(oxDrawForm(job, OX_DRAW_ALL));
        ok(oxDrawLine(job, 1500, 12000, 9000, 12500));
        ok(oxDrawBox(job, 9000, 14000, 6000, 12800, 300, 15));
        ok(oxDrawEllipse(job, 10000, 12800, 13000, 14000));
        ok(oxDrawArc(job, 14000, 12000, 17000, 15000, 17000, 13500, 15500, 12000, 2));
        ok(oxDrawPolygon(job, 1, 0, "1500,15000,3000,13000,4500,15000,3000,16000"));
        ok(oxDrawImage(job, 6000, 15000, 8000, 17000, 0, 2, "photo.bmp"));
        ok(oxDrawImageData(job, 9000, 15000, 12000, 17000, 0, 2, photo.data(), size));
        ok(oxDrawText(job, 1500, 18000, 12000, 19500, 0, 0, 0, 0, 0, 0, 0,
                      sjis("自由な文字 \uE000").c_str()));
        ok(oxDrawTextW(job, 1500, 19500, 12000, 21000, 2, 0, 0, 0, 0, 0, 0, u"髙い文字"));
        ok(oxDrawGraph(job, 2, 1500, 21000, 6000, 4000, "10,20,30", "", "0,40,10,0,,1",
                       "a,255,65280,0,6", "x,0,y,0,z,0"));
        char text[201];
        ok(oxDrawBarcode(job, 9000, 21000, 900, "", 0, 1, 0, 0, "490123456789", text));
        EXPECT_STREQ(text, "4901234567894");
        ok(oxDrawBarcode(job, 9000, 23000, 500, "M,2", 0, 11, 0, 0, "ABC", text));
        ok(oxEndPage(job));
        pageEnded();

        ok(oxSetFieldImageData(job, "photo", size, photo.data()));
        ok(oxSetFieldGrid(job, "items", 3, "x;99"));
        ok(oxDrawForm(job, OX_DRAW_ALL));
        ok(oxDrawEllipse(job, 10000, 12800, 13000, 14000));
        ok(oxDrawText(job, 1500, 18000, 12000, 19500, 0, 0, 0, 0, 0, 0, 0, "abc"));
        ok(oxEndPage(job));
        pageEnded();

        ok(oxSetForm(job, path("list.oxf").c_str(), 1, "", 100, 0, 0));
        ok(oxSetSection(job, "head"));
        ok(oxSetFieldText(job, "name", "first"));
        ok(oxDrawSection(job, OX_DRAW_ALL));
        ok(oxSetSection(job, "line"));
        ok(oxSetFieldText(job, "name", "second"));
        ok(oxDrawSection(job, OX_DRAW_ALL));
        ok(oxEndPage(job));
        pageEnded();

        ok(oxSetSection(job, "line"));  // of the form that the page before has set
        ok(oxDrawSection(job, OX_DRAW_ALL));
        ok(oxEndPage(job));
        pageEnded();
        ok(oxEndDoc(job));
    }

    std::shared_ptr<const ReportDocument> recorded() {
        open(OX_KIND_REPORT);
        makeCalls([] {});
        ReadError error{};
        auto read = ReportDocument::read(document(), "", error);
        EXPECT_EQ(error, ReadError::kNone);
        EXPECT_EQ(oxClose(std::exchange(job, 0)), 0);
        return read;
    }
};

Bytes playedPage(const std::shared_ptr<const ReportDocument>& document, std::int32_t page) {
    Player player(document, {.output = {.kind = kPng}});
    EXPECT_EQ(player.begin(), 0);
    EXPECT_EQ(player.playPage(page), 0) << player.failedCall();
    Bytes picture = player.job().image.imageOutput;
    EXPECT_EQ(player.finish(), 0);
    return picture;
}

TEST_F(ReportDocuments, EachPageAloneLooksAsItWasDrawn) {
    std::vector<Bytes> drawn;
    open(OX_KIND_PNG);
    makeCalls([&] { drawn.push_back(document()); });
    EXPECT_EQ(oxClose(std::exchange(job, 0)), 0);

    const auto document = recorded();
    ASSERT_TRUE(document);
    EXPECT_EQ(document->key(1), "key one");
    ASSERT_EQ(document->pageCount(), 4);
    // Nothing of this machine is needed any more.
    for (const char* name : {"form.oxf", "list.oxf", "logo.bmp", "photo.bmp", "user.dat"})
        std::filesystem::remove(path(name));
    for (std::int32_t page = 4; page >= 1; --page) {
        const Bytes played = playedPage(document, page);
        const auto keep = [&](const char* name, const Bytes& picture) {
            test::keepPicture(name + std::to_string(page) + ".png",
                              {reinterpret_cast<const char*>(picture.data()), picture.size()});
        };
        keep("report_drawn", drawn[static_cast<std::size_t>(page) - 1]);
        keep("report_played", played);
        EXPECT_TRUE(played == drawn[static_cast<std::size_t>(page) - 1]) << page;
    }
}

}  // namespace
}  // namespace ox
