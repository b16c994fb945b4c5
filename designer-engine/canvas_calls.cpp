// The calls that draw on the canvas and its rulers.
#include "designer-engine/call.h"
#include "designer-engine/canvas.h"
#include "designer-engine/rulers.h"
#include "engine/form/units.h"
#include "engine/paint/object_clip.h"

using namespace ox;

namespace {

// The braces fill FigurePen by position. Its first four members share one type, so changing their
// order in the struct would still compile and mix them up.
FigurePen figurePen(std::int32_t width, std::int32_t style, std::int32_t bkMode, std::int32_t rop2,
                    std::int32_t colour, std::int32_t bkColour) {
    return {width,
            style,
            bkMode,
            rop2,
            static_cast<platform::COLORREF>(colour),
            static_cast<platform::COLORREF>(bkColour)};
}

}  // namespace

// withDocument turns the form number into the document and answers kFault when there is none;
// otherwise the result of drawObjects goes to the caller as it is.
OX_API std::int32_t blyDrawAllObj(std::int32_t form) {
    return withDocument(form, drawObjects);
}

// clearCanvas gives no result, so a document that is found answers kDone, also when it has no
// device context to clear.
OX_API std::int32_t blyClearPicture(std::int32_t form) {
    return withDocument(form, [](FormDocument& document) {
        clearCanvas(document);
        return kDone;
    });
}

// Mode 1 draws for paper; any other value draws for the canvas and within its bounds.
OX_API std::int32_t blyDrawGrid(std::int32_t form, std::int32_t mode) {
    return withDocument(
        form, [&](FormDocument& document) { return drawCanvasGrid(document, mode == 1); });
}

// Works as a switch for inverted marks: a second call takes them away, provided that selection,
// view and picture have not changed in between.
OX_API std::int32_t blyObjectsDrawSelectBox(std::int32_t form) {
    return withDocument(form, drawSelectionMarks);
}

// The clip stays in the context and bounds later drawing of objects until another is put. A
// rectangle of zeros lifts it.
OX_API std::int32_t blyPutClipInfo(std::int32_t form, std::int32_t x, std::int32_t y,
                                   std::int32_t width, std::int32_t height) {
    return withDocument(form, [&](FormDocument& document) {
        clipCanvas(document.context, x, y, width, height);
        return kDone;
    });
}

// colourIndex is the index of a system colour, such as COLOR_BTNFACE, and not a colour value.
OX_API std::int32_t blyDrawHruler(std::int32_t form, std::int32_t colourIndex) {
    return withDocument(
        form, [&](FormDocument& document) { return drawHorizontalRuler(document, colourIndex); });
}

OX_API std::int32_t blyDrawVruler(std::int32_t form, std::int32_t colourIndex) {
    return withDocument(
        form, [&](FormDocument& document) { return drawVerticalRuler(document, colourIndex); });
}

// With rop2 at 6, R2_NOT, the same call again removes the cursor, so the old place has to be drawn
// once more before the new one.
OX_API std::int32_t blyDrawRulerLine(std::int32_t form, std::int32_t x, std::int32_t y,
                                     std::int32_t width, std::int32_t style, std::int32_t bkMode,
                                     std::int32_t rop2, std::int32_t colour,
                                     std::int32_t bkColour) {
    return withDocument(form, [&](FormDocument& document) {
        return drawRulerCursor(document, {x, y},
                               figurePen(width, style, bkMode, rop2, colour, bkColour));
    });
}

// Both ends are in form twips and pass the page transform, so the caller does not apply zoom or
// scroll.
OX_API std::int32_t blyDrawSingleLine(std::int32_t form, std::int32_t x1, std::int32_t y1,
                                      std::int32_t x2, std::int32_t y2, std::int32_t width,
                                      std::int32_t style, std::int32_t bkMode, std::int32_t rop2,
                                      std::int32_t colour, std::int32_t bkColour) {
    return withDocument(form, [&](FormDocument& document) {
        return drawLineFigure(document, {x1, y1}, {x2, y2},
                              figurePen(width, style, bkMode, rop2, colour, bkColour));
    });
}

// Takes two opposite corners, not a corner and a size.
OX_API std::int32_t blyDrawSingleBox(std::int32_t form, std::int32_t x1, std::int32_t y1,
                                     std::int32_t x2, std::int32_t y2, std::int32_t width,
                                     std::int32_t style, std::int32_t bkMode, std::int32_t rop2,
                                     std::int32_t colour, std::int32_t bkColour) {
    return withDocument(form, [&](FormDocument& document) {
        return drawBoxFigure(document, {x1, y1}, {x2, y2},
                             figurePen(width, style, bkMode, rop2, colour, bkColour));
    });
}

// The two places are opposite corners of the rectangle around the ellipse.
OX_API std::int32_t blyDrawSingleCircle(std::int32_t form, std::int32_t x1, std::int32_t y1,
                                        std::int32_t x2, std::int32_t y2, std::int32_t width,
                                        std::int32_t style, std::int32_t bkMode, std::int32_t rop2,
                                        std::int32_t colour, std::int32_t bkColour) {
    return withDocument(form, [&](FormDocument& document) {
        return drawEllipseFigure(document, {x1, y1}, {x2, y2},
                                 figurePen(width, style, bkMode, rop2, colour, bkColour));
    });
}

// The rectangle of the whole ellipse comes first, then start and end. The arc runs
// counterclockwise by default: from the middle of the right side to that of the left it is the
// upper half.
OX_API std::int32_t blyDrawSingleArc(std::int32_t form, std::int32_t x1, std::int32_t y1,
                                     std::int32_t x2, std::int32_t y2, std::int32_t startX,
                                     std::int32_t startY, std::int32_t endX, std::int32_t endY,
                                     std::int32_t width, std::int32_t style, std::int32_t bkMode,
                                     std::int32_t rop2, std::int32_t colour,
                                     std::int32_t bkColour) {
    return withDocument(form, [&](FormDocument& document) {
        return drawArcOfFigure(document, {x1, y1}, {x2, y2}, {startX, startY}, {endX, endY},
                               figurePen(width, style, bkMode, rop2, colour, bkColour));
    });
}

// Takes no places: the points come from the polygon buffer of the document, which
// blyPushPolygonPoint fills beforehand.
OX_API std::int32_t blyDrawSinglePolygon(std::int32_t form, std::int32_t width, std::int32_t style,
                                         std::int32_t bkMode, std::int32_t rop2,
                                         std::int32_t colour, std::int32_t bkColour) {
    return withDocument(form, [&](FormDocument& document) {
        return drawPolygonFigure(document, figurePen(width, style, bkMode, rop2, colour, bkColour));
    });
}

// Draws on the caller's device context instead of the canvas. Measures pass through nearForm,
// while modes, mask and colours go on as they are. The values fill BoxSample by position, so their
// order has to match the struct.
OX_API std::int32_t blyDrawFillBox(std::int32_t form, std::int32_t dc, std::int32_t x,
                                   std::int32_t y, std::int32_t width, std::int32_t height,
                                   std::int32_t lineWidth, std::int32_t bkMode,
                                   std::int32_t fillStyle, std::int32_t round,
                                   std::int32_t cornerMask, std::int32_t colour,
                                   std::int32_t bkColour) {
    return withDocument(form, [&](FormDocument& document) {
        return drawBoxSample(
            document, dc,
            {nearForm(x), nearForm(y), nearForm(width), nearForm(height), nearForm(lineWidth),
             bkMode, fillStyle, nearForm(round), cornerMask,
             static_cast<platform::COLORREF>(colour), static_cast<platform::COLORREF>(bkColour)});
    });
}
