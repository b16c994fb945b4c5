#include <jerror.h>

#include <algorithm>
#include <cstring>
#include <string_view>
#include <utility>

#include "engine/picture/orientation.h"
#include "engine/picture/picture_io.h"

namespace ox {

namespace {

// Every scan of a progressive picture costs a pass over all pixels, however short it is. There are
// some ten of them.
constexpr std::int64_t kMostScannedPixels = 2'000'000'000;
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

    Decompressor();
    ~Decompressor() { jpeg_destroy_decompress(&jpeg); }
    Decompressor(const Decompressor&) = delete;
    Decompressor& operator=(const Decompressor&) = delete;
};

Decompressor::Decompressor() {
    jpeg.err = jumpOnJpegError(error);
    // The library fills up what it does not find, and calls that a warning.
    error.manager.emit_message = [](j_common_ptr, int) {};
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

// In the functions that set the jump only trivial objects may live.
bool readHeader(Decompressor& decompressor, std::span<const std::uint8_t> file,
                unsigned share = 1) {
    jpeg_decompress_struct& jpeg = decompressor.jpeg;
    if (setjmp(decompressor.error.exit)) return false;
    jpeg_create_decompress(&jpeg);
    jpeg.progress = &decompressor.progress;
    jpeg.mem->max_memory_to_use = kMostLibraryMemory;
    jpeg_mem_src(&jpeg, file.data(), file.size());
    jpeg_save_markers(&jpeg, kExifMarker, kLongestMarker);
    if (jpeg_read_header(&jpeg, TRUE) != JPEG_HEADER_OK) return false;
    jpeg.scale_denom = share;
    jpeg_calc_output_dimensions(&jpeg);
    return true;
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
    return true;
}

// Whether readers take the stored numbers for the colours that the library takes them for.
bool hasCommonColours(const jpeg_decompress_struct& jpeg) {
    if (jpeg.jpeg_color_space == JCS_GRAYSCALE) return true;
    return jpeg.jpeg_color_space == JCS_YCbCr &&
           (!jpeg.saw_Adobe_marker || jpeg.Adobe_transform == 1);
}

// What stands before the scans, without what was noted about the picture, which `file` has behind
// it no more. Who gets a document is not told where and when its photographs were taken; a
// resolution would change the size on an XPS page. Empty for ways of coding that not every reader
// knows.
std::vector<std::uint8_t> takeHead(std::span<const std::uint8_t>& file) {
    constexpr int kMark = 0xFF, kBaseline = 0xC0, kProgressive = 0xC2, kLastFrame = 0xCF,
                  kHuffmanTables = 0xC4, kScan = 0xDA;
    constexpr int kAdobeMarker = JPEG_APP0 + 14, kLastNote = JPEG_APP0 + 15;
    constexpr std::uint8_t kStart[] = {kMark, 0xD8, kMark, JPEG_APP0, 0, 16, 'J', 'F', 'I', 'F',
                                       0,     1,    1,     0,         0, 1,  0,   1,   0,   0};
    std::vector<std::uint8_t> plain(std::begin(kStart), std::end(kStart));
    for (std::size_t at = 2; at + 4 <= file.size();) {
        const int marker = file[at + 1];
        if (file[at] != kMark) break;
        if (marker == kMark) {
            ++at;  // a filler
            continue;
        }
        if (marker == kScan) {
            file = file.subspan(at);
            return plain;
        }
        const std::size_t length = std::size_t{2} + file[at + 2] * 256U + file[at + 3];
        const bool isFrame = marker >= kBaseline && marker <= kLastFrame;
        if (length > file.size() - at ||
            (isFrame && marker != kBaseline && marker != kProgressive && marker != kHuffmanTables))
            break;
        const std::span<const std::uint8_t> segment = file.subspan(at, length);
        const bool isNote = marker == JPEG_COM || (marker >= JPEG_APP0 && marker <= kLastNote);
        if (!isNote || marker == kAdobeMarker)
            plain.insert(plain.end(), segment.begin(), segment.end());
        at += length;
    }
    return {};
}

// From the first scan up to and with the end marker. Empty where another picture begins before it,
// or none comes: the library may still make sense of such a file.
std::span<const std::uint8_t> wholeScans(std::span<const std::uint8_t> data) {
    constexpr int kMark = 0xFF, kStartOfPicture = 0xD8;
    for (std::size_t at = 0; at + 2 <= data.size();) {
        const void* const mark = std::memchr(&data[at], kMark, data.size() - at - 1);
        if (!mark) break;
        at = static_cast<std::size_t>(static_cast<const std::uint8_t*>(mark) - data.data());
        const int marker = data[at + 1];
        if (marker == JPEG_EOI) return data.first(at + 2);
        if (marker == kStartOfPicture) break;
        const bool isInData = marker == 0 || (marker >= JPEG_RST0 && marker <= JPEG_RST0 + 7);
        at += marker == kMark ? 1 : 2;  // one is a filler
        if (marker != kMark && !isInData && at + 2 <= data.size())
            at += data[at] * 256U + data[at + 1];
    }
    return {};
}

// What the header tells of the rows that will be read.
DecodeResult describe(const jpeg_decompress_struct& jpeg, Picture& picture) {
    const bool grey = jpeg.out_color_space == JCS_GRAYSCALE;
    if (!grey && jpeg.out_color_space != JCS_RGB) return DecodeResult::kDamaged;
    if (!picture.setSize(jpeg.output_width, jpeg.output_height, grey ? 8 : 24))
        return DecodeResult::kTooLarge;
    if (grey) picture.setGreys();
    constexpr int kDotsPerCentimetre = 2;
    if (jpeg.density_unit == kDotsPerCentimetre) {
        picture.header.biXPelsPerMeter = jpeg.X_density * 100;
        picture.header.biYPelsPerMeter = jpeg.Y_density * 100;
    }
    return DecodeResult::kOk;
}

DecodeResult decode(std::span<const std::uint8_t> file, Picture& picture, unsigned share,
                    bool isKnown) {
    Decompressor decompressor;
    if (!readHeader(decompressor, file, share)) return DecodeResult::kDamaged;
    const DecodeResult described = describe(decompressor.jpeg, picture);
    if (described != DecodeResult::kOk) return described;
    if (!picture.makeRows()) return DecodeResult::kTooLarge;
    if (!readRows(decompressor, picture) &&
        (decompressor.error.manager.msg_code == JERR_OUT_OF_MEMORY ||
         (!isKnown && decompressor.jpeg.output_scanline == 0)))
        return DecodeResult::kDamaged;
    return turnUpright(picture, orientationOf(decompressor.jpeg)) ? DecodeResult::kOk
                                                                  : DecodeResult::kTooLarge;
}

}  // namespace

DecodeResult decodeJpeg(std::span<const std::uint8_t> file, Picture& picture) {
    return decode(file, picture, 1, false);
}

template <unsigned share>
DecodeResult decodeJpegPart(std::span<const std::uint8_t> file, Picture& picture) {
    return decode(file, picture, share, true);
}
template DecodeResult decodeJpegPart<1>(std::span<const std::uint8_t>, Picture&);
template DecodeResult decodeJpegPart<2>(std::span<const std::uint8_t>, Picture&);
template DecodeResult decodeJpegPart<4>(std::span<const std::uint8_t>, Picture&);
template DecodeResult decodeJpegPart<8>(std::span<const std::uint8_t>, Picture&);

DecodeResult takeJpeg(std::span<const std::uint8_t> file, Picture& picture) {
    Decompressor decompressor;
    if (readHeader(decompressor, file) && hasCommonColours(decompressor.jpeg) &&
        describe(decompressor.jpeg, picture) == DecodeResult::kOk) {
        const platform::PictureTurn turn = turnOf(orientationOf(decompressor.jpeg));
        std::span<const std::uint8_t> rest = file;
        auto head = takeHead(rest);
        if (const auto scans = wholeScans(rest); !head.empty() && !scans.empty()) {
            picture.setJpeg(std::move(head), scans, turn);
            return DecodeResult::kOk;
        }
    }
    return decodeJpeg(file, picture);
}

std::optional<PictureSize> jpegSize(std::span<const std::uint8_t> file) {
    Decompressor decompressor;
    if (!readHeader(decompressor, file)) return std::nullopt;
    PictureSize size{static_cast<std::int32_t>(decompressor.jpeg.image_width),
                     static_cast<std::int32_t>(decompressor.jpeg.image_height)};
    if (turnOf(orientationOf(decompressor.jpeg)).quarter) std::swap(size.width, size.height);
    return size;
}

}  // namespace ox
