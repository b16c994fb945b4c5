// How an effect comes onto the page. An object is drawn into a picture of its own (renderObject),
// the effect makes EffectPictures of it, and an EffectPage lays them over what the page shows.
//
// Pictures are made of what the page shows, and of as much around it as the effect reaches: an
// object may be larger than any page. Pictures have the page's pixels where they are not too fine:
// a printer's effects have 144 dpi, and zooms above 150 % are stretched from there.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/form/units.h"
#include "engine/paint/raster.h"
#include "platform/content_key.h"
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

enum class EffectInk {
    kOwn,         // as the object looks
    kBody,        // black where its outline and fill are, whatever the fill
    kFill,        // as kBody, without the outline
    kCovering,    // as kBody, but a hatch with nothing between its lines stays a hatch
    kShadow,      // as kCovering, filled even when the object is hollow
    kSilhouette,  // black, filled whatever the fill
};

class EffectObject {
  public:
    virtual ~EffectObject() = default;
    // Around everything that it draws, in device pixels of the page.
    virtual platform::RECT extent(const OutputContext&) const = 0;
    // Draws on context.view.targetDc, which is a white picture at this moment.
    virtual void draw(OutputContext&, const EffectView&, EffectInk) const = 0;
    virtual EffectView view(const OutputContext& context, const platform::RECT& page) const {
        return effectView(context, page);
    }
    // A gradient or texture lets the page show through its white, but not the object's own shadow:
    // that would swallow the colours.
    virtual bool hidesItsShadow() const { return false; }
    // The same for objects that look the same beside the corner of their extent, as the same letter
    // does all over a page: their effects are made once. Empty for an object that stands alone.
    virtual std::string look(const OutputContext&) const { return {}; }
};

// What of a region lies in the effect area, or beside it as far as the effect reaches. May be
// empty.
platform::RECT shownPart(const OutputContext&, const platform::RECT& region,
                         platform::POINT reach = {});

// What `draw` draws on context.view.targetDc, on white. Empty when the picture cannot be made.
Raster renderPicture(OutputContext&, const EffectView&, const std::function<void()>& draw);
Raster renderObject(OutputContext&, const EffectObject&, const EffectView&, EffectInk);
// What would not be white in that picture, as platform::inkOf() lists it, without room for it.
std::vector<platform::RECT> inkOfObject(OutputContext&, const EffectObject&, const EffectView&,
                                        EffectInk);

// A finished piece of an effect. It can be kept and laid over the page again.
struct EffectPicture {
    Raster picture;
    // What covers the page. Without one the picture darkens the page and its white leaves it as it
    // is.
    Mask mask;
    platform::RECT place;           // device pixels
    std::int32_t transparency = 0;  // percent, of a picture that darkens
    // Its place with the empty edges that it may have lost: the page counts as changed there, so
    // that what is brought to printers and PDFs does not depend on the ink.
    platform::RECT wholePlace{};
    platform::ContentKey key{};  // equal only for those that look the same
    // Of a picture that darkens, what lies behind its object: device pixels as inkOf() lists them.
    std::vector<platform::RECT> hidden{};
    platform::RECT solid{};  // all that the mask has, when that is one rectangle
};
using EffectPictures = std::vector<EffectPicture>;
// A list in braces would copy the pixels.
inline EffectPictures onlyPicture(EffectPicture picture) {
    EffectPictures pictures;
    pictures.push_back(std::move(picture));
    return pictures;
}

// Pictures that were made at another place, perhaps.
struct PlacedPictures {
    std::shared_ptr<const EffectPictures> pictures;
    platform::POINT moved{};
};

// Pixels of the page that an effect has changed.
struct EffectChange {
    platform::RECT part;
    Mask changed;

    bool operator==(const EffectChange&) const = default;
};

// What an effect is, among those of one object.
enum class EffectKind {
    kShadow = 2,
    kFade = 3,  // or soft edge
    kBevel = 4,
    kInnerShadow = 5,
    kDeformedText = 6,
    kFill = 8,
};

// The object itself, covering the page where it has ink: for what a device or the PDF writer cannot
// draw.
EffectPictures coveringPicture(OutputContext&, const EffectObject&);
EffectPictures coveringPicture(OutputContext&, const EffectObject&, const EffectView&);

// Takes out of a darkening picture what lies behind an object that hides it.
void clearBehind(OutputContext&, const EffectObject&, EffectPicture&);

}  // namespace ox
