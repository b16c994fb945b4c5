#include "platform/png.h"

#include <png.h>
#include <zlib.h>

#include <new>

namespace platform::inline oxlayer {

namespace {

using Bytes = std::vector<std::uint8_t>;
using Rows = std::function<const std::uint8_t*(std::int32_t)>;

std::size_t bytesOf(PngPixel pixel) {
    return pixel == PngPixel::BlueGreenRed ? 3 : 4;
}

// Letters, rules and plain areas have long runs of one colour, which deflate finds at once; filters
// would hide them. In a photograph each pixel differs a little from those around it.
bool isPhotographic(const std::uint8_t* row, std::size_t bytes, std::size_t pixel) {
    std::size_t changes = 0;
    for (std::size_t i = pixel; i < bytes; ++i) changes += row[i] != row[i - pixel];
    return changes > bytes / 4;
}

// No object with a destructor may live here: png_error leaves with a jump.
void write(png_structp png, png_bytep from, png_size_t length) {
    auto& output = *static_cast<Bytes*>(png_get_io_ptr(png));
    bool written = true;
    try {
        output.insert(output.end(), from, from + length);
    } catch (const std::bad_alloc&) {
        written = false;
    }
    if (!written) png_error(png, "Write Error");
}

// Only trivial objects may live between setjmp and the library's jump back, so the caller brings
// the others.
bool encodeInto(std::int32_t width, std::int32_t height, PngPixel pixel, int level, int strategy,
                const Rows& rows, Bytes& output) {
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png ? png_create_info_struct(png) : nullptr;
    if (!info || setjmp(png_jmpbuf(png))) {
        png_destroy_write_struct(&png, &info);
        return false;
    }
    png_set_write_fn(png, &output, write, [](png_structp) {});
    const bool hasAlpha = pixel == PngPixel::BlueGreenRedAlpha;
    png_set_IHDR(png, info, static_cast<png_uint_32>(width), static_cast<png_uint_32>(height), 8,
                 hasAlpha ? PNG_COLOR_TYPE_RGB_ALPHA : PNG_COLOR_TYPE_RGB, PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_color_8 significant{};
    significant.red = significant.green = significant.blue = significant.alpha = 8;
    png_set_sBIT(png, info, &significant);
    png_set_compression_strategy(png, strategy);
    png_set_compression_level(png, level);
    png_write_info(png, info);
    png_set_bgr(png);
    if (pixel == PngPixel::BlueGreenRedUnused) png_set_filler(png, 0, PNG_FILLER_AFTER);
    const std::size_t pixelBytes = bytesOf(pixel);
    const std::size_t rowBytes = pixelBytes * static_cast<std::size_t>(width);
    for (std::int32_t y = 0; y < height; ++y) {
        const std::uint8_t* row = nullptr;
        try {
            row = rows(y);
        } catch (...) {
            png_destroy_write_struct(&png, &info);
            throw;
        }
        // The library keeps the row before only when the first one has asked for it.
        const bool filtered = y == 0 || isPhotographic(row, rowBytes, pixelBytes);
        png_set_filter(png, PNG_FILTER_TYPE_BASE, filtered ? PNG_FILTER_AVG : PNG_FILTER_NONE);
        png_write_row(png, row);
    }
    png_write_end(png, info);
    png_destroy_write_struct(&png, &info);
    return true;
}

}  // namespace

std::vector<std::uint8_t> encodePng(std::int32_t width, std::int32_t height, PngPixel pixel,
                                    int level, const Rows& row) {
    Bytes output;
    int strategy = Z_DEFAULT_STRATEGY;
    // A search for repeated strings takes most of the time and finds none in a photograph. A few
    // bands of the picture tell whether it is one.
    constexpr std::int32_t kBands = 8, kBand = 4, kSample = kBands * kBand;
    if (height >= 16 * kSample) {
        const auto sample = [&](std::int32_t y) {
            return row(y / kBand * (height / kBands) + y % kBand);
        };
        const std::size_t pixels = bytesOf(pixel) * static_cast<std::size_t>(width) * kSample;
        Bytes searched, plain;
        if (encodeInto(width, kSample, pixel, level, strategy, sample, searched) &&
            searched.size() > pixels / 4 &&
            encodeInto(width, kSample, pixel, level, Z_RLE, sample, plain) &&
            plain.size() < searched.size()) {
            strategy = Z_RLE;
            output.reserve(plain.size() / kSample * static_cast<std::size_t>(height) / 8 * 9);
        }
    }
    if (!encodeInto(width, height, pixel, level, strategy, row, output)) output.clear();
    return output;
}

}  // namespace platform::inline oxlayer
