// Raster operations on paper that cannot be read: what an operation makes of black and of white
// ground tells how to paint it.
#pragma once

#include <cstdint>

namespace platform {

enum class Blend { Cover, Multiply, Screen, Difference };

// Colours with blue in the low byte.
struct PaperColor {
    std::uint32_t onBlack = 0;
    std::uint32_t onWhite = 0;

    bool covers() const { return onBlack == onWhite; }
    bool leaves() const { return onBlack == 0 && onWhite == 0xFFFFFF; }
    std::uint32_t paint(Blend blend) const {
        return blend == Blend::Cover || blend == Blend::Multiply ? onWhite : onBlack;
    }
};

// The one blending that is right for all colours of a picture. Where there is none the ground
// counts as white.
class BlendChoice {
  public:
    void add(const PaperColor& color) {
        cover = cover && (color.covers() || color.leaves());
        multiply = multiply && color.onBlack == 0;
        screen = screen && color.onWhite == 0xFFFFFF;
        difference = difference && (color.onBlack ^ color.onWhite) == 0xFFFFFF;
    }
    Blend blend() const {
        return cover        ? Blend::Cover
               : multiply   ? Blend::Multiply
               : screen     ? Blend::Screen
               : difference ? Blend::Difference
                            : Blend::Cover;
    }

  private:
    bool cover = true;
    bool multiply = true;
    bool screen = true;
    bool difference = true;
};

// `table` is the truth table of the operation: bit 4 * pattern + 2 * source + ground.
constexpr PaperColor paperColor(std::uint8_t table, std::uint32_t pattern, std::uint32_t source) {
    std::uint32_t result[2] = {};
    for (int bit = 0; bit < 8; ++bit)
        if (table >> bit & 1)
            result[bit & 1] |= (bit & 4 ? pattern : ~pattern) & (bit & 2 ? source : ~source);
    return {result[0] & 0xFFFFFF, result[1] & 0xFFFFFF};
}

constexpr std::uint8_t tableOfRop3(std::uint32_t rop) {
    return static_cast<std::uint8_t>(rop >> 16);
}
// Of a pen or brush as the pattern; the source has no part in it.
constexpr std::uint8_t tableOfRop2(int rop2) {
    const int code = (rop2 - 1) & 0xF;
    return static_cast<std::uint8_t>((code & 3) * 0x05 | (code >> 2) * 0x50);
}
static_assert(tableOfRop2(13) == 0xF0 && tableOfRop2(11) == 0xAA && tableOfRop2(6) == 0x55);

}  // namespace platform
