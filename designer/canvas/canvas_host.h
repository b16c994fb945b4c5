// The view around the canvas that is edited: a page with scroll bars, or the stack of sections.
#pragma once

#include <QPoint>
#include <QRect>

#include "designer/canvas/form_canvas.h"
#include "designer/canvas/scrolling.h"

namespace designer {

class CanvasHost {
  public:
    virtual ~CanvasHost() = default;

    virtual FormCanvas& canvas() = 0;
    // What can be seen of the zoomed page.
    virtual QRect visiblePart() const = 0;
    // One step; false when there is nothing to scroll.
    virtual bool scroll(Direction direction) = 0;
    // Marks on the rulers and the position under the canvas. Form places.
    virtual void showPointer(QPoint place, QPoint snapped) = 0;
};

}  // namespace designer
