// The shadow page of printer and PDF jobs: a picture of the page on which objects are drawn that
// need work on pixels, and from which their part of the page is copied to the printer or into the
// PDF. For one object: beginObjectRaster, drawing (growDirtyRect after each raster step),
// flushDirtyRect.
//
// Whether a page has such an object is known only when it comes, and what lies under it must be on
// the shadow page by then: shapes and texts, of the form and of free drawing calls alike. So
// everything is drawn on the shadow page, but the sheet behind it only remembers the calls
// (platform/page_sheet.h). It paints them where a raster object is copied from it, unless the
// printer has had the same picture before. A page without raster objects never has pixels, and
// nobody needs to look ahead in the form.
#pragma once

#include <cstdint>

#include "engine/form/records.h"
#include "engine/output/restored.h"
#include "platform/print.h"

namespace ox {

struct OutputContext;

// Results of the platform's StartPage and EndPage on a printer job; 1 and 0 on a PDF job. -1 when
// there is no page.
std::int32_t blyStartPage(OutputContext&,
                          std::int32_t (*startPage)(platform::HDC) = platform::StartPage);
std::int32_t blyEndPage(OutputContext&);
std::int32_t abortShadowPage(OutputContext&);

// Whether what follows is drawn straight to the printer, without raster objects; never on a PDF
// job.
void setHighSpeedPrint(OutputContext&, bool on);
// After an open page got another paper. It keeps what it shows.
void resizeShadowPage(OutputContext&);

// Pictures pass this; the other object kinds pass their own.
constexpr std::int32_t kRasterImage = 12;
// Decides where the object goes, until what it gives is destroyed.
[[nodiscard]] Restored<bool> beginObjectRaster(OutputContext&, std::int32_t objectKind,
                                               std::int32_t fillStyle, bool closed,
                                               const ExtendedDrawAttributes* attributes);
// Device pixels of the page.
void growDirtyRect(OutputContext&, const platform::RECT& box, std::int32_t margin = 0);
// Throws std::bad_alloc when the object cannot be brought to the printer or into the PDF.
void flushDirtyRect(OutputContext&);

// The page where it can be read back: the shadow page, or the target itself. 0 while a metafile is
// recorded.
platform::HDC readablePage(const OutputContext&);
// What can be seen of such a page.
platform::RECT visiblePage(const OutputContext&);

}  // namespace ox
