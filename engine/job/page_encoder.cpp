/*
 * Turns a bottom-up BGR bitmap into BMP, JPEG, PNG or TIFF bytes in memory. The encoders that go
 * line by line fetch them through PagePixels::row, which hides the turned order and the padding.
 * PageTiff keeps one open libtiff handle between calls: add sets the tags of a page, writes its
 * strips and closes its directory, and finish closes the handle and gives up the bytes. After a
 * failure the handle is null, and further pages are refused.
 */
#include "engine/job/page_encoder.h"

#include <fcntl.h>

#include <algorithm>
#include <cstring>
#include <utility>

#include "engine/output/device.h"
#include "engine/paint/colour.h"
#include "engine/picture/picture_io.h"
#include "platform/files.h"
#include "platform/png.h"

namespace ox {

namespace {

// Only trivial objects may live between setjmp and the library's jump back, so the caller brings
// the others.
bool encodeJpegInto(const PagePixels& page, int quality, bool progressive, JpegOutput& output) {
    jpeg_compress_struct jpeg{};
    JpegError error;
    jpeg.err = jumpOnJpegError(error);
    // Errors of libjpeg jump back here from any call below. What was written to output until then
    // is dropped by encodeJpeg, which returns an empty vector.
    if (setjmp(error.exit)) {
        jpeg_destroy_compress(&jpeg);
        return false;
    }
    jpeg_create_compress(&jpeg);
    writeJpegTo(&jpeg, output);
    jpeg.image_width = static_cast<JDIMENSION>(page.width);
    jpeg.image_height = static_cast<JDIMENSION>(page.height);
    jpeg.input_components = 3;
    // This libjpeg-turbo colour space takes the pixels as they lie in the bitmap, without a
    // swapped copy.
    jpeg.in_color_space = JCS_EXT_BGR;
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, quality, TRUE);
    // Must come after jpeg_set_defaults, which would reset the scan script, and before the
    // compression starts.
    if (progressive) jpeg_simple_progression(&jpeg);
    jpeg_start_compress(&jpeg, TRUE);
    for (std::int32_t y = 0; y < page.height; ++y) {
        // The library wants a pointer to non-const samples but only reads them when compressing.
        JSAMPROW row = const_cast<JSAMPROW>(page.row(y));
        jpeg_write_scanlines(&jpeg, &row, 1);
    }
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
    return true;
}

}  // namespace

const std::uint8_t* PagePixels::row(std::int32_t y) const {
    // The last row comes first in memory: with a height of 5, row 0 lies four strides in and row 4
    // at the start. The caller keeps y from 0 to height - 1; it is not checked.
    return bits.data() + dib24Stride(width) * (height - 1 - y);
}

std::vector<std::uint8_t> encodeBmp(const PagePixels& page) {
    platform::BITMAPFILEHEADER file;
    platform::BITMAPINFOHEADER info;
    // With the usual headers of 14 and 40 bytes the pixels begin at byte 54. They are copied as
    // they are, since a BMP has the same row order and padding.
    file.bfOffBits = sizeof file + sizeof info;
    file.bfSize = static_cast<std::uint32_t>(file.bfOffBits + page.bits.size());
    info.biWidth = page.width;
    info.biHeight = page.height;
    info.biBitCount = 24;
    info.biSizeImage = static_cast<std::uint32_t>(page.bits.size());
    std::vector<std::uint8_t> bmp(file.bfSize);
    std::memcpy(bmp.data(), &file, sizeof file);
    std::memcpy(bmp.data() + sizeof file, &info, sizeof info);
    std::memcpy(bmp.data() + file.bfOffBits, page.bits.data(), page.bits.size());
    return bmp;
}

std::vector<std::uint8_t> encodeJpeg(const PagePixels& page, std::int32_t quality,
                                     bool progressive) {
    JpegOutput output;
    if (!encodeJpegInto(page, quality, progressive, output)) return {};
    return std::move(output.data);
}

std::vector<std::uint8_t> encodePng(const PagePixels& page) {
    constexpr int kQuick = 2;
    return platform::encodePng(page.width, page.height, platform::PngPixel::BlueGreenRed, kQuick,
                               [&](std::int32_t y) { return page.row(y); });
}

// Short strips would begin to look for repetitions again and again.
constexpr std::int32_t kStripRows = 64;

struct PageTiff::State {
    TiffOutput output;
    TIFF* tiff = nullptr;
    std::uint16_t pages = 0;

    ~State() {
        // Runs before the members are destroyed, so output is still there for what libtiff writes
        // on closing.
        if (tiff) TIFFClose(tiff);
    }
};

// The state lives on the heap, so the output that the TIFF handle writes to keeps its address. If
// no handle can be made, add returns false.
PageTiff::PageTiff() : state_(std::make_unique<State>()) {
    state_->tiff = createTiff(state_->output);
}

// Defined here because State is incomplete in the header, and unique_ptr needs the whole type to
// delete it.
PageTiff::~PageTiff() = default;

