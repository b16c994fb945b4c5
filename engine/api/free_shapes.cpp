#include "engine/api/free_shapes.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <vector>

#include "engine/job/free_attributes.h"
#include "engine/job/page_cycle.h"
#include "engine/job/token_list.h"
#include "engine/job/units.h"
#include "engine/output/device.h"
#include "engine/output/pdf_calls.h"
#include "engine/output/shadow_page.h"
#include "engine/render/draw_state.h"
#include "engine/render/figures.h"

namespace ox {

using platform::POINT;
using platform::RECT;

namespace {

constexpr std::int32_t kLastPdfFill = 11;  // the writer has no patterns beyond the hatches
constexpr std::size_t kLongestNumber = 10;

POINT toDevice(const OutputContext& context, std::int32_t x, std::int32_t y) {
    return pageTransform(context).point(hundredthMmToTwips(x), hundredthMmToTwips(y));
}

// The flag must not outlive its shape, whatever happens while it is drawn.
class PdfCapture {
  public:
    PdfCapture(OutputContext& context, bool on) : context_(context) {
        if (on) context_.pdfCapture = 1;
    }
    ~PdfCapture() { context_.pdfCapture = 0; }
    PdfCapture(const PdfCapture&) = delete;
    PdfCapture& operator=(const PdfCapture&) = delete;

