/*
 * Turns the text of a grid into a GridInfo and back, and does the arithmetic of its column widths.
 * The text is a plain run of tokens read strictly in order, so readGridText and gridText must name
 * the same items in the same sequence. Each column is spread over three groups: format and place
 * first, then name and font behind the rules and the query, and the wrap adjustments at the very
 * end. The editing functions change widths in place, and fitGridColumns brings them back to the
 * length of the frame.
 */
#include "designer/document/grid_info.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

#include "designer/document/info_tokens.h"
#include "designer/document/text_bytes.h"

namespace designer {
namespace {

constexpr int kMaxColumns = 50;  // that the dialog offers

// Counted from 0: field name, column count, rows, the first format, then this width. Each further
// column adds kColumnTokens, so the second width is token 4 + 5 = 9.
constexpr int kWidthToken = 4;  // of the first column
constexpr int kColumnTokens = 5;
constexpr int kNoPitch = 128;

int lengthOf(const GridInfo& grid, int width, int height) {
    return grid.vertical == 1 ? height : width;
}

// What all columns but the last leave of the frame.
std::int64_t lastWidth(const GridInfo& grid, int width, int height) {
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
    // With 2881 over 2 this gives 1440, since 1440.5 goes to the even neighbour; fitGridColumns
    // then hands the odd twip to the last column.
    return static_cast<int>(
        std::nearbyint(static_cast<double>(whole) / static_cast<double>(parts)));
}

void grow(GridColumn& column, std::int64_t twips) {
    column.width = std::max(toInt(column.width + twips), 1);
}

}  // namespace

StoredText readGridText(const QByteArray& text, int width, int height, GridInfo& grid,
                        FieldInfo& field) {
    TokenReader reader(text);
    const GridFont own = grid.ownFont;
    const bool oneFont = own.fontNo >= 0;
    const auto numberOr = [&](int missing) {
        // Has to be asked before number() moves the reader on; afterwards an empty token could not
        // be told from a stored 0.
        const bool empty = reader.peek().empty();
        const int number = reader.number();
        return empty ? missing : number;
    };
    const auto fontNumber = [&](int ofGrid) {
        // Read even when the grid's own font wins: skipping the token would shift everything
        // behind it by one place.
        const int number = numberOr(ofGrid);
        return oneFont ? ofGrid : number;
    };
    field.fieldName = reader.text();
    const int count = reader.count(kMaxColumns);
    grid.rows = reader.number();
    grid.columns.assign(static_cast<std::size_t>(count), {});
    for (GridColumn& column : grid.columns) {
        column.format = trimBlanks(reader.text());
        column.width = reader.number();
        column.align = reader.number();
        column.offsetX = reader.number();
        column.offsetY = reader.number();
    }
    // Taken at this point so that only the count, the rows and the first group of column tokens
    // decide; later numbers out of range do not discard the columns.
    const bool malformed = count < 1 || reader.outOfRange();
    for (int& line : grid.lineType) line = reader.number();
    field.query = reader.text();
    grid.lineMode = reader.number();
    grid.vertical = reader.number();
    for (GridColumn& column : grid.columns) {
        column.name = trimBlanks(reader.text());
        column.font.fontNo = fontNumber(std::max(own.fontNo, 0));
        column.font.fontSize = fontNumber(own.fontSize);
        column.font.fontScale = fontNumber(own.fontScale);
        column.font.italic = fontNumber(own.italic);
        column.font.bold = fontNumber(own.bold);
        column.verticalAlign = reader.number();
        column.font.charPitch = fontNumber(own.charPitch);
        column.linePitch = numberOr(kNoPitch);
        column.keyword = reader.number();
    }
    // A loop of its own, because these tokens follow the last column's font group instead of
    // standing within each column.
    for (GridColumn& column : grid.columns) column.wrapAdjust = reader.number();
    if (malformed) {
        grid.columns.clear();
        return {text, text, text};
    }
    // The stored width of the last column is not used: it may be that of another frame.
    const int last = toInt(lastWidth(grid, width, height));
    grid.columns.back().width = last;
    // A grid with one font for all is written anew with its first change.
    if (oneFont) return {text, text, {}};
    // Only the last width is exchanged, so the other tokens stay as they were stored. The index is
    // valid because a count below 1 has already returned.
    return {
        text,
        replaceTokens(text, kWidthToken + kColumnTokens * (count - 1), 1, QByteArray::number(last)),
        gridText(grid, field)};
}

QByteArray gridText(const GridInfo& grid, const FieldInfo& field) {
    // Font numbers are padded with zeros to this length, 2 becoming 0002; longer ones are written
    // in full.
    constexpr int kFontDigits = 4;
    TokenWriter writer;
    writer.add(field.fieldName).add(static_cast<int>(grid.columns.size())).add(grid.rows);
    for (const GridColumn& column : grid.columns)
        writer.add(trimBlanks(column.format))
            .add(column.width)
            .add(column.align)
            .add(column.offsetX)
            .add(column.offsetY);
    for (const int line : grid.lineType) writer.add(line);
    writer.add(field.query).add(grid.lineMode).add(grid.vertical);
    for (const GridColumn& column : grid.columns)
        writer.add(trimBlanks(column.name))
            .add(QByteArray::number(column.font.fontNo).rightJustified(kFontDigits, '0'))
            .add(column.font.fontSize)
            .add(column.font.fontScale)
            .add(column.font.italic)
            .add(column.font.bold)
            .add(column.verticalAlign)
            .add(column.font.charPitch)
            .add(column.linePitch)
            .add(column.keyword);
    for (const GridColumn& column : grid.columns) writer.add(column.wrapAdjust);
    return writer.text();
}

void fitGridColumns(GridInfo& grid, int width, int height) {
    if (grid.columns.empty()) return;
    const std::int64_t rest = lastWidth(grid, width, height);
    if (rest > 0) {
        grid.columns.back().width = toInt(rest);
        return;
    }
    // Everybody has a twip; the remaining ones are shared in proportion.
    const auto count = static_cast<std::int64_t>(grid.columns.size());
    // Zero when the frame has fewer twips than columns. Each column then gets just its 1 twip, and
    // together they are longer than the frame, as three columns in a length of 2.
    const std::int64_t shared = std::max<std::int64_t>(lengthOf(grid, width, height) - count, 0);
    double weights = 0;
    for (const GridColumn& column : grid.columns) weights += std::max(column.width, 1);
    double passed = 0;
    std::int64_t given = 0;
    for (GridColumn& column : grid.columns) {
        passed += std::max(column.width, 1);
        const auto upToHere =
            static_cast<std::int64_t>(static_cast<double>(shared) * passed / weights);
        // The difference of running totals instead of a share rounded by itself: the last total
        // equals `shared`, so no twip is lost or given twice.
        column.width = toInt(1 + upToHere - given);
        given = upToHere;
    }
}

GridInfo newGrid(const GridFont& font, int width, int height) {
    GridInfo grid;
    GridColumn column;
    column.font = font;
    column.font.charPitch = kNoPitch;
    grid.columns.assign(2, column);
    grid.columns[0].width = share(width, 2);
    fitGridColumns(grid, width, height);
    return grid;
}

void setGridColumnCount(GridInfo& grid, int count) {
    const int before = static_cast<int>(grid.columns.size());
    if (before < 1 || count < 1 || count == before) return;
    if (count > before)
        grid.columns.back().width = share(grid.columns.back().width, count - before + 1);
    // The new columns are copies of the last one after its width was divided, so they bring their
    // share along.
    grid.columns.resize(static_cast<std::size_t>(count), GridColumn(grid.columns.back()));
}

void spreadGridColumns(GridInfo& grid, int width, int height) {
    // May round up or down, and the fit below settles the difference in the last column: 10000
    // over three gives 3333, 3333 and 3334, while 5 over three gives 2, 2 and 1.
    const int each =
        share(lengthOf(grid, width, height), static_cast<std::int64_t>(grid.columns.size()));
    for (GridColumn& column : grid.columns) column.width = each;
    fitGridColumns(grid, width, height);
}

bool setGridColumnWidth(GridInfo& grid, int column, int twips, int width, int height) {
    const auto behind = std::int64_t{static_cast<int>(grid.columns.size())} - column - 1;
    const std::int64_t rest =
        std::int64_t{lengthOf(grid, width, height)} - gridBorderPlace(grid, column - 1) - twips;
    // The last column is refused too, as `behind` is 0 there: its width is whatever the others
    // leave.
    if (column < 0 || behind < 1 || rest < behind || twips < 1) return false;
    grid.columns[static_cast<std::size_t>(column)].width = twips;
    for (auto at = static_cast<std::size_t>(column) + 1; at < grid.columns.size(); ++at)
        grid.columns[at].width = share(rest, behind);
    fitGridColumns(grid, width, height);
    return true;
}

int gridBorderPlace(const GridInfo& grid, int column) {
    std::int64_t place = 0;
    // A column of -1 adds nothing and yields 0, which setGridColumnWidth relies on for the first
    // column. One past the end yields the whole length.
    for (int i = 0; i <= column && i < static_cast<int>(grid.columns.size()); ++i)
        place += grid.columns[static_cast<std::size_t>(i)].width;
    return toInt(place);
}

void moveGridBorder(GridInfo& grid, int column, int twips) {
    const auto before = static_cast<std::size_t>(column);
    if (column < 0 || before + 1 >= grid.columns.size()) return;
    grow(grid.columns[before], twips);
    // Widened before the sign is turned, since the smallest int has no positive counterpart.
    grow(grid.columns[before + 1], -std::int64_t{twips});
}

void growFirstColumn(GridInfo& grid, int twips) {
    if (!grid.columns.empty()) grow(grid.columns.front(), twips);
}

}  // namespace designer
