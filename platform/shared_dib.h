// Pictures that are drawn again and again, on pages that may paint late.
#pragma once

#include <memory>

#include "platform/gdi.h"

namespace platform::inline oxlayer {

struct BlitBox {
    int x, y, width, height;
};

// As StretchDIBits with DIB_RGB_COLORS. The bits stay as they are for as long as somebody holds
// `owner`: a context that paints late holds it and needs no copy.
int stretchSharedDib(HDC dc, const BlitBox& to, const BlitBox& from, const BITMAPINFO* info,
                     const void* bits, std::shared_ptr<const void> owner, std::uint32_t rop);

}  // namespace platform::inline oxlayer
