/*
 * Turns user-defined characters into square ink maps and draws them over the page. A map comes
 * from the job's character file, from the system font or from a bitmap recorded in a document, and
 * drawGlyphImage paints any of them in a colour, size and angle. Recorded bitmaps can also be
 * drawn directly with their own size and offset. The opened file is kept in the text state and
 * read again when its path or its state on disk changes.
 */
#include "engine/text/external_chars.h"

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <span>

#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/output/text_state.h"
#include "engine/picture/picture.h"
#include "engine/text/geometry.h"
#include "platform/codepage.h"
#include "platform/files.h"
#include "platform/system_error.h"

namespace ox {
namespace {

constexpr std::size_t kHeaderSize = 6;
// (100 + 31) / 32 * 4 = 16 bytes a row, which makes 1600 bytes a glyph.
constexpr std::size_t kRowSize = (kGlyphSide + 31) / 32 * 4;
constexpr std::size_t kGlyphSize = kRowSize * kGlyphSide;

// Does not check the range; callers compare the size of the file first.
std::int16_t int16At(const std::vector<std::uint8_t>& bytes, std::size_t position) {
    return static_cast<std::int16_t>(bytes[position] | bytes[position + 1] << 8);
}

// Enough for strokes to stay smooth when a glyph is turned.
constexpr std::int32_t kTurnedSide = 2 * kGlyphSide;

// A top-down picture of 24 bits, white where there is no ink.
class GlyphPicture {
  public:
    explicit GlyphPicture(std::int32_t side)
        : side_(side), row_(static_cast<std::size_t>(dib24Stride(side))), bits_(row_ * side, 255) {
        info_.bmiHeader.biWidth = side;
        // A negative height makes the rows run from the top, as ink() counts them.
        info_.bmiHeader.biHeight = -side;
        info_.bmiHeader.biBitCount = 24;
        info_.bmiHeader.biSizeImage = static_cast<std::uint32_t>(bits_.size());
    }
    void ink(std::int32_t x, std::int32_t y, platform::COLORREF colour) {
        std::uint8_t* pixel = &bits_[row_ * y + std::size_t{3} * x];
        // Pixels of 24 bits are stored blue, green, red.
        pixel[0] = platform::GetBValue(colour);
        pixel[1] = platform::GetGValue(colour);
        pixel[2] = platform::GetRValue(colour);
    }
    void draw(OutputContext& context, std::int32_t x, std::int32_t y, std::int32_t width,
              std::int32_t height) const {
        // Combining with AND leaves the page unchanged under white, which makes the paper
        // transparent.
        devStretchDIBits(context, x, y, width, height, 0, 0, side_, side_, bits_, &info_,
                         platform::SRCAND);
    }

