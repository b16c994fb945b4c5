// Bevelled characters: near its outline a character is lit by the direction in which the edge
// faces, as if it were embossed.
#pragma once

#include <cstdint>

#include "engine/form/records.h"
#include "engine/paint/effect.h"

namespace ox {

// `ink` is where the text lies in the picture, `bevelWidth` the reach of the edge into it.
void bevelTextBitmap(Raster& picture, const Mask& ink, std::int32_t bevelWidth, std::int32_t style,
                     std::int32_t depth);

// The strokes of a font in a picture of some resolution.
struct StrokeWidth {
    std::int32_t pixels = 0;
    std::int32_t dpi = 1;
};

// An object of text with its bevel. A text's frame width is a percentage of half its stroke.
EffectPictures bevelledText(OutputContext&, const EffectObject&, const ExtendedDrawAttributes&,
                            const StrokeWidth&);

}  // namespace ox
