#include "designer-engine/picture_size.h"

#include <algorithm>
#include <cstdlib>

#include "engine/objects/pictures.h"
#include "engine/picture/picture.h"
#include "platform/files.h"
#include "platform/gdi.h"

namespace ox {
namespace {

constexpr std::int32_t kNotReadable = -3;
constexpr std::int32_t kUnsupported = -5;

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
    if (info.biSize != sizeof info) return kUnsupported;
    width = info.biWidth;
    height = info.biHeight == INT32_MIN ? 0 : std::abs(info.biHeight);  // below 0: top row first
    return 0;
}

// A size alone says too little: many pictures have one and cannot be drawn.
std::int32_t drawnSize(std::string_view path,
                       std::int32_t (*getSize)(std::string_view, std::int32_t&, std::int32_t&),
                       DecodeResult (*decode)(std::span<const std::uint8_t>, Picture&),
                       std::int32_t& width, std::int32_t& height) {
    if (const std::int32_t result = getSize(path, width, height)) return result;
    const auto file = readPictureFile(path);
    Picture picture;
    return file && decode(*file, picture) == DecodeResult::kOk ? 0 : kUnsupported;
}

}  // namespace

std::int32_t pictureFileSize(std::string_view path, std::int32_t& width, std::int32_t& height) {
    if (endsWith(path, "EMF")) {
        width = 0;
        height = 0;
        return 0;
    }
    if (endsWith(path, "JPG") || endsWith(path, "JPEG"))
        return drawnSize(path, getJpegSize, decodeJpeg, width, height);
    if (endsWith(path, "PNG")) return drawnSize(path, getPngSize, decodePng, width, height);
    if (endsWith(path, "TIF") || endsWith(path, "TIFF"))
        return drawnSize(path, getTiffSize, decodeTiff, width, height);
    return bitmapSize(path, width, height);
}

std::int32_t drawablePictureSize(std::string_view path, std::int32_t& width, std::int32_t& height) {
    const std::int32_t result = pictureFileSize(path, width, height);
    if (endsWith(path, "EMF")) {
        const auto file = readPictureFile(path);
        return file && checkPicture(path, *file) == PictureResult::kDrawn ? 0 : kNotReadable;
    }
    const bool isBitmap = endsWith(path, "BMP") || endsWith(path, "DIB");
    if (!isBitmap || (result != 0 && result != kUnsupported)) return result;
    const auto file = readPictureFile(path);
    Picture picture;
    if (!file || decodeBmp(*file, picture) != DecodeResult::kOk)
        return result != 0 ? result : kNotReadable;
    width = picture.header.biWidth;
    height = std::abs(picture.header.biHeight);
    return 0;
}

}  // namespace ox
