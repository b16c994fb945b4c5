// The part of the page that an effect is made for, and the size of its picture.
//
// Pictures are made of what the page shows, and of as much around it as the effect reaches: an
// object may be larger than any page. Pictures have the page's pixels where they are not too fine:
// a printer's effects have 144 dpi, and zooms above 150 % are stretched from there.
#pragma once

#include <cstdint>

#include "engine/form/units.h"
#include "platform/rect.h"

namespace ox {

struct OutputContext;

// A part of the page and the picture that is made of it.
struct EffectView {
    platform::RECT page;  // device pixels
    std::int32_t width = 0;
    std::int32_t height = 0;
    std::int32_t dpi = 96;  // of the picture, and its zoom
    std::int32_t zoom = 100;
    double scale = 1;         // pixels of the picture for one of the page
    PageTransform toPicture;  // from page coordinates

    std::int32_t pixels(std::int32_t hundredthMm) const {
        return hundredthMmToPixels(hundredthMm, dpi) * zoom / 100;
    }
    // The page's pixels that a part of the picture touches, and the part that stands for pixels.
    platform::RECT onPage(const platform::RECT& picture) const;
    platform::RECT inPicture(const platform::RECT& onPage) const;
};
// False on a job that draws straight to the printer.
bool drawsEffects(const OutputContext&);

// For another time, while a form is edited on the screen: not on its printed pages, nor with data.
bool effectsAreKept(const OutputContext&);

// The part of the page that effects are made for, in device pixels: what shows now; where they are
// kept for another time or the page is not known, the paper and as much on every side.
platform::RECT effectArea(const OutputContext&);

EffectView effectView(const OutputContext&, const platform::RECT& page);
// With the page's own pixels at any resolution.
EffectView pixelView(const OutputContext&, const platform::RECT& page);

// With several pixels for one of a coarse page, so that texts get smooth edges.
// Of a large `drawn` part of the page it has fewer, which bounds the work.
EffectView fineView(const OutputContext&, const platform::RECT& page, const platform::RECT& drawn);
inline EffectView fineView(const OutputContext& context, const platform::RECT& page) {
    return fineView(context, page, page);
}

}  // namespace ox
