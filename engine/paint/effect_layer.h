// How the picture of an effect changes the pixels of the page under it.
#pragma once

#include <functional>

#include "engine/paint/effect.h"

namespace ox {

// The place of an effect on the page, and the part of it that is changed, in device pixels.
struct EffectLayer {
    const EffectPicture& effect;
    platform::RECT place;
    platform::RECT part;
};

// A few rows before and after. Both may have more rows above and below: `rows` are those that
// count, in pixels of the page, and `inner` is their place in the pictures.
struct LaidRows {
    platform::RECT rows;
    platform::RECT inner;
    const Raster& before;
    const Raster& after;
    const Mask& covering;  // of an effect with a mask, where the page is not known
};

// Goes through the part from top to bottom, in bands that the processor's cache holds: a sheet of
// paper has too many pixels for copies of it. `read` gives pixels of the page, empty ones end it.
void layEffect(const EffectLayer& layer, bool isPageKnown,
               const std::function<Raster(const platform::RECT&)>& read,
               const std::function<void(const LaidRows&)>& write);

// Of a page that can be read.
Raster readPixels(platform::HDC page, const platform::RECT& part);

// On such a page.
void layEffect(const EffectLayer& layer, platform::HDC page);

// How far from a pixel those lie that it is mixed with.
std::int32_t reachOf(const EffectLayer& layer);

// The pixels that show nothing but the effect.
platform::RECT hiddenBy(const EffectLayer& layer);

}  // namespace ox
