// Pictures of a page for paper, whose ground comes once for many pages.
#pragma once

#include <optional>

#include "platform/draw/canvas.h"

namespace platform::inline oxlayer {

// Draws a part of the page `from`. Nothing where its pixels must be taken as they are.
std::optional<bool> drawLayers(DeviceContext& to, Image image, const Canvas& from);

}  // namespace platform::inline oxlayer
