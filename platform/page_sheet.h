// A white page that remembers what is drawn on it and paints only when somebody looks at it: a page
// that is never read costs no pixels, however large it is. Everything else is as with a memory
// context, so texts can be measured and colours read back from the start.
#pragma once

#include "platform/types.h"

namespace platform::inline oxlayer {

// Answers questions about the device as `like` does. DeleteDC ends it. 0 on failure.
HDC createPageSheet(HDC like, int width, int height);

// White again; pens, colours and the like stay. The pixels are kept for a page of the same size,
// and only the bands that were drawn on are painted anew. False when it is no such sheet.
bool renewPageSheet(HDC sheet, int width, int height);

// What it shows stays at the upper left corner. False also without memory for it.
bool resizePageSheet(HDC sheet, int width, int height);

}  // namespace platform::inline oxlayer
