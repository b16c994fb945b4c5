// What pen and fill the objects of a pass left selected. The next one of the same look selects
// nothing.
#pragma once

#include <cstdint>

#include "platform/types.h"

namespace ox {

struct PenKey {
    std::int32_t width;  // device pixels
    std::int32_t style;
    platform::COLORREF colour;
    std::int32_t cap;
    std::int32_t join;

    bool operator==(const PenKey&) const = default;
};

struct FillKey {
    std::int32_t style;
    platform::COLORREF fillColour;
    platform::COLORREF backColour;

    bool operator==(const FillKey&) const = default;
};

// What a selection replaced in the target and in the shadow page.
struct ObjectPair {
    platform::HGDIOBJ first = 0;
    platform::HGDIOBJ second = 0;
};

}  // namespace ox
