// Lights the pixels of a bevelled surface: hue and saturation stay, the lightness is that of a
// surface which faces a direction.
#pragma once

#include <array>
#include <cstdint>

#include "platform/types.h"

namespace ox {

class BevelLight {
  public:
    static constexpr std::int32_t kFlat = -1;

    explicit BevelLight(std::int32_t depth) : depth_(depth) {}
    // Direction in degrees: 0 up, 90 right, 180 down, 270 left.
    void apply(std::uint8_t* pixel, std::int32_t direction);

  private:
    struct Lit {
        std::int32_t direction = kFlat - 1;
        std::array<std::uint8_t, 3> from{};
        std::array<std::uint8_t, 3> to{};
    };
    std::int32_t depth_;
    // A surface has few colours and directions, so most pixels are found here.
    std::array<Lit, 1024> known_{};
};

}  // namespace ox
