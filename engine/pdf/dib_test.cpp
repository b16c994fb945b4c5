#include "engine/pdf/dib.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

namespace ox {
namespace {

using Bytes = std::vector<std::uint8_t>;

// Colour i is (i, i + 100, i + 200).
const Bytes kPalette = [] {
    Bytes palette;
    for (int i = 0; i < 16; ++i)
        for (const int part : {i + 200, i + 100, i, 0})
            palette.push_back(static_cast<std::uint8_t>(part));
    return palette;
}();

// The palette indexes of the picture's pixels.
std::string indexes(std::int32_t width, std::int32_t height, std::uint16_t bitCount,
                    std::uint32_t compression, const Bytes& bits) {
    const auto samples = samplesOf({width, height, bitCount, compression, kPalette, bits});
    if (!samples) return "none";
    std::string text;
    for (std::size_t i = 0; i < samples->bytes.size(); i += 3) {
        text.push_back("0123456789abcdef"[samples->bytes[i] & 15]);
        EXPECT_EQ(static_cast<std::uint8_t>(samples->bytes[i + 2]),
                  static_cast<std::uint8_t>(samples->bytes[i]) + 200);
    }
    return text;
}

TEST(Dib, RowsComeFromTheLowestUp) {
    EXPECT_EQ(indexes(3, 2, 4, 0, {0x12, 0x30, 0, 0, 0x45, 0x60, 0, 0}), "123456");
    EXPECT_EQ(indexes(3, -2, 4, 0, {0x12, 0x30, 0, 0, 0x45, 0x60, 0, 0}), "456123");
    EXPECT_EQ(indexes(3, 2, 8, 0, {1, 2, 3, 0, 4, 5, 6, 0}), "123456");
}

TEST(Dib, RunsKeepTheirPlaces) {
    // A run, the end of a short line, two pixels right and one line up, an odd row of single bytes.
    EXPECT_EQ(indexes(4, 4, 8, 1, {2, 5, 0, 0, 0, 2, 1, 1, 0, 3, 7, 8, 9, 0, 0, 1}),
              "5500"
              "0000"
              "0789"
              "0000");
    // Nibbles take turns; single ones are filled up to whole words.
    EXPECT_EQ(indexes(6, 2, 4, 2, {5, 0x12, 0, 0, 0, 5, 0x34, 0x56, 0x70, 0, 1, 0x80, 0, 1}),
              "121210"
              "345678");
}

// A byte for each pixel is enough for greys, as large scans are.
TEST(Dib, OneBitKeepsItsTwoColours) {
    const Bytes bits{0xA0, 0, 0, 0};
    const Bytes greyInk{90, 90, 90, 0, 200, 200, 200, 0};
    const Bytes redInk{20, 30, 220, 0, 255, 255, 255, 0};
    const auto greys = samplesOf({3, 1, 1, 0, greyInk, bits});
    const auto colours = samplesOf({3, 1, 1, 0, redInk, bits});
    ASSERT_TRUE(greys && greys->grey && colours && !colours->grey);
    EXPECT_EQ(greys->bytes, "\xC8\x5A\xC8");
    EXPECT_EQ(colours->bytes, "\xFF\xFF\xFF\xDC\x1E\x14\xFF\xFF\xFF");
}

TEST(Dib, RefusesWhatItCannotRead) {
    const Bytes enough(64);
    EXPECT_EQ(indexes(2, 2, 16, 0, enough), "none");
    EXPECT_EQ(indexes(2, 2, 32, 3, enough), "none");
    EXPECT_EQ(indexes(2, 2, 4, 1, enough), "none");
    EXPECT_EQ(indexes(0, 2, 24, 0, enough), "none");
    EXPECT_EQ(indexes(100, 2, 24, 0, enough), "none");                 // fewer bits than pixels
    EXPECT_EQ(indexes(2000000000, 2000000000, 8, 1, enough), "none");  // more than fits anywhere
    // Runs that stop or lie in the middle of a record.
    for (const Bytes& bits :
         {Bytes{0}, Bytes{0, 2, 1}, Bytes{0, 200, 1, 2}, Bytes{200, 1, 0, 2, 255, 255}})
        EXPECT_EQ(indexes(2, 2, 8, 1, bits).size(), 4U);
}

}  // namespace
}  // namespace ox
