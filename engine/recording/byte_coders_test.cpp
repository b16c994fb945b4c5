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
        Bytes back(text.size());
        unscramblePrintable(scrambled, back.data(), kRecordFileKey);
        ASSERT_EQ(std::string(back.begin(), back.end()), text);
    }
    Bytes first(4), second(4), back(3);
    for (Bytes* const scrambled : {&first, &second})
        scramblePrintable(view("ABC"), scrambled->data(), kRecordFileKey);
    EXPECT_EQ(first, second);
    unscramblePrintable(first, back.data(), kRecordFileKey);
    EXPECT_EQ(std::string(back.begin(), back.end()), "ABC");
}

TEST(Runs, ArePackedByTheirTable) {
    const Bytes many(300, 0x41);
    const std::pair<Bytes, Bytes> cases[] = {
        {{0, 0, 0, 0, 0xFF, 0xFF, 0xFF, 0x41}, {0x7B, 0x85, 0x01, 0x41}},
        {many, {0x78, 0x41, 0x78, 0x41, 0x3C, 0x41}},
        {{0x41, 0x41, 0x42, 0x41, 0x41}, {0x02, 0x41, 0x01, 0x42, 0x02, 0x41}},
        {{0}, {0x01, 0}},
        {{0x41, 0x41, 0}, {0x02, 0x41, 0}},
        {{0x41, 0x41, 0xFF}, {0x02, 0x41, 0x87}},
        {{1, 2, 3, 3}, {0xFE, 1, 2, 2, 3}},
        {Bytes(9, 0xFF), {9, 0xFF}},
    };
    for (const auto& [plain, expected] : cases) {
        Bytes packed(expected.size() + 1, 0xCC);
        EXPECT_EQ(packRuns(plain, packed), std::ssize(expected));
        Bytes closed = expected;
        closed.push_back(0);
        EXPECT_EQ(packed, closed);
        EXPECT_EQ(packRuns(plain, ByteRoom{packed}.first(expected.size())), -15);
    }
}

TEST(Runs, ComeBackAsTheyWere) {
    std::mt19937 chance{7};
    for (int turn = 0; turn < 2000; ++turn) {
        constexpr std::uint8_t kValues[] = {0, 0xFF, 0x41, 0x42};
        Bytes plain(1 + chance() % 700);
        const unsigned changes = 1 + chance() % 200;  // how long runs are
        std::uint8_t value = 0;
        for (std::uint8_t& byte : plain)
            byte = value = chance() % changes ? value : kValues[chance() % 4];
        Bytes packed((4 * plain.size() + 2) / 3 + 1);
        const std::int64_t length = packRuns(plain, packed);
        ASSERT_GT(length, 0);
        const ByteView whole = ByteView{packed}.first(static_cast<std::size_t>(length));
        ASSERT_EQ(unpackRuns(whole), plain);
        ASSERT_EQ(unpackRunsInto(whole, ByteRoom{plain}.first(plain.size() - 1)), -17);
    }
    EXPECT_EQ(unpackedRunsLength(Bytes{0xFE, 1}), -17);
    EXPECT_EQ(unpackRuns(Bytes{5}), Bytes());
}

}  // namespace
}  // namespace ox
