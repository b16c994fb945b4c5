#include <libdeflate.h>

#include <csetjmp>
#include <cstring>

#include "engine/picture/picture.h"
#include "engine/picture/picture_io.h"

namespace ox {

namespace {

constexpr double kDisplayExponent = 2.2;
constexpr std::size_t kSignature = 8;

// What the library keeps is released with this, after its jump too.
struct Reader {
    png_structp png = png_create_read_struct(
        PNG_LIBPNG_VER_STRING, nullptr, [](png_structp at, png_const_charp) { png_longjmp(at, 1); },
        [](png_structp, png_const_charp) {});
    png_infop info = png ? png_create_info_struct(png) : nullptr;
    PngInput input;

    explicit Reader(std::span<const std::uint8_t> file) : input{file} {}
    ~Reader() { png_destroy_read_struct(&png, &info, nullptr); }
    Reader(const Reader&) = delete;
    Reader& operator=(const Reader&) = delete;

    std::int32_t width() const { return static_cast<std::int32_t>(png_get_image_width(png, info)); }
    std::int32_t height() const {
        return static_cast<std::int32_t>(png_get_image_height(png, info));
    }
};

// In the functions that set the jump only trivial objects may live.
bool readHeader(Reader& reader) {
    if (!reader.info || reader.input.data.size() < kSignature ||
        png_sig_cmp(reader.input.data.data(), 0, kSignature) != 0)
        return false;
    if (setjmp(png_jmpbuf(reader.png))) return false;
    // Nobody reads these parts, and the library would make room for all the bytes that they claim.
    constexpr png_byte kUnread[] = "eXIf\0iTXt\0pCAL\0sCAL\0sPLT\0tEXt\0zTXt";
    png_set_keep_unknown_chunks(reader.png, PNG_HANDLE_CHUNK_NEVER, kUnread, sizeof kUnread / 5);
    readPngFrom(reader.png, reader.input);
    png_read_info(reader.png, reader.info);
    return true;
}

// Of a pixel once it is decoded. Scans in black and white keep their one bit: in colours large ones
// would need more memory than a picture may take.
int bitCountOf(const Reader& reader) {
    const bool isBlackAndWhite =
        png_get_color_type(reader.png, reader.info) == PNG_COLOR_TYPE_GRAY &&
        png_get_bit_depth(reader.png, reader.info) == 1 &&
        !png_get_valid(reader.png, reader.info, PNG_INFO_tRNS);
    return isBlackAndWhite ? 1 : 24;
}

// Asks for 8 bits in blue, green, red and, where the picture is transparent, alpha.
bool prepare(Reader& reader, int bitCount) {
    png_structp png = reader.png;
    if (setjmp(png_jmpbuf(png))) return false;
    if (bitCount > 1) {
        png_set_expand(png);
        png_set_strip_16(png);
        png_set_gray_to_rgb(png);
        double gamma = 0;
        if (png_get_gAMA(png, reader.info, &gamma)) png_set_gamma(png, kDisplayExponent, gamma);
        png_set_bgr(png);
    }
    png_set_interlace_handling(png);
    png_read_update_info(png, reader.info);
    return true;
}

bool readRows(Reader& reader, png_bytepp rows) {
    if (setjmp(png_jmpbuf(reader.png))) return false;
    png_read_image(reader.png, rows);
    png_read_end(reader.png, nullptr);
    return true;
}

// On white, whatever background the file names: logos with a black one would come out as blocks.
std::uint8_t onPaper(int colour, int alpha) {
    const int sum = colour * alpha + 255 * (255 - alpha) + 128;
    return static_cast<std::uint8_t>((sum + (sum >> 8)) >> 8);
}

// Four bytes a pixel become three in the same memory: a row never ends behind its source.
void blendRows(Picture& picture) {
    constexpr int kSeen = 8;  // less is a trace that the reduction of colours has left

    const std::int32_t width = picture.header.biWidth;
    const std::size_t maskRow = static_cast<std::size_t>(width + 15) / 16 * 2;
    for (std::int32_t y = picture.header.biHeight - 1; y >= 0; --y) {
        std::uint8_t* to = picture.row(y);
        const std::uint8_t* from =
            picture.memory() + std::int64_t{4} * width * (picture.header.biHeight - 1 - y);
        std::uint8_t* mask =
            picture.opaqueMask.empty() ? nullptr : &picture.opaqueMask[maskRow * std::size_t(y)];
        for (std::int32_t x = 0; x < width; ++x, from += 4, to += 3) {
            const int alpha = from[3];
            if (alpha >= kSeen && mask)
                mask[x / 8] = static_cast<std::uint8_t>(mask[x / 8] | 0x80 >> x % 8);
            const std::uint8_t blue = onPaper(from[0], alpha);
            const std::uint8_t green = onPaper(from[1], alpha);
            const std::uint8_t red = onPaper(from[2], alpha);
            to[0] = blue;
            to[1] = green;
            to[2] = red;
        }
        for (std::uint8_t* end = picture.row(y) + picture.stride(); to < end; ++to) *to = 0;
    }
}

}  // namespace

DecodeResult decodePng(std::span<const std::uint8_t> file, Picture& picture) {
    Reader reader(file);
    if (!readHeader(reader)) return DecodeResult::kDamaged;
    const bool namesTransparent = png_get_valid(reader.png, reader.info, PNG_INFO_tRNS) != 0;
    const int bitCount = bitCountOf(reader);
    if (!prepare(reader, bitCount)) return DecodeResult::kDamaged;
    const bool alpha = png_get_channels(reader.png, reader.info) == 4;
    if (!picture.create(reader.width(), reader.height(), bitCount, alpha ? 32 : bitCount))
        return DecodeResult::kTooLarge;
    if (bitCount == 1) picture.setGreys();

    const std::int32_t height = picture.header.biHeight;
    const std::int64_t step = alpha ? std::int64_t{4} * picture.header.biWidth : picture.stride();
    std::vector<png_bytep> rows(static_cast<std::size_t>(height));
    for (std::int32_t y = 0; y < height; ++y)
        rows[static_cast<std::size_t>(y)] = picture.memory() + step * (height - 1 - y);
    if (!readRows(reader, rows.data())) return DecodeResult::kDamaged;
    if (alpha) {
        if (namesTransparent)
            picture.opaqueMask.resize(static_cast<std::size_t>(picture.header.biWidth + 15) / 16 *
                                      2 * static_cast<std::size_t>(height));
        blendRows(picture);
    }
    return DecodeResult::kOk;
}

std::optional<PictureSize> pngSize(std::span<const std::uint8_t> file) {
    Reader reader(file);
    if (!readHeader(reader)) return std::nullopt;
    return PictureSize{reader.width(), reader.height()};
}

bool isWholePng(std::span<const std::uint8_t> file) {
    Reader reader(file);
    if (!readHeader(reader) || !isDrawableSize(reader.width(), reader.height(), bitCountOf(reader)))
        return false;
    // A part has its length, its type, its data and the checksum of the last two.
    constexpr std::size_t kAround = 12;
    bool hasPixels = false;
    for (auto left = file.subspan(kSignature); left.size() >= kAround;) {
        const std::uint32_t length = png_get_uint_32(left.data());
        if (length > left.size() - kAround) return false;
        const std::uint8_t* const type = left.data() + 4;
        const bool isNeeded = (*type & 0x20) == 0;
        if (isNeeded && libdeflate_crc32(0, type, length + std::size_t{4}) !=
                            png_get_uint_32(type + 4 + length))
            return false;
        hasPixels = hasPixels || std::memcmp(type, "IDAT", 4) == 0;
        if (std::memcmp(type, "IEND", 4) == 0) return hasPixels;
        left = left.subspan(length + kAround);
    }
    return false;
}

}  // namespace ox
