// A page for the tests and benchmarks of texts: a white picture of any resolution, in a context
// that is set as a job sets it.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "engine/form/units.h"
#include "engine/job/page_encoder.h"
#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/text_state.h"
#include "engine/paint/colour.h"
#include "engine/pdf/pdf_writer.h"
#include "engine/text/fonts.h"
#include "engine/text/text.h"
#include "platform/codepage.h"
#include "tests/support/rendered_page.h"

namespace ox {

// The constructor opens the device context, and for a PDF also the document and its page; draw can
// then be called repeatedly until finishPdf closes the document. A picture is never closed: pixels
// reads it between one draw and the next.
class TestPage {
  public:
    OutputContext context;

    // Size in millimetres. A PDF is drawn at 144 units an inch whatever the resolution.
    TestPage(std::int32_t width, std::int32_t height, std::int32_t dpi,
             OutputKind kind = OutputKind::kPng)
        : width_(width * dpi * 10 / 254), height_(height * dpi * 10 / 254) {
        context.outputKind = kind;
        if (kind == OutputKind::kPdf) {
            // At 600 dpi the zoom is 24, and 600 * 24 / 100 gives the 144 units.
            context.view.zoom = 14400 / dpi;
            context.pdfWriter = std::make_unique<PdfWriter>();
            // The page size is in points: 254 mm are 720.
            context.pdfWriter->setPageSize(width * 720 / 254, height * 720 / 254);
            context.pdfWriter->startDoc("");
            context.pdfWriter->startPage();
            context.pdfWriter->beginPageContent();
            // A PDF page keeps a bitmap of one pixel, so width, height and pixels say nothing
            // about its page.
            width_ = height_ = 1;
        }
        context.text->sizeBasedFontWidth = false;
        context.view.targetDc = platform::CreateCompatibleDC(0);
        bitmap_ = platform::CreateBitmap(width_, height_, 1, 32, nullptr);
        // A new memory context holds a bitmap of its own, so this one must be selected before it
        // can be filled. The first one is kept for the destructor.
        noBitmap_ = platform::SelectObject(context.view.targetDc, bitmap_);
        fillBitmapWhite(context.view.targetDc, width_, height_);
        platform::setTextSmoothing(context.view.targetDc, true);
        platform::SetBkMode(context.view.targetDc, platform::TRANSPARENT);
        context.view.targetDpi = dpi;
        context.text->lineHeadChars = u"、。，．・：；？！゛゜ヽヾゝゞ々ー）］｝」』";
        context.text->lineEndChars = u"（［｛「『";
    }
    ~TestPage() {
        // GDI does not delete a bitmap that is still selected, so the context gets its first one
        // back before.
        platform::SelectObject(context.view.targetDc, noBitmap_);
        platform::DeleteObject(bitmap_);
        platform::DeleteDC(context.view.targetDc);
    }

    // A record in a frame, in millimetres; 10.5 points, forward lines.
    static Text2Record frame(double x, double y, double width, double height) {
        const auto twips = [](double mm) { return static_cast<std::int32_t>(mm * 1440 / 25.4); };
        Text2Record record{};
        record.valid = 1;
        record.bmode = platform::TRANSPARENT;
        record.fpat = 1;
        record.widthRatio = 100;
        record.fontSize = 105;
        record.linePitch = record.charPitch = 128;
        record.lineSpacing = 50;
        record.sx = twips(x);
        record.sy = twips(y);
        record.width = twips(width);
        record.height = twips(height);
        return record;
    }

    std::int32_t draw(const Text2Record& record, std::u16string_view text,
                      std::u16string_view face = u"ＭＳ 明朝",
                      TextSource source = TextSource::kUnits) {
        TextFont font = textFontOf(context, record);
        font.face = platform::cp932FromUtf16(face);
        font.trueType = true;
        font.charSet = platform::SHIFTJIS_CHARSET;
        // drawTextBlock is not given the font, so it must be selected before the call, on each
        // draw.
        selectTextFonts(context, font);
        devSetTextColor(context, record.fc);
        if (context.outputKind == OutputKind::kPdf) {
            context.pdfWriter->setTextOutline(record.outline);
            context.pdfWriter->setTextFill(1);
        }
        return drawTextBlock(context, record, text, source);
    }

    std::int32_t width() const { return width_; }  // pixels
    std::int32_t height() const { return height_; }
    // 24 bits, rows from the bottom.
    std::vector<std::uint8_t> pixels() {
        // GetDIBits may not be given a bitmap that is selected, so it is taken out here and put
        // back below for further drawing.
        platform::SelectObject(context.view.targetDc, noBitmap_);
        platform::BITMAPINFO info{};
        info.bmiHeader.biWidth = width_;
        info.bmiHeader.biHeight = height_;
        info.bmiHeader.biBitCount = 24;
        std::vector<std::uint8_t> bits(std::size_t(rowSize()) * height_);
        platform::GetDIBits(context.view.targetDc, bitmap_, 0, height_, bits.data(), &info,
                            platform::DIB_RGB_COLORS);
        platform::SelectObject(context.view.targetDc, bitmap_);
        return bits;
    }

