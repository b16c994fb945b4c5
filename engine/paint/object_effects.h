// Shadows, fade-outs and soft edges of any object, by its extended drawing attributes.
#pragma once

#include <cstdint>

#include "engine/form/records.h"
#include "engine/paint/effect_page.h"
#include "engine/paint/fill.h"

namespace ox {

// Shadow types 1 to 6 lie beside the object: to the upper left, upper right, lower left and lower
// right, and slanted to the left and right. 7 to 10 lie inside it, along the same corners.
constexpr bool hasShadow(const ExtendedDrawAttributes& a) {
    return a.shadowOn != 0 && a.shadowType >= 1 && a.shadowType <= 10;
}
constexpr bool hasInnerShadow(const ExtendedDrawAttributes& a) {
    return hasShadow(a) && a.shadowType >= 7;
}
constexpr bool hasLeaningShadow(const ExtendedDrawAttributes& a) {
    return hasShadow(a) && (a.shadowType == 5 || a.shadowType == 6);
}
// Effects 21 to 24 draw the object out to the upper left, upper right, lower left and lower right.
// 25 blurs its edge.
constexpr bool hasFade(const ExtendedDrawAttributes& a) {
    return a.effectOn != 0 && a.effectKind >= 21 && a.effectKind <= 25;
}
constexpr bool hasSoftEdge(const ExtendedDrawAttributes& a) {
    return hasFade(a) && a.effectKind == 25;
}
constexpr bool hasFrame(const ExtendedDrawAttributes& a) {
    return a.frameStyle != 0 && a.frameSize != 0;
}

constexpr bool hasEffects(const ExtendedDrawAttributes& a) {
    return hasShadow(a) || hasFade(a) || hasFrame(a);
}

// The brush of a shape or text for the ink that an effect asks for.
platform::HBRUSH createInkBrush(OutputContext&, EffectInk, const ExtendedDrawAttributes&,
                                std::int32_t bkMode, const FillRequest& own);

// An inner shadow draws the object with it. `part` tells the characters of a text apart.
void drawShapeShadow(EffectPage&, const EffectObject&, const ExtendedDrawAttributes&,
                     std::int32_t part = 0);
// A soft edge has the object's own colour and stands for the object.
void draw3dEffect(EffectPage&, const EffectObject&, const ExtendedDrawAttributes&,
                  platform::COLORREF objectColour, std::int32_t part = 0);

}  // namespace ox
