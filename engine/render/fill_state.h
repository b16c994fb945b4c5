// What filling keeps in a job's context between objects.
#pragma once

#include <cstdint>
#include <optional>

#include "platform/types.h"

namespace ox {

struct GradientSettings {
    std::int32_t colourMode = 1;  // 1: colour 1 made lighter or darker, 2: colour 1 to colour 2
    platform::COLORREF colour1 = 0;
    platform::COLORREF colour2 = 0;
    std::int32_t lightness = 50;  // of colour mode 1: below 50 darker, above lighter
    std::int32_t style = 101;     // 101 to 107
    std::int32_t variant = 1;     // 1 to 4
};

struct FillKey {
    std::int32_t style;
    platform::COLORREF fillColour;
    platform::COLORREF backColour;

    bool operator==(const FillKey&) const = default;
};

struct FillState {
    std::optional<FillKey> last;  // of the brush that the objects of a pass left selected
};

}  // namespace ox
