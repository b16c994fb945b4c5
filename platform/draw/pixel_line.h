// Lines of one pixel's width, solid or dashed. Which pixels a line has does not depend on the
// direction that it is drawn in; the pixel at its end is left to whatever follows.
#pragma once

#include "platform/draw/ink.h"

namespace platform::inline oxlayer {

class PixelLine {
  public:
    // `gaps` is null where nothing lies between the dashes.
    PixelLine(const Painter& pen, const Painter* gaps, std::span<const int> dashes)
        : pen_(pen), gaps_(gaps), dashes_(dashes) {}

    void line(POINT from, POINT to);
    void curve(const std::array<PointF, 4>& points);
    // Lines and curves; a figure that is closed comes back to its first pixel.
    void outline(const Outline& outline);

  private:
    void solid(POINT from, POINT to);
    void dashed(POINT from, POINT to);
    void addCurve(const std::array<PointF, 4>& points, int depth);
    void dot(POINT p);
    void advance(std::int64_t pixels);

    const Painter& pen_;
    const Painter* gaps_;
    const std::span<const int> dashes_;
    std::size_t dash_ = 0;
    int spent_ = 0;  // pixels of the current dash
    std::vector<POINT> trail_;
    bool passesOver_ = true;  // parts of the curve beside the clip
};

}  // namespace platform::inline oxlayer
