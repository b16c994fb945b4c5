// The state of the device around a pass over a form: what the drawers find, and what is put back.
#pragma once

#include <cstdint>

#include "engine/form/units.h"
#include "platform/types.h"

namespace ox {

struct OutputContext;
struct View;

PageTransform pageTransform(const View&);
PageTransform pageTransform(const OutputContext&);

// Device pixels of a length in 0.01 mm at the job's zoom.
std::int32_t pagePixels(const OutputContext&, std::int32_t hundredthMm);

// Device pixels of a length in pixels of 96 dpi, likewise. One beyond every page has an end.
std::int32_t pagePixelsOf96(const OutputContext&, std::int64_t pixels96);

// Black on white, transparent, a one-pixel pen and no fill; forgets what was selected before.
void resetPenAndBrush(OutputContext&);
// Keeps the target's colours and background mode and resets the rest; restoreDrawState puts them
// and the pen and brush of that moment back.
void saveDrawState(OutputContext&);
void restoreDrawState(OutputContext&);

// Puts back the colours and the background mode that the objects around this one rely on.
class SavedColours {
  public:
    explicit SavedColours(OutputContext&);
    ~SavedColours();
    SavedColours(const SavedColours&) = delete;
    SavedColours& operator=(const SavedColours&) = delete;

  private:
    OutputContext& context_;
    std::int32_t mode_;
    platform::COLORREF back_;
    platform::COLORREF text_;
};

// False when a rectangle in twips lies outside the clip rectangle widened by 100 twips. Always true
// without a clip rectangle.
bool intersectsClip(const OutputContext&, std::int32_t x, std::int32_t y, std::int32_t width,
                    std::int32_t height);

}  // namespace ox
