/*
 * Compares lengthOfWholeScan() with the library on random JPEGs, first intact and then with one
 * change each. For every file the scan is walked, then decoded with warnings taken as errors.
 * Where the walk calls a scan whole, the library must end at the same byte; the walk may refuse
 * more than the library does.
 */
#include "engine/picture/jpeg_scan.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "engine/picture/picture_io.h"

namespace ox {
namespace {

using Bytes = std::vector<std::uint8_t>;

// From a plain area to noise, in each way that one scan can be coded.
Bytes anyPhotograph(std::mt19937& random) {
    jpeg_compress_struct jpeg{};
    jpeg_error_mgr error{};
    jpeg.err = jpeg_std_error(&error);
    jpeg_create_compress(&jpeg);
    JpegOutput output;
    writeJpegTo(&jpeg, output);
    jpeg.image_width = 1 + random() % 700;
    jpeg.image_height = 1 + random() % 400;
    jpeg.input_components = random() % 4 ? 3 : 1;
    jpeg.in_color_space = jpeg.input_components == 3 ? JCS_RGB : JCS_GRAYSCALE;
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, random() % 3 ? 40 + static_cast<int>(random() % 60) : 100, TRUE);
    jpeg.optimize_coding = random() % 2;
    // Half have no restart markers, a quarter one after every 1 to 5 units, a quarter after every
    // 1 to 900.
    jpeg.restart_interval = random() % 2 ? 0 : 1 + random() % (random() % 2 ? 5 : 900);
    // At most 4 x 2 blocks, which with one for each of the other two colours makes the 10 that a
    // unit may have.
    jpeg.comp_info[0].h_samp_factor = 1 << random() % 3;
    jpeg.comp_info[0].v_samp_factor = 1 << random() % 2;
    jpeg_start_compress(&jpeg, TRUE);
    const unsigned noise = 1U << random() % 9;
    const double waves = random() % 5 ? 100 : 0;
    Bytes row(std::size_t{3} * jpeg.image_width);
    while (jpeg.next_scanline < jpeg.image_height) {
        const double height = waves * std::cos(jpeg.next_scanline * 0.05);
        // The sum may pass 255 and wraps around, which gives hard edges. A grey picture uses the
        // first third of the row.
        for (std::size_t i = 0; i < row.size(); ++i)
            row[i] = static_cast<std::uint8_t>(static_cast<int>(128 + height * (i % 97) / 97) +
                                               random() % noise);
        JSAMPROW first = row.data();
        jpeg_write_scanlines(&jpeg, &first, 1);
    }
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
    return std::move(output.data);
}

// Where the picture ends; 0 after a fault.
struct Ends {
    std::size_t walked = 0;
    std::size_t decoded = 0;
};

// Sets the jump, so the results go to the caller's `ends`: what was stored before a fault is still
// there after it.
void findEnds(jpeg_decompress_struct& jpeg, JpegError& error, const Bytes& file, Ends& ends) {
    if (setjmp(error.exit)) return;
    jpeg_create_decompress(&jpeg);
    jpeg_mem_src(&jpeg, file.data(), file.size());
    jpeg_read_header(&jpeg, TRUE);
    // A changed header can claim up to 65535 x 65535 pixels. Such a file leaves both ends 0.
    if (std::uint64_t{jpeg.image_width} * jpeg.image_height > 4'000'000) return;
    // One pixel for each 8 x 8 saves time, yet the library still reads the codes of every block.
    jpeg.scale_denom = 8;
    jpeg_start_decompress(&jpeg);
    // Must come before the first row is read, while the unread bytes still begin with the scan.
    if (const std::size_t rest = lengthOfWholeScan(jpeg))
        ends.walked = file.size() - jpeg.src->bytes_in_buffer + rest;
    JSAMPARRAY row = jpeg.mem->alloc_sarray(reinterpret_cast<j_common_ptr>(&jpeg), JPOOL_IMAGE,
                                            4 * jpeg.output_width, 1);
    while (jpeg.output_scanline < jpeg.output_height) jpeg_read_scanlines(&jpeg, row, 1);
    jpeg_finish_decompress(&jpeg);
    ends.decoded = file.size() - jpeg.src->bytes_in_buffer;
}

Ends endsOf(const Bytes& file) {
    jpeg_decompress_struct jpeg{};
    JpegError error;
    jpeg.err = jumpOnJpegError(error);
    // Warnings have level -1 and become errors here, as the library would otherwise patch up
    // damaged data and go on.
    error.manager.emit_message = [](j_common_ptr common, int level) {
        if (level < 0) common->err->error_exit(common);
    };
    Ends ends;
    findEnds(jpeg, error, file, ends);
    jpeg_destroy_decompress(&jpeg);
    return ends;
}

TEST(JpegScan, IsWholeOnlyWhereTheLibraryFindsNoFault) {
    std::mt19937 random(static_cast<unsigned>(GTEST_FLAG_GET(random_seed)));
    int refused = 0;
    for (int number = 0; number < 80; ++number) {
        Bytes whole = anyPhotograph(random);
        const std::size_t length = whole.size();
        // Up to two bytes behind the end marker, which must not count as part of the picture.
        whole.insert(whole.end(), random() % 3, 0xFF);
        ASSERT_EQ(endsOf(whole).walked, length) << number;
        for (int i = 0; i < 20; ++i) {
            Bytes file = whole;
            // The tables stand at the start, and the end has rules of its own.
            const std::size_t place = i % 5 == 0   ? random() % std::min<std::size_t>(length, 640)
                                      : i % 5 == 1 ? length - 1 - random() % 6
                                                   : random() % length;
            const auto at = file.begin() + static_cast<std::ptrdiff_t>(place);
            // With the choice of place by i % 5, the 20 rounds meet each pair of place and kind of
            // change once.
            if (i % 4 == 0)
                file.insert(at, static_cast<std::uint8_t>(random()));
            else if (i % 4 == 1)
                file.erase(at, at + std::min<std::ptrdiff_t>(1 + random() % 40, file.end() - at));
            else
                *at ^= static_cast<std::uint8_t>(1 << random() % 8);
            const Ends ends = endsOf(file);
            refused += ends.decoded == 0;
            if (ends.walked == 0) continue;
            ASSERT_EQ(ends.walked, ends.decoded) << number << ", change " << i;
        }
    }
    // Of 1600 changed files; with few refused, the comparison above would prove little.
    EXPECT_GT(refused, 300);
}

}  // namespace
}  // namespace ox
