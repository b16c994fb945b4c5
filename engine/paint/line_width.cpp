/*
 * Converts stored line widths, in design pixels or metric, to device pixels, hundredths of them,
 * or pixels of 96 dpi.
 */
#include "engine/paint/line_width.h"

#include <algorithm>

#include "engine/form/units.h"
#include "engine/output/context.h"
#include "engine/output/draw_state.h"

namespace ox {

std::int32_t lineWidthToPixels(const OutputContext& context, std::int32_t width) {
    if (width >= kFirstMetricWidth) return pagePixels(context, width - kFirstMetricWidth);
    std::int64_t pixels = std::max(width, 0);
    // Outputs without pages scale from design to target resolution: 2 pixels at 96 dpi become 4 at
    // 192.
    if (!isPagedKind(context.outputKind) && context.designDpi > 0)
        pixels = pixels * context.view.targetDpi / context.designDpi;
    return static_cast<std::int32_t>(pixels * context.view.zoom / 100);
}

std::int32_t lineWidthToPixels100(const OutputContext& context, std::int32_t width) {
    const std::int64_t pixels100 =
        width >= kFirstMetricWidth
            ? hundredthMmToPixels(width - kFirstMetricWidth, 100 * context.view.targetDpi)
            : std::int64_t{100} * std::max(width, 0);
    return static_cast<std::int32_t>(pixels100 * context.view.zoom / 100);
}

std::int32_t sizeTo96Dpi(const OutputContext& context, std::int32_t width) {
    if (width >= kFirstMetricWidth) return hundredthMmToPixels(width - kFirstMetricWidth, 96);
    width = std::max(width, 0);
    // Zoom plays no part here: 3 pixels at 144 dpi give 2.
    return context.designDpi > 0 ? width * 96 / context.designDpi : width;
}

}  // namespace ox
