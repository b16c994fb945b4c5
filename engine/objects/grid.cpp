/*
 * Draws a grid field in one of two ways, chosen by the two entry points at the end. Both go
 * through drawGrid, which finds the record, gives up if it lies outside the clip, works out the
 * layout and hands it to a drawer with an inked copy of the record. A drawer refills one text
 * record for column after column, drawing the caller's values when printMode is 1 and otherwise
 * the column masks in the first row. Edges come after the cells, so that backgrounds cannot cover
 * them.
 */
#include "engine/objects/grid.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "engine/objects/field_look.h"
#include "engine/objects/grid_bands.h"
#include "engine/objects/grid_layout.h"
#include "engine/output/design_aids.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/output/monochrome.h"
#include "engine/output/restored.h"
#include "engine/output/text_state.h"
#include "engine/paint/figures.h"
#include "engine/paint/line_width.h"
#include "engine/paint/pens.h"
#include "engine/pdf/pdf_writer.h"
#include "engine/text/fonts.h"
#include "engine/text/object_text.h"
#include "engine/text/text.h"
#include "platform/codepage.h"

namespace ox {

using platform::COLORREF;
using platform::POINT;
using platform::RECT;

namespace {

// Cell n of a row, whose cells are separated by the character 7.
std::u16string_view cellOf(std::u16string_view row, std::size_t n) {
    // Each turn drops one cell with its separator. For cells a, b, c and n = 1, a is dropped and b
    // returned; for n = 3 the third search fails and the result is empty. The view points into the
    // row's text and is good only as long as that is.
    for (; n > 0; --n) {
        const std::size_t end = row.find(kCellSeparator);
        if (end == row.npos) return {};
        row.remove_prefix(end + 1);
    }
    // The last cell has no separator after it; find then gives npos and substr takes all that is
    // left.
    return row.substr(0, row.find(kCellSeparator));
}

// True for a missing row, an empty text and one of only separators and spaces. A zero counts as
// content.
bool isBlank(const DataValue* row) {
    return !row || std::ranges::all_of(row->text,
                                       [](char16_t c) { return c == kCellSeparator || c == u' '; });
}

// shownValue depends on the cell's lineFeed, so that must be set before this is called.
void drawCellText(OutputContext& context, const Text2Record& cell, const DataValue& row,
                  std::size_t column) {
    drawTextBlock(context, cell,
                  shownValue(std::u16string(cellOf(row.text, column)), cell.lineFeed), row.source);
}

// The record that both drawers start from; box, alignment and offsets are filled in later for each
// column. Only a simple grid that is not being printed gets line spacing 0 and outline 1, the
// other three cases get 50 and 0.
Text2Record cellRecord(const GridRecord& grid, bool simple, bool print) {
    Text2Record cell{};
    cell.valid = 1;
    cell.fpat = 1;
    cell.lineFeed = 2;
    cell.lineSpacing = print || !simple ? 50 : 0;
    cell.outline = !print && simple ? 1 : 0;
    cell.linePitch = 128;
    cell.charPitch = grid.charPitch;
    cell.columns = 1;
    cell.fontNo = grid.fontNo;
    cell.fontSize = grid.fontSize;
    cell.widthRatio = grid.widthRatio;
    cell.bold = grid.bold;
    cell.italic = grid.italic;
    cell.fc = grid.fc;
    cell.bc = grid.bc;
    return cell;
}

void selectCellFont(OutputContext& context, const Text2Record& cell) {
    selectTextFonts(context, textFontOf(context, cell));
}

constexpr int kFlatCap = 2, kMitredJoin = 1;

// Must run for each cell after its background, because fillFieldBackground leaves the PDF writer
// with no pen and with the background as its fill.
void setPdfCell(OutputContext& context) {
    PdfWriter* const pdf = pdfOf(context);
    if (!pdf) return;
    pdf->setTextOutline(false);
    pdf->setTextFill(1);
    pdf->setPen({.cap = kFlatCap, .join = kAsBefore});  // the cap is for the underline
}

// Device and PDF writer each hold a text colour, so both are set together to keep them from
// drifting apart.
void setTextColour(OutputContext& context, COLORREF colour) {
    devSetTextColor(context, colour);
    if (PdfWriter* pdf = pdfOf(context)) pdf->setTextColor(colour);
}

void setBox(Text2Record& cell, std::int32_t x, std::int32_t y, std::int32_t width,
            std::int32_t height) {
    cell.sx = x;
    cell.sy = y;
    cell.width = width;
    cell.height = height;
}

// The ruled lines of a grid between its edges, in twips.
class GridLines {
  public:
    GridLines(OutputContext& context, COLORREF colour)
        : context_(context), page_(pageTransform(context)), colour_(colour) {}

