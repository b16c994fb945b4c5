// The pixels inside an outline as a region, for clips made of figures.
#pragma once

#include "platform/draw/canvas.h"

namespace platform::inline oxlayer {

// Only what lies within `limit` is looked at.
std::shared_ptr<const Region> regionOfOutline(const Outline& outline, int polyFillMode,
                                              const RECT& limit);

}  // namespace platform::inline oxlayer
