#include <jerror.h>

#include <algorithm>
#include <functional>
#include <map>
#include <mutex>
#include <string_view>
#include <utility>

#include "engine/picture/jpeg_scan.h"
#include "engine/picture/orientation.h"
#include "engine/picture/picture_io.h"
#include "platform/content_key.h"
#include "platform/fork_safe.h"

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
    bool hasFaults = false;  // that the library works around

    Decompressor();
    ~Decompressor() { jpeg_destroy_decompress(&jpeg); }
    Decompressor(const Decompressor&) = delete;
    Decompressor& operator=(const Decompressor&) = delete;
};

// The library fills up what it does not find, and calls that a warning. A file that lacks its end
// marker alone is whole.
void refuseMissingParts(j_common_ptr common, int level) {
    if (level >= 0) return;
    auto& [jpeg, error, progress, endsEarly, hasFaults] =
        *static_cast<Decompressor*>(common->client_data);
    hasFaults = true;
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
    return !decompressor.endsEarly || hasAllScans(jpeg);
}

// Goes through all data as readRows does and makes next to nothing of them. The length up to the
// end marker, 0 for a file with any fault.
std::size_t lengthWithoutFaults(Decompressor& decompressor, std::size_t fileSize) {
    jpeg_decompress_struct& jpeg = decompressor.jpeg;
    if (setjmp(decompressor.error.exit)) return 0;
    jpeg.scale_num = 1;
    jpeg.scale_denom = 8;
    jpeg.out_color_space = JCS_GRAYSCALE;
    jpeg_start_decompress(&jpeg);
    if (const std::size_t rest = lengthOfWholeScan(jpeg); rest > 0 && !decompressor.hasFaults)
        return fileSize - jpeg.src->bytes_in_buffer + rest;
    auto* const common = reinterpret_cast<j_common_ptr>(&jpeg);
    JSAMPARRAY row = jpeg.mem->alloc_sarray(common, JPOOL_IMAGE, jpeg.output_width, 1);
    while (jpeg.output_scanline < jpeg.output_height) jpeg_read_scanlines(&jpeg, row, 1);
    jpeg_finish_decompress(&jpeg);
    return decompressor.hasFaults ? 0 : fileSize - jpeg.src->bytes_in_buffer;
}

// Of files without faults, by their content. To go through a photograph takes ten times as long as
// to write it, and it comes again when the picture itself is long forgotten.
class KnownLengths {
  public:
    // 0: not known.
    std::size_t find(const platform::ContentKey& file) {
        const std::lock_guard lock(mutex_);
        const auto found = lengths_.find(file);
        return found == lengths_.end() ? 0 : found->second;
    }
    void add(const platform::ContentKey& file, std::size_t length) {
        const std::lock_guard lock(mutex_);
        if (lengths_.size() == kMost) lengths_.clear();
        lengths_.emplace(file, length);
    }

  private:
    static constexpr std::size_t kMost = 10'000;

    platform::ForkSafe<std::mutex> mutex_;
    std::map<platform::ContentKey, std::size_t> lengths_;
};

std::size_t knownLengthWithoutFaults(Decompressor& decompressor,
                                     std::span<const std::uint8_t> file) {
    KnownLengths& known = platform::madeOnce([] { return KnownLengths(); });
    const platform::ContentKey key = platform::contentKey(file.data(), file.size());
    // Somebody could have made another file with the same key.
    if (const std::size_t length = known.find(key); length > 0 && length <= file.size())
        return length;
    const std::size_t length = lengthWithoutFaults(decompressor, file.size());
    if (length > 0) known.add(key, length);
    return length;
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

DecodeResult decode(std::span<const std::uint8_t> file, Picture& picture, unsigned share) {
    Decompressor decompressor;
    if (!readHeader(decompressor, file, share)) return DecodeResult::kDamaged;
    const DecodeResult described = describe(decompressor.jpeg, picture);
    if (described != DecodeResult::kOk) return described;
    if (!picture.makeRows()) return DecodeResult::kTooLarge;
    if (!readRows(decompressor, picture)) return DecodeResult::kDamaged;
    return turnUpright(picture, orientationOf(decompressor.jpeg)) ? DecodeResult::kOk
                                                                  : DecodeResult::kTooLarge;
}

}  // namespace

DecodeResult decodeJpeg(std::span<const std::uint8_t> file, Picture& picture) {
    return decode(file, picture, 1);
}

template <unsigned share>
DecodeResult decodeJpegPart(std::span<const std::uint8_t> file, Picture& picture) {
    return decode(file, picture, share);
}
template DecodeResult decodeJpegPart<2>(std::span<const std::uint8_t>, Picture&);
template DecodeResult decodeJpegPart<4>(std::span<const std::uint8_t>, Picture&);
template DecodeResult decodeJpegPart<8>(std::span<const std::uint8_t>, Picture&);

DecodeResult takeJpeg(std::span<const std::uint8_t> file, Picture& picture) {
    Decompressor decompressor;
    if (readHeader(decompressor, file) && hasCommonColours(decompressor.jpeg) &&
        describe(decompressor.jpeg, picture) == DecodeResult::kOk) {
        const platform::PictureTurn turn = turnOf(orientationOf(decompressor.jpeg));
        auto scans = file.first(knownLengthWithoutFaults(decompressor, file));
        if (auto head = takeHead(scans); !head.empty()) {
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
