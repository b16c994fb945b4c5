// The page as effects change it, and what of them is kept for the next time.
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "engine/paint/effect.h"

namespace ox {

struct EffectLayer;
struct RepeatedEffect;

// Lays effects over the page. On a PDF they become one picture at finish(), transparent where
// nothing changed, so that texts and lines under and beside an effect stay what they are.
class EffectPage {
  public:
    explicit EffectPage(OutputContext& context) : context_(context) {}

    OutputContext& context() const { return context_; }
    // Makes an effect of the current object (context.currentObjectKind, ...Index) and lays it over
    // the page. `part` tells the characters of a text apart. While a document is edited they are
    // kept: `make` is not called again until the object or the view changes. With the `object` that
    // the effect is of, it is not called for one with the same look either.
    void draw(EffectKind kind, std::int32_t part, const std::function<EffectPictures()>& make,
              const EffectObject* object = nullptr);
    void finish();

  private:
    platform::RECT shownOf(const platform::RECT& place) const;
    void countAsChanged(const EffectPicture&, platform::POINT moved = {});
    PlacedPictures picturesOf(EffectKind kind, const std::function<EffectPictures()>& make,
                              const EffectObject*);
    void drawOnPage(EffectKind kind, std::int32_t part,
                    const std::function<PlacedPictures()>& make);
    void lay(const PlacedPictures&);
    void lay(const PlacedPictures&, std::size_t picture);
    void layLater(const PlacedPictures&, std::size_t picture, const EffectLayer&);
    void layAgain(RepeatedEffect&, std::size_t picture);
    void write(const platform::RECT& part, const Raster& after, Mask changed);
    void writeToMetafile(const platform::RECT& part, Raster picture, const Mask* covering);

    OutputContext& context_;
    std::vector<EffectChange> changes_;  // that the PDF does not show yet
    bool repeated_ = true;               // they were all there on a page before
};

}  // namespace ox
