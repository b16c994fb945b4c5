#include "engine/objects/pictures.h"

#include <gtest/gtest.h>

#include <fstream>
#include <random>
#include <tuple>

#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/pdf/pdf_writer.h"
#include "engine/picture/picture.h"
#include "platform/emf.h"
#include "tests/support/gallery.h"

namespace ox {
namespace {

using platform::RECT;

const std::string kFolder = "tests/data/pictures/";

// A red disc on a blue square.
std::vector<std::uint8_t> metafile() {
    const RECT frame{0, 0, 2000, 2000};
    const platform::HDC dc = platform::CreateEnhMetaFile(0, nullptr, &frame, nullptr);
    const platform::HBRUSH blue = platform::CreateSolidBrush(0xFF0000);
    const platform::HBRUSH red = platform::CreateSolidBrush(0x0000FF);
    const platform::HGDIOBJ before = platform::SelectObject(dc, blue);
    platform::Rectangle(dc, 0, 0, 76, 76);
    platform::SelectObject(dc, red);
    platform::Ellipse(dc, 10, 10, 66, 66);
    platform::SelectObject(dc, before);
    const platform::HENHMETAFILE handle = platform::CloseEnhMetaFile(dc);
    std::vector<std::uint8_t> bytes(platform::GetEnhMetaFileBits(handle, 0, nullptr));
    platform::GetEnhMetaFileBits(handle, static_cast<std::uint32_t>(bytes.size()), bytes.data());
    platform::DeleteEnhMetaFile(handle);
    platform::DeleteObject(blue);
    platform::DeleteObject(red);
    return bytes;
}

void fill(OutputContext& context, const RECT& box, platform::COLORREF colour) {
    if (context.outputKind == OutputKind::kPdf) {
        context.pdfWriter->setPen(kNoPdfPen);
        context.pdfWriter->setFill({1, colour});
    }
    const SelectedObject pen(context, platform::GetStockObject(platform::NULL_PEN));
    const SelectedObject brush(context, platform::CreateSolidBrush(colour));
    devRectangle(context, box.left, box.top, box.right, box.bottom);
}

// Rows: bitmap, JPEG, TIFF, PNG, transparent PNG, metafile. Columns: stretched, fitted, natural
// size, stretched and combined with the page.
void drawTable(OutputContext& context) {
    const std::int32_t unit = context.view.targetDpi * context.view.zoom / 100 / 4;
    fill(context, {unit, unit, 25 * unit, 38 * unit}, 0x80FFFF);
    const std::vector<std::uint8_t> emf = metafile();
    const char* const names[] = {"colours-24.bmp", "colours-baseline.jpg",  "colours-lzw.tif",
                                 "colours-8.png",  "cells-transparent.png", ""};
    std::int32_t top = 2 * unit;
    for (const char* name : names) {
        for (std::int32_t column = 0; column < 4; ++column) {
            const std::int32_t left = (2 + 6 * column) * unit;
            PictureRequest request = pictureRequest(
                context, {left, top, left + 5 * unit, top + 5 * unit}, column == 2 ? 40 : 0,
                column == 3 ? platform::SRCAND : platform::SRCCOPY);
            request.fitMode = column == 1 ? 0 : 1;
            EXPECT_EQ(*name ? drawDib(context, kFolder + name, request)
                            : drawDibData(context, emf, request),
                      PictureResult::kDrawn)
                << name;
        }
        top += 6 * unit;
    }
}

std::string tablePage(OutputKind kind, const std::string& name) {
    TestJob job(kind);
    drawTable(job.context());
    return job.finish(name);
}

TEST(PictureGallery, ShowsEveryFormatAndPlacement) {
    const test::RenderedPage picture = test::renderPng(tablePage(OutputKind::kPng, "pictures.png"));
    const test::RenderedPage pdf = test::renderPdf(tablePage(OutputKind::kPdf, "pictures.pdf"), 96);
    // The other column differs in a PDF, which centres bitmaps only.
    constexpr std::int32_t kColumn = 6 * 24;
    for (const std::int32_t left : {24, 24 + 2 * kColumn, 24 + 3 * kColumn})
        test::expectSameLook(picture, pdf, {left, 24, left + kColumn, picture.height}, 40);
    tablePage(OutputKind::kPrinter, "pictures-printed.pdf");
}

TEST(Pictures, AreFoundInTheImageFolderThenByTheirName) {
    TestJob job;
    OutputContext& context = job.context();
    const PictureRequest request = pictureRequest(context, {0, 0, 50, 50}, 0, platform::SRCCOPY);
    EXPECT_EQ(drawImageFile(context, "colours-24.bmp", request), PictureResult::kNoSuchFile);
    context.imageFolder = kFolder;
    EXPECT_EQ(drawImageFile(context, "C:\\forms\\COLOURS-24.BMP", request), PictureResult::kDrawn);
    EXPECT_EQ(drawImageFile(context, "engine/../" + kFolder + "greys-2.png", request),
              PictureResult::kDrawn);
    context.imageFolder = "engine";
    EXPECT_EQ(drawImageFile(context, kFolder + "greys-2.png", request), PictureResult::kDrawn);
}

TEST(Pictures, TellWhyTheyAreNotDrawn) {
    TestJob job;
    const PictureRequest request =
        pictureRequest(job.context(), {0, 0, 50, 50}, 0, platform::SRCCOPY);
    const std::string path = platform::createTemporaryFile("oxtest");
    for (const auto& [end, content, result] : {
             std::tuple{"", "BM", PictureResult::kUnreadable},
             {"", "BM and nothing else that helps", PictureResult::kShortHeader},
             {".bmp", "BM", PictureResult::kUnreadable},
             {".png", "\x89PNG\r\n\x1A\n", PictureResult::kUnreadable},
             {".jpg", "\xFF\xD8", PictureResult::kUnreadable},
             {".tif", "II*", PictureResult::kUnreadable},
             {".emf", "no metafile", PictureResult::kUnreadable},
         }) {
        std::ofstream(path + end) << content;
        EXPECT_EQ(drawDib(job.context(), path + end, request), result) << end << content;
        platform::deleteFile(path + end);
    }
    EXPECT_EQ(drawDib(job.context(), "", request), PictureResult::kNoSuchFile);
}

TEST(Pictures, DamagedMetafilesDoNoHarm) {
    TestJob job;
    const PictureRequest request =
        pictureRequest(job.context(), {0, 0, 50, 50}, 0, platform::SRCCOPY);
    const std::vector<std::uint8_t> whole = metafile();
    std::mt19937 random(1);
    for (int i = 0; i < 2000; ++i) {
        std::vector<std::uint8_t> damaged = whole;
        for (int change = i % 5; change >= 0; --change)
            damaged[random() % damaged.size()] = static_cast<std::uint8_t>(random());
        drawDibData(job.context(), damaged, request);
    }
    EXPECT_EQ(drawDibData(job.context(), whole, request), PictureResult::kDrawn);
    EXPECT_EQ(job.pixels("after-damage.png").colour(25, 25), 0x0000FFU);
}

}  // namespace
}  // namespace ox
