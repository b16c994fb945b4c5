/*
 * Makes the pens for shape outlines and keeps the last one selected in the device for as long as
 * the next object asks for the same. createStyledPen() turns the cap and join numbers into
 * platform flags, and selectShapePen() compares its five values with those in context.drawState
 * before it makes anything.
 */
#include "engine/paint/pens.h"

#include "engine/output/context.h"
#include "engine/output/device.h"

namespace ox {

platform::HPEN createStyledPen(std::int32_t width, std::int32_t style, platform::COLORREF colour,
                               std::int32_t cap, std::int32_t join) {
    // A pen of one pixel or less has no room for caps or joins, so both are ignored here.
    if (width <= 1) return platform::CreatePen(style, width, colour);

    const std::uint32_t end = cap == 1   ? platform::PS_ENDCAP_SQUARE
                              : cap == 2 ? platform::PS_ENDCAP_FLAT
                                         : platform::PS_ENDCAP_ROUND;
    const std::uint32_t corner = join == 1   ? platform::PS_JOIN_MITER
                                 : join == 2 ? platform::PS_JOIN_BEVEL
                                             : platform::PS_JOIN_ROUND;
    platform::LOGBRUSH brush;
    brush.lbColor = colour;
    return platform::ExtCreatePen(platform::PS_GEOMETRIC | style | end | corner, width, &brush, 0,
                                  nullptr);
}

std::int32_t penReach(std::int32_t width, std::int32_t join) {
    constexpr std::int32_t kMiter = 1;
    constexpr std::int32_t kSharpestMiter = 5;  // in pen widths
    // With a miter a width of 4 gives 20, with another join 4.
    return join == kMiter ? width * kSharpestMiter : width;
}

bool selectShapePen(OutputContext& context, std::int32_t width, std::int32_t style,
                    platform::COLORREF colour, std::int32_t cap, std::int32_t join) {
    const PenKey key{width, style, colour, cap, join};
    if (context.drawState.selectedPen == key) return true;
    const platform::HPEN pen = createStyledPen(width, style, colour, cap, join);
    if (!pen) return false;
    devSelectObject(context, pen);
    // Noted only after the pen is selected: a failure above leaves the old key beside the old pen.
    context.drawState.selectedPen = key;
    return true;
}

}  // namespace ox
