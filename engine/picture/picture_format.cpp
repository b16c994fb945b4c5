/*
 * Tells the format of a picture file from its name, and from its first bytes when the name says
 * nothing. A known ending wins without a look at the content, so a JPEG named .png counts as PNG
 * here.
 */
#include "engine/picture/picture_format.h"

#include <algorithm>
#include <string>

namespace ox {

namespace {

PictureFormat formatByName(std::string_view name) {
    // The min keeps names shorter than four letters from giving a start before the name.
    std::string end(name.substr(name.size() - std::min<std::size_t>(name.size(), 4)));
    // Changes ASCII letters alone, so the locale has no influence.
    for (char& c : end)
        if (c >= 'a' && c <= 'z') c = static_cast<char>(c - 'a' + 'A');
    if (end.ends_with("PNG")) return PictureFormat::kPng;
    if (end.ends_with("JPG") || end == "JPEG") return PictureFormat::kJpeg;
    if (end.ends_with("TIF") || end == "TIFF") return PictureFormat::kTiff;
    if (end.ends_with("EMF")) return PictureFormat::kMetafile;
    if (end.ends_with("BMP") || end.ends_with("DIB")) return PictureFormat::kBmp;
    return PictureFormat::kUnknown;
}

}  // namespace

PictureFormat pictureFormat(std::span<const std::uint8_t> data) {
    const std::string_view text(reinterpret_cast<const char*>(data.data()), data.size());
    if (text.starts_with("BM")) return PictureFormat::kBmp;
    if (text.starts_with("II") || text.starts_with("MM")) return PictureFormat::kTiff;
    if (text.starts_with("\x89PNG")) return PictureFormat::kPng;
    if (text.starts_with("\xFF\xD8\xFF"))
        return PictureFormat::kJpeg;  // photographs of cameras too
    return PictureFormat::kMetafile;
}

PictureFormat pictureFormat(std::string_view name, std::span<const std::uint8_t> data) {
    const PictureFormat format = formatByName(name);
    // With an unknown name and fewer than 12 bytes the result stays kUnknown instead of falling
    // through to kMetafile.
    return format != PictureFormat::kUnknown || data.size() < kPictureContentTest
               ? format
               : pictureFormat(data);
}

}  // namespace ox
