// The shadow page of printer and PDF jobs: a bitmap of the page on which objects are drawn that
// need work on pixels, and from which their part of the page is copied to the printer or into the
// PDF. For one object: beginObjectRaster, drawing (growDirtyRect after each raster step),
// flushDirtyRect.
#pragma once

#include <cstdint>

#include "engine/job/context.h"

namespace ox {

// Results of the platform's StartPage and EndPage on a printer job; 1 and 0 on a PDF job.
std::int32_t blyStartPage(OutputContext&);
std::int32_t blyEndPage(OutputContext&);
std::int32_t abortShadowPage(OutputContext&);

// Pictures and charts pass these; the other object kinds pass their own.
constexpr std::int32_t kRasterImage = 12;
constexpr std::int32_t kRasterGraph = 13;
void beginObjectRaster(OutputContext&, std::int32_t objectKind, std::int32_t fillStyle, bool closed,
                       const ExtendedDrawAttributes* attributes);
void growDirtyRect(OutputContext&, std::int32_t x, std::int32_t y, std::int32_t width,
                   std::int32_t height, std::int32_t margin);
// 0, or -4 when there was no memory for the captured picture.
std::int32_t flushDirtyRect(OutputContext&);

}  // namespace ox
