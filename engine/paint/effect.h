// How an effect comes onto the page. An object is drawn into a picture of its own (renderObject),
// the effect makes EffectPictures of it, and an EffectPage lays them over what the page shows.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "engine/paint/effect_pictures.h"
#include "engine/paint/effect_view.h"
#include "engine/paint/raster.h"
#include "platform/rect.h"

namespace ox {

struct OutputContext;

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

// The object itself, covering the page where it has ink: for what a device or the PDF writer cannot
// draw.
EffectPictures coveringPicture(OutputContext&, const EffectObject&);
EffectPictures coveringPicture(OutputContext&, const EffectObject&, const EffectView&);

// Takes out of a darkening picture what lies behind an object that hides it.
void clearBehind(OutputContext&, const EffectObject&, EffectPicture&);

}  // namespace ox