    // False for a line that only the designer's canvas shows.
    bool select(std::int32_t kind) {
        // Leaves before kind_ changes, so the pen selected earlier still matches kind_ and can be
        // used again.
        if (kind == 0 && context_.printMode == 1) return false;
        // Where frame, rows and columns share a kind, the pen is made once and kept for all three.
        if (kind_ == kind) return true;
        kind_ = kind;
        const auto [style, stored] = gridLine(kind);
        const std::int32_t width = lineWidthToPixels(context_, stored);
        if (PdfWriter* pdf = pdfOf(context_))
            pdf->setPen(
                {colour_, lineWidthToPixels100(context_, stored), style, kFlatCap, kMitredJoin});
        // The old pen must go first. Assignment alone would build and select the new one while the
        // old was still held, then destroy the old, undoing the two selections out of order.
        pen_.reset();
        pen_ = std::make_unique<SelectedObject>(
            context_, createStyledPen(width, style, colour_, kFlatCap, kMitredJoin));
        return true;
    }

    void line(std::int32_t x1, std::int32_t y1, std::int32_t x2, std::int32_t y2) {
        devMoveToEx(context_, page_.x(x1), page_.y(y1));
        devLineTo(context_, page_.x(x2), page_.y(y2));
        // In PDF the move and the line only describe a path; stroking it is a step of its own.
        if (PdfWriter* pdf = pdfOf(context_)) pdf->strokePath();
    }

    void frame(const RECT& box) {
        // The frame goes round cells that are already drawn, so it must not be filled. For PDF,
        // the 0 replaces the 1 that setPdfCell sets for text.
        const SelectedObject noFill(context_, platform::GetStockObject(platform::NULL_BRUSH));
        if (PdfWriter* pdf = pdfOf(context_)) pdf->setTextFill(0);
        drawBox(context_,
                {page_.x(box.left), page_.y(box.top), page_.x(box.right), page_.y(box.bottom)});
    }

  private:
    OutputContext& context_;
    PageTransform page_;
    COLORREF colour_;
    // No pen yet. It differs from 0 so that a first select of kind 0 makes a pen instead of
    // finding it already chosen.
    std::int32_t kind_ = -1;
    std::unique_ptr<SelectedObject> pen_;
};

// Each inner line runs the full width or height of the box, and the three parts are independent: a
// frame of kind 0 is left out in print while the row and column lines are still drawn.
void drawLines(OutputContext& context, const GridLayout& layout, const GridEdges& edges) {
    GridLines lines(context, layout.lineColour);
    const RECT& box = edges.box;
    if (lines.select(layout.frameLine)) lines.frame(box);
    if (lines.select(edges.horizontalLine))
        for (const std::int32_t y : edges.horizontal) lines.line(box.left, y, box.right, y);
    if (lines.select(edges.verticalLine))
        for (const std::int32_t x : edges.vertical) lines.line(x, box.top, x, box.bottom);
}

// The part of a grid that both drawers share: the values, the colours and what frames them.
class GridPass {
  public:
    // Holds clipTextToFrame at 0 for as long as the pass lives, so a drawer must keep it as a
    // named local for the whole of its drawing. Outside print value_ is null and row() finds
    // nothing.
    GridPass(OutputContext& context, const GridRecord& grid, std::int32_t index)
        : unclipped_(context.form.header.clipTextToFrame, 0),
          value_(context.printMode == 1 ? context.fieldValues->grid(index) : nullptr) {
        devSetBkMode(context, platform::TRANSPARENT);
        setTextColour(context, grid.fc);
    }

