// Windows and OS/2 bitmaps of every header length and depth.
#include <algorithm>
#include <array>
#include <cstring>

#include "engine/picture/picture.h"
#include "platform/dib.h"

namespace ox {

namespace {

constexpr std::size_t kFileHeader = sizeof(platform::BITMAPFILEHEADER);
// The longest header, colour masks and 256 colours.
constexpr std::size_t kMostInfo = 1024 + 12 + 1024;

// The header that says how long the bits are, which run lengths need and many files leave out.
void setBitsSize(std::span<std::uint8_t> info, std::uint32_t size) {
    constexpr std::size_t kSizeImage = offsetof(platform::BITMAPINFOHEADER, biSizeImage);
    std::uint32_t headerSize = 0;
    std::memcpy(&headerSize, info.data(), sizeof headerSize);
    // A shorter header has no such field, and the write would land in the colours or bits behind
    // it.
    if (headerSize >= sizeof(platform::BITMAPINFOHEADER))
        std::memcpy(&info[kSizeImage], &size, sizeof size);
}

}  // namespace

// Checks header, offset, size and amount of bits before it touches the picture. Bottom-up bitmaps
// without masks or 16-bit pixels then keep their layout, with header, colours and bits handed
// over; others are decoded row by row into 32-bit pixels.
DecodeResult decodeBmp(std::span<const std::uint8_t> file, Picture& picture) {
    if (file.size() < kFileHeader) return DecodeResult::kNotThisFormat;
    platform::BITMAPFILEHEADER start;
    std::memcpy(&start, file.data(), kFileHeader);
    file = file.subspan(kFileHeader);
    if (file.size() < sizeof(platform::BITMAPCOREHEADER)) return DecodeResult::kShortHeader;

    // Zero-filled, so a header cut off by the file's end reads as zeros; the check of bitsOffset
    // against the file then rejects it.
    std::array<std::uint8_t, kMostInfo> info{};
    std::copy_n(file.data(), std::min(file.size(), info.size()), info.data());
    // The true length is not known before the bits are found, so 1 merely makes the field
    // non-zero.
    setBitsSize(info, 1);
    const auto dib = platform::DibLayout::read(info.data());
    if (!dib || dib->bitsOffset > file.size()) return DecodeResult::kShortHeader;
    // The offset counts from the file's start, but the span now begins behind the file header: 54
    // means 40 here. The first test keeps the unsigned subtraction from wrapping.
    if (start.bfOffBits < kFileHeader || start.bfOffBits - kFileHeader > file.size())
        return DecodeResult::kBadOffset;
    const auto bits = file.subspan(start.bfOffBits - kFileHeader);
    if (!isDrawableSize(dib->width, dib->height, dib->bitCount)) return DecodeResult::kTooLarge;
    // Run lengths have no size that follows from the dimensions, so their runs are checked
    // instead.
    if (dib->isRunLength() ? !platform::hasAllRuns(*dib, bits) : dib->imageBytes > bits.size())
        return DecodeResult::kShortBits;

    const bool plain =
        !dib->topDown && dib->bitCount != 16 && dib->compression != platform::BI_BITFIELDS;
    if (!plain) {
        if (dib->isRunLength()) return DecodeResult::kShortHeader;  // these are never top-down
        // Into the one order and layout that all devices take.
        if (!picture.create(dib->width, dib->height, 32)) return DecodeResult::kTooLarge;
        for (std::int32_t y = 0; y < dib->height; ++y) {
            // Picture rows go from the top down: in a bottom-up bitmap of height 3, row 0 comes
            // from stored row 2.
            const std::size_t stored = dib->topDown ? y : dib->height - 1 - y;
            platform::decodeDibRow(
                *dib, reinterpret_cast<const std::byte*>(bits.data()) + stored * dib->rowBytes, 0,
                dib->width, reinterpret_cast<std::uint32_t*>(picture.row(y)));
        }
        return DecodeResult::kOk;
    }
    picture.header.biWidth = dib->width;
    picture.header.biHeight = dib->height;
    picture.header.biBitCount = static_cast<std::uint16_t>(dib->bitCount);
    picture.header.biCompression = dib->compression;
    // Run lengths take all that is left of the file, and at least 1 so that the size is never
    // zero.
    picture.header.biSizeImage = static_cast<std::uint32_t>(
        dib->isRunLength() ? std::max<std::size_t>(bits.size(), 1) : dib->imageBytes);
    // The lowest byte is blue: 0x112233 becomes blue 0x33, green 0x22, red 0x11.
    std::ranges::transform(dib->colours, picture.colours.begin(), [](std::uint32_t pixel) {
        return platform::RGBQUAD{static_cast<std::uint8_t>(pixel),
                                 static_cast<std::uint8_t>(pixel >> 8),
                                 static_cast<std::uint8_t>(pixel >> 16), 0};
    });
    picture.setBits(bits);
    return DecodeResult::kOk;
}

}  // namespace ox