  private:
    std::int32_t side_;
    std::size_t row_;
    std::vector<std::uint8_t> bits_;
    platform::BITMAPINFO info_{};
};

}  // namespace

ExternalCharFile::ExternalCharFile(const std::string& path)
    : path_(path), state_(platform::FileState::of(platform::resolvePath(path))) {
    // The file state was taken before this read, so a write in between shows as a change in isOf
    // and leads to another read.
    auto bytes = platform::readFileIfAny(path);
    if (!bytes) {
        platform::throwUnlessMissing(errno);
        path_.clear();  // asked again: a share may have closed it for a moment
        return;
    }
    // The header must be complete before its fields are read, and a negative count must be refused
    // before it becomes a size. Three glyphs need 6 + 3 * 1602 = 4812 bytes; more are accepted.
    if (bytes->size() < kHeaderSize) return;
    const std::int16_t count = int16At(*bytes, 2);
    if (count < 0 || int16At(*bytes, 4) != kGlyphSide) return;
    if (bytes->size() < kHeaderSize + std::size_t(count) * (2 + kGlyphSize)) return;
    // Filled in only after all checks. A refused file keeps a count of 0 but also its path, so it
    // is not read again until it changes.
    bytes_ = std::move(*bytes);
    count_ = static_cast<std::size_t>(count);
}

bool ExternalCharFile::isOf(const std::string& path) const {
    return path == path_ && state_.isStill(platform::FileState::of(platform::resolvePath(path)));
}

std::optional<GlyphInk> ExternalCharFile::glyph(std::uint16_t code) const {
    // Where a code occurs twice, the first glyph wins. Codes from 0x8000 up come back negative
    // from int16At, hence the cast.
    for (std::size_t i = 0; i < count_; ++i) {
        if (static_cast<std::uint16_t>(int16At(bytes_, kHeaderSize + 2 * i)) != code) continue;
        // The glyphs follow the whole code table: with three codes, the second glyph starts at 6 +
        // 6 + 1600 = 1612.
        const std::uint8_t* rows = &bytes_[kHeaderSize + 2 * count_ + i * kGlyphSize];
        GlyphInk ink;
        for (std::size_t y = 0; y < kGlyphSide; ++y)
            for (std::size_t x = 0; x < kGlyphSide; ++x)
                ink[y * kGlyphSide + x] = (rows[y * kRowSize + x / 8] >> (7 - x % 8) & 1) == 0;
        return ink;
    }
    return std::nullopt;
}

std::optional<GlyphInk> findExternalGlyph(OutputContext& context, char16_t unit) {
    const std::uint16_t code = platform::code932FromChar(unit);
    // A character without a code in code page 932 cannot be in the file, so the file is not opened
    // for it.
    if (code == 0 || context.text->externalCharFile.empty()) return std::nullopt;
    auto& file = context.text->externalChars;
    if (!file || !file->isOf(context.text->externalCharFile))
        file = std::make_shared<ExternalCharFile>(context.text->externalCharFile);
    return file->glyph(code);
}

std::optional<GlyphInk> renderSystemExternalChar(OutputContext& context, char16_t unit) {
    platform::LOGFONT mincho;
    mincho.lfHeight = kGlyphSide;
    mincho.lfWeight = platform::FW_NORMAL;
    mincho.lfCharSet = platform::SHIFTJIS_CHARSET;
    platform::cp932FromUtf16(u"ＭＳ 明朝").copy(mincho.lfFaceName, sizeof mincho.lfFaceName - 1);
    const OwnedFont font(platform::CreateFontIndirectA(&mincho));
    MemoryDc canvas = createMemoryDc(context, kGlyphSide, kGlyphSide);
    if (!canvas || !font) return std::nullopt;

    const platform::HDC dc = canvas.dc();
    const platform::HGDIOBJ previous = platform::SelectObject(dc, font.get());
    // Asked before drawing, since a font may draw a placeholder for a character it lacks, and that
    // would be taken for ink.
    const bool hasGlyph = platform::hasGlyph(dc, unit);
    if (hasGlyph) {
        fillBitmapWhite(dc, kGlyphSide, kGlyphSide);
        platform::TextOutW(dc, 0, 0, &unit, 1);
    }
    // The font must leave the device context before its owner deletes it.
    platform::SelectObject(dc, previous);
    if (!hasGlyph) return std::nullopt;

    platform::BITMAPINFO info{};
    info.bmiHeader.biWidth = kGlyphSide;
    info.bmiHeader.biHeight = -kGlyphSide;
    info.bmiHeader.biBitCount = 24;
    // 300 bytes divide by four, so the rows need no padding.
    constexpr std::size_t kRow = kGlyphSide * 3;
    std::vector<std::uint8_t> bits(kRow * kGlyphSide, 255);
    // GetDIBits wants a bitmap that is not selected into a device context, so the canvas gives it
    // up first.
    platform::GetDIBits(dc, canvas.releaseFromDc(), 0, kGlyphSide, bits.data(), &info,
                        platform::DIB_RGB_COLORS);
    GlyphInk ink;
    // One colour byte is enough for black text on white; smoothed edges darker than 160 count as
    // ink.
    for (std::size_t pixel = 0; pixel < ink.size(); ++pixel) ink[pixel] = bits[pixel * 3] < 160;
    return ink;
}

std::optional<GlyphInk> glyphOf(const RecordedChar& recorded) {
    Picture picture;
    if (decodeBmp(recorded.bitmap, picture) != DecodeResult::kOk) return std::nullopt;
    const auto [width, height] = picture.size();
    if (width != kGlyphSide || height != kGlyphSide || picture.header.biBitCount != 24)
        return std::nullopt;
    constexpr std::size_t row = kGlyphSide * 3;
    GlyphInk ink;
    for (std::size_t y = 0; y < kGlyphSide; ++y) {
        // The bitmap is stored from the bottom row up, so row 0 of the glyph is read from row 99.
        const std::uint8_t* pixel = &picture.bits()[row * (kGlyphSide - 1 - y)];
        for (std::size_t x = 0; x < kGlyphSide; ++x, pixel += 3)
            ink[y * kGlyphSide + x] = (pixel[0] & pixel[1] & pixel[2]) != 0xFF;
    }
    return ink;
}

bool drawRecordedChar(OutputContext& context, const RecordedChar& recorded,
                      platform::POINT origin) {
    Picture picture;
    if (decodeBmp(recorded.bitmap, picture) != DecodeResult::kOk) return false;
    const auto [width, height] = picture.size();
    const auto pixels = [&](std::int32_t fine) {
        // One pixel of the recorded picture stands for a twip: 100 of them at 144 dpi are 10
        // pixels, or 5 at zoom 50. The minimum of 1 keeps small pictures visible.
        return std::max(twipsToPixels(fine, context.view.targetDpi) * context.view.zoom / 100, 1);
    };
    // Halftone averages the pixels that merge when the picture shrinks; the former mode is put
    // back for later drawing.
    const std::int32_t before = devSetStretchBltMode(context, platform::HALFTONE);
    devStretchDIBits(context, origin.x - pagePixels(context, recorded.offsetX),
                     origin.y - pagePixels(context, recorded.offsetY), pixels(width),
                     pixels(height), 0, 0, width, height, picture.bits(), picture.info(),
                     platform::SRCAND);
    devSetStretchBltMode(context, before);
    return true;
}

void drawGlyphImage(OutputContext& context, const GlyphInk& glyph, platform::COLORREF colour,
                    platform::POINT centre, platform::SIZE size, std::int32_t degrees) {
    // Also keeps the divisions below from meeting a zero.
    if (size.cx <= 0 || size.cy <= 0) return;
    if (degrees % 360 == 0) {
        GlyphPicture picture(kGlyphSide);
        for (std::int32_t y = 0; y < kGlyphSide; ++y)
            for (std::int32_t x = 0; x < kGlyphSide; ++x)
                if (glyph[std::size_t(y) * kGlyphSide + x]) picture.ink(x, y, colour);
        picture.draw(context, centre.x - size.cx / 2, centre.y - size.cy / 2, size.cx, size.cy);
        return;
    }

    // Each pixel of a square that holds the glyph at any angle looks up its place in the glyph.
    const double side = std::hypot(size.cx, size.cy);
    const auto [c, s] = directionOf(degrees);
    GlyphPicture picture(kTurnedSide);
    for (std::int32_t y = 0; y < kTurnedSide; ++y) {
        for (std::int32_t x = 0; x < kTurnedSide; ++x) {
            const double dx = ((x + 0.5) / kTurnedSide - 0.5) * side;
            const double dy = ((y + 0.5) / kTurnedSide - 0.5) * side;
            // Going back from the target to the glyph leaves no holes, which moving the ink
            // forward could. Places outside the glyph are skipped before they can become an index.
            const double u = ((dx * c - dy * s) / size.cx + 0.5) * kGlyphSide;
            const double v = ((dx * s + dy * c) / size.cy + 0.5) * kGlyphSide;
            if (u < 0 || v < 0 || u >= kGlyphSide || v >= kGlyphSide) continue;
            if (glyph[static_cast<std::size_t>(v) * kGlyphSide + static_cast<std::size_t>(u)])
                picture.ink(x, y, colour);
        }
    }
    const auto pixels = static_cast<std::int32_t>(std::lround(side));
    picture.draw(context, centre.x - pixels / 2, centre.y - pixels / 2, pixels, pixels);
}

}  // namespace ox
