// What a designer document draws around its objects: the empty canvas, its grid, marks on the
// selection, and figures that follow the mouse. It all goes straight to the device contexts that
// the designer gave. Places are in form twips; they pass the page transform.
#pragma once

#include <cstdint>

#include "designer-engine/form_document.h"

namespace ox {

enum CanvasResult : std::int32_t {
    kCanvasDone = 0,
    kCanvasNoPen = 1,
};

void clearCanvas(FormDocument&);
// The objects of the page. The designer's device contexts keep their state. 0, or -2.
std::int32_t drawObjects(FormDocument&);
// Onto paper the canvas grid is black and ends with the page, else it also ends with the canvas.
std::int32_t drawCanvasGrid(FormDocument&, bool onPaper);
// Drawing the marks again takes them away, but for those of polygons. -1 without a drawing order.
std::int32_t drawSelectionMarks(FormDocument&);

// A pen for one figure. The modes and the background colour stay set on the device context; with
// R2_NOT drawing a figure again takes it away.
struct FigurePen {
    std::int32_t width = 0;
    std::int32_t style = 0;
    std::int32_t bkMode = 1;
    std::int32_t rop2 = 6;
    platform::COLORREF colour = 0;
    platform::COLORREF bkColour = 0;
};
std::int32_t drawLineFigure(FormDocument&, platform::POINT from, platform::POINT to,
                            const FigurePen&);
std::int32_t drawBoxFigure(FormDocument&, platform::POINT from, platform::POINT to,
                           const FigurePen&);
std::int32_t drawEllipseFigure(FormDocument&, platform::POINT from, platform::POINT to,
                               const FigurePen&);
std::int32_t drawArcOfFigure(FormDocument&, platform::POINT from, platform::POINT to,
                             platform::POINT start, platform::POINT end, const FigurePen&);
// The polygon whose points are being collected.
std::int32_t drawPolygonFigure(FormDocument&, const FigurePen&);

// A sample of a box on a device context of the caller's, without zoom or scrolling.
struct BoxSample {
    std::int32_t x = 0;
    std::int32_t y = 0;
    std::int32_t width = 0;
    std::int32_t height = 0;
    std::int32_t lineWidth = 0;
    std::int32_t bkMode = 1;
    std::int32_t fillStyle = 0;
    std::int32_t round = 0;  // 0.01 mm
    std::int32_t cornerMask = 0;
    platform::COLORREF colour = 0;
    platform::COLORREF bkColour = 0xFFFFFF;
};
std::int32_t drawBoxSample(FormDocument&, platform::HDC, BoxSample);

// So many pixels of a usual screen on the canvas and its rulers.
std::int32_t screenPixels(const FormDocument&, std::int32_t pixels);

// Holds a pen on a device context for the length of a scope.
class CanvasPen {
  public:
    CanvasPen(platform::HDC dc, std::int32_t style, std::int32_t width, platform::COLORREF colour);
    ~CanvasPen();
    CanvasPen(const CanvasPen&) = delete;
    CanvasPen& operator=(const CanvasPen&) = delete;
    explicit operator bool() const { return pen_ != 0; }

  private:
    platform::HDC dc_;
    platform::HPEN pen_;
    platform::HGDIOBJ previous_ = 0;
};
void canvasLine(platform::HDC, std::int32_t x1, std::int32_t y1, std::int32_t x2, std::int32_t y2);

// The part of the page that has the canvas grid, or rulers beside it, with its pitch.
struct RuledArea {
    std::int64_t width;
    std::int64_t height;
    std::int64_t pitchX;  // 0.01 twip
    std::int64_t pitchY;
    std::int32_t pitchIndexX;
    std::int32_t pitchIndexY;
};
// Throws without a resolution.
RuledArea ruledArea(const FormDocument&, bool forRulers);
// Device pixels of a place across or down, in 0.01 twip. Only the first knows an origin.
std::int32_t acrossPixels(const FormDocument&, std::int64_t place);
std::int32_t downPixels(const FormDocument&, std::int64_t place);

}  // namespace ox
