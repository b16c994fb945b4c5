// The columns and rules of a grid and the text in which a form keeps them.
#pragma once

#include <QByteArray>
#include <QString>
#include <array>
#include <vector>

#include "designer/document/field_info.h"
#include "designer/document/stored_text.h"

namespace designer {

struct GridFont {
    int fontNo = 0;       // in the form's font list
    int fontSize = 120;   // 0.1 point
    int fontScale = 100;  // width of characters in percent
    int charPitch = 128;  // points + 128
    int bold = 0;
    int italic = 0;

    bool operator==(const GridFont&) const = default;
};

struct GridColumn {
    QString format = QStringLiteral("###");
    int width = 0;    // twips; the height of the band in a vertical grid
    int align = 1;    // 0 left, 1 right, 2 centre, 3 justified
    int offsetX = 0;  // 0.1 mm
    int offsetY = 0;
    QString name;
    GridFont font;
    int verticalAlign = 0;  // 0 top, 1 several lines, 3 centre, 4 bottom
    int linePitch = 128;    // points + 128
    int keyword = 0;
    int wrapAdjust = 0;  // 0.1 mm

    bool operator==(const GridColumn&) const = default;
};

struct GridContent {
    std::vector<GridColumn> columns{2};
    int rows = 2;
    std::array<int, 3> lineType{};  // frame, horizontal and vertical rules: codes of the line list
    int lineMode = 0;               // 1 rules only where there is data, + 2 rules in 3-D
    int vertical = 0;               // 1: columns lie one below the other
    // Of the object itself. It counts only in old grids, whose columns have no fonts of their own:
    // fontNo is -1 in all others. The columns above have their fonts in either case.
    GridFont ownFont{-1, 120, 100, 128, 0, 0};

    bool operator==(const GridContent&) const = default;
};

// `grid.ownFont` must be set: the columns of old grids get it. A malformed text leaves no columns;
// such a grid can be moved, but not edited: "グリッド情報の更新に失敗しました。"
StoredText readGridText(const QByteArray& text, int width, int height, GridContent& grid,
                        FieldInfo& field);
QByteArray gridText(const GridContent& grid, const FieldInfo& field);

// The last column gets what the others leave of the frame. When that is less than a twip, all
// shrink in proportion to at least 1 twip each.
void fitGridColumns(GridContent& grid, int width, int height);
// Two rows and two columns that share the frame.
GridContent newGrid(const GridFont& font, int width, int height);
// More columns share the room of the last one and look like it; fewer leave theirs to the last.
void setGridColumnCount(GridContent& grid, int count);
// All columns become equally wide.
void spreadGridColumns(GridContent& grid, int width, int height);
// The columns behind this one share the rest of the frame. False: it leaves them nothing, and no
// width has changed.
bool setGridColumnWidth(GridContent& grid, int column, int twips, int width, int height);
// From the grid's left (top) edge to the border behind a column.
int gridBorderPlace(const GridContent& grid, int column);
// Moves that border: one column grows, the next one shrinks, both keep at least 1 twip.
void moveGridBorder(GridContent& grid, int column, int twips);
// For a frame whose left (top) edge was dragged; at the other edge the last column takes it all.
void growFirstColumn(GridContent& grid, int twips);

}  // namespace designer
