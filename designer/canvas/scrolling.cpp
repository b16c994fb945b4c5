/*
 * Works out the scrolling of a zoomed page without touching any widget. ScrollAxis turns the value
 * of a bar into the place of the view and moves the canvas only when the view would leave it; the
 * other functions give the size of that canvas, the steps of the bars and the direction in which a
 * drag should scroll. All results come from the arguments and, for ScrollAxis, from its own
 * fields.
 */
#include "designer/canvas/scrolling.h"

#include <algorithm>
#include <cstdint>

#include "designer/canvas/hit_part.h"
#include "designer/document/paper.h"
#include "designer/widgets/surface.h"

namespace designer {

bool ScrollAxis::scroll(int value) {
    const int before = origin;
    // Nothing to scroll, or a canvas too small to hold the frame, puts both back to 0. Past this
    // point page - frame is above 0 and canvas is at least frame, which the clamp below relies on.
    if (canvas < frame || page <= frame) {
        const bool moved = view > 0 || origin > 0;
        view = origin = 0;
        return moved;
    }
    view = rounded(static_cast<double>(value) * (page - frame) / kScrollRange);
    // The canvas jumps by two frames, or further if the view is still outside. With frame 1000,
    // page 10000, canvas 3000 and origin 0, a view at 2100 would end at 3100, so the origin goes
    // to 2000 and the next small steps need no new drawing.
    if (view < origin)
        origin = std::max(std::min(origin - 2 * frame, view), 0);
    else if (view + frame > origin + canvas)
        origin = std::min(std::max(origin + 2 * frame, view + frame - canvas), page - canvas);
    // A jump of two frames can overshoot when the canvas is hardly larger than the frame. With
    // frame 1000 and canvas 1200, a view at 201 would get origin 2000; this brings it back to 201.
    origin = std::clamp(origin, std::max(view + frame - canvas, 0), view);
    return origin != before;
}

int ScrollAxis::valueFor(int place) const {
    if (page <= frame) return 0;
    // The reverse of scroll(): with frame 1000 and page 10000, place 5000 starts the view at 4500
    // and gives 5000. The product needs 64 bits, as a long page times kScrollRange exceeds an int.
    const std::int64_t start = std::max(place - frame / 2, 0);
    return static_cast<int>(
        std::min<std::int64_t>(kScrollRange * start / (page - frame), kScrollRange));
}

QSize canvasSize(int pictureSize, bool landscape, QSize frame, QSize zoomedPage) {
    // A paper size outside the known range takes the entry at index 4.
    const auto index = static_cast<std::size_t>(
        pictureSize >= kFirstPaper && pictureSize <= kFreePaperMm ? pictureSize - 1 : 4);
    QSize paper = papers()[index].size;
    if (landscape) paper.transpose();
    const QSize drawn(rounded(paper.width() * 1.2), rounded(paper.height() * 1.2));
    // The page is applied last, so it wins where it is smaller than the frame.
    return drawn.expandedTo(frame).boundedTo(zoomedPage);
}

ScrollSteps scrollSteps(int pageTwips, int zoom) {
    constexpr double kA4Height = 16837;
    constexpr int kLargest = 32767;
    if (pageTwips < 1 || zoom < 1) return {};
    // Longer pages and larger zooms get smaller steps: 16837 twips give 2000 at zoom 100 and 1000
    // at zoom 200. The clamp comes before the cast, since a tiny page would not fit an int.
    const double step = std::nearbyint(kA4Height / pageTwips * 2000 * 100 / zoom);
    const int page = static_cast<int>(std::clamp<double>(step, 1, kLargest));
    return {page, std::max(rounded(page / 15.0), 1)};
}

Direction scrollDirection(int part, const Corners& dragged, const QRect& view) {
    constexpr int kInset = 500;
    const int left = view.x();
    const int top = view.y();
    const int right = left + view.width();
    const int bottom = top + view.height();
    int x1 = dragged.from.x(), y1 = dragged.from.y();
    int x2 = dragged.to.x(), y2 = dragged.to.y();

    // The ends of a line may lie either way round, so both are compared with each edge, and
    // without the inset used below.
    if (part == kHitLineStart || part == kHitLineEnd) {
        if (std::max(y1, y2) > bottom) return Direction::kDown;
        if (std::min(y1, y2) < top) return Direction::kUp;
        if (std::max(x1, x2) > right) return Direction::kRight;
        return std::min(x1, x2) < left ? Direction::kLeft : Direction::kNone;
    }
    // Moves both edges inwards, whichever is the larger, so a held edge scrolls only once it is
    // more than kInset outside the view.
    const auto inset = [](int& a, int& b) {
        const int by = a < b ? kInset : -kInset;
        a += by;
        b -= by;
    };
    inset(x1, x2);
    inset(y1, y2);

    const auto beyond = [](int place, int from, int to, Direction before, Direction behind) {
        return place < from ? before : place > to ? behind : Direction::kNone;
    };
    const auto across = [&](int x) {
        return beyond(x, left, right, Direction::kLeft, Direction::kRight);
    };
    const auto down = [&](int y) {
        return beyond(y, top, bottom, Direction::kUp, Direction::kDown);
    };
    const auto either = [](Direction vertical, Direction horizontal) {
        return vertical != Direction::kNone ? vertical : horizontal;
    };
    switch (part) {
        case kHitTopLeft:
            return either(down(y1), across(x1));
        case kHitBottomLeft:
            return either(down(y2), across(x1));
        case kHitBottomRight:
            return either(down(y2), across(x2));
        case kHitTopRight:
            return either(down(y1), across(x2));
        case kHitTop:
            return down(y1);
        case kHitBottom:
            return down(y2);
        case kHitLeft:
            return across(x1);
        case kHitRight:
            return across(x2);
        default:
            break;
    }
    if (!isWhole(part)) return Direction::kNone;
    // What is as large as the view does not scroll it.
    constexpr int kRoom = 50 * kTwipsPerPixel;
    const auto whole = [](int a, int b, int from, int to, Direction before, Direction behind) {
        if (b - a > to - from - kRoom || (a < from && b > to)) return Direction::kNone;
        return a < from ? before : b > to ? behind : Direction::kNone;
    };
    return either(whole(y1, y2, top, bottom, Direction::kUp, Direction::kDown),
                  whole(x1, x2, left, right, Direction::kLeft, Direction::kRight));
}

}  // namespace designer
