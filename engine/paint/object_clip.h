// The clip rectangle of the page, by which a part of the designer's canvas is drawn again.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/form/records.h"

namespace ox {

struct OutputContext;

struct TwipsBox {
    std::int32_t x, y, width, height;
};

// Whether any part of an object may lie in the clip rectangle, its outline, line ends and effects
// included. The line width is as records store it.
bool objectInClip(const OutputContext&, const TwipsBox&, std::int32_t lineWidth, bool lineEnds,
                  const ExtendedDrawAttributes&);

// Drawing is confined to a rectangle; a width of 0 or less ends that.
void clipCanvas(OutputContext&, std::int32_t x, std::int32_t y, std::int32_t width,
                std::int32_t height);

// Confines drawing to a rectangle of pixels within the clip rectangle, and goes back to that.
class InnerClip {
  public:
    InnerClip(OutputContext&, platform::RECT);
    ~InnerClip();
    InnerClip(const InnerClip&) = delete;
    InnerClip& operator=(const InnerClip&) = delete;

  private:
    void select(const platform::RECT&);

    OutputContext& context_;
    std::optional<platform::RECT> page_;
};

}  // namespace ox
