// How the drawers, the device layer and the job core reach the PDF writer of a PDF job. Only a job
// of that output kind may call these. Coordinates are device units of 1/144 inch unless told.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

#include "engine/pdf/dib.h"
#include "platform/types.h"

namespace ox {

struct OutputContext;

// The job's writer, which lives as long as its context.
int pdfCreate(OutputContext& context);

// Settings; ids as for PdfWriter::setInfoString. Sizes are in points.
int pdfSetFontMode(OutputContext& context, int mode);
int pdfSetPageSize(OutputContext& context, int width, int height);
int pdfSetInfoString(OutputContext& context, int id, std::string_view text);
int pdfEmbedFont(OutputContext& context, std::string_view face);  // "*" for all; -1: cannot be

// The document and its pages.
int pdfStartDoc(OutputContext& context, std::string_view documentName);
int pdfStartPage(OutputContext& context);
int pdfBeginPageContent(OutputContext& context);
int pdfSetPageTitle(OutputContext& context, std::u16string_view title);
int pdfEndPageContent(OutputContext& context);
int pdfEndPage(OutputContext& context);
int pdfEndDoc(OutputContext& context);
// The document's size with the zero byte that ends it, and its bytes when a buffer is given.
// 0 while the document has not ended.
std::int64_t pdfBuildDocument(OutputContext& context, char* buffer);

// Graphics state.
int pdfSetLineWidth(OutputContext& context, int width100);  // hundredths of a device unit
int pdfSetDash(OutputContext& context, int penStyle);       // 0 solid, 1 to 4 dashed, 5 no pen
int pdfSetLineCap(OutputContext& context, int cap);         // 0 round, 1 square, 2 flat
int pdfSetLineJoin(OutputContext& context, int join);       // 0 round, 1 miter, 2 bevel
int pdfSetPenColor(OutputContext& context, platform::COLORREF colour);
int pdfSetBrushColor(OutputContext& context, platform::COLORREF colour);
int pdfSetTextColor(OutputContext& context, platform::COLORREF colour);
int pdfSetBkColor(OutputContext& context, platform::COLORREF colour);
int pdfSetBkMode(OutputContext& context, int mode);  // 1 transparent, 2 opaque, else -1
int pdfSetFillStyle(OutputContext& context, int fillStyle);
int pdfSetArcDirection(OutputContext& context, int direction);  // 1 counter-clockwise
int pdfSetTextOutline(OutputContext& context, int hollow);
// Nothing is painted outside the rectangle until pdfEndClip. Pens, brushes and fonts that were set
// in between have to be set again.
int pdfBeginClip(OutputContext& context, const platform::RECT& rect);
int pdfEndClip(OutputContext& context);

// Lines collect in a path that the caller paints.
int pdfBeginPath(OutputContext& context);
int pdfMoveTo(OutputContext& context, int x, int y);
int pdfLineTo(OutputContext& context, int x, int y);
int pdfStrokePath(OutputContext& context);
int pdfStrokeAndFillPath(OutputContext& context);

// Shapes paint at once, but for the two Bézier calls and an arc that continues the path.
int pdfRectangle(OutputContext& context, int left, int top, int right, int bottom);
int pdfRectangle100(OutputContext& context, int left, int top, int right, int bottom);
int pdfRectangle1000(OutputContext& context, int left, int top, int right, int bottom);
int pdfEllipse(OutputContext& context, int left, int top, int right, int bottom);
int pdfArc(OutputContext& context, int kind, int continuing, int left, int top, int right,
           int bottom, int startX, int startY, int endX, int endY);  // 1 arc, 2 pie, 3 chord
int pdfPolygon(OutputContext& context, const platform::POINT* points, int count);
int pdfPolyline(OutputContext& context, const platform::POINT* points, int count);
int pdfPolyBezier(OutputContext& context, const platform::POINT* points, int count);
int pdfPolyBezierTo(OutputContext& context, const platform::POINT* points, int count);

// Text. The height is in tenths of a point, the angle in degrees. -1 from pdfSelectFont: the face
// had to be embedded and cannot be.
int pdfSelectFont(OutputContext& context, platform::HDC dc, std::string_view face, int height,
                  int italic, int bold, int widthPercent, int angle);
// One character, whole: both units of a surrogate pair. -1 when the embedded face lacks it, and
// `failed` tells which.
int pdfTextOutW(OutputContext& context, double x, double y, std::u16string_view character,
                char16_t& failed);
// A multibyte text in the plain style, each character advanced by its width on the device context.
int pdfTextOutByChars(OutputContext& context, platform::HDC dc, int x, int y,
                      std::string_view text);

// Pictures: 1 placed, -2 not supported. The same picture under the same name is stored once.
int pdfDrawDib(OutputContext& context, std::string_view name, int x, int y, int width, int height,
               const Dib& dib, std::uint32_t rasterOperation);

}  // namespace ox
