// The pages of a printed document as a file format takes them.
#pragma once

#include "platform/draw/canvas.h"

namespace platform::inline oxlayer {

struct PageFrame {
    double width = 0;  // of the sheet, in points
    double height = 0;
    double unit = 1;  // points to a device pixel
    POINT offset;     // of the first pixel on the sheet, in pixels
};

// Drawing calls come while a page is open. Each step is above 0 on success, or
// an SP_ code with a last error. A writer that is destroyed before finish() leaves a useless file.
class PageWriter : public Canvas {
  public:
    virtual std::int32_t startPage(const PageFrame& frame) = 0;
    virtual std::int32_t endPage() = 0;
    virtual std::int32_t finish() = 0;
};

}  // namespace platform::inline oxlayer
