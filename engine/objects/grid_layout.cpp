#include "engine/objects/grid_layout.h"

#include <algorithm>

#include "engine/form/grid_text.h"
#include "engine/output/draw_state.h"
#include "platform/gdi.h"

namespace ox {

GridLayout::GridLayout(const std::string& parameters) {
    const TokenList tokens(parameters);
    const std::int64_t count = gridColumns(tokens);
    // Only the first rows have values; the lines of far more come from a damaged text.
    constexpr std::int32_t kMostRows = 10000;
    rows = std::clamp(tokens.number(2), 0, kMostRows);
    constexpr std::int32_t kWidest = 200'000;  // 3.5 m; places add up in 32 bits
    columns.resize(count);
    for (std::int64_t k = 0; k < count; ++k) {
        GridColumn& column = columns[k];
        const std::int64_t common = 5 * k + 3;
        column.mask = tokens[common];
        column.width = std::clamp(tokens.number(common + 1), -kWidest, kWidest);
        column.align = tokens.number(common + 2);
        column.offsetX = tokens.number(common + 3);
        column.offsetY = tokens.number(common + 4);
        const std::int64_t own = 5 * count + 10 * k + 10;
        column.fontNo = tokens.number(own);
        column.fontSize = tokens.number(own + 1);
        column.widthRatio = tokens.number(own + 2);
        column.italic = tokens.number(own + 3);
        column.bold = tokens.number(own + 4);
        column.placement = tokens.number(own + 5);
        column.charPitch = tokens.number(own + 6);
        column.linePitch = tokens.number(own + 7);
        column.keyword = tokens.number(own + 8) == 1;
        column.wrapReduction = std::clamp(tokens.number(15 * count + 9 + k), -kWidest, kWidest);
    }
    const std::int64_t lines = 5 * count + 3;
    frameLine = tokens.number(lines);
    rowLine = tokens.number(lines + 1);
    columnLine = tokens.number(lines + 2);
    const std::int32_t options = tokens.number(lines + 4);
    onlyFilledRows = options & 1;
    frame3d = options & 2;
    vertical = tokens.number(lines + 5) == 1;
}

GridLine gridLine(std::int32_t kind) {
    if (kind <= 0) return {platform::PS_DOT, 0};
    if (kind <= 5) return {platform::PS_SOLID, kind};
    if (kind <= 10) return {platform::PS_SOLID, kFirstMetricWidth + 20 * (kind - 5)};
    if (kind <= 14) return {kind - 10, 0};
    if (kind <= 19) return {platform::PS_SOLID, kFirstMetricWidth + 10 + 20 * (kind - 15)};
    return {platform::PS_NULL, 0};
}

}  // namespace ox
