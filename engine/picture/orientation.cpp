/*
 * Reads the orientation number out of an EXIF block and turns a picture's rows until they stand
 * upright. turnUpright makes a second picture of the turned size and fills it with a pixel copier
 * built for the depth; the target is walked, and for each place the source pixel is computed. The
 * source is replaced at the very end, so a failed allocation leaves it as it was.
 */
#include "engine/picture/orientation.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace ox {

namespace {

constexpr std::int32_t kTile = 64;  // both pictures' parts stay in the cache

template <int bits>
void copyPixel(const std::uint8_t* from, std::int32_t x, std::uint8_t* to, std::int32_t toX) {
    if constexpr (bits >= 8) {
        std::memcpy(to + std::int64_t{toX} * (bits / 8), from + std::int64_t{x} * (bits / 8),
                    bits / 8);
    } else {
        // The leftmost pixel sits in the highest bits: at 1 bit, x = 10 is place 2 of byte 1 and
        // the shift is 8 - 1 * 3 = 5. Bits are merged by OR, so the target must be zero
        // beforehand, as makeRows leaves it.
        constexpr int kInByte = 8 / bits;
        const auto shift = [](std::int32_t place) { return 8 - bits * (place % kInByte + 1); };
        const int value = from[x / kInByte] >> shift(x) & ((1 << bits) - 1);
        to[toX / kInByte] |= static_cast<std::uint8_t>(value << shift(toX));
    }
}

template <int bits>
void turn(const Picture& from, Picture& to, int orientation) {
    const auto [width, height] = to.size();
    const auto [quarter, fromRight, fromBottom] = turnOf(orientation);
    for (std::int32_t top = 0; top < height; top += kTile)
        for (std::int32_t left = 0; left < width; left += kTile)
            for (std::int32_t y = top; y < std::min(top + kTile, height); ++y) {
                std::uint8_t* const row = to.row(y);
                for (std::int32_t x = left; x < std::min(left + kTile, width); ++x) {
                    // Orientation 6 has quarter and fromBottom: the target's top left pixel comes
                    // from the first column of the source's last row.
                    const std::int32_t down = quarter ? x : y;
                    const std::int32_t across = quarter ? y : x;
                    copyPixel<bits>(from.row(fromBottom ? from.size().height - 1 - down : down),
                                    fromRight ? from.size().width - 1 - across : across, row, x);
                }
            }
}

}  // namespace

int exifOrientation(std::span<const std::uint8_t> exif) {
    constexpr std::size_t kHeader = 8, kEntry = 12;
    constexpr std::uint32_t kOrientation = 274;
    if (exif.size() < kHeader) return 1;
    const bool bigEndian = exif[0] == 'M';
    // 0 beyond the end.
    const auto number = [&](std::size_t at, std::size_t bytes) {
        std::uint32_t value = 0;
        for (std::size_t i = 0; i < bytes && at + bytes <= exif.size(); ++i)
            value |= std::uint32_t{exif[at + i]} << 8 * (bigEndian ? bytes - 1 - i : i);
        return value;
    };
    // The offset comes from the file and may point anywhere; beyond the end the count reads as 0
    // and the answer is 1.
    const std::size_t list = number(4, 4);
    const std::uint32_t count = number(list, 2);
    for (std::uint32_t i = 0; i < count; ++i) {
        const std::size_t entry = list + 2 + i * kEntry;
        if (number(entry, 2) != kOrientation) continue;
        const auto orientation = static_cast<int>(number(entry + kHeader, 2));
        return orientation >= 1 && orientation <= 8 ? orientation : 1;
    }
    return 1;
}

bool turnUpright(Picture& picture, int orientation) {
    if (orientation < 2 || orientation > 8) return true;
    Picture upright;
    // Copies header and colours alone, and create then sets size and depth anew. The mask and the
    // JPEG data stay behind, since they describe the unturned picture.
    static_cast<PictureInfo&>(upright) = picture;
    const auto [width, height] = picture.size();
    const bool quarter = turnOf(orientation).quarter;
    if (!upright.create(quarter ? height : width, quarter ? width : height,
                        picture.header.biBitCount))
        return false;
    if (quarter) std::swap(upright.header.biXPelsPerMeter, upright.header.biYPelsPerMeter);
    switch (picture.header.biBitCount) {
        case 1:
            turn<1>(picture, upright, orientation);
            break;
        case 4:
            turn<4>(picture, upright, orientation);
            break;
        case 8:
            turn<8>(picture, upright, orientation);
            break;
        default:
            turn<24>(picture, upright, orientation);
    }
    picture = std::move(upright);
    return true;
}

}  // namespace ox
