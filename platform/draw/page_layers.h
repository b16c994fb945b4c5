// Pictures of a page for paper, whose ground comes once for many pages.
#pragma once

#include <optional>

#include "platform/draw/canvas.h"
#include "platform/draw/page_calls.h"
#include "platform/draw/strip_painter.h"

namespace platform::inline oxlayer {

// The layers of a part, as Canvas::layersOf() gives them.
PageLayers findLayers(PageCalls& page, StripPainter& painter, const RECT& part);

// Draws a part of the page `from`. Nothing where its pixels must be taken as they are.
std::optional<bool> drawLayers(DeviceContext& to, Image image, const Canvas& from);

}  // namespace platform::inline oxlayer
