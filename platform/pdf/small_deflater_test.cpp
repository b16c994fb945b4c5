/*
 * Packs random data piece by piece, unpacks the stream with zlib and compares the bytes. One
 * deflater serves every round, so each begin() has to drop what the round before it left behind.
 */
#include "platform/pdf/small_deflater.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include <random>
#include <string>

namespace platform::inline oxlayer {
namespace {

// Whether it shrinks or not, and after a stream that was left unfinished.
TEST(SmallDeflater, GivesBackWhatCameInPieces) {
    std::mt19937 random(1);
    SmallDeflater deflater;
    deflater.begin(false);
    deflater.add("unfinished");
    // The number of different bytes sets how well a round packs: 1 gives a single long run, 256
    // gives noise that deflate cannot shrink.
    for (const unsigned letters : {1U, 2U, 16U, 256U}) {
        std::string all;
        deflater.begin(true);
        const auto piece = [&] {
            std::string made(random() % 20000, '\0');
            for (char& letter : made) letter = static_cast<char>(random() % letters);
            all += made;
            return made;
        };
        for (int i = 0; i < 50; ++i) deflater.add(piece());
        const std::string_view stream = deflater.finish(piece());

        // One byte of spare room lets a stream that unpacks to one byte too many show up as a
        // difference.
        std::string unpacked(all.size() + 1, '\0');
        uLongf size = unpacked.size();
        ASSERT_EQ(uncompress(reinterpret_cast<Bytef*>(unpacked.data()), &size,
                             reinterpret_cast<const Bytef*>(stream.data()), stream.size()),
                  Z_OK);
        unpacked.resize(size);
        EXPECT_TRUE(unpacked == all) << letters;
    }
}

}  // namespace
}  // namespace platform::inline oxlayer
