// The pages of a TIFF file as its library shows them.
#pragma once

#include <tiffio.h>

#include <cstdint>
#include <vector>

#include "engine/picture/picture_io.h"

namespace ox::test {

struct TiffPage {
    std::uint32_t width = 0;
    std::uint32_t height = 0;
    std::uint16_t samples = 0;
    float dpiX = 0;
    float dpiY = 0;
    std::vector<std::uint32_t> pixels;  // red in the low byte, rows from the top; empty on failure
};

inline std::vector<TiffPage> readTiffPages(const std::vector<std::uint8_t>& file) {
    std::vector<TiffPage> pages;
    TIFF* tiff = openTiff(file);
    if (!tiff) return pages;
    do {
        TiffPage page;
        TIFFGetField(tiff, TIFFTAG_IMAGEWIDTH, &page.width);
        TIFFGetField(tiff, TIFFTAG_IMAGELENGTH, &page.height);
        TIFFGetField(tiff, TIFFTAG_SAMPLESPERPIXEL, &page.samples);
        TIFFGetField(tiff, TIFFTAG_XRESOLUTION, &page.dpiX);
        TIFFGetField(tiff, TIFFTAG_YRESOLUTION, &page.dpiY);
        page.pixels.resize(std::size_t{page.width} * page.height);
        if (!TIFFReadRGBAImageOriented(tiff, page.width, page.height, page.pixels.data(),
                                       ORIENTATION_TOPLEFT, 1))
            page.pixels.clear();
        pages.push_back(std::move(page));
    } while (TIFFReadDirectory(tiff));
    TIFFClose(tiff);
    return pages;
}

}  // namespace ox::test
