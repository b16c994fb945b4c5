// Pictures as PNG files in memory.
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

namespace platform::inline oxlayer {

// What lies in memory for a pixel, in bytes.
enum class PngPixel { BlueGreenRed, BlueGreenRedUnused, BlueGreenRedAlpha };

// Empty on failure. The level is that of zlib, 1 quick to 9 small. `row` gives the pixels of a row
// from the top; they must stay until the next one is asked for.
std::vector<std::uint8_t> encodePng(std::int32_t width, std::int32_t height, PngPixel pixel,
                                    int level,
                                    const std::function<const std::uint8_t*(std::int32_t)>& row);

}  // namespace platform::inline oxlayer
