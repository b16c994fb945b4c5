// Lines, curves, shapes and pictures as operators of the page.
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>

#include "engine/pdf/pdf_images.h"
#include "engine/pdf/pdf_pages.h"
#include "engine/pdf/pdf_writer.h"
#include "platform/pdf/pdf_metafiles.h"
#include "platform/pdf/put.h"

namespace ox {

using platform::put;
using platform::Real;

// Coordinates are half points running down from the top, while those of PDF run up. With pageTop_
// at 842, the point (100, 200) becomes 50 742.
void PdfWriter::putPoint(std::string& out, double x, double y) const {
    put(out, Real{x / 2.0}, ' ', Real{pageTop_ - y / 2.0}, ' ');
}

void PdfWriter::moveTo(double x, double y) {
    putPoint(path_, x, y);
    put(path_, "m ");
}

void PdfWriter::lineTo(double x, double y) {
    putPoint(path_, x, y);
    put(path_, "l ");
}

void PdfWriter::rectangle(int left, int top, int right, int bottom) {
    rectangleIn(2, 0, left, top, right, bottom);
}

void PdfWriter::rectangle100(int left, int top, int right, int bottom) {
    rectangleIn(200, 0, left, top, right, bottom);
}

void PdfWriter::rectangle1000(int left, int top, int right, int bottom) {
    // The bars of barcodes: their outline would else make them wider than they are.
    constexpr int kShrink = 14;
    // At 2000 units to a point, 14 units take 0.007 points off the width and the height.
    rectangleIn(2000, kShrink, left, top, right, bottom);
}

void PdfWriter::rectangleIn(double unit, int shrink, int left, int top, int right, int bottom) {
    // The corners may come in any order.
    const auto [x, farX] = std::minmax(left, right);
    const auto [y, farY] = std::minmax(top, bottom);
    // One unit of 1/2000 is 0.0005 points and needs the fourth decimal; 1/200 is 0.005 and does
    // with three.
    const int decimals = unit == 2000 ? 4 : 3;
    const double width = double(farX) - x - shrink;
    const double height = double(farY) - y - shrink;
    path_.clear();
    // The height is negative because the rectangle is drawn down from its upper edge: with 2 units
    // to a point and pageTop_ at 842, top 20 and bottom 60 give y 832 and height -20.
    put(path_, Real{x / unit, decimals}, ' ', Real{pageTop_ - y / unit, decimals}, ' ',
        Real{width / unit, decimals}, ' ', Real{-height / unit, decimals}, " re\r\n");
    fillPath();
}

void PdfWriter::ellipse(int left, int top, int right, int bottom) {
    if (left > right) std::swap(left, right);
    if (top > bottom) std::swap(top, bottom);
    constexpr double kBend = 0.5523;  // of a quarter circle
    const double x = (double(left) + right) / 2, y = (double(top) + bottom) / 2;
    // Distance of the control points from the middle of each side. A box 200 wide has a radius of
    // 100 and a bendX of 55.23.
    const double bendX = (right - x) * kBend, bendY = (bottom - y) * kBend;
    const auto curve = [&](double x1, double y1, double x2, double y2, double x3, double y3) {
        putPoint(path_, x1, y1);
        putPoint(path_, x2, y2);
        putPoint(path_, x3, y3);
        put(path_, "c\r\n");
    };

    path_.clear();
    // Four quarter curves, from the top by way of the right, the bottom and the left back to the
    // top.
    moveTo(x, top);
    curve(x + bendX, top, right, y - bendY, right, y);
    curve(right, y + bendY, x + bendX, bottom, x, bottom);
    curve(x - bendX, bottom, left, y + bendY, left, y);
    curve(left, y - bendY, x - bendX, top, x, top);
    fillPath();
}

void PdfWriter::putLines(std::span<const platform::POINT> points) {
    // Cleared before the check for no points, so that polyline then passes on an empty path and
    // not that of an earlier shape.
    path_.clear();
    if (points.empty()) return;
    moveTo(points[0].x, points[0].y);
    for (const platform::POINT point : points.subspan(1)) lineTo(point.x, point.y);
}

void PdfWriter::polygon(std::span<const platform::POINT> points) {
    if (points.empty()) return;
    putLines(points);
    lineTo(points[0].x, points[0].y);
    fillPath();
}

void PdfWriter::polyline(std::span<const platform::POINT> points) {
    putLines(points);
    strokePath();
}

// Adds to the path without clearing or drawing it, which is left to the caller. After the first
// point, each curve takes three: two control points and its end.
void PdfWriter::polyBezier(std::span<const platform::POINT> points) {
    if (points.empty()) return;
    moveTo(points[0].x, points[0].y);
    polyBezierTo(points.subspan(1));
}

void PdfWriter::polyBezierTo(std::span<const platform::POINT> points) {
    // Points that do not make up a full three are left out: of 8, the last two are ignored.
    for (std::size_t i = 0; i + 2 < points.size(); i += 3) {
        for (const platform::POINT point : points.subspan(i, 3)) putPoint(path_, point.x, point.y);
        put(path_, "c\r\n");
    }
}

// Angles run counter-clockwise in degrees, 0 pointing down. The arc is a line through every whole
// degree between its ends; ends in the same direction make a full turn.
void PdfWriter::arc(ArcKind kind, bool continuing, const platform::RECT& box, platform::POINT start,
                    platform::POINT end) {
    constexpr double kDegree = std::numbers::pi / 180;
    const auto [left, right] = std::minmax(box.left, box.right);
    const auto [top, bottom] = std::minmax(box.top, box.bottom);
    const double radiusX = (double(right) - left) / 2;
    const double radiusY = (double(bottom) - top) / 2;
    const double x = left + radiusX;
    const double y = top + radiusY;
    // A flat box has no slope to correct for.
    const double slope = radiusX > 0 && radiusY > 0 ? radiusX / radiusY : 1;
    // Passing x before y to atan2 puts 0 at the bottom and 90 at the right. The slope stretches
    // the box to a circle: with radii of 100 and 50, a point 100 right of and 50 below the centre
    // is at 45 degrees.
    const auto angleTo = [&](platform::POINT point) {
        return std::atan2(point.x - x, (point.y - y) * slope) / kDegree;
    };
    const auto lineToAngle = [&](double angle) {
        lineTo(x + std::sin(angle * kDegree) * radiusX, y + std::cos(angle * kDegree) * radiusY);
    };

    const double from = angleTo(start);
    double sweep = clockwise_ ? from - angleTo(end) : angleTo(end) - from;
    // Keeps the sweep above 0 and at most 360. Counter-clockwise from 170 to -170 gives -340,
    // which becomes 20; equal angles give 360.
    if (sweep <= 0) sweep += 360;

    if (!continuing) path_.clear();
    const std::size_t first = path_.size();
    // In a path that continues, this line joins what is there to the start of the arc.
    lineToAngle(from);
    const std::string startPoint = path_.substr(first);
    // lineTo ends with "l ", so the last letter but one is the operator. It becomes a move in the
    // path, while startPoint keeps its "l" and can close the shape below.
    if (!continuing) path_[path_.size() - 2] = 'm';
    // From 10.4 the steps begin at 11, or at 10 when clockwise; from exactly 10 they begin at 11
    // or 9, so the start is not repeated. The end follows separately, as it is seldom a whole
    // degree.
    if (clockwise_)
        for (double at = std::ceil(from) - 1; at > from - sweep; --at) lineToAngle(at);
    else
        for (double at = std::floor(from) + 1; at < from + sweep; ++at) lineToAngle(at);
    lineToAngle(clockwise_ ? from - sweep : from + sweep);
    if (continuing) return;

    if (kind == ArcKind::Arc) return strokePath();
    // A pie goes through the centre before it returns to its start; the remaining kind returns
    // straight along the chord.
    if (kind == ArcKind::Pie) lineTo(x, y);
    put(path_, startPoint);
    fillPath();
}

int PdfWriter::drawDib(std::string_view name, int x, int y, int width, int height, const Dib& dib,
                       std::uint32_t rasterOperation) {
    const int number = images_->store(name, dib, rasterOperation);
    // Nothing has been written to the page yet, so the caller can go on after this result.
    if (number == 0) return -2;
    // The page must list the picture, or the name /Im with its number in the contents would lead
    // nowhere.
    pages_->useImage(number);
    // Saves the graphics state, so that the matrix and the multiply state end with this picture at
    // Q.
    put(content_, "q\r\n");
    // Nearly white pixels, as JPEG has them, leave what lies below them too.
    if (rasterOperation == kSrcAnd && dib.opaque.empty()) {
        pages_->useMultiply();
        put(content_, "/Multiply gs\r\n");
    }
    // A picture begins at the lower left corner of what is stored. Rows that are not those of a
    // JPEG are stored from the lowest one up.
    const bool isJpeg = !dib.jpeg.scans.empty();
    const platform::PictureTurn turn =
        isJpeg ? dib.jpeg.turn : platform::PictureTurn{.fromBottom = true};
    // PDF draws a picture into a unit square. The matrix holds the ways from its lower left corner
    // to the lower right and to the upper left one, then the corner itself. If the corners stay in
    // place, 200 by 100 gives 100 0 0 50.
    const auto origin = turn.cornerOf(0, 1);
    for (const auto end : {turn.cornerOf(1, 1), turn.cornerOf(0, 0)})
        put(content_, Real{(end.x - origin.x) * width / 2.0}, ' ',
            Real{(origin.y - end.y) * height / 2.0}, ' ');
    putPoint(content_, double(x) + origin.x * width, double(y) + origin.y * height);
    put(content_, "cm\r\n/Im", number, " Do\r\nQ\r\n");
    return 1;
}

bool PdfWriter::drawMetafile(platform::HENHMETAFILE metafile, int x, int y, int width, int height) {
    // With no area there is nothing to draw, which counts as success.
    if (width == 0 || height == 0) return true;
    const platform::MetafileForm* const form = metafiles_->formOf(metafile, width, height);
    if (!form) return false;
    pages_->useImage(form->object);
    // Sizes may be negative: x 300 with width -100 has its left edge at 200, which is 100 points.
    const double left = std::min(x, x + width) / 2.0;
    const double bottom = pageTop_ - std::max(y, y + height) / 2.0;
    // The form has a size of its own, so the matrix scales it by the ratio of the wanted size to
    // that one.
    put(content_, "q\r\n", Real{double(width) / form->width, 4}, " 0 0 ",
        Real{double(height) / form->height, 4}, ' ', Real{left}, ' ', Real{bottom}, " cm\r\n/Im",
        form->object, " Do\r\nQ\r\n");
    return true;
}

}  // namespace ox