  private:
    OutputContext& context_;
};

// Draws a shape that may be filled: selects what the attributes say, calls draw and brings the
// shape to a printer or PDF that cannot show its fill. box is in device pixels.
template <typename Draw>
std::int32_t drawFilled(OutputContext& context, ObjectKind kind, const RECT& box, bool closed,
                        FreeStyle style, Draw draw) {
    const platform::HDC dc = context.targetDc;
    const FreeAttributes& attributes = context.attributes;
    const bool isPdf = context.outputKind == OutputKind::kPdf;
    const bool inBackColour =
        style == FreeStyle::kExtended && attributes.fillPattern == kSolidInBackColour;
    const std::int32_t fill =
        attributes.fillPattern == kSolidInBackColour ? 1 : attributes.fillPattern;

    const PdfCapture capture(context, isPdf && fill > kLastPdfFill);
    beginObjectRaster(context, kind, fill, closed, nullptr);
    applyDrawAttributes(context);

    std::optional<SelectedObject> pen;
    if (!attributes.outline) pen.emplace(context, dc, platform::GetStockObject(platform::NULL_PEN));
    std::optional<SelectedObject> brush;
    if (inBackColour) brush.emplace(context, dc, platform::CreateSolidBrush(attributes.bkColour));
    if (isPdf) {
        const platform::COLORREF fore = context.colourMode ? attributes.textColour : 0;
        pdfSetLineJoin(context, 0);
        pdfSetBrushColor(context, inBackColour ? attributes.bkColour : fore);
        pdfSetPenColor(context, fore);
        if (!attributes.outline) pdfSetDash(context, platform::PS_NULL);
    }
    if (fill >= kFirstTexture) devSetBrushOrgEx(context, dc, box.left, box.top);

    const std::int32_t result = draw();

    if (context.vectorObject == 0 || context.pdfCapture) {
        const std::int32_t line =
            attributes.outline ? hundredthMmToPixels(attributes.lineWidth, context.targetDpi) : 0;
        growDirtyRect(context, std::min(box.left, box.right), std::min(box.top, box.bottom),
                      std::abs(box.right - box.left) + 1, std::abs(box.bottom - box.top) + 1,
                      line * context.zoom / 100 + 1);
    }
    const std::int32_t flushed = flushDirtyRect(context);
    return result ? result : flushed;
}

// "x,y,x,y,..." with numbers of up to ten characters; a number without its partner is left out.
std::optional<std::vector<POINT>> readPoints(std::string_view text) {
    const TokenList numbers(std::string(text), ',');
    std::vector<POINT> points;
    for (std::size_t i = 0; i < numbers.size(); ++i) {
        if (numbers[i].size() > kLongestNumber) return std::nullopt;
        if (i % 2) points.push_back({nearPage(numbers.number(i - 1)), nearPage(numbers.number(i))});
    }
    return points;
}

std::int32_t drawCurve(OutputContext& context, std::span<const POINT> points, bool closed) {
    const platform::HDC dc = context.targetDc;
    const std::vector<POINT> curve = smoothCurve(points, closed);
    if (closed) {
        devBeginPath(context, dc);
        devPolyBezier(context, dc, curve);
        devEndPath(context, dc);
        devStrokeAndFillPath(context, dc);
        return kOk;
    }
    if (!devPolyBezier(context, dc, curve)) return kCurveNotDrawn;
    if (context.outputKind == OutputKind::kPdf && !context.pdfCapture) pdfStrokePath(context);
    return kOk;
}

}  // namespace

RECT devicePixels(const OutputContext& context, const FreeBox& box) {
    const POINT start = toDevice(context, box.sx, box.sy);
    const POINT end = toDevice(context, box.ex, box.ey);
    return {start.x, start.y, end.x, end.y};
}

FreeBox orderedCorners(const FreeBox& box) {
    return {std::min(box.sx, box.ex), std::min(box.sy, box.ey), std::max(box.sx, box.ex),
            std::max(box.sy, box.ey)};
}

std::int32_t drawFreeLine(OutputContext& context, const FreeBox& line) {
    if (const std::int32_t error = ensurePageOpen(context)) return error;
    context.vectorObject = 1;
    applyDrawAttributes(context);
    const RECT box = devicePixels(context, line);
    if (!devMoveToEx(context, context.targetDc, box.left, box.top) ||
        !devLineTo(context, context.targetDc, box.right, box.bottom))
        return kLineNotDrawn;
    if (context.outputKind == OutputKind::kPdf) pdfStrokePath(context);
    return kOk;
}

std::int32_t drawFreeBox(OutputContext& context, FreeBox box, std::int32_t radius,
                         std::int32_t corners, FreeStyle style) {
    if (const std::int32_t error = ensurePageOpen(context)) return error;
    if (style == FreeStyle::kPlain) box = orderedCorners(box);
    const RECT pixels = devicePixels(context, box);
    return drawFilled(context, BOX2, pixels, true, style, [&]() -> std::int32_t {
        if (radius > 0 && corners != 0) {
            const std::int32_t share = style == FreeStyle::kPlain ? 1 : 2;
            const std::int32_t shortest = std::min((box.ex - box.sx) / share,  //
                                                   (box.ey - box.sy) / share);
            drawRoundedBox(context, pixels,
                           hundredthMmToPixels(std::min(radius, shortest), context.targetDpi) *
                               context.zoom / 100,
                           corners);
            return kOk;
        }
        // The PDF writer draws the right and bottom edge of a box, a device leaves them out.
        const int edge = context.outputKind == OutputKind::kPdf && !context.pdfCapture ? 0 : 1;
        return devRectangle(context, context.targetDc, pixels.left, pixels.top, pixels.right + edge,
                            pixels.bottom + edge)
                   ? kOk
                   : kBoxNotDrawn;
    });
}

std::int32_t drawFreeEllipse(OutputContext& context, FreeBox box, FreeStyle style) {
    if (const std::int32_t error = ensurePageOpen(context)) return error;
    if (style == FreeStyle::kPlain) box = orderedCorners(box);
    const RECT pixels = devicePixels(context, box);
    return drawFilled(context, CIRCLE2, pixels, true, style, [&]() -> std::int32_t {
        return devEllipse(context, context.targetDc, pixels.left, pixels.top, pixels.right,
                          pixels.bottom)
                   ? kOk
                   : kEllipseNotDrawn;
    });
}

std::int32_t drawFreeArc(OutputContext& context, FreeBox box, POINT start, POINT end,
                         std::int32_t mode) {
    if (mode < 1 || mode > 3) return kBadArgument;
    if (const std::int32_t error = ensurePageOpen(context)) return error;
    const RECT pixels = devicePixels(context, orderedCorners(box));
    return drawFilled(context, ARC2, pixels, mode != 1, FreeStyle::kPlain, [&]() -> std::int32_t {
        constexpr decltype(&devArc) kCalls[] = {devArc, devPie, devChord};
        return kCalls[mode - 1](context, context.targetDc, pixels,
                                toDevice(context, start.x, start.y),
                                toDevice(context, end.x, end.y))
                   ? kOk
                   : kArcNotDrawn;
    });
}

std::int32_t drawFreePolygon(OutputContext& context, std::int32_t close, std::int32_t mode,
                             std::string_view text) {
    if (const std::int32_t error = ensurePageOpen(context)) return error;
    if (mode < 0 || mode > 1 || close < 0 || close > 1) return kBadArgument;
    auto points = readPoints(text);
    if (!points || points->size() < 3) return kBadArgument;
    for (POINT& point : *points) point = toDevice(context, point.x, point.y);
    const auto [left, right] = std::ranges::minmax(*points, {}, &POINT::x);
    const auto [top, bottom] = std::ranges::minmax(*points, {}, &POINT::y);
    const RECT box{left.x, top.y, right.x, bottom.y};

    return drawFilled(context, POLYGON2, box, close == 1, FreeStyle::kPlain, [&]() -> std::int32_t {
        const platform::HDC dc = context.targetDc;
        if (mode == 0) return drawCurve(context, *points, close == 1);
        if (close == 1) return devPolygon(context, dc, *points) ? kOk : kPolygonNotDrawn;
        return devPolyline(context, dc, *points) ? kOk : kPolylineNotDrawn;
    });
}

}  // namespace ox
