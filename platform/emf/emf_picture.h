// Pictures inside the records of a metafile.
#pragma once

#include <memory>

#include "platform/draw/canvas.h"
#include "platform/emf/emf_record.h"

namespace platform::inline oxlayer::emf {

struct EmfPicture {
    std::shared_ptr<PixelBuffer> pixels;  // null when the record has none that makes sense
    std::vector<std::uint8_t> alpha;      // of 32-bit pictures, row by row; else empty
};

// `fields` is where the record says offset and size of the header and of the bits.
EmfPicture readPicture(const Record& record, std::size_t fields, bool withAlpha = false);

}  // namespace platform::inline oxlayer::emf