    // Null where none is set.
    const DataValue* row(std::int32_t row) const {
        // Counts from 0, and the row must not be negative. A layout with more than kGridRows rows
        // has no values for those beyond.
        return value_ && row < kGridRows && value_->rows[row] ? &*value_->rows[row] : nullptr;
    }

  private:
    Restored<std::int32_t> unclipped_;
    const GridValue* value_;
};

// One grid being drawn whose columns share the font and look of the whole.
class SimpleGrid {
  public:
    SimpleGrid(OutputContext& context, const GridRecord& grid, std::int32_t index,
               const GridLayout& layout)
        : context_(context), grid_(grid), index_(index), layout_(layout) {}

    void draw() {
        const bool print = context_.printMode == 1;
        // Set before the font is selected and held until draw() ends, so that font and text are
        // handled under the same setting.
        const Restored sized(context_.text->sizeBasedFontWidth, true);
        const GridPass pass(context_, grid_, index_);
        Text2Record cell = cellRecord(grid_, true, print);
        // Once is enough, since no column or cell of a simple grid changes the font.
        selectCellFont(context_, cell);
        if (print) {
            // A row without a value is skipped whole, so its cells get no background either.
            for (std::int32_t r = 0; r < layout_.rows; ++r)
                if (const DataValue* row = pass.row(r)) drawRow(cell, r, *row);
        } else {
            drawMasks(cell);
        }
        drawEdges();
    }

  private:
    void takeColumn(Text2Record& cell, const GridLayout::Column& column, std::int32_t x,
                    std::int32_t y) const {
        // The height is divided in whole numbers: 1000 over 3 rows gives 333 for each cell.
        // drawGrid lets no layout with 0 rows get here.
        setBox(cell, x, y, column.width, grid_.height / layout_.rows);
        cell.align = static_cast<std::int16_t>(column.align);
        cell.fieldOffsetX = static_cast<std::int16_t>(column.offsetX);
        cell.fieldOffsetY = static_cast<std::int16_t>(column.offsetY);
    }

    void drawMasks(Text2Record& cell) {
        std::int32_t x = grid_.sx;
        for (const GridLayout::Column& column : layout_.columns) {
            takeColumn(cell, column, x, grid_.sy);
            // Masks are held in code page 932 and must become UTF-16 before they are drawn.
            drawTextString(context_, cell, platform::utf16From932(column.mask), TextSource::kBytes);
            x += column.width;
        }
    }

    void drawRow(Text2Record& cell, std::int32_t r, const DataValue& row) {
        // The end of the first r rows is the top of row r, which counts from 0.
        const std::int32_t y = layout_.endOfRows(r);
        std::int32_t x = grid_.sx;
        for (std::size_t k = 0; k < layout_.columns.size(); ++k) {
            const GridLayout::Column& column = layout_.columns[k];
            // Columns and rows count from 0 here but from 1 in the field values, so the first cell
            // is asked for as 1, 1.
            const auto n = static_cast<std::int32_t>(k) + 1;
            takeColumn(cell, column, x, y);
            fillFieldBackground(context_, GRID, index_, n, r + 1, x, y, column.width,
                                layout_.endOfRows(r + 1) - y);
            // Back to the grid's colour first: applyOverride changes it only where one is set, and
            // the last cell's colour would otherwise carry over.
            cell.fc = grid_.fc;
            context_.fieldValues->applyOverride(GRID, FieldAttributeId::kTextColour, index_,
                                                cell.fc, n, r + 1);
            setTextColour(context_, cell.fc);
            setPdfCell(context_);
            drawCellText(context_, cell, row, k);
            x += column.width;
        }
    }

