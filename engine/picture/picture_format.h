// The kinds of picture files that can be used, and which one a file is.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

namespace ox {

enum class PictureFormat { kUnknown, kPng, kJpeg, kTiff, kMetafile, kBmp };

// Shorter content says nothing.
constexpr std::size_t kPictureContentTest = 12;

// By the last letters of the name, else by the content. kUnknown when neither says it.
PictureFormat pictureFormat(std::string_view name, std::span<const std::uint8_t> data);
// By the content alone; what no other format begins with is a metafile.
PictureFormat pictureFormat(std::span<const std::uint8_t> data);

}  // namespace ox
