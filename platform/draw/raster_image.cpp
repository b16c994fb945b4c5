#include <algorithm>
#include <cmath>

#include "platform/draw/ink.h"
#include "platform/draw/raster_canvas.h"
#include "platform/draw/resample.h"

namespace platform::inline oxlayer {
namespace {

// Rows of a picture in the format of the canvas.
class PixelRowWriter {
  public:
    PixelRowWriter(const PixelView& target, const Clip& clip, const PixelView& source, int rop2)
        : target_(target), clip_(clip), rop2_(rop2) {
        if (target.monochrome && !source.monochrome) room_.resize(target.width);
    }

    // `pixels` stand for [x, end) of row y.
    void write(const std::uint32_t* pixels, int x, int end, int y) {
        if (!room_.empty()) {
            std::transform(pixels, pixels + (end - x), room_.begin(), toMonochrome);
            pixels = room_.data();
        }
        clip_.each({x, y, end, y + 1}, [&](const RECT& part) {
            combinePixels(target_.row(y) + part.left, pixels + (part.left - x), widthOf(part),
                          rop2_);
        });
    }

  private:
    const PixelView target_;
    const Clip& clip_;
    const int rop2_;
    std::vector<std::uint32_t> room_;
};

}  // namespace

bool RasterCanvas::image(const DcState& state, const Image& image) {
    const Clip clip(target_, state, part_);
    const RECT seen = intersection(image.dest, clip.box());
    if (isEmpty(seen)) return true;
    PixelRowWriter writer(target_, clip, image.source, sourceRop2(image.rop));
    if (image.keepsSize()) {
        for (int y = seen.top; y < seen.bottom; ++y)
            writer.write(image.source.row(y - image.dest.top + image.part.top) +
                             (seen.left - image.dest.left + image.part.left),
                         seen.left, seen.right, y);
        return true;
    }
    const RECT& dest = image.dest;
    Resampler picture(image, state.stretchMode, widthOf(dest), heightOf(dest),
                      {seen.left - dest.left, seen.top - dest.top, seen.right - dest.left,
                       seen.bottom - dest.top});
    for (int y = seen.top; y < seen.bottom; ++y)
        writer.write(picture.row(y - image.dest.top), seen.left, seen.right, y);
    return true;
}

// What nobody sees is not decoded, and a plain copy needs no decoded picture in between.
bool RasterCanvas::dibImage(const DcState& state, const DibImage& picture) {
    if (isEmpty(intersection(picture.image.dest, Clip(target_, state, part_).box()))) return true;
    if (picture.jpeg) return jpegPixels(state, picture);
    const auto& [image, dib, bits, owner, jpeg] = picture;
    if (!target_.data || target_.monochrome || sourceRop2(image.rop) != R2_COPYPEN ||
        dib.isRunLength() || !image.keepsSize())
        return Canvas::dibImage(state, picture);
    Clip(target_, state, part_).each(image.dest, [&](const RECT& part) {
        for (int y = part.top; y < part.bottom; ++y) {
            const int line = y - image.dest.top + image.part.top;
            const int stored = dib.topDown ? line : dib.height - 1 - line;
            decodeDibRow(dib, static_cast<const std::byte*>(bits) + stored * dib.rowBytes,
                         part.left - image.dest.left + image.part.left, widthOf(part),
                         target_.row(y) + part.left);
        }
    });
    return true;
}

// Each pixel takes the source pixel under its centre.
bool RasterCanvas::skewedImage(const DcState& state, const Image& image,
                               const std::array<POINT, 3>& corners) {
    const auto [origin, right, down] = corners;
    const double ax = double{1} * right.x - origin.x, ay = double{1} * right.y - origin.y;
    const double bx = double{1} * down.x - origin.x, by = double{1} * down.y - origin.y;
    const double area = ax * by - ay * bx;
    if (area == 0) return true;
    const auto [xLow, xHigh] = std::minmax({0.0, ax, bx, ax + bx});
    const auto [yLow, yHigh] = std::minmax({0.0, ay, by, ay + by});
    const Clip clip(target_, state, part_);
    const RECT seen =
        intersection({static_cast<int>(origin.x + xLow), static_cast<int>(origin.y + yLow),
                      static_cast<int>(origin.x + xHigh), static_cast<int>(origin.y + yHigh)},
                     clip.box());
    if (isEmpty(seen)) return true;

    const int width = widthOf(image.part);
    const int height = heightOf(image.part);
    // Source column u and row v grow by these from pixel to pixel along a row.
    const double uStep = by * width / area;
    const double vStep = -ay * height / area;
    PixelRowWriter writer(target_, clip, image.source, sourceRop2(image.rop));
    std::vector<std::uint32_t> pixels(widthOf(seen));
    for (int y = seen.top; y < seen.bottom; ++y) {
        const double px = seen.left + 0.5 - origin.x;
        const double py = y + 0.5 - origin.y;
        const double u0 = (px * by - py * bx) * width / area;
        const double v0 = (py * ax - px * ay) * height / area;
        int start = seen.left;
        for (int x = seen.left; x <= seen.right; ++x) {
            const int i = x - seen.left;
            const int u = static_cast<int>(std::floor(u0 + i * uStep));
            const int v = static_cast<int>(std::floor(v0 + i * vStep));
            const bool covered = x < seen.right && u >= 0 && u < width && v >= 0 && v < height &&
                                 (!image.mask.data || image.mask.row(v)[u] & 1);
            if (covered) {
                pixels[i] = image.source.row(image.part.top + v)[image.part.left + u];
                continue;
            }
            if (start < x) writer.write(pixels.data() + (start - seen.left), start, x, y);
            start = x + 1;
        }
    }
    return true;
}

}  // namespace platform::inline oxlayer