    void drawEdges() {
        GridEdges edges{{grid_.sx, grid_.sy, grid_.sx + grid_.width, grid_.sy + grid_.height},
                        {},
                        {},
                        layout_.rowLine,
                        layout_.columnLine};
        // Only the edges between rows: 3 rows give the ends of rows 1 and 2, and the frame closes
        // the rest.
        for (std::int32_t i = 1; i < layout_.rows; ++i)
            edges.horizontal.push_back(layout_.endOfRows(i));
        std::int32_t x = grid_.sx;
        // Written as k + 1 because size() - 1 would wrap round for an empty list. Widths of 450
        // and 450 from x = 0 give a single edge at 450.
        for (std::size_t k = 0; k + 1 < layout_.columns.size(); ++k)
            edges.vertical.push_back(x += layout_.columns[k].width);
        drawLines(context_, layout_, edges);
    }

    OutputContext& context_;
    const GridRecord& grid_;
    std::int32_t index_;
    const GridLayout& layout_;
};

// One grid being drawn whose columns have fonts and looks of their own. Positions along the columns
// and along the rows are turned into x and y at the last moment, so that a vertical grid needs no
// rules of its own.
class ColumnGrid {
  public:
    ColumnGrid(OutputContext& context, const GridRecord& grid, std::int32_t index,
               const GridLayout& layout)
        : context_(context), grid_(grid), index_(index), layout_(layout) {
        // Without a 3-D frame both insets stay 0, and setTextBox takes only the margin into
        // account. The sizes are the ones drawBands paints with, so text keeps clear of the bands.
        if (layout.frame3d) {
            const BandSizes sizes = bandSizes(layout.frameLine);
            bandInset_ = hundredthMmToTwips(sizes.bandInset);
            stripInset_ = hundredthMmToTwips(sizes.stripInset);
        }
    }

    void draw() {
        const bool print = context_.printMode == 1;
        const GridPass pass(context_, grid_, index_);
        Text2Record cell = cellRecord(grid_, false, print);
        // These hold for the whole grid, since takeColumn touches neither.
        if (layout_.vertical) {
            cell.angle = 270;
            cell.direction = 1;
        }
        std::int32_t position = layout_.vertical ? grid_.sy : grid_.sx;
        // Columns are the outer loop so that a font is selected once for a column and not once for
        // each cell. The same record passes from column to column, which takeColumn relies on.
        for (std::size_t k = 0; k < layout_.columns.size(); ++k) {
            const GridLayout::Column& column = layout_.columns[k];
            takeColumn(cell, column);
            selectCellFont(context_, cell);
            if (print) {
                for (std::int32_t r = 0; r < layout_.rows; ++r)
                    drawCell(cell, column, k, r, position, pass.row(r));
            } else {
                setTextBox(cell, column, cellBox(position, column.width, 0));
                if (context_.text->sizeBasedFontWidth)
                    drawTextString(context_, cell, platform::utf16From932(column.mask),
                                   TextSource::kBytes);
                else
                    drawTextBlock(context_, cell, platform::utf16From932(column.mask),
                                  TextSource::kBytes);
            }
            position += column.width;
        }
        // drawCell counts the filled rows, so this must come after the loop. With text in rows 1
        // and 4 out of 10, four rows are framed, the empty ones between them included; with none
        // filled, no edges are drawn.
        const std::int32_t rows = print && layout_.onlyFilledRows ? filledRows_ : layout_.rows;
        if (rows > 0) drawEdges(rows);
        if (context_.aids.highlightKeywordFields) highlightKeywords(rows);
    }

