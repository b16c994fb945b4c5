/*
 * Turns the parameter text of a grid into columns, rows and line kinds for the code that draws it.
 * The constructor also keeps the grid's start and extent in the direction in which its rows
 * follow. endOfRows divides that extent among the rows, and gridLine turns a line kind into a pen.
 */
#include "engine/objects/grid_layout.h"

#include <algorithm>

#include "engine/form/grid_text.h"
#include "engine/paint/line_width.h"
#include "platform/gdi.h"

namespace ox {

GridLayout::GridLayout(const GridRecord& record, const std::string& parameters) {
    const GridText grid(parameters);
    // Only the first rows have values; the lines of far more come from a damaged text.
    constexpr std::int32_t kMostRows = 10000;
    rows = std::clamp(grid.number(GridItem::kRowCount), 0, kMostRows);
    constexpr std::int32_t kWidest = 200'000;  // 3.5 m; places add up in 32 bits
    columns.resize(static_cast<std::size_t>(grid.columns()));
    for (std::size_t k = 0; k < columns.size(); ++k) {
        using enum GridColumnItem;
        const auto number = [&](GridColumnItem item) {
            return grid.number(static_cast<std::int64_t>(k), item);
        };
        GridLayout::Column& column = columns[k];
        column.mask = grid.token(static_cast<std::int64_t>(k), kMask);
        column.width = std::clamp(number(kWidth), -kWidest, kWidest);
        column.align = number(kAlign);
        column.offsetX = number(kOffsetX);
        column.offsetY = number(kOffsetY);
        column.fontNo = number(kFontNo);
        column.fontSize = number(kFontSize);
        column.widthRatio = number(kWidthRatio);
        column.italic = number(kItalic);
        column.bold = number(kBold);
        column.placement = number(kPlacement);
        column.charPitch = number(kCharPitch);
        column.linePitch = number(kLinePitch);
        column.keyword = number(kKeyword) == 1;
        column.wrapReduction = std::clamp(number(kWrapReduction), -kWidest, kWidest);
    }
    frameLine = grid.number(GridItem::kFrameLine);
    rowLine = grid.number(GridItem::kRowLine);
    columnLine = grid.number(GridItem::kColumnLine);
    lineColour = record.fc;
    const std::int32_t options = grid.number(GridItem::kOptions);
    onlyFilledRows = options & 1;
    frame3d = options & 2;
    // A font number of 0 or more in the record marks a simple grid, which stays horizontal
    // whatever its text says.
    const bool isSimple = record.fontNo >= 0;
    vertical = !isSimple && grid.number(GridItem::kVertical) == 1;
    start_ = vertical ? record.sx : record.sy;
    size_ = vertical ? record.width : record.height;
}

// Multiplies before it divides, and in 64 bits, so that rounding does not add up: with a start of
// 0, 1000 twips in 3 rows end at 333, 666 and 1000. A vertical grid counts from the right, so its
// first row ends at 666.
std::int32_t GridLayout::endOfRows(std::int32_t count) const {
    const std::int64_t before = vertical ? rows - count : count;
    return start_ + static_cast<std::int32_t>(size_ * before / rows);
}

// Kinds 6 to 10 add 20 to 100 to kFirstMetricWidth and kinds 15 to 19 add 10 to 90, so the two
// series interleave. Kinds 11 to 14 become pen styles 1 to 4.
GridLine gridLine(std::int32_t kind) {
    if (kind <= 0) return {platform::PS_DOT, 0};
    if (kind <= 5) return {platform::PS_SOLID, kind};
    if (kind <= 10) return {platform::PS_SOLID, kFirstMetricWidth + 20 * (kind - 5)};
    if (kind <= 14) return {kind - 10, 0};
    if (kind <= 19) return {platform::PS_SOLID, kFirstMetricWidth + 10 + 20 * (kind - 15)};
    return {platform::PS_NULL, 0};
}

}  // namespace ox
