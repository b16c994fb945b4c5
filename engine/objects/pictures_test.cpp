/*
 * Draws pictures of the supported formats on PNG, PDF, XPS and printer jobs and compares the pages
 * that come out. Sample files cover bitmaps and photographs, while metafiles are recorded by the
 * helpers here, so that their content is known exactly. The page helpers lay out pictures in
 * fractions of an inch, and the tests turn the same fractions into pixels for the areas they
 * compare; both must change together. The remaining tests cover the search for files, the reported
 * failures and damaged data.
 */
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

// Relative, so the tests have to run from the folder that contains "tests".
const std::string kFolder = "tests/data/pictures/";

// Ends a recording and returns its bytes. The device context is gone afterwards, so objects must
// be deselected before this call.
std::vector<std::uint8_t> finished(platform::HDC recording) {
    const platform::HENHMETAFILE handle = platform::CloseEnhMetaFile(recording);
    // The call without a buffer tells the size, the second one copies.
    std::vector<std::uint8_t> bytes(platform::GetEnhMetaFileBits(handle, 0, nullptr));
    platform::GetEnhMetaFileBits(handle, static_cast<std::uint32_t>(bytes.size()), bytes.data());
    platform::DeleteEnhMetaFile(handle);
    return bytes;
}

// A red disc on a blue square.
std::vector<std::uint8_t> metafile() {
    // The frame is in hundredths of a millimetre, so this is 20 mm, about 76 pixels at 96 an inch.
    const RECT frame{0, 0, 2000, 2000};
    const platform::HDC dc = platform::CreateEnhMetaFile(0, nullptr, &frame, nullptr);
    const platform::HBRUSH blue = platform::CreateSolidBrush(0xFF0000);
    const platform::HBRUSH red = platform::CreateSolidBrush(0x0000FF);
    const platform::HGDIOBJ before = platform::SelectObject(dc, blue);
    platform::Rectangle(dc, 0, 0, 76, 76);
    platform::SelectObject(dc, red);
    platform::Ellipse(dc, 10, 10, 66, 66);
    // A brush that is still selected cannot be deleted, hence the old one returns first.
    platform::SelectObject(dc, before);
    std::vector<std::uint8_t> bytes = finished(dc);
    platform::DeleteObject(blue);
    platform::DeleteObject(red);
    return bytes;
}

