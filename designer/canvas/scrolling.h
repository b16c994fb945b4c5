// How a zoomed page is scrolled. The canvas is larger than what is seen of it: scrolling moves it
// until the view leaves it, then it jumps on and is drawn anew.
#pragma once

#include <QSize>

#include "designer/canvas/geometry.h"

namespace designer {

inline constexpr int kScrollRange = 10000;  // of the bars

// One direction. Lengths are zoomed twips.
struct ScrollAxis {
    int frame = 0;   // what is seen
    int page = 0;    // the whole page
    int canvas = 0;  // what is drawn of it
    int view = 0;    // where the frame begins
    int origin = 0;  // where the canvas begins

    // value: of the bar. True when the canvas covers another part of the page.
    bool scroll(int value);
    // Of the bar, so that a place of the zoomed page comes into the middle.
    int valueFor(int place) const;
};

// The canvas of a page: 1.2 times as large as the paper of the settings, at least the frame, at
// most the page.
QSize canvasSize(int pictureSize, bool landscape, QSize frame, QSize zoomedPage);

struct ScrollSteps {
    int page = 1;
    int single = 1;
};
ScrollSteps scrollSteps(int pageTwips, int zoom);

enum class Direction { kNone, kUp, kDown, kLeft, kRight };

// Where to scroll while something is dragged. part: the part that is held (see mouse_editor.h), 1
// for a point that follows the mouse. `dragged` is on the zoomed page.
Direction scrollDirection(int part, const Corners& dragged, const QRect& view);

}  // namespace designer