    // The document; nothing can be drawn afterwards.
    const std::string& finishPdf() {
        // Only the first call ends the document; later ones return the kept copy.
        if (!document_.empty()) return document_;
        context.pdfWriter->endPageContent();
        context.pdfWriter->endPage();
        context.pdfWriter->endDoc();
        document_.resize(context.pdfWriter->documentSize());
        context.pdfWriter->copyDocument(document_.data());
        document_.pop_back();
        return document_;
    }

    // To look at, with the end of its kind.
    void save(const std::string& name) {
        // With no folder set this leaves a PDF open; otherwise it finishes the document, so save
        // belongs after the last draw.
        if (test::keptPicturesFolder().empty()) return;
        if (context.outputKind == OutputKind::kPdf)
            return test::keepPicture(name + ".pdf", finishPdf());
        const std::vector<std::uint8_t> bits = pixels();
        const std::vector<std::uint8_t> png = encodePng({width_, height_, bits});
        test::keepPicture(name + ".png", {reinterpret_cast<const char*>(png.data()), png.size()});
    }

  private:
    // Rows of a DIB are filled up to a multiple of four bytes: 5 pixels take 15 bytes, and (15 +
    // 3) / 4 * 4 is 16.
    std::int32_t rowSize() const { return (width_ * 3 + 3) / 4 * 4; }

    std::string document_;
    std::int32_t width_;
    std::int32_t height_;
    platform::HBITMAP bitmap_;
    platform::HGDIOBJ noBitmap_;
};

// A page in grey, rows from the top.
struct GreyPage {
    std::int32_t width = 0;
    std::int32_t height = 0;
    std::string pixels;

    // Around what is darker than frames and titles.
    platform::RECT ink(const platform::RECT& part) const {
        // Starts inside out, so that the first dark pixel sets all four sides: one at (3, 4) gives
        // {3, 4, 4, 5}. Where nothing is dark the box stays like this, with right and bottom 0.
        platform::RECT box{part.right, part.bottom, 0, 0};
        for (std::int32_t y = std::max(part.top, 0); y < std::min(part.bottom, height); ++y) {
            for (std::int32_t x = std::max(part.left, 0); x < std::min(part.right, width); ++x) {
                // Without the cast a light grey of 200 would be negative where char is signed, and
                // count as dark.
                if (static_cast<std::uint8_t>(pixels[std::size_t(width) * y + x]) > 100) continue;
                box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x + 1),
                       std::max(box.bottom, y + 1)};
            }
        }
        return box;
    }
};

inline GreyPage greyPicture(TestPage& page) {
    const std::vector<std::uint8_t> bits = page.pixels();
    GreyPage grey{page.width(), page.height(), {}};
    const PagePixels rows{grey.width, grey.height, bits};
    for (std::int32_t y = 0; y < grey.height; ++y)
        for (std::int32_t x = 0; x < grey.width; ++x)
            grey.pixels += static_cast<char>(greyOf(rows.row(y) + std::size_t{3} * x));
    return grey;
}

// The page as a PDF reader shows it.
inline GreyPage greyPdf(const std::string& document) {
    // At 144 dots an inch one pixel is one of the units in which TestPage draws a PDF.
    test::RenderedPage page = test::renderPdf(document, 144, "-gray");
    return {page.width, page.height, std::move(page.pixels)};
}

// A file of external characters with these codes; each glyph is a black triangle in the lower left
// half of its square.
inline std::string externalCharFile(const std::vector<std::uint16_t>& codes) {
    // Three numbers come first, with the count of codes as the second, then all codes, then the
    // glyphs in the same order, each of 100 rows of 16 bytes. Code and glyph belong together by
    // position alone.
    std::string file;
    const auto put = [&](std::size_t value) {
        // Low byte first; a number above 65535 would lose its upper part.
        file += static_cast<char>(value & 255);
        file += static_cast<char>(value >> 8);
    };
    put(1);
    put(codes.size());
    put(100);
    for (const std::uint16_t code : codes) put(code);
    for (std::size_t glyph = 0; glyph < codes.size(); ++glyph)
        for (int y = 0; y < 100; ++y)
            for (int byte = 0; byte < 16; ++byte) {
                int bits = 0;
                // A set bit is white and the highest bit is leftmost. Row 0 starts with 01111111,
                // black only at x = 0; columns 100 to 127 are set in each row because y ends at
                // 99.
                for (int x = byte * 8; x < byte * 8 + 8; ++x) bits = bits << 1 | (x > y);
                file += static_cast<char>(bits);
            }
    return file;
}

}  // namespace ox
