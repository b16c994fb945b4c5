/*
 * Paints pictures into the pixels of a raster canvas: pictures already decoded, device-independent
 * bitmaps and pictures skewed onto a parallelogram. Every way in first cuts the destination to the
 * box of the clip, gives up early when nothing is left, and works out source pixels for that part
 * alone. A picture at its own size is copied row by row, while a scaled one takes its rows from a
 * Resampler, top to bottom. The rows then go through a PixelRowWriter, except where dibImage
 * decodes straight into the page or mixPicture hands them to its caller.
 */
#include <algorithm>
#include <cmath>
#include <new>

#include "platform/draw/ink.h"
#include "platform/draw/raster_canvas.h"
#include "platform/draw/resample.h"
#include "platform/page_sheet.h"

namespace platform::inline oxlayer {
namespace {

// Rows of a picture in the format of the canvas.
class PixelRowWriter {
  public:
    PixelRowWriter(const PixelView& target, const Clip& clip, const PixelView& source, int rop2)
        : target_(target), clip_(clip), rop2_(rop2) {
        // Only colour that goes to a monochrome canvas is converted, so an empty room_ also tells
        // write() to use the caller's pixels as they are. One row of the target's width is enough
        // as long as spans are cut to the clip box first, as the callers here do.
        if (target.monochrome && !source.monochrome) room_.resize(target.width);
    }

