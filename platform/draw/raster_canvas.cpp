/*
 * Paints shapes straight into a buffer of pixels, each call with a Clip and Inks made from the
 * device state. The fill comes first and the line on top. Solid pens of one pixel get their own
 * code for rectangles and ellipses, which paints no pixel twice, since operations such as
 * R2_XORPEN would undo themselves; dashed ones go through PixelLine, and wide pens are stroked as
 * outlines. The drawing methods return true also when nothing is visible.
 */
#include "platform/draw/raster_canvas.h"

#include <cmath>
#include <new>

#include "platform/draw/coverage.h"
#include "platform/draw/ink.h"
#include "platform/draw/pixel_line.h"
#include "platform/page_sheet.h"

namespace platform::inline oxlayer {
namespace {

// The inks of a pen: of its line, and of the gaps of a dashed one-pixel line in opaque mode.
class PenInk {
  public:
    // Members are set up in the order of their declaration: pen_ before the ink that takes its
    // colour, and the inks before their painters.
    PenInk(const PixelView& target, const Clip& clip, const DcState& state)
        : pen_(state.pen()),
          lineInk_(target, pen_.colour, state.rop2),
          gapInk_(target, state.bkColour, state.rop2),
          line_(target, clip, lineInk_),
          gaps_(target, clip, gapInk_),
          opaque_(state.bkMode == OPAQUE),
          dashDpi_(state.dashDpi) {}

    void stroke(const Outline& outline) const {
        // Only pens of one pixel paint their gaps; a wide one is stroked with the line's ink
        // alone.
        if (pen_.isCosmetic())
            pixelLine().outline(outline);
        else
            strokeOutline(line_, outline, pen_, dashDpi_);
    }
    PixelLine pixelLine() const {
        // The result refers to the painters in here and is given dashes_ to hold the pattern, so
        // this object must outlive it. In transparent mode the null pointer leaves the ground in
        // the gaps.
        return {line_, opaque_ ? &gaps_ : nullptr, pen_.dashes(dashDpi_, dashes_)};
    }
    const Painter& painter() const { return line_; }

  private:
    const Pen& pen_;
    const Ink lineInk_;
    const Ink gapInk_;
    const Painter line_;
    const Painter gaps_;
    const bool opaque_;
    const int dashDpi_;
    mutable std::array<int, 6> dashes_{};
};

// The pixels of an ellipse row by row: those whose centres lie inside, and in each row at least the
// middle. Mirrored by its making, so that the four quarters are alike.
class EllipseRows {
  public:
    explicit EllipseRows(const RECT& box)
        : box_(box), width_(widthOf(box)), height_(heightOf(box)) {}

    // First column of the row; the last is its mirror image.
    int first(int y) const {
        // Height of the row's centre, from -1 at the top to 1 at the bottom. The row must lie in
        // the box, or the root below is of a negative number.
        const double centre = (2.0 * (y - box_.top) + 1) / height_ - 1;
        const double half = width_ / 2.0 * std::sqrt(1 - centre * centre);
        // In a box of 10 by 10 the top row has half a width of 2.18, so the inset is 3 and columns
        // 3 to 6 are painted. The limit keeps the middle: 4 wide and 100 high, the top row would
        // get an inset of 2 and is held at 1.
        const int inset = static_cast<int>(std::ceil(width_ / 2.0 - half - 0.5));
        return box_.left + std::min(inset, (width_ - 1) / 2);
    }
    int mirror(int x) const { return box_.right - 1 - (x - box_.left); }