void fill(OutputContext& context, const RECT& box, platform::COLORREF colour) {
    // The PDF writer has a pen and a fill of its own, which the objects selected below do not set.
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
    // A quarter of an inch in units of the device: 24 at 96 dots an inch and a zoom of 100.
    const std::int32_t unit = context.view.targetDpi * context.view.zoom / 100 / 4;
    // The ground lets transparency and SRCAND show. The pictures reach from 2 to 25 units across
    // and from 2 to 37 down, so they lie within it.
    fill(context, {unit, unit, 25 * unit, 38 * unit}, 0x80FFFF);
    const std::vector<std::uint8_t> emf = metafile();
    // The empty name at the end stands for the metafile, which is drawn from memory.
    const char* const names[] = {"colours-24.bmp", "colours-baseline.jpg",  "colours-lzw.tif",
                                 "colours-8.png",  "cells-transparent.png", ""};
    std::int32_t top = 2 * unit;
    for (const char* name : names) {
        for (std::int32_t column = 0; column < 4; ++column) {
            const std::int32_t left = (2 + 6 * column) * unit;
            // A resolution is given in the third column alone, where the picture is to have its
            // natural size.
            PictureRequest request = pictureRequest(
                context, {left, top, left + 5 * unit, top + 5 * unit}, column == 2 ? 40 : 0,
                column == 3 ? platform::SRCAND : platform::SRCCOPY);
            // Set for each picture, so the table does not depend on the job's own way of fitting.
            request.fillsBox = column != 1;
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
    // Compares the first, third and fourth columns. An area begins one unit before its picture and
    // ends with it, for the first from 24 to 168 pixels.
    for (const std::int32_t left : {24, 24 + 2 * kColumn, 24 + 3 * kColumn})
        test::expectSameLook(picture, pdf, {left, 24, left + kColumn, picture.height}, 40);
    // Nothing is compared here; the checks in drawTable tell whether the printer took the
    // pictures.
    tablePage(OutputKind::kPrinter, "pictures-printed.pdf");
}

// Paper is counted from the corner that the printer reaches.
std::int32_t unprintable(const OutputContext& context) {
    return context.outputKind == OutputKind::kPrinter
               ? platform::GetDeviceCaps(context.view.targetDc, platform::PHYSICALOFFSETX)
               : 0;
}

// Converts the document to a PDF with one tool and to pixels with another, as there is no direct
// reader. Both must be installed where the tests run.
test::RenderedPage renderXps(const std::string& document) {
    const std::string path = platform::createTemporaryFile("oxtest");
    // The stream is a temporary that closes at the end of the statement, so the tool finds the
    // whole document.
    std::ofstream(path, std::ios::binary) << document;
    // EXPECT and not ASSERT, since ASSERT can only be used in functions that return nothing.
    EXPECT_EQ(std::system(("xpstopdf " + path + " " + path + ".pdf").c_str()), 0);
    test::RenderedPage page = test::readPixmap("pdftoppm -r 96 -singlefile " + path + ".pdf");
    platform::deleteFile(path);
    platform::deleteFile(path + ".pdf");
    return page;
}

// Photographs, as they were held, on white and as a seal over a coloured ground.
std::string photographs(OutputKind kind, const std::string& name) {
    TestJob job(kind);
    OutputContext& context = job.context();
    const std::int32_t unit = context.view.targetDpi * context.view.zoom / 100 / 4;
    const std::int32_t edge = unprintable(context);
    // The ground begins at 20 units, so the pictures in the upper half stay on white and those
    // from 21 on lie on colour.
    fill(context, {unit - edge, 20 * unit - edge, 25 * unit - edge, 38 * unit - edge}, 0x80FFFF);
    std::int32_t count = 0;
    for (const char* file :
         {"colours-baseline.jpg", "colours-held-2.jpg", "colours-held-3.jpg", "colours-held-4.jpg",
          "colours-held-5.jpg", "colours-held-6.jpg", "colours-held-7.jpg", "colours-held-8.jpg",
          "colours-progressive.jpg", "greys-grey.jpg"})
        for (const std::int32_t row : {2, 21}) {
            const std::int32_t left = (2 + count / 2 % 4 * 6) * unit - edge;
            const std::int32_t top = (row + count / 2 / 4 * 5) * unit - edge;
            // The upper copy replaces the page, the lower one is combined with the ground like a
            // seal.
            const std::uint32_t rop = row == 2 ? platform::SRCCOPY : platform::SRCAND;
            EXPECT_EQ(drawDib(context, kFolder + file,
                              pictureRequest(context, {left, top, left + 5 * unit, top + 4 * unit},
                                             0, rop)),
                      PictureResult::kDrawn);
            ++count;
        }
    return job.finish(name);
}

TEST(Photographs, GoIntoDocumentsWithTheirOwnData) {
    const test::RenderedPage picture =
        test::renderPng(photographs(OutputKind::kPng, "photographs.png"));
    const RECT all{0, 0, picture.width, picture.height};
    // The format has no seals on coloured ground.
    test::expectSameLook(picture, renderXps(photographs(OutputKind::kXps, "photographs.xps")),
                         {0, 0, picture.width, 19 * 24}, 60);

    for (const OutputKind kind : {OutputKind::kPdf, OutputKind::kPrinter}) {
        const std::string document = photographs(kind, "photographs.pdf");
        test::expectSameLook(picture, test::renderPdf(document, 96), all, 60);
        std::size_t pictures = 0;
        // DCTDecode is the PDF name for JPEG data. Moving on by one after a match finds the next
        // one, and the search ends when find gives npos.
        for (std::size_t at = 0; (at = document.find("/DCTDecode", at)) != document.npos; ++at)
            ++pictures;
        // At least one for each of the ten files, which shows that their data were not decoded and
        // stored in another way.
        EXPECT_GE(pictures, 10U);
        // The seals have to blend with the ground without a mask.
        EXPECT_EQ(document.find("/ImageMask"), document.npos);
        // The Exif block must not get into the document, yet the pictures have to look the same
        // way up as in the PNG.
        EXPECT_EQ(document.find("Exif"), document.npos);
    }
}

TEST(Pictures, AreFoundInTheImageFolderThenByTheirName) {
    TestJob job;
    OutputContext& context = job.context();
    const PictureRequest request = pictureRequest(context, {0, 0, 50, 50}, 0, platform::SRCCOPY);
    // There is no image folder yet, and the bare name does not exist in the working folder.
    EXPECT_EQ(drawPictureByName(context, "colours-24.bmp", request), PictureResult::kNoSuchFile);
    context.imageFolder = kFolder;
    // The drive, the folder and the capitals of the name do not hinder the search in the image
    // folder.
    EXPECT_EQ(drawPictureByName(context, "C:\\forms\\COLOURS-24.BMP", request),
              PictureResult::kDrawn);
    EXPECT_EQ(drawPictureByName(context, "engine/../" + kFolder + "greys-2.png", request),
              PictureResult::kDrawn);
    // This folder has no such picture, so the name as given must lead to it.
    context.imageFolder = "engine";
    EXPECT_EQ(drawPictureByName(context, kFolder + "greys-2.png", request), PictureResult::kDrawn);
}

TEST(Pictures, TellWhyTheyAreNotDrawn) {
    TestJob job;
    const PictureRequest request =
        pictureRequest(job.context(), {0, 0, 50, 50}, 0, platform::SRCCOPY);
    const std::string path = platform::createTemporaryFile("oxtest");
    // Without an ending the content decides: two bytes are too few to tell a type, while a longer
    // text that begins with BM is taken for a bitmap and fails at its header. With an ending the
    // name decides, and data that do not fit it are unreadable.
    for (const auto& [end, content, result] : {
             std::tuple{"", "BM", PictureResult::kUnreadable},
             {"", "BM and nothing else that helps", PictureResult::kShortHeader},
             {".bmp", "BM", PictureResult::kUnreadable},
             {".png", "\x89PNG\r\n\x1A\n", PictureResult::kUnreadable},
             {".jpg", "\xFF\xD8", PictureResult::kUnreadable},
             {".tif", "II*", PictureResult::kUnreadable},
             {".emf", "no metafile", PictureResult::kUnreadable},
         }) {
        // The stream closes with the statement, so the content is in the file before it is drawn.
        std::ofstream(path + end) << content;
        EXPECT_EQ(drawDib(job.context(), path + end, request), result) << end << content;
        platform::deleteFile(path + end);
    }
    EXPECT_EQ(drawDib(job.context(), "", request), PictureResult::kNoSuchFile);
}

// A text, shapes with a pattern and a hatch, an inverted bar, and a disc whose surroundings stay as
// they are, as icons were drawn through a mask.
std::vector<std::uint8_t> metafileOfAllKinds() {
    constexpr int kSide = 32;
    std::vector<std::uint32_t> disc(kSide * kSide), mask(kSide * kSide);
    for (int y = 0; y < kSide; ++y)
        for (int x = 0; x < kSide; ++x) {
            // A disc with a radius of about 14 around the point (16, 16).
            const bool inside = (x - 16) * (x - 16) + (y - 16) * (y - 16) < 200;
            // The two images complement each other: outside the disc the colour is 0 and the mask
            // white, inside the mask is 0.
            disc[std::size_t(kSide * y + x)] = inside ? 0xD04020 : 0;
            mask[std::size_t(kSide * y + x)] = inside ? 0 : 0xFFFFFF;
        }
    platform::BITMAPINFO info{};
    info.bmiHeader.biWidth = info.bmiHeader.biHeight = kSide;
    info.bmiHeader.biBitCount = 32;

    const RECT frame{0, 0, 5000, 5000};
    const platform::HDC dc = platform::CreateEnhMetaFile(0, nullptr, &frame, nullptr);
    const platform::HFONT font =
        platform::CreateFontA(30, 0, 0, 0, 400, 0, 0, 0, 128, 0, 0, 0, 0,
                              "\x82\x6C\x82\x72 \x83\x53\x83\x56\x83\x62\x83\x4E");
    // CreateBitmap expects lines padded to 16 bits, so each of the eight lines has its own
    // element.
    constexpr std::uint16_t kBricks[] = {0xFF, 0x80, 0x80, 0x80, 0xFF, 0x08, 0x08, 0x08};
    const platform::HBITMAP bitmap = platform::CreateBitmap(8, 8, 1, 1, kBricks);
    const platform::HBRUSH bricks = platform::CreatePatternBrush(bitmap);
    const platform::HBRUSH hatch = platform::CreateHatchBrush(platform::HS_CROSS, 0x800000);
    const platform::HGDIOBJ oldFont = platform::SelectObject(dc, font);
    platform::SetBkMode(dc, platform::TRANSPARENT);
    // The PDF test searches for this very text, so both must be changed together.
    const std::u16string_view text = u"売上 2026";
    platform::TextOutW(dc, 10, 5, text.data(), static_cast<std::int32_t>(text.size()));
    const platform::HGDIOBJ oldBrush = platform::SelectObject(dc, hatch);
    platform::Ellipse(dc, 10, 50, 90, 110);
    platform::SelectObject(dc, bricks);
    platform::Rectangle(dc, 100, 50, 180, 110);
    // Crosses the ellipse, the gap and the rectangle, so that hatch, page and pattern are all
    // inverted.
    const RECT bar{60, 70, 130, 80};
    platform::InvertRect(dc, &bar);
    // Outside the disc, XOR with 0, AND with white and XOR with 0 leave the ground alone. Inside,
    // the AND clears whatever the first XOR made, and the last XOR puts the colour on 0. The order
    // matters for that.
    for (const auto& [pixels, rop] : {std::pair{&disc, platform::SRCINVERT},
                                      {&mask, platform::SRCAND},
                                      {&disc, platform::SRCINVERT}})
        platform::StretchDIBits(dc, 70, 120, 60, 60, 0, 0, kSide, kSide, pixels->data(), &info,
                                platform::DIB_RGB_COLORS, rop);
    // Font and brush must be out of the context before they are deleted below.
    platform::SelectObject(dc, oldFont);
    platform::SelectObject(dc, oldBrush);
    std::vector<std::uint8_t> bytes = finished(dc);
    for (const platform::HGDIOBJ object : {font, bitmap, bricks, hatch})
        platform::DeleteObject(object);
    return bytes;
}

std::string metafilePage(OutputKind kind, const std::string& name) {
    TestJob job(kind);
    OutputContext& context = job.context();
    const std::int32_t inch = context.view.targetDpi * context.view.zoom / 100;
    const std::int32_t edge = unprintable(context);
    // Covers 1 to 3 inches across and 1 to 6 down, so the third picture, from 2 to 4 inches
    // across, lies half on it.
    fill(context, {inch - edge, inch - edge, 3 * inch - edge, 6 * inch - edge}, 0x80FFFF);
    const std::vector<std::uint8_t> metafile = metafileOfAllKinds();
    // On a colour, on the empty page, and one across the edge of the colour.
    for (const auto& [x, y] : {std::pair{1, 1}, {4, 1}, {2, 4}}) {
        const std::int32_t left = x * inch - edge, top = y * inch - edge;
        const RECT box{left, top, left + 2 * inch, top + 2 * inch};
        const PictureRequest request = pictureRequest(context, box, 0, platform::SRCCOPY);
        EXPECT_EQ(drawDibData(context, metafile, request), PictureResult::kDrawn);
    }
    return job.finish(name);
}

TEST(Pictures, MetafilesInAPdfAreDrawnAsOnPaperAndKeepTheirText) {
    const std::string document = metafilePage(OutputKind::kPdf, "metafiles.pdf");
    const test::RenderedPage pdf = test::renderPdf(document, 300);
    // The printed page serves as the model, drawn at the same resolution as the PDF.
    const test::RenderedPage paper =
        test::renderPdf(metafilePage(OutputKind::kPrinter, "metafiles-printed.pdf"), 300);
    // Patterns begin at the corner of the page or of the picture.
    constexpr std::int32_t kCellsOfPatterns = 96;
    // The area of 2400 pixels is 8 inches at 300 an inch and holds all three pictures, which end
    // at 6 inches.
    const test::PageDifference found =
        test::differenceOf(paper, pdf, {0, 0, 2400, 2400}, kCellsOfPatterns);
    // The message names the square with the greatest difference, where a search for the cause can
    // begin.
    EXPECT_LE(found.most, 16) << "at " << found.square.left << ", " << found.square.top;

    const std::string path = platform::createTemporaryFile("oxtest");
    std::ofstream(path, std::ios::binary) << document;
    // grep -o writes one line for each match, so wc counts the texts and not the lines that
    // contain them. Three are expected, one from each placed metafile; a text turned into shapes
    // or pixels would be missing.
    const std::string countTexts = "pdftotext " + path + " - | grep -o '売上 2026' | wc -l";
    EXPECT_EQ(std::system(("test $(" + countTexts + ") = 3").c_str()), 0);
    platform::deleteFile(path);
}

// A gradient in an ellipse, as programs write it that cannot clip: its strips, a black ellipse and
// the strips once more, which takes them away again around it.
std::vector<std::uint8_t> gradientEllipse() {
    const RECT frame{0, 0, 5000, 5000};
    const platform::HDC dc = platform::CreateEnhMetaFile(0, nullptr, &frame, nullptr);
    // With the null pen GDI makes rectangles one pixel smaller in both directions.
    const platform::HGDIOBJ oldPen =
        platform::SelectObject(dc, platform::GetStockObject(platform::NULL_PEN));
    const platform::HGDIOBJ black = platform::GetStockObject(platform::BLACK_BRUSH);
    const auto strips = [&] {
        // XOR makes the second run undo the first wherever nothing was drawn between them.
        platform::SetROP2(dc, platform::R2_XORPEN);
        for (std::int32_t x = 0; x < 180; ++x) {
            const platform::HGDIOBJ shade = platform::CreateSolidBrush(platform::RGB(200, x, 70));
            platform::SelectObject(dc, shade);
            // Without a border this fills one column of 180 pixels. Strips that overlapped would
            // be combined with each other and spoil the colours.
            platform::Rectangle(dc, x, 0, x + 2, 181);
            // Frees the shade for deletion. It also leaves black selected after the last strip,
            // which the ellipse needs for its fill.
            platform::SelectObject(dc, black);
            platform::DeleteObject(shade);
        }
        // The ellipse must replace the strips with 0, not be combined with them.
        platform::SetROP2(dc, platform::R2_COPYPEN);
    };
    // Inside the ellipse the second run falls on black and shows its own colours; outside it meets
    // the first run, and the ground comes back.
    strips();
    platform::Ellipse(dc, 0, 0, 180, 180);
    strips();
    platform::SelectObject(dc, oldPen);
    return finished(dc);
}

// A picture with soft edges, as programs write it that cannot blend: how much shows of the ground
// makes that lighter, and the picture on white darkens it again.
std::vector<std::uint8_t> softPicture() {
    constexpr std::int32_t kSide = 16;
    std::vector<std::uint32_t> shown(kSide * kSide, 0), picture(kSide * kSide, 0xFFFFFF);
    for (std::int32_t y = 4; y < kSide - 4; ++y)
        for (std::int32_t x = 4; x < kSide - 4; ++x) {
            // Just the inner 8 by 8 cells change the ground. Elsewhere OR with 0 and AND with
            // white keep it.
            shown[std::size_t(kSide * y + x)] = 0x808080;
            picture[std::size_t(kSide * y + x)] = 0xC85A46;
        }
    platform::BITMAPINFO info{};
    info.bmiHeader.biWidth = info.bmiHeader.biHeight = kSide;
    info.bmiHeader.biBitCount = 32;
    const RECT frame{0, 0, 5000, 5000};
    const platform::HDC dc = platform::CreateEnhMetaFile(0, nullptr, &frame, nullptr);
    // On white, OR leaves white and AND then gives 0xC85A46 exactly. The other way round, green
    // would end as 0x5A | 0x80 = 0xDA.
    for (const auto& [pixels, rop] :
         {std::pair{&shown, platform::SRCPAINT}, {&picture, platform::SRCAND}})
        platform::StretchDIBits(dc, -3, -3, 186, 186, 0, 0, kSide, kSide, pixels->data(), &info,
                                platform::DIB_RGB_COLORS, rop);
    return finished(dc);
}

TEST(Pictures, MetafilesThatChangeColoursLookOnPaperAsOnAScreen) {
    for (const std::vector<std::uint8_t>& metafile : {gradientEllipse(), softPicture()})
        for (const OutputKind kind :
             {OutputKind::kPng, OutputKind::kPdf, OutputKind::kPrinter, OutputKind::kXps}) {
            TestJob job(kind);
            const std::int32_t inch = job.context().view.targetDpi * job.context().view.zoom / 100;
            // Takes the unprintable edge away, so that the box begins 1 inch from the edge of the
            // paper on each kind of page.
            const std::int32_t start = inch - unprintable(job.context());
            const RECT box{start, start, start + 2 * inch, start + 2 * inch};
            const PictureRequest request = pictureRequest(job.context(), box, 0, platform::SRCCOPY);
            EXPECT_EQ(drawDibData(job.context(), metafile, request), PictureResult::kDrawn);
            const std::string document = job.finish("changed-colours");
            const test::RenderedPage page = kind == OutputKind::kPng ? test::renderPng(document)
                                            : kind == OutputKind::kXps
                                                ? renderXps(document)
                                                : test::renderPdf(document, 96);
            SCOPED_TRACE(static_cast<int>(kind));
            // The box reaches from 96 to 288 pixels, so this is its middle. Strip 90 has the
            // colour 200, 90, 70 there, and the soft picture has 0xC8, 0x5A and 0x46, which are
            // the same numbers. Green changes from strip to strip and gets more room.
            EXPECT_NEAR(page.at(192, 192, 0), 200, 3);
            EXPECT_NEAR(page.at(192, 192, 1), 90, 6);
            EXPECT_NEAR(page.at(192, 192, 2), 70, 3);
            // A point 14 pixels inside the corner, which both metafiles must leave white.
            EXPECT_GE(page.at(110, 110, 1), 254) << "around it";
            // Two pixels to the left of the box, where the soft picture would show if it were not
            // cut at the frame.
            EXPECT_GE(page.at(94, 192, 1), 254) << "beyond the frame";
        }
}

TEST(Pictures, DamagedMetafilesDoNoHarm) {
    TestJob job;
    const PictureRequest request =
        pictureRequest(job.context(), {0, 0, 50, 50}, 0, platform::SRCCOPY);
    const std::vector<std::uint8_t> whole = metafile();
    // A fixed seed repeats the same damage on each run, so a failure can be found again.
    std::mt19937 random(1);
    for (int i = 0; i < 2000; ++i) {
        std::vector<std::uint8_t> damaged = whole;
        // Overwrites one to five bytes: i % 5 is 0 to 4, and the loop includes 0.
        for (int change = i % 5; change >= 0; --change)
            damaged[random() % damaged.size()] = static_cast<std::uint8_t>(random());
        // The result does not matter, since a metafile may stay readable after a change; the loop
        // only has to get through.
        drawDibData(job.context(), damaged, request);
    }
    // The same job must still draw a whole metafile after all the damaged ones.
    EXPECT_EQ(drawDibData(job.context(), whole, request), PictureResult::kDrawn);
    // The middle of the box lies in the disc, which is red.
    EXPECT_EQ(job.pixels("after-damage.png").colour(25, 25), 0x0000FFU);
}

}  // namespace
}  // namespace ox
