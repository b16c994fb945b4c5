// The size of a picture file in pixels, by the ending of its name.
#pragma once

#include <cstdint>
#include <string_view>

namespace ox {

// 0, or -1 no such file, -2 an unreadable one, -3 not of its format, -4 and -5 a bitmap with
// another header. A metafile has no pixels: 0 by 0.
std::int32_t pictureFileSize(std::string_view path, std::int32_t& width, std::int32_t& height);

// The same for choosing a picture: bitmaps, whatever their header, and metafiles count when they
// can be drawn.
std::int32_t drawablePictureSize(std::string_view path, std::int32_t& width, std::int32_t& height);

}  // namespace ox
