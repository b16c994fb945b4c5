// A device-independent bitmap as it is handed to the PDF writer, with the lengths of its parts.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>

#include "engine/pdf/pdf_picture.h"
#include "platform/jpeg_data.h"

namespace ox {

constexpr std::uint32_t kSrcAnd = 0x008800C6;  // white lets the page show through

struct Dib {
    std::int32_t width = 0;
    std::int32_t height = 0;                // negative: the top row comes first
    std::uint16_t bitCount = 0;             // 1, 4, 8, 24 or 32
    std::uint32_t compression = 0;          // 0 none, 1 run lengths of 8 bits, 2 of 4 bits
    std::span<const std::uint8_t> palette;  // blue, green, red and a reserved byte for each colour
    std::span<const std::uint8_t> bits;
    // A bit for each pixel, set where it covers the page, rows from the top padded to 16 bits.
    // Empty: the whole picture covers.
    std::span<const std::uint8_t> opaque{};
    platform::JpegData jpeg{};       // goes into the document as it is; then there are no bits
    PdfPictureMemo* memo = nullptr;  // of a picture that is kept
    std::shared_ptr<const void> owner = nullptr;  // keeps the JPEG data
};

// One byte for each pixel (grey) or three (red, green, blue), the lowest row first, no filler.
struct Samples {
    bool grey = false;
    std::string bytes;
};

// Nothing for a format that is not supported, or fewer bits than the size asks for.
std::optional<Samples> samplesOf(const Dib& dib);
// The opaque pixels, the lowest row first and rows padded to 8 bits.
std::string opaqueRows(const Dib& dib);

}  // namespace ox
