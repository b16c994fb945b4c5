// A page as figures, text and pictures in place of pixels, for printed documents. Nothing can be
// read back from it; raster operations that need what lies under them become blending.
#pragma once

#include <map>
#include <string>

#include "platform/canvas.h"

typedef struct _cairo cairo_t;

namespace platform {

class VectorCanvas : public Canvas {
  public:
    bool outline(const DcState& state, const Outline& outline, bool fill, bool stroke) override;
    bool fillRect(const DcState& state, const RECT& rect, const Brush& brush, int rop2) override;
    bool image(const DcState& state, const Image& image) override;
    bool skewedImage(const DcState& state, const Image& image,
                     const std::array<POINT, 3>& corners) override;
    bool text(const DcState& state, const TextRun& run) override;

  protected:
    // The open page, its unit one device pixel; null between pages, when drawing goes nowhere.
    cairo_t* page = nullptr;
    std::map<std::string, int> picturesOnPage;  // how often each was drawn; emptied for a new page
};

}  // namespace platform
