// The pixels inside an outline as a region, for clips made of figures.
#pragma once

#include "platform/draw/canvas.h"

namespace platform {

// Only what lies within `limit` is looked at.
std::shared_ptr<const Region> regionOfOutline(const Outline& outline, int polyFillMode,
                                              const RECT& limit);

}  // namespace platform
