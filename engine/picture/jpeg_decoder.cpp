#include <jerror.h>

#include <algorithm>
#include <functional>
#include <string_view>
#include <utility>

#include "engine/picture/orientation.h"
#include "engine/picture/picture_io.h"

namespace ox {

namespace {

// Every scan of a progressive picture costs a pass over all pixels, however short it is. There are
// some ten of them.
constexpr std::int64_t kMostScannedPixels = 20 * kMostPixels;
// Of a progressive picture's coefficients.
constexpr long kMostLibraryMemory = 512L << 20;
constexpr int kExifMarker = JPEG_APP0 + 1;
constexpr unsigned kLongestMarker = 0xFFFF;

void checkScans(j_common_ptr common) {
    const auto& jpeg = *reinterpret_cast<j_decompress_ptr>(common);
    const std::int64_t pixels = std::int64_t{jpeg.image_width} * jpeg.image_height;
    if (jpeg.input_scan_number * pixels > kMostScannedPixels) common->err->error_exit(common);
}

// What the library keeps is released with this, after its jump too.
struct Decompressor {
    jpeg_decompress_struct jpeg{};
    JpegError error;
    jpeg_progress_mgr progress{};
    bool endsEarly = false;  // without its end marker

    Decompressor();
    ~Decompressor() { jpeg_destroy_decompress(&jpeg); }
    Decompressor(const Decompressor&) = delete;
    Decompressor& operator=(const Decompressor&) = delete;
};

// The library fills up what it does not find, and calls that a warning. A file that lacks its end
// marker alone is whole.
void refuseMissingParts(j_common_ptr common, int level) {
    if (level >= 0) return;
    bool& endsEarly = static_cast<Decompressor*>(common->client_data)->endsEarly;
    const int code = common->err->msg_code;
    endsEarly = endsEarly || code == JWRN_JPEG_EOF;
    if (code == JWRN_HIT_MARKER || code == JWRN_HUFF_BAD_CODE ||
        (endsEarly && code == JWRN_EXTRANEOUS_DATA))
        common->err->error_exit(common);
}

Decompressor::Decompressor() {
    jpeg.err = jumpOnJpegError(error);
    jpeg.client_data = this;
    error.manager.emit_message = refuseMissingParts;
    progress.progress_monitor = checkScans;
}

int orientationOf(const jpeg_decompress_struct& jpeg) {
    constexpr std::string_view kName("Exif\0\0", 6);
    for (const jpeg_marker_struct* marker = jpeg.marker_list; marker; marker = marker->next) {
        const std::span<const std::uint8_t> block{marker->data, marker->data_length};
        if (marker->marker == kExifMarker && block.size() >= kName.size() &&
            std::ranges::equal(block.first(kName.size()), kName))
            return exifOrientation(block.subspan(kName.size()));
    }
    return 1;
}

// Whether the scans that were read bring every colour, and a progressive picture in full.
bool hasAllScans(const jpeg_decompress_struct& jpeg) {
    for (int colour = 0; colour < jpeg.num_components; ++colour) {
        if (!jpeg.comp_info[colour].quant_table) return false;
        if (jpeg.coef_bits && std::ranges::any_of(jpeg.coef_bits[colour], std::identity()))
            return false;
    }
    return true;
}

// In the functions that set the jump only trivial objects may live.
bool readHeader(Decompressor& decompressor, std::span<const std::uint8_t> file) {
    jpeg_decompress_struct& jpeg = decompressor.jpeg;
    if (setjmp(decompressor.error.exit)) return false;
    jpeg_create_decompress(&jpeg);
    jpeg.progress = &decompressor.progress;
    jpeg.mem->max_memory_to_use = kMostLibraryMemory;
    jpeg_mem_src(&jpeg, file.data(), file.size());
    jpeg_save_markers(&jpeg, kExifMarker, kLongestMarker);
    return jpeg_read_header(&jpeg, TRUE) == JPEG_HEADER_OK;
}

bool readRows(Decompressor& decompressor, Picture& picture) {
    jpeg_decompress_struct& jpeg = decompressor.jpeg;
    if (setjmp(decompressor.error.exit)) return false;
    if (jpeg.out_color_space == JCS_RGB) jpeg.out_color_space = JCS_EXT_BGR;
    jpeg_start_decompress(&jpeg);
    while (jpeg.output_scanline < jpeg.output_height) {
        JSAMPROW row = picture.row(static_cast<std::int32_t>(jpeg.output_scanline));
        jpeg_read_scanlines(&jpeg, &row, 1);
    }
    return !decompressor.endsEarly || hasAllScans(jpeg);
}

}  // namespace

DecodeResult decodeJpeg(std::span<const std::uint8_t> file, Picture& picture) {
    Decompressor decompressor;
    if (!readHeader(decompressor, file)) return DecodeResult::kDamaged;
    const jpeg_decompress_struct& jpeg = decompressor.jpeg;
    const bool grey = jpeg.out_color_space == JCS_GRAYSCALE;
    if (!grey && jpeg.out_color_space != JCS_RGB) return DecodeResult::kDamaged;
    if (!picture.create(jpeg.image_width, jpeg.image_height, grey ? 8 : 24))
        return DecodeResult::kTooLarge;
    if (grey) picture.setGreys();
    constexpr int kDotsPerCentimetre = 2;
    if (jpeg.density_unit == kDotsPerCentimetre) {
        picture.header.biXPelsPerMeter = jpeg.X_density * 100;
        picture.header.biYPelsPerMeter = jpeg.Y_density * 100;
    }
    if (!readRows(decompressor, picture)) return DecodeResult::kDamaged;
    return turnUpright(picture, orientationOf(jpeg)) ? DecodeResult::kOk : DecodeResult::kTooLarge;
}

std::optional<PictureSize> jpegSize(std::span<const std::uint8_t> file) {
    Decompressor decompressor;
    if (!readHeader(decompressor, file)) return std::nullopt;
    PictureSize size{static_cast<std::int32_t>(decompressor.jpeg.image_width),
                     static_cast<std::int32_t>(decompressor.jpeg.image_height)};
    if (isQuarterTurn(orientationOf(decompressor.jpeg))) std::swap(size.width, size.height);
    return size;
}

}  // namespace ox
