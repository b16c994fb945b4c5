// Raster operations on paper that cannot be read: what an operation makes of black and of white
// ground tells how to paint it.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

namespace platform::inline oxlayer {

enum class Blend { Cover, Multiply, Screen, Difference };

// Colours with blue in the low byte.
struct PaperColour {
    std::uint32_t onBlack = 0;
    std::uint32_t onWhite = 0;

    bool covers() const { return onBlack == onWhite; }
    bool leaves() const { return onBlack == 0 && onWhite == 0xFFFFFF; }
    std::uint32_t paint(Blend blend) const {
        return blend == Blend::Cover || blend == Blend::Multiply ? onWhite : onBlack;
    }

    // The same without blending, as a pixel with its alpha multiplied in (cairo's ARGB32). Right on
    // white ground, and on black ground where the blending only lightens; greys on both.
    std::uint32_t covering(Blend blend) const {
        if (leaves()) return 0;
        const auto parts = [](std::uint32_t colour) {
            return std::array{colour & 0xFF, colour >> 8 & 0xFF, colour >> 16 & 0xFF};
        };
        if (blend == Blend::Screen) return std::ranges::max(parts(onBlack)) << 24 | onBlack;
        if (blend != Blend::Multiply) return 0xFF000000 | onWhite;
        const std::uint32_t clear = std::ranges::min(parts(onWhite));
        return (255 - clear) << 24 | (onWhite - clear * 0x010101);
    }
};

// The one blending that is right for all colours of a picture. Where there is none the ground
// counts as white.
class BlendChoice {
  public:
    // canLeaveGaps: covering is as good as blending where a part of the picture leaves the ground.
    explicit BlendChoice(bool canLeaveGaps = true) : cover_(canLeaveGaps) {}

    void add(const PaperColour& colour) {
        cover_ = cover_ && (colour.covers() || colour.leaves());
        multiply_ = multiply_ && colour.onBlack == 0;
        screen_ = screen_ && colour.onWhite == 0xFFFFFF;
        difference_ = difference_ && (colour.onBlack ^ colour.onWhite) == 0xFFFFFF;
    }
    Blend blend() const {
        return cover_        ? Blend::Cover
               : multiply_   ? Blend::Multiply
               : screen_     ? Blend::Screen
               : difference_ ? Blend::Difference
                             : Blend::Cover;
    }

  private:
    bool cover_;
    bool multiply_ = true;
    bool screen_ = true;
    bool difference_ = true;
};

// `table` is the truth table of the operation: bit 2 * colour + ground.
constexpr PaperColour paperColour(std::uint8_t table, std::uint32_t colour) {
    const auto on = [&](int ground) {
        return ((table >> (2 + ground) & 1 ? colour : 0) | (table >> ground & 1 ? ~colour : 0)) &
               0xFFFFFF;
    };
    return {on(0), on(1)};
}

constexpr std::uint8_t tableOfRop2(int rop2) {
    return static_cast<std::uint8_t>((rop2 - 1) & 0xF);
}

}  // namespace platform::inline oxlayer
