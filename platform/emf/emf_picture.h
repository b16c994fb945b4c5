// Pictures inside the records of a metafile.
#pragma once

#include <memory>

#include "platform/draw/canvas.h"
#include "platform/emf/emf_record.h"

namespace platform::inline oxlayer::emf {

// What a picture of one bit a pixel looks like that brings no colours: 0 is the text colour of the
// context, 1 the background colour.
struct BitColours {
    std::uint32_t zero = 0;
    std::uint32_t one = 0xFFFFFF;
};

struct EmfPicture {
    std::shared_ptr<PixelBuffer> pixels;  // null when the record has none that makes sense
    bool hasColours = true;
    std::vector<std::uint8_t> alpha;  // of 32-bit pictures, row by row; else empty
};

// `fields` is where the record says offset and size of the header and of the bits.
EmfPicture readPicture(const Record& record, std::size_t fields, const BitColours& colours = {},
                       bool withAlpha = false);

}  // namespace platform::inline oxlayer::emf
