// Pictures and patterns for pages that cannot be read back: what a raster operation makes of their
// pixels on paper.
#pragma once

#include <optional>

#include "platform/content_key.h"
#include "platform/draw/canvas.h"
#include "platform/draw/paper_colour.h"

namespace platform::inline oxlayer {

struct PaperPicture {
    int width = 0;
    int height = 0;
    PictureRows rows;
    // The top byte of a pixel is its alpha, multiplied into the colours; else it has no meaning.
    bool seeThrough = false;
    Blend blend = Blend::Cover;

    ContentKey key() const;  // equal only for equal pictures
};

// Used while the image is there, whose pixels it looks at as its rows are asked for. `rows`: of the
// image's part.
// `canBlend`: the page offers all ways of blending, and the alpha is 0 or 255. Else the result is
// as near as covering comes.
// `smoothed`: readers are to smooth it, which they do not at the edges of gaps.
PaperPicture paperPicture(const Image& image, const PictureRows& rows, bool canBlend,
                          bool smoothed = false);
// The tile of a brush that has one, repeated until it has a fair size: viewers paint pattern cells
// one by one.
PaperPicture paperTile(const DcState& state, const Brush& brush, int rop2, bool canBlend);

// How a JPEG shows the same as its pixels; nothing where it does not.
std::optional<Blend> jpegBlend(const DibImage& picture);
ContentKey contentKey(const JpegData& jpeg);

}  // namespace platform::inline oxlayer