  private:
    void takeColumn(Text2Record& cell, const GridLayout::Column& column) const {
        cell.fontNo = static_cast<std::int16_t>(column.fontNo);
        cell.fontSize = static_cast<std::int16_t>(column.fontSize);
        cell.widthRatio = static_cast<std::int16_t>(column.widthRatio);
        cell.italic = static_cast<std::uint8_t>(column.italic);
        cell.bold = static_cast<std::uint8_t>(column.bold);
        cell.charPitch = static_cast<std::uint8_t>(column.charPitch);
        cell.linePitch = static_cast<std::uint8_t>(column.linePitch);
        cell.align = static_cast<std::int16_t>(column.align);
        cell.fieldOffsetX = static_cast<std::int16_t>(column.offsetX);
        cell.fieldOffsetY = static_cast<std::int16_t>(column.offsetY);
        // Placement 0 gives lineFeed 2, placement 1 gives 0, and 3 and 4 are taken as they are.
        // Other values keep what the record holds, which for the first column is the 2 from
        // cellRecord.
        switch (column.placement) {
            case 0:
                cell.lineFeed = 2;
                break;
            case 1:
                cell.lineFeed = 0;
                break;
            case 3:
            case 4:
                cell.lineFeed = static_cast<std::uint8_t>(column.placement);
                break;
            default:  // as the column before
                break;
        }
    }

    // Twips; `position` and `size` run along the columns.
    RECT cellBox(std::int32_t position, std::int32_t size, std::int32_t row) const {
        // In a vertical grid the columns run down and the rows run from right to left, so the end
        // of a row is its left side.
        if (layout_.vertical) {
            return {layout_.endOfRows(row + 1), position, layout_.endOfRows(row), position + size};
        }
        return {position, layout_.endOfRows(row), position + size, layout_.endOfRows(row + 1)};
    }

    void setTextBox(Text2Record& cell, const GridLayout::Column& column, const RECT& box) const {
        // wrapReduction is in tenths of a millimetre, hence the 10.
        const std::int32_t margin = hundredthMmToTwips(column.wrapReduction * 10);
        // Half a band, rounded up, and one strip. With insets of 17 each this is 17 - 8 + 17 = 26,
        // which leaves 25 of the total of 51 for the opposite side.
        const std::int32_t far = bandInset_ - bandInset_ / 2 + stripInset_;
        // The margin always shortens the text box, and the alignment decides where the gap lies:
        // in front for 1, behind for 0, halved otherwise. In a flat column of 900 with a margin of
        // 100, the box is 800 long and starts at 100, 0 or 50.
        const std::int32_t along = cell.align == 1   ? margin + bandInset_ / 2 + stripInset_
                                   : cell.align == 0 ? far
                                                     : margin / 2 + far;
        const std::int32_t bands = bandInset_ + 2 * stripInset_;
        const std::int32_t width = box.right - box.left, height = box.bottom - box.top;
        if (layout_.vertical)
            setBox(cell, box.left + far, box.top + along, width - bands, height - margin - bands);
        else
            setBox(cell, box.left + along, box.top + far, width - margin - bands, height - bands);
    }

    // The cell is taken by value, so what is set for one cell does not reach the next, which
    // starts again from the look of its column.
    void drawCell(Text2Record cell, const GridLayout::Column& column, std::size_t k, std::int32_t r,
                  std::int32_t position, const DataValue* value) {
        const RECT box = cellBox(position, column.width, r);
        const std::int32_t n = static_cast<std::int32_t>(k) + 1;
        fillFieldBackground(context_, GRID, index_, n, r + 1, box.left, box.top,
                            box.right - box.left, box.bottom - box.top);
        // Blankness is judged for the whole row, so an empty cell in a filled row still counts.
        // The background above is painted even in a blank row, but does not make it a filled one.
        if (isBlank(value)) return;
        // Rows start again from 0 for each column, so the highest must be kept and not the latest.
        filledRows_ = std::max(filledRows_, r + 1);

        const bool font = applyCellLook(context_, index_, n, r + 1, cell);
        // A cell of another font leaves it behind for its neighbour, which asks for its own.
        if (font || otherFont_) selectCellFont(context_, cell);
        // Blank rows return before this line and leave the flag alone, so the next cell with text
        // still knows that the font has to be selected again.
        otherFont_ = font;
        setTextColour(context_, cell.fc);
        setPdfCell(context_);
        // Only now, because the caller may have set another alignment for this cell and the box
        // depends on it.
        setTextBox(cell, column, box);
        drawCellText(context_, cell, *value, k);
    }

