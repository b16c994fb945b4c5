/*
 * Turns the kind of an underline or strike-through, and the outline fields of a text record, into
 * the style, width and colour of a pen.
 */
#include "engine/text/line_pens.h"

#include "engine/job/units.h"
#include "engine/render/pens.h"
#include "engine/text/text.h"

namespace ox {

std::optional<LineKindPen> lineKindPenStyle(std::int32_t kind) {
    constexpr std::int32_t kThickWidth = 50;  // 0.01 mm
    if (kind < 0 || kind > 7) return std::nullopt;
    if (kind == 0) return LineKindPen{platform::PS_NULL, 0};
    // Kinds 1 to 4 are already the numbers of the broken pen styles, so the kind passes through
    // unchanged.
    if (kind < 5) return LineKindPen{kind, 0};
    return LineKindPen{platform::PS_SOLID, kind == 7 ? kThickWidth : 0};
}

platform::HPEN createTextLinePen(const OutputContext& context, const Text2Record& record,
                                 std::int32_t dpi, std::int32_t zoom) {
    const std::int32_t width = hundredthMmToPixels(record.outlineWidth, dpi) * zoom / 100;
    // Without an outline the style is the null pen, which strokes nothing.
    return createStyledPen(
        context, width, record.outline == 1 ? record.outlineStyle : std::uint8_t{platform::PS_NULL},
        record.outlineWidth != 0 ? record.outlineColor : record.fc, record.outlineCap,
        record.outlineJoin);
}

}  // namespace ox
