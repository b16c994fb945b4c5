// Memory as input and output of the picture libraries. For reading, libjpeg brings its own
// (jpeg_mem_src), which answers a JPEG that is cut off with an end marker, so half pictures show.
#pragma once

// Before jpeglib.h, which needs it.
#include <cstdio>

#include <jpeglib.h>
#include <png.h>
#include <tiffio.h>

#include <csetjmp>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace ox {

// Fatal errors of libjpeg jump to `exit`, which the caller sets.
struct JpegError {
    jpeg_error_mgr manager;
    std::jmp_buf exit;
};
jpeg_error_mgr* jumpOnJpegError(JpegError& error);

// Where a compressor puts its JPEG. Both must outlive it; memory that runs out is its fatal error.
struct JpegOutput {
    jpeg_destination_mgr manager{};
    std::vector<std::uint8_t> data;
};
void writeJpegTo(j_compress_ptr jpeg, JpegOutput& output);

// A PNG in memory. Set on a read structure; it must outlive the structure. Reading beyond the end
// is the libpng error "Read Error".
struct PngInput {
    std::span<const std::uint8_t> data;
    std::size_t position = 0;
};
void readPngFrom(png_structp png, PngInput& input);

// Null when it is no TIFF. The data must stay until TIFFClose.
TIFF* openTiff(std::span<const std::uint8_t> data);
// A new TIFF of any number of pages, complete in the output after TIFFClose. The output must stay.
struct TiffOutput {
    std::vector<std::uint8_t> data;
    std::uint64_t position = 0;
};
TIFF* createTiff(TiffOutput& output);

}  // namespace ox
