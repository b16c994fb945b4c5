// Pictures that are drawn again and again, on pages that may paint late.
#pragma once

#include <memory>

#include "platform/gdi.h"
#include "platform/jpeg_data.h"

namespace platform::inline oxlayer {

struct BlitBox {
    int x, y, width, height;
};

// As StretchDIBits with DIB_RGB_COLORS. The bits stay as they are for as long as somebody holds
// `owner`: a context that paints late holds it and needs no copy.
int stretchSharedDib(HDC dc, const BlitBox& to, const BlitBox& from, const BITMAPINFO* info,
                     const void* bits, std::shared_ptr<const void> owner, std::uint32_t rop);

// A picture that is there as a JPEG. Paper takes it so, other pages ask for the pixels when
// somebody looks at them.
class SharedJpeg {
  public:
    virtual ~SharedJpeg() = default;
    virtual JpegData data() const = 0;
    // The same in one piece, which stays.
    virtual std::span<const std::uint8_t> whole() const = 0;

    struct Pixels {
        const BITMAPINFO* info;
        std::shared_ptr<const void> bits;  // which hold the header too
    };
    // Of the upright picture: all, or fewer but at least so many. Throws std::bad_alloc.
    virtual Pixels pixels(int width, int height) const = 0;
};
// `info` tells the size alone.
int stretchSharedJpeg(HDC dc, const BlitBox& to, const BITMAPINFO* info,
                      std::shared_ptr<const SharedJpeg> picture, std::uint32_t rop);

}  // namespace platform::inline oxlayer
