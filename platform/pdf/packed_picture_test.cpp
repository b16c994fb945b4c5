/*
 * Packs 60 random pictures, unpacks them with zlib and checks that the pixels come back and that
 * the depth is the smallest that holds them. anyPicture() is told where greys and colours begin,
 * so the test knows beforehand how many bits are needed.
 */
#include "platform/pdf/packed_picture.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include <random>

namespace platform::inline oxlayer {
namespace {

using Pixels = std::vector<std::uint32_t>;

// Stripes of what pages have: plain areas, gradients, patterns and photographs. Those from `greyAt`
// on have greys, those from `colourAt` on colours.
Pixels anyPicture(std::mt19937& random, int width, int height, int greyAt, int colourAt) {
    Pixels pixels;
    unsigned kind = 0, step = 1, colour = 0;
    for (int y = 0; y < height; ++y) {
        // A new pattern begins every 80 rows on average.
        if (y == 0 || random() % 80 == 0) {
            kind = random() % 7;
            step = 1 + random() % 60;
            colour = random();
        }
        for (int x = 0; x < width; ++x) {
            // All seven are worked out for each pixel, so a random number is drawn whatever the
            // kind.
            const unsigned values[] = {colour,
                                       y / step,
                                       x / step,
                                       (x + y) / step,
                                       x % step,
                                       static_cast<unsigned>(random() >> 20),
                                       (x - 9 * y) / step};
            const std::uint32_t value = values[kind];
            const std::uint32_t pixel = y >= colourAt ? value * 0x030201
                                        : y >= greyAt ? value % 256 * 0x010101
                                                      : value % 2 * 0xFFFFFF;
            // Noise in the unused top byte, which the packing must ignore.
            pixels.push_back((pixel & 0xFFFFFF) | random() << 24);
        }
    }
    // The pattern may happen to be black and white even here, so the last pixel of the row is made
    // a grey that needs 8 bits. The next line does the same with a colour, and wins where both
    // rows are one.
    if (greyAt < height) pixels[std::size_t(greyAt + 1) * width - 1] = 0x010101;
    if (colourAt < height) pixels[std::size_t(colourAt + 1) * width - 1] = 0x000100;
    return pixels;
}

// Empty where the library finds a fault.
Pixels unpacked(const PackedPicture& picture) {
    const std::size_t rowBytes =
        (std::size_t(picture.width) * picture.colours * picture.bits + 7) / 8;
    std::vector<std::uint8_t> bytes(rowBytes * picture.height);
    uLongf size = bytes.size();
    uLong used = picture.bytes.size();
    // Bytes left over on either side count as a fault too.
    if (uncompress2(bytes.data(), &size, picture.bytes.data(), &used) != Z_OK ||
        size != bytes.size() || used != picture.bytes.size())
        return {};
    Pixels pixels;
    for (const std::uint8_t* row = bytes.data(); row < bytes.data() + size; row += rowBytes)
        for (int x = 0; x < picture.width; ++x)
            pixels.push_back(picture.bits == 1 ? (row[x / 8] >> (7 - x % 8) & 1) * 0xFFFFFF
                             : picture.colours == 1
                                 ? row[x] * 0x010101
                                 : row[3 * x] << 16 | row[3 * x + 1] << 8 | row[3 * x + 2]);
    return pixels;
}

TEST(PackedPicture, LosesNothingAndHasNoBitsTooMany) {
    // The same seed flag gives the same pictures again.
    std::mt19937 random(static_cast<unsigned>(GTEST_FLAG_GET(random_seed)));
    for (int number = 0; number < 60; ++number) {
        // The row above the widest ones is further back than a repeat may be.
        constexpr int kWidest[] = {3, 300, 3000, 14000};
        const int width = 1 + static_cast<int>(random() % kWidest[number % 4]);
        // At most a million pixels. Even a width of 14000 allows 71 rows, so the remainder is
        // never taken by 0.
        const int height = 1 + static_cast<int>(random() % std::min(2000, 1'000'000 / width));
        // Of five pictures one is black and white, one goes as far as greys and three have
        // colours. Each of these cases meets each of the four widths three times in 60.
        const int greyAt = number % 5 == 0 ? height : static_cast<int>(random() % height);
        const int colourAt =
            number % 5 < 2 ? height : greyAt + static_cast<int>(random() % (height - greyAt));
        Pixels pixels = anyPicture(random, width, height, greyAt, colourAt);
        const PackedPicture picture =
            packPicture(width, height, [&](int y) { return &pixels[std::size_t(y) * width]; });
        EXPECT_EQ(picture.bits * picture.colours, colourAt < height ? 24 : greyAt < height ? 8 : 1);
        // Unpacked pixels have 0 in the top byte.
        for (std::uint32_t& pixel : pixels) pixel &= 0xFFFFFF;
        ASSERT_TRUE(unpacked(picture) == pixels) << number << ": " << width << " by " << height;
    }
}

}  // namespace
}  // namespace platform::inline oxlayer
