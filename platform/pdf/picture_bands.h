// The pixels of a picture as PDF image data. A page that is mostly one gradient has hundreds of
// megabytes of them and few colours, so runs of one colour are packed first.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/draw/canvas.h"

namespace platform::inline oxlayer {

// Some rows of a picture. Most pictures are one band.
struct PictureBand {
    int top = 0;
    int height = 0;
    std::string entries{};  // of the image object: colours, bits and filters
    std::string data{};
};

using Deflate = std::function<std::string(std::string_view data)>;

// Rows may be asked for again. `isWhole`: as one band.
std::vector<PictureBand> bandsOf(int width, int height, const PictureRows& rows, bool isWhole,
                                 const Deflate& deflate);

// A bit for each pixel, 1 where its lowest bit is.
std::string packedBits(int width, int top, int height, const PictureRows& rows);

}  // namespace platform::inline oxlayer
