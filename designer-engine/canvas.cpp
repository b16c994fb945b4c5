/*
 * Paints on the device context in document.view.targetDc what surrounds the objects of a page.
 * Places in twips become pixels through pageTransform or, for grid lines in 0.01 twip, through
 * acrossPixels and downPixels. The mouse figures share drawFigure, which sets the modes and holds
 * a CanvasPen while a callback draws; selection marks are first gathered in Marks and then painted
 * in one go. The object drawing and the marks put the state of the device context back, while
 * figures and grid leave their modes set.
 */
#include "designer-engine/canvas.h"

#include <algorithm>
#include <stdexcept>
#include <vector>

#include "engine/form/units.h"
#include "engine/objects/dispatcher.h"
#include "engine/output/context.h"
#include "engine/output/draw_state.h"
#include "engine/output/restored.h"
#include "engine/paint/figures.h"
#include "engine/paint/fill.h"
#include "engine/paint/line_width.h"
#include "platform/gdi.h"

namespace ox {

using platform::COLORREF;
using platform::HDC;
using platform::POINT;
using platform::RECT;

namespace {

// The marks of a selection, equally large on every screen. They are drawn together, for two at one
// place would take each other away.
class Marks {
  public:
    // Half a mark is 3 pixels at 96 dpi, so a mark is 6 by 6; at 192 dpi it is 12 by 12. It
    // follows the resolution and not the zoom.
    explicit Marks(const FormDocument& document)
        : dc_(document.view.targetDc), half_(screenPixels(document, 3)) {}

    // Each square lists its corners in the same turning direction, on which the WINDING fill in
    // draw() depends: overlapping squares then add up instead of cancelling.
    void invert(POINT at) {
        const RECT mark = around(at);
        for (const POINT corner : {POINT{mark.left, mark.top}, POINT{mark.right, mark.top},
                                   POINT{mark.right, mark.bottom}, POINT{mark.left, mark.bottom}})
            inverted_.push_back(corner);
    }
    void fill(POINT at) { filled_.push_back(around(at)); }
    void corners(POINT from, POINT to) {
        for (const POINT corner : {from, to, POINT{to.x, from.y}, POINT{from.x, to.y}})
            invert(corner);
    }

    // Inverts the union of the collected squares with a single PolyPolygon, then paints the filled
    // ones. FillRect ignores the raster operation, so a second drawing leaves those black.
    void draw() const {
        const int state = platform::SaveDC(dc_);
        // Without a pen the fill stops short of the right and bottom edges: a mark from 37 to 43
        // covers the pixels 37 to 42.
        platform::SelectObject(dc_, platform::GetStockObject(platform::NULL_PEN));
        platform::SelectObject(dc_, platform::GetStockObject(platform::BLACK_BRUSH));
        platform::SetPolyFillMode(dc_, platform::WINDING);
        platform::SetROP2(dc_, platform::R2_NOT);
        const std::vector<int> sides(inverted_.size() / 4, 4);
        platform::PolyPolygon(dc_, inverted_.data(), sides.data(), static_cast<int>(sides.size()));
        platform::RestoreDC(dc_, state);
        for (const RECT& mark : filled_)
            platform::FillRect(dc_, &mark, platform::GetStockObject(platform::BLACK_BRUSH));
    }

  private:
    RECT around(POINT at) const { return {at.x - half_, at.y - half_, at.x + half_, at.y + half_}; }

