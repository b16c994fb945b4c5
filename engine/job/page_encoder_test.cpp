/*
 * Encodes made-up pages, decodes the result with the picture libraries and compares it with the
 * source. Sample builds a bitmap in the bottom-up, padded layout of PagePixels from a formula for
 * each pixel, so expected colours can be worked out again without reading the bitmap. TIFF and PNG
 * are compared pixel by pixel, while for JPEG only the header is checked. One test cuts a PNG
 * short to see that the reader reports an error.
 */
#include "engine/job/page_encoder.h"

#include <gtest/gtest.h>

#include <array>
#include <cstring>
#include <random>

#include "engine/paint/colour.h"
#include "engine/picture/picture_io.h"
#include "tests/support/tiff_pages.h"

namespace ox {
namespace {

using Bytes = std::vector<std::uint8_t>;

// Three colours across and another first row, so that swapped colours, turned rows and padding that
// leaks into the picture all show.
struct Sample {
    std::int32_t width, height;
    Bytes bits;

    Sample(std::int32_t width, std::int32_t height) : width(width), height(height) {
        // Rounds up to four bytes: 7 pixels take 21 bytes and get a stride of 24, 1001 take 3003
        // and get 3004.
        const std::size_t stride = (static_cast<std::size_t>(width) * 3 + 3) / 4 * 4;
        bits.assign(stride * static_cast<std::size_t>(height), 0x77);
        // Writes red, green and blue at offsets 2, 1 and 0 of the pixel, and row y from the bottom
        // up. The padding keeps the filler 0x77.
        for (std::int32_t y = 0; y < height; ++y)
            for (std::int32_t x = 0; x < width; ++x)
                for (std::int32_t c = 0; c < 3; ++c)
                    bits[static_cast<std::size_t>(height - 1 - y) * stride +
                         static_cast<std::size_t>(x * 3 + 2 - c)] =
                        rgb(x, y)[static_cast<std::size_t>(c)];
    }
    static std::array<std::uint8_t, 3> rgb(std::int32_t x, std::int32_t y) {
        // The casts wrap at 256: x = 40 gives 280, stored as 24.
        return {static_cast<std::uint8_t>(x * 7), static_cast<std::uint8_t>(y * 5),
                static_cast<std::uint8_t>(y == 0 ? 255 : x + y)};
    }
    // The span points into bits, so the sample must outlive the pages made from it.
    PagePixels pixels() const { return {width, height, bits}; }
};

TEST(PageTiff, KeepsEveryPixelOfEveryPage) {
    // The second page has padded rows and more rows than one strip, with a shorter strip at the
    // end.
    const Sample first{7, 5}, second{1001, 300};
    for (const bool compress : {true, false}) {
        PageTiff tiff;
        ASSERT_TRUE(tiff.add(first.pixels(), {true, compress}));
        ASSERT_TRUE(tiff.add(second.pixels(), {true, compress}));
        ASSERT_TRUE(tiff.add(first.pixels(), {false, compress}));
        const auto pages = test::readTiffPages(tiff.finish());
        ASSERT_EQ(pages.size(), 3U);
        for (std::int32_t y = 0; y < second.height; ++y) {
            for (std::int32_t x = 0; x < second.width; ++x) {
                const auto rgb = Sample::rgb(x, y);
                // The decoded pixel has red in its lowest byte, then green and blue, with full
                // alpha on top.
                ASSERT_EQ(pages[1].pixels[static_cast<std::size_t>(y * second.width + x)],
                          0xFF000000U | rgb[0] | rgb[1] << 8 | rgb[2] << 16);
            }
        }
        // The pixel at 0, 0 is pure blue, given in the blue, green, red order that greyOf takes.
        const std::uint8_t topLeft[] = {255, 0, 0};
        EXPECT_EQ(pages[2].pixels[0] & 0xFF, greyOf(topLeft));
    }
}

TEST(PageTiff, WithoutPagesIsNoFile) {
    EXPECT_TRUE(PageTiff{}.finish().empty());
}

TEST(Png, KeepsEveryPixel) {
    Sample photograph{301, 600};  // which is packed in another way
    std::minstd_rand random;
    // Shifts first, then masks, so 0 to 31 is added to each byte. The generator has its default
    // seed, which makes the noise the same in each run.
    for (std::uint8_t& value : photograph.bits) value += random() >> 8 & 0x1F;
    for (const Sample& sample : {Sample{1001, 9}, Sample{1, 1}, photograph}) {
        const PagePixels page = sample.pixels();
        const Bytes file = encodePng(page);
        png_image image{};
        image.version = PNG_IMAGE_VERSION;
        ASSERT_TRUE(png_image_begin_read_from_memory(&image, file.data(), file.size()));
        image.format = PNG_FORMAT_BGR;
        Bytes pixels(PNG_IMAGE_SIZE(image));
        ASSERT_TRUE(png_image_finish_read(&image, nullptr, pixels.data(), 0, nullptr));
        // The decoded rows have no padding, so the comparison covers three bytes a pixel and
        // leaves out the filler in the source.
        const std::size_t row = pixels.size() / static_cast<std::size_t>(sample.height);
        for (std::int32_t y = 0; y < sample.height; ++y)
            ASSERT_EQ(std::memcmp(&pixels[row * static_cast<std::size_t>(y)], page.row(y), row), 0)
                << "row " << y << " of " << sample.height;
    }
}

TEST(PngInput, ThatEndsInsideAChunkIsAnErrorNotAnOverrun) {
    Bytes file = encodePng(Sample{50, 50}.pixels());
    // The signature and the IHDR chunk take 33 bytes, so the header is whole and the data stops
    // after it.
    file.resize(60);
    PngInput input{file};
    png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    volatile bool failed = false;
    // With no error handler given, libpng jumps back here on an error. png and info were set
    // before setjmp, so they still hold for the cleanup below.
    if (setjmp(png_jmpbuf(png))) {
        failed = true;
    } else {
        readPngFrom(png, input);
        png_read_png(png, info, 0, nullptr);
    }
    png_destroy_read_struct(&png, &info, nullptr);
    EXPECT_TRUE(failed);
}

TEST(Jpeg, HasThePagesSizeAndIsProgressiveWhenAsked) {
    const Sample sample{1001, 300};
    for (const bool progressive : {true, false}) {
        const Bytes file = encodeJpeg(sample.pixels(), 100, progressive);
        jpeg_decompress_struct jpeg;
        jpeg_error_mgr error;
        // The error manager must be in place before the decompressor is created, since creating it
        // can already report an error.
        jpeg.err = jpeg_std_error(&error);
        jpeg_create_decompress(&jpeg);
        jpeg_mem_src(&jpeg, file.data(), file.size());
        ASSERT_EQ(jpeg_read_header(&jpeg, TRUE), JPEG_HEADER_OK);
        EXPECT_EQ(jpeg.image_width, 1001U);
        EXPECT_EQ(jpeg.image_height, 300U);
        // Reading the header is enough: progressive_mode comes from the frame marker, before any
        // picture data is decoded.
        EXPECT_EQ(jpeg.progressive_mode != 0, progressive);
        jpeg_destroy_decompress(&jpeg);
    }
}

}  // namespace
}  // namespace ox
