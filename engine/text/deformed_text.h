// Texts that fill their box as one deformed line: 1 to 18 squeeze the line into a shape, 19 to 22
// run along a diagonal of the box, 23 to 26 along half an ellipse in it.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/form/records.h"
#include "engine/text/text_effects.h"

namespace ox {

bool isDeformed(const OutputContext&, const Text2Record&);

// The text in its font (context.text->font), with its shadow and other effects.
std::int32_t drawEffectText(OutputContext&, const Text2Record&, std::u16string_view text);

// Moves the pixels of each column of a text; degree is 0 to 100.
Raster deformTextBitmap(const Raster&, std::int32_t kind, std::int32_t degree);

// The characters of a text along its path (19 to 26), which stay parts of `text`.
std::vector<EffectGlyph> placeOnPath(OutputContext&, const Text2Record&, std::u16string_view text);

}  // namespace ox