    // Of the rows that count.
    RECT extent(std::int32_t rows) const {
        RECT box{grid_.sx, grid_.sy, grid_.sx + grid_.width, grid_.sy + grid_.height};
        (layout_.vertical ? box.left : box.bottom) = layout_.endOfRows(rows);
        return box;
    }

    void drawEdges(std::int32_t rows) {
        std::vector<std::int32_t> rowEdges, columnEdges;
        for (std::int32_t i = 1; i < rows; ++i) rowEdges.push_back(layout_.endOfRows(i));
        std::int32_t position = layout_.vertical ? grid_.sy : grid_.sx;
        for (std::size_t k = 0; k + 1 < layout_.columns.size(); ++k)
            columnEdges.push_back(position += layout_.columns[k].width);

        // GridEdges wants horizontal lines first. In a vertical grid these are the column edges,
        // so the two lists change places together with their line kinds.
        const GridEdges edges = layout_.vertical ? GridEdges{extent(rows), columnEdges, rowEdges,
                                                             layout_.columnLine, layout_.rowLine}
                                                 : GridEdges{extent(rows), rowEdges, columnEdges,
                                                             layout_.rowLine, layout_.columnLine};
        if (layout_.frame3d)
            drawBands(context_, layout_, edges);
        else
            drawLines(context_, layout_, edges);
    }

    void highlightKeywords(std::int32_t rows) {
        const PageTransform page = pageTransform(context_);
        const RECT all = extent(rows);
        std::int32_t position = layout_.vertical ? grid_.sy : grid_.sx;
        for (const GridLayout::Column& column : layout_.columns) {
            const std::int32_t end = position + column.width;
            if (column.keyword)
                highlightRect(context_, layout_.vertical ? RECT{page.x(all.left), page.y(position),
                                                                page.x(all.right), page.y(end)}
                                                         : RECT{page.x(position), page.y(all.top),
                                                                page.x(end), page.y(all.bottom)});
            // Moves on for every column, keyword or not, or the later highlights would sit in the
            // wrong place.
            position = end;
        }
    }

    OutputContext& context_;
    const GridRecord& grid_;
    std::int32_t index_;
    const GridLayout& layout_;
    std::int32_t bandInset_ = 0;
    std::int32_t stripInset_ = 0;
    std::int32_t filledRows_ = 0;
    bool otherFont_ = false;
};

template <class Drawer>
std::int32_t drawGrid(OutputContext& context, std::int32_t index) {
    // A missing record or a grid outside the clip is no error; the result is 0 as well.
    const auto* grid = context.form.section().record<GridRecord>(GRID, index);
    if (!grid || !intersectsClip(context, grid->sx, grid->sy, grid->width, grid->height)) return 0;
    drawFieldMarker(context, grid->sx, grid->sy, grid->width, grid->height);
    const GridLayout layout(*grid, context.form.section().text(GRID, index));
    const GridRecord shown = inked(context, *grid);
    // The drawers divide by the number of rows, so a layout without rows or columns must not reach
    // them. The marker and the name label are drawn regardless. The drawer keeps references to
    // shown and layout, which therefore have to outlive it.
    if (!layout.columns.empty() && layout.rows > 0) Drawer(context, shown, index, layout).draw();
    drawFieldNameLabel(context, GRID, index, grid->sx, grid->sy);
    return 0;
}

}  // namespace

std::int32_t drawSimpleGridObject(OutputContext& context, std::int32_t index) {
    return drawGrid<SimpleGrid>(context, index);
}

std::int32_t drawGridObject(OutputContext& context, std::int32_t index) {
    return drawGrid<ColumnGrid>(context, index);
}

}  // namespace ox