bool PageTiff::add(const PagePixels& page, Options options) {
    if (!state_->tiff) return false;
    if (!setTags(page, options)) {
        // Libtiff counts a tag that it found no memory for. It would free that one too.
        state_->tiff = nullptr;
        return false;
    }
    if (writeRows(page, options)) return true;
    // Closed as it is, libtiff would write what there is of the page, and crash where it cannot.
    TIFFSetMode(state_->tiff, O_RDONLY);
    // The member is null before the handle is closed, so neither finish nor the destructor closes
    // it a second time.
    TIFFClose(std::exchange(state_->tiff, nullptr));
    return false;
}

bool PageTiff::setTags(const PagePixels& page, Options options) {
    TIFF* tiff = state_->tiff;
    bool isSet = true;
    // The values go through C varargs, so their types must be those libtiff reads for the tag:
    // 32-bit sizes, ints for the short tags, a double for the resolution. After the first failure
    // the remaining tags are skipped.
    const auto set = [&](std::uint32_t tag, auto... values) {
        isSet = isSet && TIFFSetField(tiff, tag, values...) == 1;
    };
    if (state_->pages == 0) set(TIFFTAG_SOFTWARE, "OxelReport Ver101");
    set(TIFFTAG_IMAGEWIDTH, static_cast<std::uint32_t>(page.width));
    set(TIFFTAG_IMAGELENGTH, static_cast<std::uint32_t>(page.height));
    set(TIFFTAG_BITSPERSAMPLE, 8);
    set(TIFFTAG_SAMPLESPERPIXEL, options.colour ? 3 : 1);
    set(TIFFTAG_COMPRESSION, options.compress ? COMPRESSION_DEFLATE : COMPRESSION_NONE);
    set(TIFFTAG_PHOTOMETRIC, options.colour ? PHOTOMETRIC_RGB : PHOTOMETRIC_MINISBLACK);
    set(TIFFTAG_FILLORDER, FILLORDER_MSB2LSB);
    set(TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
    set(TIFFTAG_ORIENTATION, ORIENTATION_TOPLEFT);
    set(TIFFTAG_XRESOLUTION, options.dpi);
    set(TIFFTAG_YRESOLUTION, options.dpi);
    set(TIFFTAG_RESOLUTIONUNIT, RESUNIT_INCH);
    set(TIFFTAG_PAGENUMBER, state_->pages + 1, 0);
    set(TIFFTAG_ROWSPERSTRIP, kStripRows);
    return isSet;
}

bool PageTiff::writeRows(const PagePixels& page, Options options) {
    const std::size_t samples = options.colour ? 3 : 1;
    std::vector<std::uint8_t> strip(static_cast<std::size_t>(page.width) * samples * kStripRows);
    // A page of 300 rows gives strips at 0, 64, 128, 192 and 256, and the last holds 44 rows. The
    // length written is what was filled, so at 1001 colour pixels a row that strip has 132132
    // bytes. Each row starts afresh from page.row, which leaves the padding out.
    for (std::int32_t top = 0; top < page.height; top += kStripRows) {
        const std::int32_t end = std::min(top + kStripRows, page.height);
        std::uint8_t* to = strip.data();
        for (std::int32_t y = top; y < end; ++y) {
            const std::uint8_t* from = page.row(y);
            for (std::int32_t x = 0; x < page.width; ++x, from += 3, to += samples) {
                if (options.colour) {
                    to[0] = from[2];
                    to[1] = from[1];
                    to[2] = from[0];
                } else {
                    to[0] = greyOf(from);
                }
            }
        }
        if (TIFFWriteEncodedStrip(state_->tiff, static_cast<std::uint32_t>(top / kStripRows),
                                  strip.data(), to - strip.data()) < 0)
            return false;
    }
    if (!TIFFWriteDirectory(state_->tiff)) return false;
    // Counted only when its directory is written; the next page takes its number from this, and
    // finish tells by it whether there is a file at all.
    ++state_->pages;
    return true;
}

std::vector<std::uint8_t> PageTiff::finish() {
    if (state_->tiff) {
        // Closing comes before the bytes are moved out, because libtiff may still write then.
        TIFFClose(state_->tiff);
        state_->tiff = nullptr;
    }
    return state_->pages > 0 ? std::move(state_->output.data) : std::vector<std::uint8_t>();
}

bool saveTestPicture(std::string_view path) {
    constexpr std::int32_t kWidth = 400;
    constexpr std::int32_t kHeight = 320;
    std::vector<std::uint8_t> bits;
    // A row is 1200 bytes, already a multiple of four, so no padding is needed.
    bits.reserve(kWidth * kHeight * 3);
    for (std::int32_t y = 0; y < kHeight; ++y) {
        for (std::int32_t x = 0; x < kWidth; ++x) {
            const bool green = y < 5 || y > 315;
            // In the corners both flags hold, and green wins because red is written only where
            // green is false.
            const bool red = x < 5 || x > 395;
            const std::uint8_t blue = green || red ? 0 : 255;
            bits.insert(bits.end(), {blue, static_cast<std::uint8_t>(green ? 255 : 0),
                                     static_cast<std::uint8_t>(green ? 0 : 255)});
        }
    }
    const std::vector<std::uint8_t> png = encodePng({kWidth, kHeight, bits});
    return !png.empty() && platform::replaceFile(path, png, platform::FileUse::Output);
}

}  // namespace ox
