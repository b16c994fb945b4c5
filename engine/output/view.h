// Where the page lies: from twips of the form to pixels of targetDc.
#pragma once

#include <cstdint>

#include "platform/types.h"

namespace ox {

constexpr std::int32_t kFineUnitsPerInch = 144000;

struct View {
    platform::HDC targetDc = 0;  // where drawing goes now
    std::int32_t targetDpi = 0;
    std::int32_t zoom = 100;
    std::int32_t scrollX = 0;  // twips at the zoom, subtracted by the page transform
    std::int32_t scrollY = 0;
    std::int32_t originX = 0;  // twips at the zoom, added by the page transform
    std::int32_t originY = 0;
    std::int32_t printOffsetX = 0;  // twips, added to every object before the zoom
    std::int32_t printOffsetY = 0;

    std::int32_t unitsPerPixel() const { return targetDpi > 0 ? kFineUnitsPerInch / targetDpi : 0; }
};

}  // namespace ox
