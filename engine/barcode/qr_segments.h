// Data of QR Code and Micro QR Code: cut into segments of one mode each, joined where that is
// shorter, and written as a bit stream.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>

#include "engine/barcode/bit_stream.h"

namespace ox {

enum class QrMode : std::uint8_t { numeric, alphanumeric, byte, kanji };

// The headers of segments in one group of versions, by mode.
struct QrSegmentHeaders {
    std::int32_t indicatorBits;
    std::array<std::uint8_t, 4> indicators;
    std::array<std::uint8_t, 4> countBits;  // 0 = the mode does not exist
    bool namesEncoding = false;             // else readers find UTF-8 out by themselves

    bool has(QrMode mode) const { return countBits[static_cast<std::size_t>(mode)] != 0; }
    std::int32_t size(QrMode mode) const {
        return indicatorBits + countBits[static_cast<std::size_t>(mode)];
    }
};

struct QrSegmentLimits {
    std::size_t segments;
    std::int32_t bits;
};

// The data are a marked text, see platform/codepage.h. None when they hold a character that no mode
// of the headers can write, or passes a limit.
std::optional<BitStream> encodeQrSegments(std::string_view data, const QrSegmentHeaders& headers,
                                          const QrSegmentLimits& limits);

// Data in the smallest version that has room for them.
struct FittedData {
    std::int32_t version;
    BitStream bits;
};

}  // namespace ox
