/*
 * Reads the text of a grid into columns and rules, writes it back, and keeps the column widths in
 * step with the frame. The parsing is left to ox::GridText, which is asked for tokens by item and
 * column, so this code deals with defaults, old fonts and malformed texts. All widths are measured
 * along one direction, the height in a vertical grid and the width otherwise. Most edits set
 * widths roughly and leave the rounding to fitGridColumns; those that are not given the frame size
 * rely on the caller to fit the columns afterwards.
 */
#include "designer/document/grid_content.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

#include "designer/document/info_tokens.h"
#include "designer/document/text_bytes.h"
#include "engine/form/grid_text.h"

namespace designer {
namespace {

constexpr int kNoPitch = 128;

int lengthOf(const GridContent& grid, int width, int height) {
    return grid.vertical == 1 ? height : width;
}

// What all columns but the last leave of the frame.
std::int64_t lastWidth(const GridContent& grid, int width, int height) {
    // Summed in 64 bits, as widths from a stored text may add up to more than an int holds. The
    // result is zero or negative when the other columns fill the frame or overrun it.
    std::int64_t rest = lengthOf(grid, width, height);
    for (std::size_t i = 0; i + 1 < grid.columns.size(); ++i) rest -= grid.columns[i].width;
    return rest;
}

int toInt(std::int64_t value) {
    using Limits = std::numeric_limits<int>;
    return static_cast<int>(std::clamp<std::int64_t>(value, Limits::min(), Limits::max()));
}

// Rounded, halves to the even number.
int share(std::int64_t whole, std::int64_t parts) {
    return static_cast<int>(
        std::nearbyint(static_cast<double>(whole) / static_cast<double>(parts)));
}

void grow(GridColumn& column, std::int64_t twips) {
    // The floor of 1 can break the sum: taking 80 from a column of 50 leaves 1, not -30, so the
    // columns together become 31 twips wider than the move accounts for.
    column.width = std::max(toInt(column.width + twips), 1);
}

using ox::GridColumnItem;
using ox::GridItem;

// In the order of GridContent::lineType: frame, horizontal, vertical. Reading and writing both
// pair the two arrays by index, so they must be changed together.
constexpr GridItem kLineItems[] = {GridItem::kFrameLine, GridItem::kRowLine, GridItem::kColumnLine};

}  // namespace

StoredText readGridText(const QByteArray& text, int width, int height, GridContent& grid,
                        FieldInfo& field) {
    ox::GridText stored(std::string(text.constData()));
    const GridFont own = grid.ownFont;
    const bool oneFont = own.fontNo >= 0;
    bool outOfRange = false;
    // Every number read this way reports to the same outOfRange flag, so one check can cover a
    // whole group of tokens.
    const auto number = [&](auto... item) {
        return tokenNumber(stored.token(item...), outOfRange);
    };
    field.fieldName = fromBytes(stored.token(GridItem::kFieldName));
    const int count = stored.columns();
    grid.rows = number(GridItem::kRowCount);
    grid.columns.assign(static_cast<std::size_t>(count), {});
    for (int n = 0; n < count; ++n) {
        GridColumn& column = grid.columns[static_cast<std::size_t>(n)];
        column.format = trimBlanks(fromBytes(stored.token(n, GridColumnItem::kMask)));
        column.width = number(n, GridColumnItem::kWidth);
        column.align = number(n, GridColumnItem::kAlign);
        column.offsetX = number(n, GridColumnItem::kOffsetX);
        column.offsetY = number(n, GridColumnItem::kOffsetY);
    }
    // Judged before the second pass on purpose: only the row count and the first group of column
    // tokens can make a grid malformed. A number out of range among the fonts, names or rules
    // comes too late to cost the grid its columns.
    const bool malformed = count < 1 || outOfRange;
    for (int n = 0; n < count; ++n) {
        GridColumn& column = grid.columns[static_cast<std::size_t>(n)];
        const auto numberOr = [&](GridColumnItem item, int missing) {
            return stored.token(n, item).empty() ? missing : number(n, item);
        };
        // In an old grid the column's own token is not even looked at; in others the grid's value
        // only stands in for an empty token.
        const auto ofFont = [&](GridColumnItem item, int ofGrid) {
            return oneFont ? ofGrid : numberOr(item, ofGrid);
        };
        column.name = trimBlanks(fromBytes(stored.token(n, GridColumnItem::kName)));
        column.font.fontNo = ofFont(GridColumnItem::kFontNo, std::max(own.fontNo, 0));
        column.font.fontSize = ofFont(GridColumnItem::kFontSize, own.fontSize);
        column.font.fontScale = ofFont(GridColumnItem::kWidthRatio, own.fontScale);
        column.font.italic = ofFont(GridColumnItem::kItalic, own.italic);
        column.font.bold = ofFont(GridColumnItem::kBold, own.bold);
        column.verticalAlign = number(n, GridColumnItem::kPlacement);
        column.font.charPitch = ofFont(GridColumnItem::kCharPitch, own.charPitch);
        column.linePitch = numberOr(GridColumnItem::kLinePitch, kNoPitch);
        column.keyword = number(n, GridColumnItem::kKeyword);
        column.wrapAdjust = number(n, GridColumnItem::kWrapReduction);
    }
    for (std::size_t i = 0; i < grid.lineType.size(); ++i) grid.lineType[i] = number(kLineItems[i]);
    field.query = fromBytes(stored.token(GridItem::kQuery));
    grid.lineMode = number(GridItem::kOptions);
    // Must be known before lastWidth is called below, which takes the height instead of the width
    // when this is 1.
    grid.vertical = number(GridItem::kVertical);
    if (malformed) {
        grid.columns.clear();
        return {text, text, text};
    }
    // The stored width of the last column is not used: it may be that of another frame.
    const int last = toInt(lastWidth(grid, width, height));
    grid.columns.back().width = last;
    // A grid with one font for all is written anew with its first change.
    if (oneFont) return {text, text, {}};
    stored.set(count - 1, GridColumnItem::kWidth, last);
    return {text, QByteArray::fromStdString(stored.text()), gridText(grid, field)};
}

QByteArray gridText(const GridContent& grid, const FieldInfo& field) {
    const auto bytes = [](const QString& text) { return tokenBytes(text).toStdString(); };
    const int count = static_cast<int>(grid.columns.size());
    ox::GridText text = ox::GridText::ofColumns(count);
    text.set(GridItem::kFieldName, bytes(field.fieldName));
    text.set(GridItem::kRowCount, grid.rows);
    for (std::size_t i = 0; i < grid.lineType.size(); ++i)
        text.set(kLineItems[i], grid.lineType[i]);
    text.set(GridItem::kQuery, bytes(field.query));
    text.set(GridItem::kOptions, grid.lineMode);
    text.set(GridItem::kVertical, grid.vertical);
    for (int n = 0; n < count; ++n) {
        const GridColumn& column = grid.columns[static_cast<std::size_t>(n)];
        text.set(n, GridColumnItem::kMask, bytes(trimBlanks(column.format)));
        text.set(n, GridColumnItem::kWidth, column.width);
        text.set(n, GridColumnItem::kAlign, column.align);
        text.set(n, GridColumnItem::kOffsetX, column.offsetX);
        text.set(n, GridColumnItem::kOffsetY, column.offsetY);
        text.set(n, GridColumnItem::kName, bytes(trimBlanks(column.name)));
        text.set(n, GridColumnItem::kFontNo, column.font.fontNo);
        text.set(n, GridColumnItem::kFontSize, column.font.fontSize);
        text.set(n, GridColumnItem::kWidthRatio, column.font.fontScale);
        text.set(n, GridColumnItem::kItalic, column.font.italic);
        text.set(n, GridColumnItem::kBold, column.font.bold);
        text.set(n, GridColumnItem::kPlacement, column.verticalAlign);
        text.set(n, GridColumnItem::kCharPitch, column.font.charPitch);
        text.set(n, GridColumnItem::kLinePitch, column.linePitch);
        text.set(n, GridColumnItem::kKeyword, column.keyword);
        text.set(n, GridColumnItem::kWrapReduction, column.wrapAdjust);
    }
    return QByteArray::fromStdString(text.text());
}

void fitGridColumns(GridContent& grid, int width, int height) {
    if (grid.columns.empty()) return;
    const std::int64_t rest = lastWidth(grid, width, height);
    if (rest > 0) {
        grid.columns.back().width = toInt(rest);
        return;
    }
    // Everybody has a twip; the remaining ones are shared in proportion.
    const auto count = static_cast<std::int64_t>(grid.columns.size());
    const std::int64_t shared = std::max<std::int64_t>(lengthOf(grid, width, height) - count, 0);
    double weights = 0;
    for (const GridColumn& column : grid.columns) weights += std::max(column.width, 1);
    double passed = 0;
    std::int64_t given = 0;
    for (GridColumn& column : grid.columns) {
        passed += std::max(column.width, 1);
        const auto upToHere =
            static_cast<std::int64_t>(static_cast<double>(shared) * passed / weights);
        // Each column gets 1 twip plus the difference of two running totals, so roundings do not
        // add up and the last total is exactly `shared`. Widths 230, 1 and 69 in a frame of 153
        // share 150: the totals are 115, 115 and 150, the widths 116, 1 and 36, together 153.
        column.width = toInt(1 + upToHere - given);
        given = upToHere;
    }
}

GridContent newGrid(const GridFont& font, int width, int height) {
    GridContent grid;
    GridColumn column;
    column.font = font;
    // The pitch of the given font is dropped; new columns start at 128, which stands for 0 points.
    column.font.charPitch = kNoPitch;
    grid.columns.assign(2, column);
    grid.columns[0].width = share(width, 2);
    fitGridColumns(grid, width, height);
    return grid;
}

void setGridColumnCount(GridContent& grid, int count) {
    const int before = static_cast<int>(grid.columns.size());
    if (before < 1 || count < 1 || count == before) return;
    // The last column is split among itself and the new ones: going from 2 to 4 columns, a last
    // width of 3000 becomes three of 1000. With fewer columns nothing is widened here;
    // fitGridColumns has to follow.
    if (count > before)
        grid.columns.back().width = share(grid.columns.back().width, count - before + 1);
    grid.columns.resize(static_cast<std::size_t>(count), GridColumn(grid.columns.back()));
}

void spreadGridColumns(GridContent& grid, int width, int height) {
    const int each =
        share(lengthOf(grid, width, height), static_cast<std::int64_t>(grid.columns.size()));
    for (GridColumn& column : grid.columns) column.width = each;
    fitGridColumns(grid, width, height);
}

bool setGridColumnWidth(GridContent& grid, int column, int twips, int width, int height) {
    const auto behind = std::int64_t{static_cast<int>(grid.columns.size())} - column - 1;
    // What is left behind the column once those before it and its new width are taken off. With
    // four columns of 1000 in 4000, giving column 1 a width of 2500 leaves 4000 - 1000 - 2500 =
    // 500, so 250 for each of the two behind.
    const std::int64_t rest =
        std::int64_t{lengthOf(grid, width, height)} - gridBorderPlace(grid, column - 1) - twips;
    // All refusals come before the first write, so false leaves the grid untouched. `rest <
    // behind` keeps at least one twip for each column behind.
    if (column < 0 || behind < 1 || rest < behind || twips < 1) return false;
    grid.columns[static_cast<std::size_t>(column)].width = twips;
    for (auto at = static_cast<std::size_t>(column) + 1; at < grid.columns.size(); ++at)
        grid.columns[at].width = share(rest, behind);
    fitGridColumns(grid, width, height);
    return true;
}

int gridBorderPlace(const GridContent& grid, int column) {
    std::int64_t place = 0;
    for (int i = 0; i <= column && i < static_cast<int>(grid.columns.size()); ++i)
        place += grid.columns[static_cast<std::size_t>(i)].width;
    return toInt(place);
}

void moveGridBorder(GridContent& grid, int column, int twips) {
    const auto before = static_cast<std::size_t>(column);
    // The outer edge of the last column is no border and is ignored. The test for a negative
    // column is needed as well: -1 becomes the largest size_t, and adding 1 wraps it to 0, which
    // would pass.
    if (column < 0 || before + 1 >= grid.columns.size()) return;
    grow(grid.columns[before], twips);
    grow(grid.columns[before + 1], -std::int64_t{twips});
}

void growFirstColumn(GridContent& grid, int twips) {
    // A negative value shrinks the column, down to 1 twip. The other columns keep their widths, so
    // their borders stay put while the edge moves.
    if (!grid.columns.empty()) grow(grid.columns.front(), twips);
}

}  // namespace designer
