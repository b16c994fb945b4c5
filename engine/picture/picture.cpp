/*
 * Holds a picture's header, colour table and rows, opens picture files to read their size, and
 * computes where a picture goes in a rectangle. A size must pass setSize before makeRows
 * allocates, because depth and stride come from there. Rows either belong to the picture or lie in
 * memory that the caller keeps, and bits_ refers to them in both cases.
 */
#include "engine/picture/picture.h"

#include <algorithm>
#include <cstddef>
#include <limits>

#include "platform/files.h"

namespace ox {

namespace {

// info() hands out the address of header as a BITMAPINFO, so the colours must follow at the place
// where the platform looks for them.
static_assert(offsetof(PictureInfo, colours) == offsetof(platform::BITMAPINFO, bmiColors));

// Rows are padded to 4 bytes: 23 pixels of 24 bits are 552 bits, (552 + 31) / 32 * 4 = 72 bytes.
std::int64_t rowBytes(std::int64_t width, int bitCount) {
    return (width * bitCount + 31) / 32 * 4;
}

using SizeReader = std::optional<PictureSize> (*)(std::span<const std::uint8_t>);

std::int32_t readSize(std::string_view path, SizeReader read, std::int32_t notOpened,
                      std::int32_t& width, std::int32_t& height) {
    width = height = 0;
    const auto file = readPictureFile(path);
    if (!file) return notOpened;
    const auto size = read(*file);
    if (!size) return -3;
    width = size->width;
    height = size->height;
    return 0;
}

// Clamps to a quarter of the 32-bit range, so that a position and a length can be added without
// overflow.
std::int32_t toPixels(std::int64_t size) {
    constexpr std::int64_t kFar = std::numeric_limits<std::int32_t>::max() / 4;
    return static_cast<std::int32_t>(std::clamp(size, -kFar, kFar));
}

}  // namespace

bool isDrawableSize(std::int64_t width, std::int64_t height, int bitCount) {
    constexpr std::int64_t kDrawn = 4;
    // The first test divides, so no product can overflow even for sides as large as a file can
    // claim. It also keeps width times height within 300,000,000, which makes the narrowing to 32
    // bits in setSize lossless.
    return width > 0 && height > 0 && width <= kMostPictureBytes / kDrawn / height &&
           (2 * rowBytes(width, bitCount) + width * kDrawn) * height <= kMostPictureBytes;
}

bool Picture::setSize(std::int64_t width, std::int64_t height, int bitCount) {
    if (!isDrawableSize(width, height, bitCount)) return false;
    header.biWidth = static_cast<std::int32_t>(width);
    header.biHeight = static_cast<std::int32_t>(height);
    header.biBitCount = static_cast<std::uint16_t>(bitCount);
    stride_ = rowBytes(width, bitCount);
    return true;
}

bool Picture::makeRows(int workBitCount) {
    const auto [width, height] = size();
    const auto size = static_cast<std::size_t>(stride_ * height);
    // A larger work depth enlarges the allocation alone; stride_ and bits_ keep to the picture's
    // own depth.
    const int bitCount = std::max<int>(header.biBitCount, workBitCount);
    const auto room = static_cast<std::size_t>(rowBytes(width, bitCount) * height);
    // Pages that a damaged file never fills cost nothing.
    memory_.reset(static_cast<std::uint8_t*>(std::calloc(room, 1)));
    bits_ = {memory_.get(), memory_ ? size : 0};
    return memory_ != nullptr;
}

void Picture::setGreys(bool whiteIsZero) {
    // The depth must be 8 at most, as colours has 256 entries. At 4 bits the steps are 17 apart:
    // 0, 17, 34 up to 255.
    const int last = (1 << header.biBitCount) - 1;
    for (int i = 0; i <= last; ++i) {
        const auto grey = static_cast<std::uint8_t>((whiteIsZero ? last - i : i) * 255 / last);
        colours[static_cast<std::size_t>(i)] = {grey, grey, grey, 0};
    }
}

void Picture::setJpeg(std::vector<std::uint8_t> head, std::span<const std::uint8_t> scans,
                      platform::PictureTurn turn) {
    jpegHead_ = std::move(head);
    jpegScans_ = scans;
    jpegTurn_ = turn;
    // From here the header has the upright size; jpeg() swaps the sides back, because JpegData
    // carries those of the stored data.
    if (!turn.quarter) return;
    std::swap(header.biWidth, header.biHeight);
    std::swap(header.biXPelsPerMeter, header.biYPelsPerMeter);
}

platform::JpegData Picture::jpeg() const {
    const auto [width, height] = size();
    const bool grey = header.biBitCount == 8;
    return {jpegHead_,
            jpegScans_,
            jpegTurn_.quarter ? height : width,
            jpegTurn_.quarter ? width : height,
            grey,
            jpegTurn_};
}

Dib Picture::dib() const {
    Dib dib;
    dib.width = header.biWidth;
    dib.height = header.biHeight;
    dib.bitCount = header.biBitCount;
    dib.compression = header.biCompression;
    if (header.biBitCount <= 8)
        dib.palette = {reinterpret_cast<const std::uint8_t*>(colours.data()),
                       (std::size_t{1} << header.biBitCount) * sizeof colours[0]};
    dib.bits = bits_;
    dib.opaque = opaqueMask;
    dib.jpeg = jpeg();
    return dib;
}

std::optional<std::vector<std::uint8_t>> readPictureFile(std::string_view path) {
    // Rows take up to a third of the memory; and something for the rest of the file.
    constexpr std::int64_t kLongestFile = kMostPictureBytes / 3 + (1 << 20);
    // The length is checked before reading, so that an oversized file is not loaded first.
    if (platform::fileLength(path) > kLongestFile) return std::nullopt;
    return platform::readFile(path);
}

std::int32_t getJpegSize(std::string_view path, std::int32_t& width, std::int32_t& height) {
    return readSize(path, jpegSize, -2, width, height);
}

std::int32_t getPngSize(std::string_view path, std::int32_t& width, std::int32_t& height) {
    return readSize(path, pngSize, -2, width, height);
}

std::int32_t getTiffSize(std::string_view path, std::int32_t& width, std::int32_t& height) {
    return readSize(path, tiffSize, -3, width, height);
}

PicturePlace fitPicture(const PictureFit& fit, PictureSize size) {
    PicturePlace place{fit.x, fit.y, fit.width, fit.height};
    if (fit.pictureDpi > 0) {
        const auto natural = [&](std::int64_t pixels) {
            // The product is formed in 64 bits: 9000 pixels at 1200 dpi, zoom 250 and 72 dpi give
            // 2,700,000,000 / 72 / 100 = 375,000.
            return toPixels(pixels * fit.deviceDpi * fit.zoom / fit.pictureDpi / 100);
        };
        place.width = natural(size.width);
        place.height = natural(size.height);
        return place;
    }
    // An empty picture gets the whole box, which also keeps the divisions below from a zero.
    if (fit.fillsBox || size.width <= 0 || size.height <= 0) return place;

    const auto centred = [](std::int64_t start, std::int64_t room, std::int64_t length) {
        return toPixels(start + (room - length) / 2);
    };
    const double across = double(fit.width) / size.width;
    const double down = double(fit.height) / size.height;
    // The smaller scale decides. A 100 by 100 picture in a 200 by 100 box has scales 2 and 1, so
    // it becomes 100 wide and starts (200 - 100) / 2 = 50 further right.
    if (across > down) {
        place.width = toPixels(static_cast<std::int64_t>(size.width * down));
        place.x = centred(fit.x, fit.width, place.width);
    } else if (across < down) {
        place.height = toPixels(static_cast<std::int64_t>(size.height * across));
        place.y = centred(fit.y, fit.height, place.height);
    }
    return place;
}

}  // namespace ox
