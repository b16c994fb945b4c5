/*
 * Turns a picture that is given by three corners into upright pixels over the box around them. It
 * first chooses a size for the result and then walks over its pixels, taking for each the source
 * pixel that lies there. With a mask, places that show nothing are marked in a second buffer.
 */
#include "platform/emf/upright_image.h"

#include <algorithm>
#include <cmath>

#include "platform/rect.h"

namespace platform::inline oxlayer {

UprightImage makeUpright(const Image& image, const std::array<POINT, 3>& corners) {
    const auto& [origin, right, below] = corners;
    const double ax = right.x - origin.x;
    const double ay = right.y - origin.y;
    const double bx = below.x - origin.x;
    const double by = below.y - origin.y;
    const double area = ax * by - ay * bx;
    const int width = widthOf(image.part);
    const int height = heightOf(image.part);
    UprightImage result;
    // Corners on one line give no area to divide by, so the result has no pixels.
    if (area == 0) return result;
    const auto [left, farRight] = std::minmax({0.0, ax, bx, ax + bx});
    const auto [top, bottom] = std::minmax({0.0, ay, by, ay + by});
    result.dest = {static_cast<std::int32_t>(origin.x + left),
                   static_cast<std::int32_t>(origin.y + top),
                   static_cast<std::int32_t>(origin.x + farRight),
                   static_cast<std::int32_t>(origin.y + bottom)};

    // Quarter turns keep the picture's own pixels; between them two for one hide the steps. Never
    // more than the device shows.
    const double across = widthOf(result.dest);
    const double down = heightOf(result.dest);
    const bool quarter = (ay == 0 && bx == 0) || (ax == 0 && by == 0);
    double columns = ay == 0 ? width : height;
    double rows = ay == 0 ? height : width;
    if (!quarter) {
        // That is some eight pixels for one. As a long sliver a small picture would have millions.
        constexpr double kFewPixels = 1 << 24, kMostPixels = 1 << 26;
        const double most = std::clamp(10.0 * width * height, kFewPixels, kMostPixels);
        // A square of 100 pixels, turned by 45 degrees to sides of 1000 dots, has a box of about
        // 1414 dots. The density is 2 * 0.1 = 0.2, which makes some 283 by 283 pixels, eight for
        // one.
        const double density =
            std::min(2 * std::max(width / std::hypot(ax, ay), height / std::hypot(bx, by)),
                     std::sqrt(most / (across * down)));
        columns = across * density;
        rows = down * density;
    }
    // Whole-numbered corners with an area span at least one dot each way, so the lower limit never
    // exceeds the upper.
    columns = std::ceil(std::clamp(columns, 1.0, across));
    rows = std::ceil(std::clamp(rows, 1.0, down));
    result.pixels = PixelBuffer::create(static_cast<int>(columns), static_cast<int>(rows), false);
    if (image.mask.data)
        result.holes = PixelBuffer::create(static_cast<int>(columns), static_cast<int>(rows), true);
    if (!result.pixels || (image.mask.data && !result.holes)) return {};
    for (int y = 0; y < result.pixels->view.height; ++y)
        for (int x = 0; x < result.pixels->view.width; ++x) {
            const double px = left + (x + 0.5) * across / columns;
            const double py = top + (y + 0.5) * down / rows;
            // Solves for the shares of the two sides that lead to this point. The area keeps its
            // sign, so mirrored pictures need no case of their own.
            const int u = static_cast<int>(std::floor((px * by - py * bx) / area * width));
            const int v = static_cast<int>(std::floor((py * ax - px * ay) / area * height));
            // Without a mask a clip cuts the picture, whose edge pixels go on behind it.
            const int column = std::clamp(u, 0, width - 1);
            const int row = std::clamp(v, 0, height - 1);
            if (!image.mask.data || (u == column && v == row && (image.mask.row(v)[u] & 1)))
                result.pixels->view.row(y)[x] =
                    image.source.row(image.part.top + row)[image.part.left + column];
            else
                result.holes->view.row(y)[x] = 0xFFFFFF;
        }
    return result;
}

}  // namespace platform::inline oxlayer