    HDC dc_;
    std::int32_t half_;
    std::vector<POINT> inverted_;  // four corners each
    std::vector<RECT> filled_;
};

// Only collects the marks of one object. The record types are tried in turn and the first that
// fits decides; a kind that none fits gets no mark.
void markObject(const FormDocument& document, std::int32_t kind, std::int32_t index, Marks& marks) {
    const SectionSlot& section = document.form.section();
    const PageTransform page = pageTransform(document.context);
    const auto corners = [&](const auto& record) {
        marks.corners(page.point(record.sx, record.sy),
                      page.point(record.sx + record.width, record.sy + record.height));
    };
    // A line has marks at its two ends only; without length they coincide and the union leaves
    // one.
    if (const auto* line = section.record<Line2Record>(kind, index)) {
        marks.invert(page.point(line->sx, line->sy));
        marks.invert(page.point(line->sx + line->width, line->sy + line->height));
    } else if (const auto* arc = section.record<Arc2Record>(kind, index)) {
        corners(*arc);
        // Start and end of an arc are relative to its sx and sy, hence the sums.
        marks.invert(page.point(arc->sx + arc->startX, arc->sy + arc->startY));
        marks.invert(page.point(arc->sx + arc->endX, arc->sy + arc->endY));
    } else if (section.record<Polygon2Record>(kind, index)) {
        for (const POINT& point : section.points(kind, index))
            marks.fill(page.point(point.x, point.y));
    } else if (const auto* group = section.record<GroupRecord>(kind, index)) {
        corners(*group);
    } else if (const auto* grid = section.record<GridRecord>(kind, index)) {
        corners(*grid);
    } else if (const auto* big = section.record<BigRecord>(kind, index)) {
        corners(*big);
    } else if (const auto* box = section.record<Box2Record>(kind, index)) {
        corners(*box);
    } else if (const auto* circle = section.record<Circle2Record>(kind, index)) {
        corners(*circle);
    } else if (const auto* text = section.record<TextRecord>(kind, index); text && kind >= TEXT2) {
        corners(*text);
    }
}

// Draws with the pen on the canvas; draw(dc, transform).
template <class Draw>
std::int32_t drawFigure(const FormDocument& document, const FigurePen& pen, Draw&& draw) {
    // The modes are set before the pen is tried, so they stay changed even when kCanvasNoPen comes
    // back.
    const HDC dc = document.view.targetDc;
    platform::SetBkMode(dc, pen.bkMode);
    platform::SetBkColor(dc, pen.bkColour);
    platform::SetROP2(dc, pen.rop2);
    const CanvasPen selected(dc, pen.style, pen.width, pen.colour);
    if (!selected) return kCanvasNoPen;
    draw(dc, pageTransform(document.context));
    return kCanvasDone;
}

// Holds a brush of fill.h on a device context.
class CanvasBrush {
  public:
    // Takes ownership, as the destructor deletes the brush. A null brush is not selected, and the
    // one already on the device context stays in use.
    CanvasBrush(HDC dc, platform::HBRUSH brush)
        : dc_(dc), brush_(brush), previous_(brush ? platform::SelectObject(dc, brush) : 0) {}
    ~CanvasBrush() {
        // Deselect first, since GDI does not delete an object that is still selected.
        if (previous_) platform::SelectObject(dc_, previous_);
        if (brush_) platform::DeleteObject(brush_);
    }
    CanvasBrush(const CanvasBrush&) = delete;
    CanvasBrush& operator=(const CanvasBrush&) = delete;

