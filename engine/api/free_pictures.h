// Pictures that a caller places on the current page.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "engine/api/free_shapes.h"
#include "engine/objects/pictures.h"

namespace ox {

// dpi 0 fits the picture into the box as the job's picture setting says; 1 to 10000 gives it its
// natural size from the box's corner. mode 1 lets the page show through white, 2 covers it.
// kBadArgument, kCannotOpenFile, kFileTooShort when it cannot be read, kPictureNotDrawn, kNoMemory.
std::int32_t checkFreeImage(Job&, const FreeBox&, std::int32_t dpi, std::int32_t mode);
// The same for what the picture holds; data in memory has no name.
std::int32_t checkFreeImageData(std::string_view name, std::span<const std::uint8_t> data);
std::int32_t drawFreeImage(Job&, const FreeBox&, std::int32_t dpi, std::int32_t mode,
                           std::string_view path);
std::int32_t drawFreeImageData(Job&, const FreeBox&, std::int32_t dpi, std::int32_t mode,
                               std::span<const std::uint8_t> data);

// A picture file on a device context of the caller's, 0 for the job's own. PDF pages, and printed
// ones in high-speed mode, take it whatever the device context.
PictureResult drawPictureOn(Job&, platform::HDC, std::string_view path, const PictureRequest&);

}  // namespace ox
