/*
 * Makes the pen of character outlines from a text record, scaling its width to pixels at the given
 * resolution and zoom.
 */
#include "engine/text/outline_pen.h"

#include "engine/form/units.h"
#include "engine/paint/pens.h"
#include "platform/gdi.h"

namespace ox {

platform::HPEN createTextLinePen(const Text2Record& record, std::int32_t dpi, std::int32_t zoom) {
    const std::int32_t width = hundredthMmToPixels(record.outlineWidth, dpi) * zoom / 100;
    // A stored width of 0 takes its colour from fc instead of outlineColor.
    return createStyledPen(
        width, record.outline == 1 ? record.outlineStyle : std::uint8_t{platform::PS_NULL},
        record.outlineWidth != 0 ? record.outlineColor : record.fc, record.outlineCap,
        record.outlineJoin);
}

}  // namespace ox