  private:
    HDC dc_;
    platform::HBRUSH brush_;
    platform::HGDIOBJ previous_;
};

}  // namespace

// A failed CreatePen leaves the device context as it was, and operator bool tells the caller. A
// width of 0 gives a pen of one pixel.
CanvasPen::CanvasPen(HDC dc, std::int32_t style, std::int32_t width, COLORREF colour)
    : dc_(dc), pen_(platform::CreatePen(style, width, colour)) {
    if (pen_) previous_ = platform::SelectObject(dc, pen_);
}

CanvasPen::~CanvasPen() {
    if (previous_) platform::SelectObject(dc_, previous_);
    if (pen_) platform::DeleteObject(pen_);
}

// LineTo leaves out its end point, so the pixel at x2, y2 is not drawn.
void canvasLine(HDC dc, std::int32_t x1, std::int32_t y1, std::int32_t x2, std::int32_t y2) {
    platform::MoveToEx(dc, x1, y1, nullptr);
    platform::LineTo(dc, x2, y2);
}

// Never less than the given number: 3 pixels are 4 at 144 dpi (432 / 96, rounded down) and still 3
// at 72 dpi, where the division gives 2.
std::int32_t screenPixels(const FormDocument& document, std::int32_t pixels) {
    constexpr std::int32_t kScreenDpi = 96;
    return std::max(pixels * document.view.targetDpi / kScreenDpi, pixels);
}

void clearCanvas(FormDocument& document) {
    constexpr COLORREF kWhite = 0xFFFFFF;
    if (!document.view.targetDc) return;
    const DesignerState& designer = document.designer;
    // FillRect leaves out the right and bottom edge; the extra pixel takes in the line that closes
    // a page as large as the canvas.
    const RECT canvas{0, 0, twipsToPixels(designer.canvasWidth, document.view.targetDpi) + 1,
                      twipsToPixels(designer.canvasHeight, document.view.targetDpi) + 1};
    platform::SetBkMode(document.view.targetDc, platform::OPAQUE);
    const platform::HBRUSH paper = designer.paperColour == kWhite
                                       ? platform::GetStockObject(platform::WHITE_BRUSH)
                                       : platform::CreateSolidBrush(designer.paperColour);
    platform::FillRect(document.view.targetDc, &canvas, paper);
    platform::DeleteObject(paper);
}

std::int32_t drawObjects(FormDocument& document) {
    saveDrawState(document.context);
    // This one takes the context and draws the objects; the exported call of the same name takes a
    // form number and leads here.
    const std::int32_t result = blyDrawAllObj(document.context);
    restoreDrawState(document.context);
    return result;
}

RuledArea ruledArea(const FormDocument& document, bool forRulers) {
    const FormModel& form = document.form;
    const PageParameters& page = form.page();
    const SectionHeader& section = form.section().header;
    RuledArea area{page.areaWidth,  page.areaHeight,      page.gridPitchX,
                   page.gridPitchY, page.gridPitchIndexX, page.gridPitchIndexY};
    // A variable length form takes only its height from the section. A label replaces both sizes
    // while printMode is 0, and rulers then span the margins on both sides as well.
    if (form.isVariableLength()) {
        area.height = section.labelHeight;
    } else if (section.labelMode != 0 && document.context.printMode == 0) {
        area.width = section.labelWidth + (forRulers ? 2 * std::int64_t{page.marginLeft} : 0);
        area.height = section.labelHeight + (forRulers ? 2 * std::int64_t{page.marginTop} : 0);
    }
    if (document.view.unitsPerPixel() <= 0) throw std::domain_error("no resolution");
    // Without a pitch there are no lines between the edges. Of a pitch far below a pixel, which no
    // user has chosen, the lines that can be told apart are enough.
    const auto drawn = [&](std::int64_t pitch, std::int64_t length) {
        // A pitch as long as the area: the loops draw the line at 0 and end with the next step.
        // The minimum of 1 keeps the pitch above 0 for an empty area.
        if (pitch <= 0) return std::max<std::int64_t>(length, 1) * 100;
        // The length on the page that fills one pixel, in 0.01 twip: with 1500 units a pixel it is
        // 1500 at zoom 100 and 3000 at zoom 50.
        const std::int64_t pixel =
            document.view.unitsPerPixel() * std::int64_t{100} / std::max(document.view.zoom, 1);
        // A pitch from a tenth of a pixel on stays. A smaller one becomes its first multiple
        // beyond a pixel, so the remaining lines still lie on the grid: for a pixel of 1500, a
        // pitch of 150 stays and 149 becomes 149 * 11 = 1639.
        return pitch * 10 >= pixel ? pitch : pitch * (pixel / pitch + 1);
    };
    area.pitchX = drawn(area.pitchX, area.width);
    area.pitchY = drawn(area.pitchY, area.height);
    return area;
}

// Zoom applies to the place but not to the scroll, which therefore counts in twips as zoomed. With
// 1500 units a pixel, no scroll and no origin, the place 150000 gives pixel 100 at zoom 100 and
// 200 at zoom 200.
std::int32_t acrossPixels(const FormDocument& document, std::int64_t place) {
    const std::int64_t scroll = std::int64_t{document.view.scrollX} - document.view.originX;
    return static_cast<std::int32_t>((place * document.view.zoom / 100 - scroll * 100) /
                                     document.view.unitsPerPixel());
}

std::int32_t downPixels(const FormDocument& document, std::int64_t place) {
    return static_cast<std::int32_t>(
        (place * document.view.zoom / 100 - std::int64_t{document.view.scrollY} * 100) /
        document.view.unitsPerPixel());
}

std::int32_t drawCanvasGrid(FormDocument& document, bool onPaper) {
    // Comes before any change to the device context, since it may throw.
    const RuledArea area = ruledArea(document, false);
    const DesignerState& designer = document.designer;
    const PageTransform page = pageTransform(document.context);
    const HDC dc = document.view.targetDc;
    platform::SetROP2(dc, platform::R2_COPYPEN);
    const CanvasPen pen(dc, platform::PS_SOLID, 0, onPaper ? 0 : designer.canvasGridColour);
    if (!pen) return kCanvasNoPen;

    // Bounds the ends of a line to the canvas, not the place of the line itself. The inner max
    // keeps the upper bound from falling below 0, where std::clamp would be undefined.
    const auto within = [&](std::int32_t pixel, std::int32_t canvas) {
        if (onPaper) return pixel;
        return std::clamp(pixel, 0, std::max(twipsToPixels(canvas, document.view.targetDpi), 0));
    };
    const std::int32_t top = within(page.y(0), designer.canvasHeight);
    const std::int32_t bottom =
        within(page.y(static_cast<std::int32_t>(area.height)), designer.canvasHeight);
    // The place adds up in 0.01 twip and is turned into pixels afresh each time, so rounding does
    // not build up. A pitch of 30000 on 4500 twips gives 15 lines, the last at 420000; 450000 ends
    // the loop and is left to the edge line below.
    for (std::int64_t place = 0; place / 100 < area.width; place += area.pitchX) {
        const std::int32_t x = acrossPixels(document, place);
        canvasLine(dc, x, top, x, bottom);
    }
    const std::int32_t right = page.x(static_cast<std::int32_t>(area.width));
    canvasLine(dc, right, top, right, bottom);

    const std::int32_t from = within(page.x(0), designer.canvasWidth);
    const std::int32_t to = within(right, designer.canvasWidth);
    for (std::int64_t place = 0; place / 100 < area.height; place += area.pitchY) {
        const std::int32_t y = downPixels(document, place);
        canvasLine(dc, from, y, to, y);
    }
    // The bottom edge has its own line, also where the height is no multiple of the pitch.
    const std::int32_t last = page.y(static_cast<std::int32_t>(area.height));
    canvasLine(dc, from, last, to, last);
    return kCanvasDone;
}

std::int32_t drawSelectionMarks(FormDocument& document) {
    const SectionSlot& section = document.form.section();
    if (section.count(DRAW_LIST) == 0) return -1;
    Marks marks(document);
    for (const DrawListEntry& entry : section.drawList()) {
        const auto* record = section.record<RecordHead>(entry.obj, entry.nptr);
        if (record && record->select == 1) markObject(document, entry.obj, entry.nptr, marks);
    }
    // A field chosen by its name may be a member of a group, which that list does not have.
    const DesignerState& designer = document.designer;
    const auto* chosen =
        designer.selectionCount == 1
            ? section.record<RecordHead>(designer.selectedKind, designer.selectedIndex)
            : nullptr;
    if (chosen && chosen->select == 1 && chosen->group != 0)
        markObject(document, designer.selectedKind, designer.selectedIndex, marks);
    marks.draw();
    return kCanvasDone;
}

std::int32_t drawLineFigure(FormDocument& document, POINT from, POINT to, const FigurePen& pen) {
    return drawFigure(document, pen, [&](HDC dc, const PageTransform& page) {
        const POINT end = page.point(to.x, to.y);
        canvasLine(dc, page.x(from.x), page.y(from.y), end.x, end.y);
        platform::LineTo(dc, end.x + 1, end.y);  // the end pixel as well
    });
}

std::int32_t drawBoxFigure(FormDocument& document, POINT from, POINT to, const FigurePen& pen) {
    return drawFigure(document, pen, [&](HDC dc, const PageTransform& page) {
        const POINT a = page.point(from.x, from.y);
        const POINT b = page.point(to.x, to.y);
        // The fifth point closes the outline. Polyline uses no brush, so the inside stays
        // untouched.
        const POINT outline[] = {a, {b.x, a.y}, b, {a.x, b.y}, a};
        platform::Polyline(dc, outline, std::size(outline));
    });
}

std::int32_t drawEllipseFigure(FormDocument& document, POINT from, POINT to, const FigurePen& pen) {
    return drawFigure(document, pen, [&](HDC dc, const PageTransform& page) {
        const CanvasBrush hollow(dc, createFillBrush(document.context, 0, pen.colour));
        // Ellipse leaves out the right and bottom edge of its rectangle; the added pixel makes the
        // figure reach the place itself.
        platform::Ellipse(dc, page.x(from.x), page.y(from.y), page.x(to.x) + 1, page.y(to.y) + 1);
    });
}

std::int32_t drawArcOfFigure(FormDocument& document, POINT from, POINT to, POINT start, POINT end,
                             const FigurePen& pen) {
    return drawFigure(document, pen, [&](HDC dc, const PageTransform& page) {
        // Start and end only give directions from the centre, so they need not lie on the ellipse.
        platform::Arc(dc, page.x(from.x), page.y(from.y), page.x(to.x), page.y(to.y),
                      page.x(start.x), page.y(start.y), page.x(end.x), page.y(end.y));
    });
}

std::int32_t drawPolygonFigure(FormDocument& document, const FigurePen& pen) {
    return drawFigure(document, pen, [&](HDC dc, const PageTransform&) {
        const CanvasBrush hollow(dc, platform::GetStockObject(platform::HOLLOW_BRUSH));
        const PolygonPointBuffer& buffer = document.designer.polygon;
        // A copy, so that adding the move leaves the collected points alone and the next drawing
        // meets the same places, as taking the figure away requires.
        std::vector<POINT> points = buffer.points;
        for (POINT& point : points) {
            point.x += buffer.moveX;
            point.y += buffer.moveY;
        }
        if (!points.empty())
            drawPointFigure(document.context, std::move(points), buffer.closed == 1, buffer.curve);
    });
}

std::int32_t drawBoxSample(FormDocument& document, HDC dc, BoxSample sample) {
    if (!document.context.colourMode) {
        sample.colour = 0;
        sample.bkColour = 0xFFFFFF;
    }
    // The helpers below get the context and no device context, so targetDc is the caller's until
    // the scope ends.
    const Restored target(document.view.targetDc, dc);
    platform::SetBkMode(dc, sample.bkMode);
    platform::SetBkColor(dc, sample.bkColour);
    platform::SetROP2(dc, platform::R2_COPYPEN);
    const std::int32_t width = lineWidthToPixels(document.context, sample.lineWidth);
    // A negative line width carries the pen style: -2 gives style 2, PS_DOT. Zero means no
    // outline, a positive width a solid one.
    const std::int32_t style = sample.lineWidth < 0    ? -sample.lineWidth
                               : sample.lineWidth == 0 ? std::int32_t{platform::PS_NULL}
                                                       : std::int32_t{platform::PS_SOLID};
    const CanvasPen pen(dc, style, width, sample.colour);
    if (!pen) return kCanvasNoPen;
    const CanvasBrush brush(dc, createFillBrush(document.context, sample.fillStyle, sample.colour));

    const std::int32_t dpi = document.view.targetDpi;
    const RECT box{twipsToPixels(sample.x, dpi), twipsToPixels(sample.y, dpi),
                   twipsToPixels(sample.x + sample.width, dpi),
                   twipsToPixels(sample.y + sample.height, dpi)};
    // Rectangle too leaves out its right and bottom edge. The corner mask has no effect on this
    // branch.
    if (sample.round == 0) {
        platform::Rectangle(dc, box.left, box.top, box.right + 1, box.bottom + 1);
        return kCanvasDone;
    }
    // No corner takes more than half a side: 1440 by 720 twips halve to 720 and 360, or 1270 and
    // 635 in 0.01 mm, so a round of 1000 becomes 635.
    const std::int32_t radius = std::min({sample.round, twipsToHundredthMm(sample.width / 2),
                                          twipsToHundredthMm(sample.height / 2)});
    drawRoundedBox(document.context, box, hundredthMmToPixels(radius, dpi), sample.cornerMask);
    return kCanvasDone;
}

}  // namespace ox
