/*
 * Collects the pictures the system draws for the user-defined characters of code page 932 into a
 * file, and lists or draws the characters of such a file. The file holds three 16-bit numbers
 * (format, count, side), then the codes, then the pictures in the same order, so the position of a
 * code leads to its picture. Both reading functions start with readCharFile, which checks the
 * header and the codes; whether a picture is complete is checked only when it is drawn. Negative
 * results tell which step failed.
 */
#include "designer-engine/external_char_maker.h"

#include <algorithm>
#include <cstring>

#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/text/external_chars.h"
#include "platform/codepage.h"
#include "platform/files.h"
#include "platform/gdi.h"

namespace ox {
namespace {

constexpr std::int16_t kFormat = 1;
constexpr std::size_t kHeaderSize = 6;
constexpr std::int16_t kMaxCharacters = 1920;
constexpr std::int16_t kMaxSide = 1024;
constexpr std::uint8_t kFirstLead = 0xF0;
constexpr std::uint8_t kLastLead = 0xF9;

// Rows are filled up to whole groups of 32 bits: a side of 32 takes 4 bytes, a side of 33 takes 8.
constexpr std::size_t rowSize(std::size_t side) {
    return (side + 31) / 32 * 4;
}

// One bit a pixel, set for paper; the bits behind a row's last pixel are 0.
void appendGlyph(std::vector<std::uint8_t>& glyphs, const GlyphInk& ink) {
    constexpr std::size_t kSide = kGlyphSide;
    const std::size_t start = glyphs.size();
    // The new bytes are 0, so only paper has to be set below. The leftmost pixel is the highest
    // bit: x = 10 is bit 0x20 of the row's second byte.
    glyphs.resize(start + rowSize(kSide) * kSide);
    for (std::size_t y = 0; y < kSide; ++y)
        for (std::size_t x = 0; x < kSide; ++x)
            if (!ink[y * kSide + x])
                glyphs[start + y * rowSize(kSide) + x / 8] |=
                    static_cast<std::uint8_t>(0x80 >> x % 8);
}

// After an error the count is 0 and there are no bytes, so a loop over the codes does nothing.
struct CharFile {
    std::int32_t error = 0;
    std::size_t count = 0;
    std::size_t side = 0;
    std::vector<std::uint8_t> bytes;

    // Needs i below count. The bytes are copied because a code need not lie at an address that
    // suits its type.
    std::uint16_t code(std::size_t i) const {
        std::uint16_t code;
        std::memcpy(&code, &bytes[kHeaderSize + 2 * i], sizeof code);
        return code;
    }
};

CharFile readCharFile(std::string_view path) {
    CharFile file;
    if (path.empty()) return {-1, 0, 0, {}};
    auto bytes = platform::readFile(path);
    if (!bytes) return {-2, 0, 0, {}};
    // A short file leaves zeros here. Each number is used only if the file reaches past it, so
    // three bytes with the right format end in -4.
    std::int16_t header[3] = {};
    std::memcpy(header, bytes->data(), std::min(bytes->size(), sizeof header));
    if (bytes->size() < 2 || header[0] != kFormat) return {-3, 0, 0, {}};
    if (bytes->size() < 4 || header[1] < 0 || header[1] > kMaxCharacters) return {-4, 0, 0, {}};
    if (bytes->size() < 6 || header[2] < 1 || header[2] > kMaxSide) return {-5, 0, 0, {}};
    file.count = static_cast<std::size_t>(header[1]);
    file.side = static_cast<std::size_t>(header[2]);
    if (bytes->size() < kHeaderSize + 2 * file.count) return {-6, 0, 0, {}};
    file.bytes = std::move(*bytes);
    return file;
}

}  // namespace

std::int32_t makeExternalCharFile(platform::HDC dc, std::string_view path) {
    OutputContext surface;
    surface.outputKind = OutputKind::kWindow;
    surface.view.targetDc = dc;
    if (!createMemoryDc(surface, 1, 1)) return -4;

    std::vector<std::uint16_t> codes;
    std::vector<std::uint8_t> glyphs;
    // Ten lead bytes with 192 trail bytes each give at most 1920 codes, the limit that reading
    // accepts. The counters are wider than a byte, since a byte could never pass 0xFF.
    for (std::int32_t lead = kFirstLead; lead <= kLastLead; ++lead) {
        for (std::int32_t trail = 0x40; trail <= 0xFF; ++trail) {
            const auto code = static_cast<std::uint16_t>(lead << 8 | trail);
            const char16_t unit = platform::charFrom932(code);
            if (unit == u'\uFFFD') continue;
            const auto ink = renderSystemExternalChar(surface, unit);
            if (!ink || ink->none()) continue;
            codes.push_back(code);
            appendGlyph(glyphs, *ink);
        }
    }
    // Returning before the file is opened leaves one that is already there as it is.
    if (codes.empty()) return 0;

    platform::FileReplacer file(path);
    if (!file) return -11;
    const auto count = static_cast<std::int16_t>(codes.size());
    constexpr std::int16_t kSide = kGlyphSide;
    if (!file.write(&kFormat, sizeof kFormat)) return -12;
    if (!file.write(&count, sizeof count)) return -13;
    if (!file.write(&kSide, sizeof kSide)) return -14;
    if (!file.write(codes.data(), codes.size() * sizeof codes[0])) return -15;
    if (!file.write(glyphs.data(), glyphs.size()) || !file.commit()) return -16;
    return count;
}

ExternalCharCodes externalCharCodes(std::string_view path) {
    const CharFile file = readCharFile(path);
    ExternalCharCodes result{file.error, {}};
    for (std::size_t i = 0; i < file.count; ++i) result.codes.push_back(file.code(i));
    return result;
}

std::int32_t drawExternalChar(platform::HDC dc, std::int32_t cellWidth, std::int32_t cellHeight,
                              std::string_view path, std::uint16_t code) {
    const CharFile file = readCharFile(path);
    if (file.error) return file.error;
    std::size_t index = 0;
    while (index < file.count && file.code(index) != code) ++index;
    if (index == file.count) return -7;
    const std::size_t row = rowSize(file.side);
    // With 2 codes, a side of 32 and index 1 this is 6 + 4 + 128 = 138.
    const std::size_t start = kHeaderSize + 2 * file.count + index * row * file.side;
    if (file.bytes.size() < start + row * file.side) return -8;

    const auto side = static_cast<std::int32_t>(file.side);
    const std::size_t stride = dib24Stride(side);
    // Starts out black; only the bits for paper turn a pixel white.
    std::vector<std::uint8_t> picture(stride * file.side);
    for (std::size_t y = 0; y < file.side; ++y)
        for (std::size_t x = 0; x < file.side; ++x)
            if (file.bytes[start + y * row + x / 8] & 0x80 >> x % 8)
                std::fill_n(&picture[y * stride + 3 * x], 3, std::uint8_t{255});
    platform::BITMAPINFO info{};
    info.bmiHeader.biWidth = side;
    // A negative height means that the top row comes first, as it does in the file.
    info.bmiHeader.biHeight = -side;
    info.bmiHeader.biBitCount = 24;
    // The picture is centred and never scaled: a side of 48 in a cell of 100 starts at 26. In a
    // cell that is too small it starts at 0 and reaches beyond the cell.
    platform::StretchDIBits(dc, std::max((cellWidth - side) / 2, 0),
                            std::max((cellHeight - side) / 2, 0), side, side, 0, 0, side, side,
                            picture.data(), &info, platform::DIB_RGB_COLORS, platform::SRCCOPY);
    return 0;
}

}  // namespace ox
