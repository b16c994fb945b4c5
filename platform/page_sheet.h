// A white page that remembers what is drawn on it and paints only what somebody looks at: a page
// that is never read costs no pixels, however large it is. Everything else is as with a memory
// context, so texts can be measured and colours read back from the start.
#pragma once

#include <functional>
#include <vector>

#include "platform/content_key.h"
#include "platform/gdi.h"

namespace platform::inline oxlayer {

// Answers questions about the device as `like` does. DeleteDC ends it. 0 on failure.
HDC createPageSheet(HDC like, int width, int height);

// White again; pens, colours and the like stay. The pixels are kept for a page of the same size.
// False when it is no such sheet.
bool renewPageSheet(HDC sheet, int width, int height);

// What it shows stays at the upper left corner. False also without memory for it.
bool resizePageSheet(HDC sheet, int width, int height);

// From now on: whether what is drawn looks the same on many pages, as a form does without its
// values. Printers can get it once then. A new sheet repeats nothing.
void setRepeated(HDC sheet, bool repeated);

// A change that depends on what the page shows, such as a shadow over it.
struct PageChange {
    RECT part;       // all that it looks at or changes
    RECT covered{};  // of that, where nothing is left of what was there
    ContentKey key;  // equal only for changes that do the same
    // Draws it on a context with the pixels of the page; only those `within` the part are there.
    std::function<void(HDC, const RECT& within)> draw;
    bool keepsBlack = false;  // pixels that are black before
    int reach = 1 << 20;      // how far from a pixel those lie that it depends on
};

// On a sheet it is made when somebody looks at the page, else at once. False where there are no
// pixels.
bool changePage(HDC dc, const PageChange& change);

// The pixels of any context that has some, as GetDIBits gives them with 24 bits each from the top
// row on. Those beside the page stay as they are. False without memory for it.
bool readPage(HDC dc, const RECT& part, std::uint8_t* bits);

// Gives mix() the rows of a part of such a context together with those of a plain bitmap, which is
// smoothly stretched to `place`. Both have blue in the low byte.
using MixPixels = std::function<void(const RECT& row, std::uint32_t* page, const std::uint32_t*)>;
bool mixPicture(HDC dc, const RECT& place, const RECT& part, const BITMAPINFO& info,
                const void* bits, const MixPixels& mix);

// What is not white on such a context: bands from top to bottom, each from left to right. Throws
// without memory.
std::vector<RECT> inkOf(HDC dc);

}  // namespace platform::inline oxlayer