  private:
    const RECT box_;
    const int width_;
    const int height_;
};

}  // namespace

// The view is read from pixels_, as the parameter has been moved from by then. Without a buffer it
// is an empty view, for which change() returns false.
RasterCanvas::RasterCanvas(std::shared_ptr<PixelBuffer> pixels)
    : pixels_(std::move(pixels)),
      target_(pixels_ ? pixels_->view : PixelView{}),
      part_(target_.box()) {}

bool RasterCanvas::outline(const DcState& state, const Outline& outline, bool fill, bool stroke) {
    const Clip clip(target_, state, part_);
    if (clip.isEmpty()) return true;
    if (fill && state.brush().fill != Brush::Fill::none) {
        const Ink ink(target_, state, state.brush(), state.rop2);
        // The fill goes before the stroke, so that the line covers its edge.
        fillOutline({target_, clip, ink}, outline, state.polyFillMode);
    }
    if (stroke && !state.pen().isNull()) PenInk(target_, clip, state).stroke(outline);
    return true;
}

bool RasterCanvas::fillRect(const DcState& state, const RECT& rect, const Brush& brush, int rop2) {
    const Clip clip(target_, state, part_);
    if (isEmpty(intersection(rect, clip.box()))) return true;
    const Ink ink(target_, state, brush, rop2);
    Painter(target_, clip, ink).rect(rect);
    return true;
}

bool RasterCanvas::change(const DcState& state, const PageChange& change) {
    if (!target_.data) return false;
    if (isEmpty(intersection(change.part, part_))) return true;
    // Deletes the context on every way out, also when draw() throws.
    struct PageDc {
        const HDC dc;
        ~PageDc() { DeleteDC(dc); }
    } const page{openDc(std::make_unique<RasterCanvas>(target_), DeviceInfo{})};
    if (!page.dc) throw std::bad_alloc();  // or the change would be missing unnoticed
    // The drawing starts from a copy of the state, so what it changes there does not come back to
    // the caller's.
    findDc(page.dc)->state = state;
    change.draw(page.dc, intersection(change.part, part_));
    return true;
}

bool RasterCanvas::polyline(const DcState& state, std::span<const POINT> points) {
    const Pen& pen = state.pen();
    if (!pen.isCosmetic()) return Canvas::polyline(state, points);
    const Clip clip(target_, state, part_);
    if (clip.isEmpty() || pen.isNull()) return true;
    const PenInk ink(target_, clip, state);
    // One PixelLine serves all segments, so the dashes run on round the corners. Each segment
    // leaves its end pixel to the next, so joints are painted once, and the last point stays
    // unpainted.
    PixelLine line = ink.pixelLine();
    for (std::size_t i = 1; i < points.size(); ++i) line.line(points[i - 1], points[i]);
    return true;
}

bool RasterCanvas::rectangle(const DcState& state, const RECT& rect) {
    const Pen& pen = state.pen();
    const Clip clip(target_, state, part_);
    const RECT frame = insideFrame(rect, pen);
    // A null pen leaves the fill to end where the outline's centre would run. Under a pen of one
    // pixel lies no fill, which tells where the raster operation reads the screen.
    const bool thin = pen.isCosmetic() && !pen.isNull();
    // `thin` counts as 0 or 1. A frame of 10 by 6 is filled in columns 1 to 8 and rows 1 to 4
    // under a thin pen, and from column 0 and row 0 under any other.
    const RECT inside{frame.left + thin, frame.top + thin, frame.right - 1, frame.bottom - 1};
    if (state.brush().fill != Brush::Fill::none && !isEmpty(intersection(inside, clip.box()))) {
        const Ink ink(target_, state, state.brush(), state.rop2);
        Painter(target_, clip, ink).rect(inside);
    }
    if (clip.isEmpty() || pen.isNull()) return true;
    const PenInk ink(target_, clip, state);
    if (!thin || pen.isDashed()) {
        ink.stroke(rectangleOutline(frame));
        return true;
    }
    const Painter& line = ink.painter();
    // The top and bottom take the corners and the sides run between them, so no pixel is painted
    // twice. With a height or width of 1 the opposite edges are the same and one is left out.
    line.rect({frame.left, frame.top, frame.right, frame.top + 1});
    if (heightOf(frame) == 1) return true;
    line.rect({frame.left, frame.bottom - 1, frame.right, frame.bottom});
    line.rect({frame.left, frame.top + 1, frame.left + 1, frame.bottom - 1});
    if (widthOf(frame) == 1) return true;
    line.rect({frame.right - 1, frame.top + 1, frame.right, frame.bottom - 1});
    return true;
}

bool RasterCanvas::ellipse(const DcState& state, const RECT& rect) {
    const Pen& pen = state.pen();
    if (!pen.isNull() && (!pen.isCosmetic() || pen.isDashed())) return Canvas::ellipse(state, rect);
    const Clip clip(target_, state, part_);
    RECT box = rect;
    // As in rectangle(), a null pen loses the last column and row.
    if (pen.isNull()) {
        --box.right;
        --box.bottom;
    }
    const RECT seen = intersection(box, clip.box());
    if (isEmpty(seen)) return true;

    const Ink fillInk(target_, state, state.brush(), state.rop2);
    const Painter fill(target_, clip, fillInk);
    const EllipseRows rows(box);
    if (pen.isNull()) {
        for (int y = seen.top; y < seen.bottom; ++y) {
            const int first = rows.first(y);
            fill.span(first, rows.mirror(first) + 1, y);
        }
        return true;
    }
    const PenInk ink(target_, clip, state);
    const Painter& line = ink.painter();
    // Only rows in the clip's box are visited; the spans themselves are not cut to it here.
    for (int y = seen.top; y < seen.bottom; ++y) {
        // The line reaches inwards to where the next row outwards begins.
        const int first = rows.first(y);
        const bool upper = 2 * (y - box.top) < heightOf(box);
        const int outer = upper ? y - 1 : y + 1;
        const bool edge = outer < box.top || outer >= box.bottom;
        const int last = edge ? rows.mirror(first) : std::max(first, rows.first(outer) - 1);
        // True if the left piece touches or passes its mirror image. One span then takes the whole
        // row, as two could overlap. The sum is taken in 64 bits against overflow.
        if (2 * std::int64_t{last} + 1 >= std::int64_t{box.left} + box.right - 1) {
            line.span(first, rows.mirror(first) + 1, y);
            continue;
        }
        line.span(first, last + 1, y);
        fill.span(last + 1, rows.mirror(last), y);
        line.span(rows.mirror(last), rows.mirror(first) + 1, y);
    }
    return true;
}

}  // namespace platform::inline oxlayer