    // `pixels` stand for [x, end) of row y.
    void write(const std::uint32_t* pixels, int x, int end, int y) {
        if (!room_.empty()) {
            std::transform(pixels, pixels + (end - x), room_.begin(), toMonochrome);
            pixels = room_.data();
        }
        // The clip may leave several pieces of the row, and each finds its source by its distance
        // from x. With x = 10, a piece from 14 to 20 takes six pixels from pixels + 4.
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

// Of a plain bitmap, the rows that the part `seen` of the page is made of.
class DecodedRows {
  public:
    DecodedRows(const DibImage& picture, const RECT& seen) : image_(picture.image) {
        const RECT &dest = image_.dest, &part = image_.part;
        const auto rowAt = [&](int y) {
            // In 64 bits, because this distance is multiplied by the height of the part. A
            // mirrored picture counts from the bottom, so the two ends come out in reverse and are
            // put in order below.
            const std::int64_t down = image_.mirrorY ? dest.bottom - y : y - dest.top;
            return part.top + static_cast<int>(down * heightOf(part) / heightOf(dest));
        };
        const auto [upper, lower] = std::minmax({rowAt(seen.top), rowAt(seen.bottom)});
        // A pixel may be mixed of those beside its own.
        const int top = std::max(upper - 1, part.top), end = std::min(lower + 2, part.bottom);
        const DibLayout& dib = picture.dib;
        pixels_ = PixelBuffer::create(dib.width, end - top, false);
        if (!pixels_) throw std::bad_alloc();  // or the picture would be missing unnoticed
        // The view begins at row `top` but its rows keep the numbers they have in the whole
        // picture, so image_.part needs no adjusting.
        image_.source = {pixels_->view.data, dib.width, end, dib.width, false, top};
        for (int y = top; y < end; ++y)
            decodeDibRow(dib, picture.storedRow(y), 0, dib.width, image_.source.row(y));
    }

    const Image& image() const { return image_; }

  private:
    Image image_;
    std::shared_ptr<PixelBuffer> pixels_;
};

Resampler resamplerFor(const Image& image, int stretchMode, const RECT& seen) {
    const RECT& dest = image.dest;
    // A Resampler counts from the corner of the destination, not of the page. Its rows must
    // therefore be asked for by y - dest.top, and the first pixel of a row belongs to seen.left.
    return {image, stretchMode, widthOf(dest), heightOf(dest),
            moved(seen, {-dest.left, -dest.top})};
}

}  // namespace

// Calls mix for each open piece of each visible row, with the page's pixels and the scaled
// picture's pixels for it. False means that nothing was mixed, because there is no context, no
// page pixels, no readable header, or the bitmap is run-length coded. A place that is wholly
// clipped away counts as success.
bool mixPicture(HDC dc, const RECT& place, const RECT& part, const BITMAPINFO& info,
                const void* bits, const MixPixels& mix) {
    const auto context = findDc(dc);
    const auto dib = DibLayout::read(&info);
    const PixelView page = context ? context->canvas->pixelsOf(part) : PixelView{};
    if (!page.data || !dib || dib->isRunLength()) return false;
    const Clip clip(page, context->state, intersection(part, place));
    const RECT& seen = clip.box();
    if (isEmpty(seen)) return true;
    Image image;
    image.part = {0, 0, dib->width, dib->height};
    image.dest = place;
    const DecodedRows decoded({image, *dib, bits, nullptr}, seen);
    Resampler picture = resamplerFor(decoded.image(), HALFTONE, seen);
    for (int y = seen.top; y < seen.bottom; ++y) {
        const std::uint32_t* const row = picture.row(y - place.top);
        clip.each({seen.left, y, seen.right, y + 1}, [&](const RECT& open) {
            // The page row starts at column 0 and the picture's row at seen.left, hence the two
            // different offsets.
            mix(open, page.row(y) + open.left, row + (open.left - seen.left));
        });
    }
    return true;
}

bool RasterCanvas::image(const DcState& state, const Image& image) {
    const Clip clip(target_, state, part_);
    const RECT seen = intersection(image.dest, clip.box());
    if (isEmpty(seen)) return true;
    PixelRowWriter writer(target_, clip, image.source, sourceRop2(image.rop));
    // Here one page pixel is one source pixel, so nothing is resampled. With dest.left 10 and
    // part.left 3, page column 12 shows source column 5.
    if (image.keepsSize()) {
        for (int y = seen.top; y < seen.bottom; ++y)
            writer.write(image.source.row(y - image.dest.top + image.part.top) +
                             (seen.left - image.dest.left + image.part.left),
                         seen.left, seen.right, y);
        return true;
    }
    Resampler picture = resamplerFor(image, state.stretchMode, seen);
    for (int y = seen.top; y < seen.bottom; ++y)
        writer.write(picture.row(y - image.dest.top), seen.left, seen.right, y);
    return true;
}

// What nobody sees is not decoded, and a plain copy needs no decoded picture in between.
bool RasterCanvas::dibImage(const DcState& state, const DibImage& picture) {
    const Clip clip(target_, state, part_);
    const RECT seen = intersection(picture.image.dest, clip.box());
    if (isEmpty(seen)) return true;
    if (picture.jpeg || picture.dib.isRunLength()) return Canvas::dibImage(state, picture);
    const Image& image = picture.image;
    // Decoding into the page cannot convert to monochrome, combine or scale, so such pictures are
    // decoded first and left to image(). The temporary DecodedRows lives until that call returns.
    if (target_.monochrome || sourceRop2(image.rop) != R2_COPYPEN || !image.keepsSize())
        return this->image(state, DecodedRows(picture, seen).image());
    clip.each(image.dest, [&](const RECT& part) {
        for (int y = part.top; y < part.bottom; ++y)
            decodeDibRow(picture.dib, picture.storedRow(y - image.dest.top + image.part.top),
                         part.left - image.dest.left + image.part.left, widthOf(part),
                         target_.row(y) + part.left);
    });
    return true;
}

// Each pixel takes the source pixel under its centre.
bool RasterCanvas::skewedImage(const DcState& state, const Image& image,
                               const std::array<POINT, 3>& corners) {
    const auto [origin, right, down] = corners;
    // The factor turns the subtraction into one of doubles, which corners far apart cannot
    // overflow.
    const double ax = double{1} * right.x - origin.x, ay = double{1} * right.y - origin.y;
    const double bx = double{1} * down.x - origin.x, by = double{1} * down.y - origin.y;
    // The determinant of the two sides. It is zero when the corners lie on one line; the picture
    // then covers nothing, and the divisions below would have no result.
    const double area = ax * by - ay * bx;
    if (area == 0) return true;
    // The fourth corner is origin + a + b, so all four corners are compared here.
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
    // They round alike whatever part of the page is painted.
    const int left = std::max(static_cast<int>(origin.x + xLow), Clip(target_, state).box().left);
    PixelRowWriter writer(target_, clip, image.source, sourceRop2(image.rop));
    std::vector<std::uint32_t> pixels(widthOf(seen));
    for (int y = seen.top; y < seen.bottom; ++y) {
        const double px = left + 0.5 - origin.x;
        const double py = y + 0.5 - origin.y;
        // The pixel's centre is expressed in the two sides by Cramer's rule, then scaled to source
        // pixels. With a = (4, 0), b = (0, 2) and a source of 8 by 2, the centre (0.5, 0.5) gives
        // u0 = 1 and v0 = 0.5, and uStep is 2.
        const double u0 = (px * by - py * bx) * width / area;
        const double v0 = (py * ax - px * ay) * height / area;
        int start = seen.left;
        // Goes one place past the end: x == seen.right counts as not covered, so the last run is
        // written by the same code that ends a run at a gap.
        for (int x = seen.left; x <= seen.right; ++x) {
            const int i = x - seen.left;
            const int u = static_cast<int>(std::floor(u0 + (x - left) * uStep));
            const int v = static_cast<int>(std::floor(v0 + (x - left) * vStep));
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
