#include <utility>

#include "engine/picture/orientation.h"
#include "engine/picture/picture_io.h"

namespace ox {

namespace {

using TiffFile = std::unique_ptr<TIFF, decltype(&TIFFClose)>;

TiffFile open(std::span<const std::uint8_t> file) {
    return {openTiff(file), &TIFFClose};
}

template <typename T>
T field(TIFF* tiff, std::uint32_t tag) {
    T value{};
    TIFFGetFieldDefaulted(tiff, tag, &value);
    return value;
}

struct Layout {
    std::int64_t width;
    std::int64_t height;
    std::uint16_t bitsPerSample;
    std::uint16_t samples;
    std::uint16_t photometric;
    std::uint16_t planes;
    std::uint16_t orientation;

    explicit Layout(TIFF* tiff)
        : width(field<std::uint32_t>(tiff, TIFFTAG_IMAGEWIDTH)),
          height(field<std::uint32_t>(tiff, TIFFTAG_IMAGELENGTH)),
          bitsPerSample(field<std::uint16_t>(tiff, TIFFTAG_BITSPERSAMPLE)),
          samples(field<std::uint16_t>(tiff, TIFFTAG_SAMPLESPERPIXEL)),
          photometric(field<std::uint16_t>(tiff, TIFFTAG_PHOTOMETRIC)),
          planes(field<std::uint16_t>(tiff, TIFFTAG_PLANARCONFIG)),
          orientation(field<std::uint16_t>(tiff, TIFFTAG_ORIENTATION)) {}

    int bitsPerPixel() const { return bitsPerSample * samples; }
    bool isGrey() const {
        return photometric == PHOTOMETRIC_MINISBLACK || photometric == PHOTOMETRIC_MINISWHITE;
    }
    // Whether the file's rows are those of a bitmap, but for the order of red and blue.
    bool hasPlainRows() const {
        if (planes != PLANARCONFIG_CONTIG) return false;
        if (photometric == PHOTOMETRIC_RGB) return bitsPerSample == 8 && samples == 3;
        return samples == 1 && (bitsPerSample == 1 || bitsPerSample == 4 || bitsPerSample == 8) &&
               (isGrey() || photometric == PHOTOMETRIC_PALETTE);
    }
};

// A map of values below 256 was written for 8 bits, whatever the format says. Others have their 8
// bits on top, with the same or nothing below.
bool setColours(TIFF* tiff, Picture& picture) {
    std::uint16_t *red = nullptr, *green = nullptr, *blue = nullptr;
    if (!TIFFGetField(tiff, TIFFTAG_COLORMAP, &red, &green, &blue)) return false;
    const std::size_t count = std::size_t{1} << picture.header.biBitCount;
    bool wide = false;
    for (std::size_t i = 0; i < count; ++i) wide |= (red[i] | green[i] | blue[i]) > 255;
    const auto byte = [wide](std::uint16_t value) {
        return static_cast<std::uint8_t>(wide ? value >> 8 : value);
    };
    for (std::size_t i = 0; i < count; ++i)
        picture.colours[i] = {byte(blue[i]), byte(green[i]), byte(red[i]), 0};
    return true;
}

DecodeResult readPlainRows(TIFF* tiff, const Layout& layout, Picture& picture) {
    if (!picture.create(layout.width, layout.height, layout.bitsPerPixel()))
        return DecodeResult::kTooLarge;
    if (TIFFScanlineSize64(tiff) > static_cast<std::uint64_t>(picture.stride()))
        return DecodeResult::kDamaged;
    if (layout.photometric == PHOTOMETRIC_PALETTE) {
        if (!setColours(tiff, picture)) return DecodeResult::kDamaged;
    } else if (layout.isGrey()) {
        picture.setGreys(layout.photometric == PHOTOMETRIC_MINISWHITE);
    }
    for (std::int32_t y = 0; y < picture.header.biHeight; ++y) {
        std::uint8_t* row = picture.row(y);
        if (TIFFReadScanline(tiff, row, static_cast<std::uint32_t>(y)) != 1)
            return DecodeResult::kDamaged;
        if (layout.samples == 3)
            for (std::int64_t x = 0; x < layout.width; ++x, row += 3) std::swap(row[0], row[2]);
    }
    return DecodeResult::kOk;
}

// All that libtiff can turn into red, green, blue and alpha, on white.
DecodeResult readConverted(TIFF* tiff, const Layout& layout, Picture& picture) {
    if (!picture.create(layout.width, layout.height, 24, 32)) return DecodeResult::kTooLarge;
    auto* pixels = reinterpret_cast<std::uint32_t*>(picture.memory());
    if (!TIFFReadRGBAImageOriented(tiff, static_cast<std::uint32_t>(layout.width),
                                   static_cast<std::uint32_t>(layout.height), pixels,
                                   ORIENTATION_BOTLEFT, 1))
        return DecodeResult::kDamaged;
    // Colours come multiplied by their alpha. Three bytes take the place of four.
    for (std::int32_t y = picture.header.biHeight - 1; y >= 0; --y) {
        std::uint8_t* to = picture.row(y);
        for (std::int64_t x = 0; x < layout.width; ++x, to += 3) {
            const std::uint32_t pixel = *pixels++;
            const std::uint32_t paper = 255 - TIFFGetA(pixel);
            to[0] = static_cast<std::uint8_t>(TIFFGetB(pixel) + paper);
            to[1] = static_cast<std::uint8_t>(TIFFGetG(pixel) + paper);
            to[2] = static_cast<std::uint8_t>(TIFFGetR(pixel) + paper);
        }
        for (std::uint8_t* end = picture.row(y) + picture.stride(); to < end; ++to) *to = 0;
    }
    return DecodeResult::kOk;
}

}  // namespace

DecodeResult decodeTiff(std::span<const std::uint8_t> file, Picture& picture) {
    const TiffFile tiff = open(file);
    if (!tiff) return DecodeResult::kNotThisFormat;
    const Layout layout(tiff.get());
    const int bits = layout.bitsPerPixel();
    if (TIFFIsTiled(tiff.get()) || (bits > 24 && bits != 32)) return DecodeResult::kDamaged;
    // The library would only flip pictures that must be turned.
    TIFFSetField(tiff.get(), TIFFTAG_ORIENTATION, ORIENTATION_TOPLEFT);
    const DecodeResult result = layout.hasPlainRows() ? readPlainRows(tiff.get(), layout, picture)
                                                      : readConverted(tiff.get(), layout, picture);
    if (result != DecodeResult::kOk) return result;
    return turnUpright(picture, layout.orientation) ? result : DecodeResult::kTooLarge;
}

std::optional<PictureSize> tiffSize(std::span<const std::uint8_t> file) {
    const TiffFile tiff = open(file);
    if (!tiff) return std::nullopt;
    PictureSize size{field<std::int32_t>(tiff.get(), TIFFTAG_IMAGEWIDTH),
                     field<std::int32_t>(tiff.get(), TIFFTAG_IMAGELENGTH)};
    if (turnOf(field<std::uint16_t>(tiff.get(), TIFFTAG_ORIENTATION)).quarter)
        std::swap(size.width, size.height);
    return size;
}

}  // namespace ox
