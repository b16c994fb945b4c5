#include "engine/barcode/barcode.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/barcode/symbol_picture.h"
#include "engine/job/job.h"
#include "engine/job/job_form.h"
#include "engine/job/job_table.h"
#include "engine/job/page_cycle.h"
#include "tests/support/form_writer.h"
#include "tests/support/temp_folder.h"

namespace ox {
namespace {

enum class Output { kPng, kPdf, kOldPdf };

// Pages of 100 mm, drawn by a real job.
class BarcodePages : public testing::TestWithParam<Output> {
  protected:
    void SetUp() override {
        test::FormWriter form;
        form.header.optionFlags = GetParam() == Output::kOldPdf ? 0 : 1;
        constexpr std::int32_t kSide = 5669;
        auto& page = form.addPage("page").header.page;
        page.paperKind = 11;
        page.paperWidth = page.paperHeight = page.areaWidth = page.areaHeight = kSide;
        form.save(folder_ + "/form");

        handle_ = createJob({isPng() ? 12 : 9, 0, 0, 0, 0, 0, folder_ + "/output"});
        job_ = findJob(handle_);
        ASSERT_TRUE(job_);
        ASSERT_EQ(setForm(*job_, {folder_ + "/form", 1, "", isPng() ? 300 : 100, 0, 0}), 0);
        ASSERT_EQ(startDocument(*job_, "", ""), 0);
    }

    void addPage(const BarcodeCall& call) {
        std::string text;
        std::int32_t width = 0;
        ASSERT_EQ(ensurePageOpen(*job_), 0);
        EXPECT_GE(blyDrawBarcode(job_.get(), call, text, width, true), 0);
        EXPECT_EQ(endPage(*job_), 0);
        if (isPng())
            std::filesystem::rename(folder_ + "/output",
                                    folder_ + "/page-" + std::to_string(10 + pages_++) + ".png");
    }

    // A line for each page: its symbology and data.
    std::string finishAndRead() {
        EXPECT_EQ(endDocument(*job_), 0);
        job_.reset();
        closeJob(handle_);
        const std::string enter = "cd " + folder_ + " && ";
        if (!isPng()) SymbolPicture::outputOf(enter + "pdftoppm -r 300 -gray -png output page");
        return SymbolPicture::outputOf(
            enter + "ZXingReader -noscale -1 page-*.png | sed 's/^page-[0-9]*.png //'");
    }

  private:
    bool isPng() const { return GetParam() == Output::kPng; }

    const test::TempFolder temp_;
    const std::string folder_ = temp_.path();
    std::int32_t handle_ = 0;
    std::shared_ptr<OutputContext> job_;
    int pages_ = 0;
};

TEST_P(BarcodePages, AreReadInAllDirections) {
    const struct {
        std::int32_t kind;
        std::string barSize;
        std::string data;
        std::string read;
    } cases[] = {
        {kBarcodeJan13, "", "490123456789", "EAN-13 \"4901234567894\"\n"},
        {kBarcodeJan13, "39,78,117,156,39,78,117,156", "490123456789",
         "EAN-13 \"4901234567894\"\n"},
        {kBarcodeJan8, "", "4901234", "EAN-8 \"49012347\"\n"},
        {kBarcodeCode39, "", "AB12", "Code39 \"AB12\"\n"},
        {kBarcodeNw7, "", "A12345A", "Codabar \"12345\"\n"},
        {kBarcodeItf, "", "12345678", "ITF \"12345678\"\n"},
        {kBarcodeCode128, "", "103,33,34,35,36,37", "Code128 \"ABCDE\"\n"},
        {kBarcodeCode128Precise, "330,660,990,1320,330,660,990,1320", "103,33,34,35,36,37",
         "Code128 \"ABCDE\"\n"},
        {kBarcodeUpc, "", "01234567890", "UPC-A \"012345678905\"\n"},
        {kBarcodeUpc, "", "0123456", "UPC-E \"01234565\"\n"},
        {kBarcodeQr, "1,0,8", "QR Code 12345", "QRCode \"QR Code 12345\"\n"},
        {kBarcodePdf417, "2,0,0,33", "PDF417 12345", "PDF417 \"PDF417 12345\"\n"},
    };
    std::string expected;
    for (const auto& c : cases)
        for (std::int32_t angle = 0; angle < 4; ++angle) {
            BarcodeCall call;
            call.sx = call.sy = 1000;
            call.barHeight = 2000;
            call.barSize = c.barSize;
            call.kind = c.kind;
            call.checkDigit = c.kind == kBarcodeCode128 || c.kind == kBarcodeCode128Precise;
            call.angle = angle;
            call.data = c.data;
            addPage(call);
            expected += c.read;
        }
    EXPECT_EQ(finishAndRead(), expected);
}

INSTANTIATE_TEST_SUITE_P(Outputs, BarcodePages,
                         testing::Values(Output::kPng, Output::kPdf, Output::kOldPdf));

TEST(Barcode, IsMeasuredWithoutDrawing) {
    const std::int32_t handle = createJob({12, 0, 0, 0, 0, 0, ""});
    {
        const auto job = findJob(handle);
        BarcodeCall call;
        call.barHeight = 1000;
        call.kind = kBarcodeJan13;
        call.data = "490123456789";
        std::string text;
        std::int32_t width = 0;
        EXPECT_EQ(blyDrawBarcode(job.get(), call, text, width, false), 475);
        EXPECT_EQ(width, 2280);
        EXPECT_EQ(text, "4901234567894");

        call.data = "49012345678X";
        EXPECT_EQ(blyDrawBarcode(job.get(), call, text, width, false), -65);
        EXPECT_EQ(width, 0);
    }
    closeJob(handle);
}

TEST(Barcode, RefusesArgumentsOutOfRange) {
    const BarcodeCall good{0, 0, 1000, "", 0, kBarcodeCode39, 0, 0, "A"};
    EXPECT_FALSE(settledBarcodeCall(good));
    const auto with = [&](auto change) {
        BarcodeCall call = good;
        change(call);
        return settledBarcodeCall(call);
    };
    EXPECT_EQ(with([](auto& c) { c.sx = -1; }), -2);
    EXPECT_EQ(with([](auto& c) { c.kind = 15; }), -2);
    EXPECT_EQ(with([](auto& c) { c.kind = 0; }), -2);
    EXPECT_EQ(with([](auto& c) { c.barHeight = 0; }), -2);
    EXPECT_EQ(with([](auto& c) { c.angle = 4; }), -2);
    EXPECT_EQ(with([](auto& c) { c.charGap = -1; }), -2);
    EXPECT_EQ(with([](auto& c) { c.checkDigit = 2; }), -2);
    EXPECT_EQ(with([](auto& c) { c.data = ""; }), 0);
    EXPECT_FALSE(with([](auto& c) {
        c.kind = kBarcodeQr;
        c.barHeight = 0;
    }));
    std::string text;
    std::int32_t width = 0;
    EXPECT_EQ(blyDrawBarcode(nullptr, good, text, width, true), -3);
}

}  // namespace
}  // namespace ox
