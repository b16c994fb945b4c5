/*
 * Paints the frame and inner lines of a grid as raised bands. Each line becomes a filled face with
 * a dark strip to its right and below and a light one to its left and above. bandSizes picks the
 * sizes by frame kind, BandPainter turns them into device pixels, and drawBands converts the edges
 * and paints in three passes: faces, shadows, lights. A colour must be chosen before anything is
 * filled.
 */
#include "engine/objects/grid_bands.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/paint/figures.h"
#include "engine/pdf/pdf_writer.h"

namespace ox {

using platform::COLORREF;
using platform::RECT;

BandSizes bandSizes(std::int32_t frameKind) {
    constexpr BandSizes kSizes[] = {{1, 1, 30, 30}, {2, 1, 60, 30},  {2, 2, 60, 60},
                                    {3, 2, 90, 60}, {4, 2, 120, 60}, {4, 3, 120, 90}};
    if (frameKind > 11) return {1, 1, 0, 30};
    // Kinds 0 to 5 and 6 to 11 share the same six sizes, so 7 gives the second entry. A negative
    // kind counts as 0, and those above 11 have the size returned before.
    return kSizes[std::max(frameKind, 0) % 6];
}

namespace {

class BandPainter {
  public:
    BandPainter(OutputContext& context, const BandSizes& sizes)
        : context_(context), noPen_(context, platform::GetStockObject(platform::NULL_PEN)) {
        const auto pixels = [&](std::int32_t factor) {
            const std::int32_t dpi =
                context.outputKind == OutputKind::kPdf ? 144 : context.view.targetDpi;
            // One unit is 30 hundredths of a millimetre, and an inch has 2540. For PDF, 2540000 /
            // 144 is 17638 in whole numbers, so a factor of 4 gives 120000 / 17638 = 6.8, rounded
            // to 7 pixels.
            double width = dpi > 0 ? 30.0 * factor * 1000 / (2540000 / dpi) : 0;
            if (context.outputKind != OutputKind::kPdf) width = width * context.view.zoom / 100;
            // At least one pixel, so that a band does not vanish at a small zoom or a dpi of 0.
            return std::max(static_cast<std::int32_t>(std::lround(width)), 1);
        };
        strip_ = pixels(sizes.strip);
        const std::int32_t band = pixels(sizes.band);
        // Taking the rest for the inside loses no pixel of an odd width: 7 becomes 3 and 4.
        outside_ = band / 2;
        inside_ = band - outside_;
    }

    void colour(COLORREF colour) {
        // The old brush is let go before the next is selected, so that selections are undone in
        // the right order.
        brush_.reset();
        brush_ = std::make_unique<SelectedObject>(context_, platform::CreateSolidBrush(colour));
        if (PdfWriter* pdf = pdfOf(context_)) {
            pdf->setPen(kNoPdfPen);
            pdf->setFill({1, colour});
        }
    }

    void fill(std::int32_t left, std::int32_t top, std::int32_t right, std::int32_t bottom) {
        // In narrow cells the bands can meet or overlap, leaving nothing between them to fill.
        if (right <= left || bottom <= top) return;
        drawBox(context_, {left, top, right, bottom});
    }

    std::int32_t strip_;
    std::int32_t outside_;  // parts of a band on either side of its line
    std::int32_t inside_;

  private:
    OutputContext& context_;
    SelectedObject noPen_;
    std::unique_ptr<SelectedObject> brush_;
};

}  // namespace

void drawBands(OutputContext& context, const GridLayout& layout, const GridEdges& edges) {
    constexpr COLORREF kShadow = 0x808080, kWhite = 0xFFFFFF;
    // The split matches bandSizes: kinds up to 5 have white faces with grey lights, those above
    // green faces with white lights.
    const bool plain = layout.frameLine <= 5;
    const COLORREF face = plain ? kWhite : 0x278A09;
    const COLORREF light = plain ? 0xC0C0C0 : kWhite;

    const PageTransform page = pageTransform(context);
    const RECT line{page.x(edges.box.left), page.y(edges.box.top), page.x(edges.box.right),
                    page.y(edges.box.bottom)};
    BandPainter painter(context, bandSizes(layout.frameLine));
    const std::int32_t u = painter.strip_, a = painter.outside_, b = painter.inside_;
    // With a band of 7 and a frame line at x = 100, the left band runs from 97 to 104.
    const RECT outer{line.left - a, line.top - a, line.right + a, line.bottom + a};
    const RECT inner{line.left + b, line.top + b, line.right - b, line.bottom - b};

    std::vector<std::int32_t> ys, xs;
    // A line kind of 0 gets no band. Without row bands, those of the columns run through unbroken.
    if (edges.horizontalLine != 0)
        for (const std::int32_t y : edges.horizontal) ys.push_back(page.y(y));
    if (edges.verticalLine != 0)
        for (const std::int32_t x : edges.vertical) xs.push_back(page.x(x));
    // Column bands stop at the row bands that cross them.
    const auto eachPiece = [&](auto&& paint) {
        // Needs ys in ascending order. With inner from 10 to 100, a row band at 50, a = 3 and b =
        // 4, the pieces are 10 to 47 and 54 to 100.
        std::int32_t top = inner.top;
        for (const std::int32_t y : ys) {
            paint(top, y - a);
            top = y + b;
        }
        paint(top, inner.bottom);
    };

    painter.colour(face);
    painter.fill(outer.left, outer.top, outer.right, inner.top);
    painter.fill(outer.left, inner.bottom, outer.right, outer.bottom);
    painter.fill(outer.left, inner.top, inner.left, inner.bottom);
    painter.fill(inner.right, inner.top, outer.right, inner.bottom);
    for (const std::int32_t y : ys) painter.fill(inner.left, y - a, inner.right, y + b);
    for (const std::int32_t x : xs)
        eachPiece([&](std::int32_t top, std::int32_t bottom) {
            painter.fill(x - a, top, x + b, bottom);
        });

    // Painted after the faces. The strips inside the frame lie over the cells, the outer two
    // beyond the frame.
    painter.colour(kShadow);
    painter.fill(inner.left, inner.top, inner.right, inner.top + u);
    painter.fill(inner.left, inner.top, inner.left + u, inner.bottom);
    painter.fill(outer.left, outer.bottom, outer.right + u, outer.bottom + u);
    painter.fill(outer.right, outer.top, outer.right + u, outer.bottom + u);
    for (const std::int32_t y : ys) painter.fill(inner.left, y + b, inner.right, y + b + u);
    for (const std::int32_t x : xs)
        eachPiece([&](std::int32_t top, std::int32_t bottom) {
            painter.fill(x + b, top, x + b + u, bottom);
        });

    painter.colour(light);
    painter.fill(outer.left - u, outer.top - u, outer.right, outer.top);
    painter.fill(outer.left - u, outer.top - u, outer.left, outer.bottom);
    // Starting u further in leaves the ends of the shadow strips at the left and top visible in
    // the corners.
    painter.fill(inner.left + u, inner.bottom - u, inner.right, inner.bottom);
    painter.fill(inner.right - u, inner.top + u, inner.right, inner.bottom);
    for (const std::int32_t y : ys) painter.fill(inner.left + u, y - a - u, inner.right, y - a);
    for (const std::int32_t x : xs)
        eachPiece([&](std::int32_t top, std::int32_t bottom) {
            // The first u pixels of each piece belong to the shadow of the band above, so the
            // light starts below them.
            painter.fill(x - a - u, top + u, x - a, bottom);
        });
}

}  // namespace ox
