/*
 * Picks the brush for an object drawn in the ink of an effect: its own pattern, a hatch, or a
 * stock brush.
 */
#include "engine/paint/object_effects.h"

#include "engine/output/draw_state.h"

namespace ox {

platform::HBRUSH createInkBrush(OutputContext& context, EffectInk ink,
                                const ExtendedDrawAttributes& attributes, std::int32_t bkMode,
                                const FillRequest& own) {
    if (ink == EffectInk::kOwn) return selectPatternBrush(context, attributes, own);
    // A hatch without background or frame shows what lies behind it, so its covering and shadow
    // keep the hatch pattern instead of a solid area.
    const bool openHatch =
        isHatch(own.style) && bkMode == platform::TRANSPARENT && !hasFrame(attributes);
    const bool filled = ink == EffectInk::kShadow || ink == EffectInk::kSilhouette;
    if (openHatch && (ink == EffectInk::kCovering || ink == EffectInk::kShadow))
        return selectPatternBrush(context, attributes, {own.style, 0, 0xFFFFFF, own.box});
    // An object without a fill still gets black for its shadow and silhouette.
    return platform::GetStockObject(own.style != 0 || filled ? platform::BLACK_BRUSH
                                                             : platform::NULL_BRUSH);
}

}  // namespace ox
