#include "designer-engine/picture_size.h"

#include <algorithm>
#include <cstdlib>

#include "engine/picture/picture.h"
#include "platform/files.h"
#include "platform/gdi.h"

namespace ox {
namespace {

bool endsWith(std::string_view text, std::string_view ending) {
    if (text.size() < ending.size()) return false;
    return std::ranges::equal(text.substr(text.size() - ending.size()), ending,
                              [](char a, char b) { return a == b || (a & ~0x20) == b; });
}

std::int32_t bitmapSize(std::string_view path, std::int32_t& width, std::int32_t& height) {
    platform::File file(path, platform::FileMode::Read);
    // A form may name the folder of another machine.
    const std::size_t folder = path.find_last_of("\\/");
    if (!file && folder != std::string_view::npos && folder > 0)
        file = platform::File(path.substr(folder + 1), platform::FileMode::Read);
    if (!file) return -1;
    platform::BITMAPFILEHEADER start;
    platform::BITMAPINFOHEADER info;
    if (file.read(&start, sizeof start) != sizeof start) return -2;
    if (start.bfType != 0x4D42) return -3;
    if (file.read(&info, sizeof info) != sizeof info) return -4;
    if (info.biSize != sizeof info) return -5;
    width = info.biWidth;
    height = info.biHeight == INT32_MIN ? 0 : std::abs(info.biHeight);  // below 0: top row first
    return 0;
}

}  // namespace

std::int32_t pictureFileSize(std::string_view path, std::int32_t& width, std::int32_t& height) {
    if (endsWith(path, "EMF")) {
        width = 0;
        height = 0;
        return 0;
    }
    if (endsWith(path, "JPG") || endsWith(path, "JPEG")) return getJpegSize(path, width, height);
    if (endsWith(path, "PNG")) return getPngSize(path, width, height);
    if (endsWith(path, "TIF") || endsWith(path, "TIFF")) return getTiffSize(path, width, height);
    return bitmapSize(path, width, height);
}

}  // namespace ox
