#include "engine/recording/byte_coders.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>
#include <string>

namespace ox {
namespace {

using Bytes = std::vector<std::uint8_t>;

Bytes noise(std::size_t size) {
    std::mt19937 generator{7};
    Bytes bytes(size);
    for (auto& b : bytes) b = static_cast<std::uint8_t>(generator());
    return bytes;
}

ByteView view(std::string_view text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

TEST(Deflate, DataThatDoesNotShrinkIsNeitherLostNorCalledWrittenInTooLittleRoom) {
    for (const std::size_t size : {std::size_t{1}, std::size_t{3}, std::size_t{100000}}) {
        const Bytes plain = noise(size);
        Bytes stored(size);
        EXPECT_EQ(deflateBuffer(plain, stored), -15);
        EXPECT_EQ(compressScramble(plain, stored), -2);

        stored.resize(deflateBound(size));
        const std::int64_t length = compressScramble(plain, stored);
        ASSERT_GT(length, 0);
        stored.resize(static_cast<std::size_t>(length));
        Bytes back(size);
        EXPECT_EQ(unscrambleInflate(stored, back), static_cast<std::int64_t>(size));
        EXPECT_EQ(back, plain);
        EXPECT_EQ(unscrambleInflate(stored, ByteRoom{back}.first(size - 1)), -17);
        EXPECT_EQ(unscrambleInflate(ByteView{stored}.first(stored.size() / 2), back), -17);
    }
}

TEST(Scramble, EveryKeyedPairRestoresItsInput) {
    const Bytes plain = noise(500);
    const std::string key = "k\xE9y";
    Bytes scrambled(plain.size() + 1), back(plain.size());
    scrambleWithKey(plain, scrambled.data(), key);
    unscrambleWithKey(ByteView{scrambled}.first(plain.size()), back.data(), key);
    EXPECT_EQ(back, plain);
    for (int turn = 0; turn < 100; ++turn) {
        scrambleSalted(plain, scrambled.data(), key);
        unscrambleSalted(scrambled, back.data(), key);
        ASSERT_EQ(back, plain);
    }
}

TEST(Scramble, PrintableTextStaysPrintable) {
    std::string text;
    for (char c = 33; c < 127; ++c) text += c;
    Bytes scrambled(text.size() + 1);
    for (int turn = 0; turn < 200; ++turn) {
        scramblePrintableSalted(view(text), scrambled.data(), kRecordFileKey);
        ASSERT_THAT(scrambled, testing::Each(testing::AllOf(testing::Ge(33), testing::Le(126))));
    }
}

}  // namespace
}  // namespace ox
