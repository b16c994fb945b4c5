// Pictures for paper, deflated while their rows are painted: as pixels, those of a sheet with
// gradients or shadows take hundreds of megabytes.
#pragma once

#include <cstdint>
#include <vector>

#include "platform/draw/canvas.h"

namespace platform::inline oxlayer {

// With the fewest bits that lose nothing: 1 or 8 of grey, or 8 each of red, green and blue.
struct PackedPicture {
    int width = 0;
    int height = 0;
    int colours = 1;
    int bits = 1;
    std::vector<std::uint8_t> bytes{};
};

// The bytes are a zlib stream, as PDF takes it. Its first kEmptyStart are always the same.
PackedPicture packPicture(int width, int height, const PictureRows& rows);
constexpr std::uint8_t kEmptyStart[] = {0x78, 0x9C, 0, 0, 0, 0xFF, 0xFF, 0, 0, 0, 0xFF, 0xFF};

// A PNG file; empty on failure.
std::vector<std::uint8_t> packPng(int width, int height, const PictureRows& rows);
constexpr int kPngLevel = 4;  // of zlib, for photographs

}  // namespace platform::inline oxlayer
