#include "engine/paint/object_effects.h"

#include "engine/output/draw_state.h"

namespace ox {

platform::HBRUSH createInkBrush(OutputContext& context, EffectInk ink,
                                const ExtendedDrawAttributes& attributes, std::int32_t bkMode,
                                const FillRequest& own) {
    if (ink == EffectInk::kOwn) return selectPatternBrush(context, attributes, own);
    const bool openHatch =
        isHatch(own.style) && bkMode == platform::TRANSPARENT && !hasFrame(attributes);
    if (ink == EffectInk::kCovering && openHatch)
        return selectPatternBrush(context, attributes, {own.style, 0, 0xFFFFFF, own.box});
    return platform::GetStockObject(own.style != 0 || ink == EffectInk::kSilhouette
                                        ? platform::BLACK_BRUSH
                                        : platform::NULL_BRUSH);
}

platform::COLORREF effectColour(const OutputContext& context, platform::COLORREF colour) {
    return colour == 0xFFFFFF ? colour : inkColour(context, colour);
}

}  // namespace ox
