/*
 * Turns the pixels of a bitmap into plain grey or RGB samples, and its mask into tighter rows,
 * both with the lowest row first. Run lengths are first unpacked to one colour index for each
 * byte, so that the row loop can treat them as an uncompressed picture of 8 bits. Indexes then go
 * through a colour table, while 24 and 32 bits carry their colours themselves. Format and size are
 * checked before memory for the pixels is taken.
 */
#include "engine/pdf/dib.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

namespace ox {
namespace {

// Larger pictures would not fit the lengths of a PDF stream.
constexpr std::int64_t kMostSamples = 0x7FFFFFFF;

struct Colour {
    std::uint8_t red = 0;
    std::uint8_t green = 0;
    std::uint8_t blue = 0;

    bool isGrey() const { return red == green && green == blue; }
};

// Indexes beyond the colour table are black.
std::vector<Colour> coloursOf(const Dib& dib) {
    // Always 256 entries, so that no index of 1, 4 or 8 bits can reach past the end, however short
    // the palette is.
    std::vector<Colour> colours(256);
    const std::size_t count = std::min<std::size_t>(dib.palette.size() / 4, colours.size());
    for (std::size_t i = 0; i < count; ++i)
        colours[i] = {dib.palette[i * 4 + 2], dib.palette[i * 4 + 1], dib.palette[i * 4]};
    return colours;
}

// Run lengths of 8 or 4 bits. A record may leave pixels out; those keep colour 0. Decoding ends
// with the bytes, whatever the records promise.
std::vector<std::uint8_t> indexesOfRuns(const Dib& dib, std::size_t width, std::size_t height) {
    std::vector<std::uint8_t> indexes(width * height);
    const bool nibbles = dib.bitCount == 4;
    std::size_t x = 0;
    std::size_t y = 0;
    std::size_t at = 0;
    // A run does not wrap into the next row: pixels beyond the width are dropped, though x still
    // counts them. Of two nibbles the high one comes first, so 5 pixels of 0x12 give 1, 2, 1, 2,
    // 1.
    const auto put = [&](std::uint8_t byte, std::size_t i) {
        if (x < width)
            indexes[y * width + x] = !nibbles ? byte : i % 2 == 0 ? byte >> 4 : byte & 15;
        ++x;
    };

    while (at + 1 < dib.bits.size() && y < height) {
        const std::uint8_t count = dib.bits[at];
        const std::uint8_t value = dib.bits[at + 1];
        at += 2;
        if (count > 0) {
            for (std::size_t i = 0; i < count; ++i) put(value, i);
        } else if (value == 0) {
            x = 0;
            ++y;
        } else if (value == 1) {
            break;
        } else if (value == 2) {
            if (at + 1 >= dib.bits.size()) break;
            // The jump may leave the picture: put drops what lies too far right, and the loop ends
            // once y reaches the height.
            x += dib.bits[at];
            y += dib.bits[at + 1];
            at += 2;
        } else {
            // Single pixels are filled up to an even number of bytes: 5 nibbles take 3 bytes and 1
            // of filler.
            const std::size_t bytes = nibbles ? (value + 1u) / 2 : value;
            if (bytes > dib.bits.size() - at) break;
            for (std::size_t i = 0; i < value; ++i) put(dib.bits[at + (nibbles ? i / 2 : i)], i);
            at += bytes + bytes % 2;
        }
    }
    return indexes;
}

void putRow(std::uint8_t* out, const std::uint8_t* row, std::size_t width, int bitCount,
            const std::vector<Colour>& colours, bool grey) {
    const auto put = [&out](Colour colour) {
        *out++ = colour.red;
        *out++ = colour.green;
        *out++ = colour.blue;
    };
    switch (bitCount) {
        case 1:
            for (std::size_t x = 0; x < width; ++x) {
                // The highest bit is the leftmost pixel: 0xA0 begins with 1, 0, 1.
                const Colour colour = colours[row[x / 8] >> (7 - x % 8) & 1];
                if (grey)
                    *out++ = colour.red;
                else
                    put(colour);
            }
            break;
        case 4:
            for (std::size_t x = 0; x < width; ++x)
                put(colours[x % 2 == 0 ? row[x / 2] >> 4 : row[x / 2] & 15]);
            break;
        case 8:
            for (std::size_t x = 0; x < width; ++x) put(colours[row[x]]);
            break;
        default: {
            // 3 or 4 bytes; the fourth of a 32-bit pixel is skipped.
            const std::size_t step = static_cast<std::size_t>(bitCount) / 8;
            for (std::size_t x = 0; x < width; ++x, row += step) put({row[2], row[1], row[0]});
        }
    }
}

bool isSupported(const Dib& dib) {
    switch (dib.compression) {
        case 0: {
            constexpr int kDepths[] = {1, 4, 8, 24, 32};
            return std::ranges::find(kDepths, dib.bitCount) != std::end(kDepths);
        }
        // Runs are placed from the lowest row up, so a height that puts the top row first is
        // refused.
        case 1:
            return dib.bitCount == 8 && dib.height > 0;
        case 2:
            return dib.bitCount == 4 && dib.height > 0;
        default:
            return false;
    }
}

}  // namespace

std::optional<Samples> samplesOf(const Dib& dib) {
    // Widened before abs, as the lowest 32-bit number has no positive counterpart.
    const std::int64_t height = std::abs(std::int64_t{dib.height});
    const std::vector<Colour> colours = coloursOf(dib);
    // Scans in black and white are the largest pictures.
    const bool grey = dib.bitCount == 1 && colours[0].isGrey() && colours[1].isGrey();
    const std::int64_t depth = grey ? 1 : 3;
    if (!isSupported(dib) || dib.width <= 0 || height == 0) return {};
    // Divided rather than multiplied, so that the test itself cannot overflow. For 2000000000 by
    // 2000000000 in colour the right side comes to 0, and the picture is refused.
    if (height > kMostSamples / depth / dib.width) return {};

    const auto width = static_cast<std::size_t>(dib.width);
    const auto rows = static_cast<std::size_t>(height);
    std::vector<std::uint8_t> indexes;
    std::span<const std::uint8_t> bits = dib.bits;
    // Rows are padded to 32 bits: 3 pixels of 4 bits make 12 bits and take 4 bytes.
    std::size_t stride = (dib.bitCount * width + 31) / 32 * 4;
    int bitCount = dib.bitCount;
    if (dib.compression != 0) {
        indexes = indexesOfRuns(dib, width, rows);
        bits = indexes;
        stride = width;
        bitCount = 8;
    }
    if (bits.size() < stride * rows) return {};

    const std::size_t outStride = width * static_cast<std::size_t>(depth);
    Samples samples{grey, std::string(outStride * rows, '\0')};
    auto* out = reinterpret_cast<std::uint8_t*>(samples.bytes.data());
    // A positive height means that the lowest row is stored first already; otherwise the rows are
    // read backwards.
    for (std::size_t y = 0; y < rows; ++y, out += outStride)
        putRow(out, bits.data() + stride * (dib.height > 0 ? y : rows - 1 - y), width, bitCount,
               colours, grey);
    return samples;
}

std::string opaqueRows(const Dib& dib) {
    const auto width = static_cast<std::size_t>(dib.width);
    // At a width of 20 a row takes 4 bytes here, of which the first 3 are kept. The mask starts at
    // the top, hence the walk from its end.
    const std::size_t stride = (width + 15) / 16 * 2;
    std::string rows;
    for (std::size_t end = dib.opaque.size(); end >= stride; end -= stride)
        rows.append(reinterpret_cast<const char*>(&dib.opaque[end - stride]), (width + 7) / 8);
    return rows;
}

}  // namespace ox
