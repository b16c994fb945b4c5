// Paints parts of a page from its calls, a strip at a time, which the processor's cache holds. The
// page needs no pixels of its own for that.
#pragma once

#include <memory>

#include "platform/draw/page_calls.h"

namespace platform::inline oxlayer {

class StripPainter {
  public:
    // `calls` are those that the part needs. The rows are good until somebody asks for others, and
    // as long as the page stays as it is.
    PictureRows rowsOf(const PageCalls& page, const RECT& part, PageCalls::Numbers calls);

  private:
    std::shared_ptr<PixelBuffer> room_;  // new memory for each part would cost more than painting
};

}  // namespace platform::inline oxlayer
