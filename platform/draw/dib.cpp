/*
 * Reads the headers of device-independent bitmaps and turns their rows or runs into 32-bit pixels,
 * red above green above blue. DibLayout::read comes first: it checks size, depth and compression
 * and works out where colours and pixels lie, and the decoders rely on that without checking
 * again. decodeDib then makes the whole picture, either row by row with decodeDibRow or, for RLE,
 * with walkRuns. hasAllRuns takes the same walk without writing, so both agree on how the data are
 * read.
 */
#include "platform/draw/dib_picture.h"

#include <bit>
#include <cstring>

namespace platform::inline oxlayer {
namespace {

// Headers, masks and pixels are stored with the low byte first and load copies them as they lie.
static_assert(std::endian::native == std::endian::little);

// Copies instead of casting the pointer, as the data may lie at an address that is not aligned for
// T.
template <typename T>
T load(const std::byte* from) {
    T value;
    std::memcpy(&value, from, sizeof value);
    return value;
}

// A field of a pixel as 8 bits.
std::uint32_t field(std::uint32_t pixel, std::uint32_t mask) {
    // A shift by the 32 zeros of an empty mask would be undefined.
    if (mask == 0) return 0;
    // The largest value the field can have. For mask 0x7C00 it is 31, so 31 becomes 255 and 16
    // becomes 131. In 64 bits the product below also fits for a mask of full width.
    const std::uint64_t top = mask >> std::countr_zero(mask);
    const std::uint64_t value = (pixel & mask) >> std::countr_zero(mask);
    return static_cast<std::uint32_t>(value * 255 / top);
}

// Admits just the pairs that the decoders handle; pictures with JPEG or PNG data inside are
// refused.
bool depthIsKnown(int bitCount, std::uint32_t compression) {
    switch (compression) {
        case BI_RGB:
            return bitCount == 1 || bitCount == 4 || bitCount == 8 || bitCount == 16 ||
                   bitCount == 24 || bitCount == 32;
        case BI_RLE8:
            return bitCount == 8;
        case BI_RLE4:
            return bitCount == 4;
        case BI_BITFIELDS:
            return bitCount == 16 || bitCount == 32;
        default:
            return false;
    }
}

// Runs of (count, value), and escapes (0, n): 0 end of row, 1 end of picture, 2 step by (dx, dy),
// else n plain pixels padded to 16 bits. Rows go upwards from the lowest. put(x, y, colour) gets
// what lies in the picture. False when the data end before it does.
template <class Put>
bool walkRuns(const DibLayout& dib, std::span<const std::uint8_t> data, Put&& putPixel) {
    const bool nibbles = dib.compression == BI_RLE4;
    int x = 0;
    int y = 0;
    const auto put = [&](std::uint8_t colour) {
        // A run that goes past the end of the row is cut off and does not wrap into the next one.
        if (x >= dib.width) return;
        if (y < dib.height) putPixel(x, y, colour);
        ++x;
    };
    std::size_t at = 0;
    while (at + 2 <= data.size() && y < dib.height) {
        const std::uint8_t count = data[at];
        const std::uint8_t value = data[at + 1];
        at += 2;
        if (count > 0) {
            // The count is in pixels, also for RLE4, where the two halves of the value alternate:
            // count 3 with 0x5A gives 5, A, 5.
            for (int i = 0; i < count; ++i)
                put(!nibbles ? value : i % 2 == 0 ? value >> 4 : value & 0xF);
        } else if (value == 0) {
            x = 0;
            ++y;
        } else if (value == 1) {
            // An end mark makes the data complete, however much of the picture was skipped.
            return true;
        } else if (value == 2) {
            if (at + 2 > data.size()) return false;
            // Clamped so that repeated steps cannot make x grow without limit; y needs no clamp
            // because the loop ends once it reaches the height.
            x = std::min(x + data[at], dib.width);
            y += data[at + 1];
            at += 2;
        } else {
            // Five RLE4 pixels take 3 bytes, and the padding below makes them 4.
            const std::size_t bytes = nibbles ? (value + 1) / 2 : value;
            if (at + bytes > data.size()) return false;
            for (int i = 0; i < value; ++i) {
                const std::uint8_t packed = data[at + (nibbles ? i / 2 : i)];
                put(!nibbles ? packed : i % 2 == 0 ? packed >> 4 : packed & 0xF);
            }
            // The padding byte may be missing at the end of the data. Then the position lies one
            // past it and the loop condition stops the walk.
            at += (bytes + 1) / 2 * 2;
        }
    }
    // Without an end mark the data still count as complete if the last row was filled.
    return y >= dib.height || (y == dib.height - 1 && x >= dib.width);
}

// Ignores whether the walk was complete: pixels it did not reach keep what decodeDib filled in
// before.
void decodeRuns(const DibLayout& dib, std::span<const std::uint8_t> data, const PixelView& to) {
    walkRuns(dib, data, [&](int x, int y, std::uint8_t colour) {
        to.row(dib.topDown ? y : dib.height - 1 - y)[x] = dib.colours[colour];
    });
}

}  // namespace

bool hasAllRuns(const DibLayout& dib, std::span<const std::uint8_t> bits) {
    return walkRuns(dib, bits, [](int, int, std::uint8_t) {});
}

// No length comes with the pointer: the caller must make sure that the header, the masks and the
// colour table can be read.
std::optional<DibLayout> DibLayout::read(const void* info) {
    if (!info) return std::nullopt;
    const auto* bytes = static_cast<const std::byte*>(info);
    const auto headerSize = load<std::uint32_t>(bytes);
    DibLayout dib;
    // In 64 bits, so that the lowest 32-bit height can be negated below.
    std::int64_t height;
    std::uint32_t colourCount = 0;
    std::uint32_t sizeImage = 0;
    const bool core = headerSize == sizeof(BITMAPCOREHEADER);
    if (core) {
        const auto header = load<BITMAPCOREHEADER>(bytes);
        dib.width = header.bcWidth;
        height = header.bcHeight;
        dib.bitCount = header.bcBitCount;
    } else {
        // The size is used as an offset further on, so odd values are refused here.
        if (headerSize < sizeof(BITMAPINFOHEADER) || headerSize > 1024) return std::nullopt;
        const auto header = load<BITMAPINFOHEADER>(bytes);
        dib.width = header.biWidth;
        height = header.biHeight;
        dib.bitCount = header.biBitCount;
        dib.compression = header.biCompression;
        colourCount = header.biClrUsed;
        sizeImage = header.biSizeImage;
    }
    // A negative height means that the top row is stored first.
    dib.topDown = height < 0;
    height = std::abs(height);
    constexpr int kMaxSide = PixelBuffer::kMaxSide;
    if (dib.width <= 0 || dib.width > kMaxSide || height == 0 || height > kMaxSide)
        return std::nullopt;
    if (!depthIsKnown(dib.bitCount, dib.compression)) return std::nullopt;
    dib.height = static_cast<int>(height);
    // Rows are padded to 32 bits: 5 pixels of 24 bits are 120 bits, which take 16 bytes.
    dib.rowBytes = (std::size_t{1} * dib.width * dib.bitCount + 31) / 32 * 4;

    std::size_t at = headerSize;
    if (dib.compression == BI_BITFIELDS) {
        // A long header has the masks inside, at the place where they follow a short one.
        for (int i = 0; i < 3; ++i) dib.masks[i] = load<std::uint32_t>(bytes + 40 + 4 * i);
        if (headerSize == sizeof(BITMAPINFOHEADER)) at += 12;
    } else if (dib.bitCount == 16) {
        dib.masks = {0x7C00, 0x03E0, 0x001F};
    } else if (dib.bitCount == 32) {
        dib.masks = {0xFF0000, 0x00FF00, 0x0000FF};
    }
    if (dib.bitCount <= 8) {
        const std::uint32_t all = 1u << dib.bitCount;
        // 0 stands for a full table, 16 colours at 4 bits. More than that could not be reached by
        // a pixel.
        if (colourCount == 0 || colourCount > all) colourCount = all;
        // Entries are blue, green, red, and a fourth unused byte except after the core header.
        const int entry = core ? 3 : 4;
        for (std::uint32_t i = 0; i < colourCount; ++i) {
            const std::byte* colour = bytes + at + std::size_t{i} * entry;
            dib.colours[i] = std::to_integer<std::uint32_t>(colour[0]) |
                             std::to_integer<std::uint32_t>(colour[1]) << 8 |
                             std::to_integer<std::uint32_t>(colour[2]) << 16;
        }
        at += std::size_t{colourCount} * entry;
    } else {
        // Deeper pictures may bring a table as a hint for palette devices. It is stepped over, not
        // read.
        at += std::size_t{std::min<std::uint32_t>(colourCount, 256)} * 4;
    }
    dib.bitsOffset = at;

    const bool runs = dib.isRunLength();
    // The length of runs does not follow from width and height, so the header has to tell it.
    if (runs && sizeImage == 0) return std::nullopt;
    dib.imageBytes = runs ? sizeImage : dib.rowBytes * dib.height;
    return dib;
}

// Writes count pixels from column x on; the caller keeps that range within the row.
void decodeDibRow(const DibLayout& dib, const std::byte* row, int x, int count, std::uint32_t* to) {
    const auto* bytes = reinterpret_cast<const std::uint8_t*>(row);
    switch (dib.bitCount) {
        case 1: {  // scans of whole sheets
            // Avoids a branch per pixel: a set bit becomes a mask of all ones, which flips the
            // first colour into the second; a clear bit gives 0 and leaves the first. The leftmost
            // pixel is the highest bit.
            const std::uint32_t zero = dib.colours[0], change = zero ^ dib.colours[1];
            const auto first = static_cast<unsigned>(x);
            for (unsigned i = first; i < first + static_cast<unsigned>(count); ++i)
                *to++ = zero ^ (change & (0u - (bytes[i / 8] >> (7 - i % 8) & 1u)));
            break;
        }
        case 4:
            for (int i = x; i < x + count; ++i)
                *to++ = dib.colours[i % 2 == 0 ? bytes[i / 2] >> 4 : bytes[i / 2] & 0xF];
            break;
        case 8:
            for (int i = x; i < x + count; ++i) *to++ = dib.colours[bytes[i]];
            break;
        case 24: {
            const std::uint8_t* from = bytes + std::size_t{3} * x;
            int i = 0;
            // Four bytes at once, but for the last pixel, which may end the caller's memory.
            for (; i + 1 < count; ++i) to[i] = load<std::uint32_t>(row + 3 * (x + std::size_t(i)));
            // Does the one pixel left over from its three bytes: with a count of 5 the loop above
            // does 0 to 3 and this one 4.
            for (; i < count; ++i)
                to[i] = from[3 * i] | from[3 * i + 1] << 8 | from[3 * i + 2] << 16;
            break;
        }
        default: {
            // The row already has the form of the buffer, so it is copied as it is.
            if (dib.hasPixels()) {
                std::memcpy(to, bytes + std::size_t{4} * x, std::size_t{4} * count);
                break;
            }
            for (int i = x; i < x + count; ++i) {
                // Just 16 and 32 bits get here, as depthIsKnown has turned away other depths.
                const std::uint32_t pixel = dib.bitCount == 32
                                                ? load<std::uint32_t>(row + std::size_t{4} * i)
                                                : load<std::uint16_t>(row + std::size_t{2} * i);
                *to++ = field(pixel, dib.masks[0]) << 16 | field(pixel, dib.masks[1]) << 8 |
                        field(pixel, dib.masks[2]);
            }
        }
    }
}

std::shared_ptr<PixelBuffer> decodeDib(const DibLayout& dib, const void* bits) {
    // Null bits and a failed allocation both end in a null result.
    auto pixels = bits ? PixelBuffer::create(dib.width, dib.height, false) : nullptr;
    if (!pixels) return nullptr;
    const PixelView& to = pixels->view;
    if (dib.isRunLength()) {
        std::fill_n(to.data, std::size_t{1} * to.width * to.height, dib.colours[0]);
        decodeRuns(dib, {static_cast<const std::uint8_t*>(bits), dib.imageBytes}, to);
        return pixels;
    }
    // Counts rows as they are stored. In a bottom-up picture of height 3, stored row 0 becomes row
    // 2.
    for (int y = 0; y < dib.height; ++y)
        decodeDibRow(dib, static_cast<const std::byte*>(bits) + y * dib.rowBytes, 0, dib.width,
                     to.row(dib.topDown ? y : dib.height - 1 - y));
    return pixels;
}

}  // namespace platform::inline oxlayer
