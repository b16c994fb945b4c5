// Device-independent bitmaps in memory: a header, a colour table and rows of 1 to 32 bits a pixel.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

#include "platform/gdi.h"

namespace platform::inline oxlayer {

struct DibLayout {
    int width = 0;
    int height = 0;
    bool topDown = false;
    int bitCount = 0;
    std::uint32_t compression = BI_RGB;
    std::size_t rowBytes = 0;
    std::size_t imageBytes = 0;  // of the bits: counted for plain rows, told by the header for RLE
    std::size_t bitsOffset = 0;  // from the header in a packed DIB
    std::array<std::uint32_t, 256> colours{};  // as pixels
    std::array<std::uint32_t, 3> masks{};      // red, green, blue for 16 and 32 bits

    // Nothing for a header that no DIB can have or whose picture is too large.
    static std::optional<DibLayout> read(const void* info);

    bool isRunLength() const { return compression == BI_RLE8 || compression == BI_RLE4; }
    // Its rows are those of a PixelView.
    bool hasPixels() const {
        return bitCount == 32 && masks == std::array<std::uint32_t, 3>{0xFF0000, 0xFF00, 0xFF};
    }
};

// `count` pixels from column `x` of one stored row.
void decodeDibRow(const DibLayout& dib, const std::byte* row, int x, int count, std::uint32_t* to);

// Whether run-length bits reach the end of their picture.
bool hasAllRuns(const DibLayout& dib, std::span<const std::uint8_t> bits);

}  // namespace platform::inline oxlayer
