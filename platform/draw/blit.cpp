// The calls that copy pictures: they find the source pixels, order and clip the rectangles and hand
// an image to the canvas.
#include <algorithm>
#include <cstdlib>

#include "platform/draw/dib_picture.h"
#include "platform/draw/ink.h"
#include "platform/draw/page_layers.h"
#include "platform/shared_dib.h"

namespace platform::inline oxlayer {
namespace {

// Sides are held within 2^27 either way, so a length is at most 2^28 and fits an int, and the
// product of two lengths in fit(), at most 2^56, fits 64 bits.
constexpr std::int64_t kFar = 1 << 27;

// One side of a rectangle as given by a start and a size of either sign. With a negative size the
// start is the last pixel.
struct Side {
    int start;
    int end;
    bool mirrored;

    // The sum is done in 64 bits, since a start near the end of the int range would overflow, as
    // would the absolute value of INT_MIN. A start of 1 with size -2 gives low = 1 - 2 + 1 = 0 and
    // end = 2: pixels 0 and 1, mirrored.
    Side(int from, int size) : mirrored(size < 0) {
        const std::int64_t low = mirrored ? std::int64_t{from} + size + 1 : from;
        start = static_cast<int>(std::clamp(low, -kFar, kFar));
        end = static_cast<int>(std::clamp(low + std::abs(std::int64_t{size}), -kFar, kFar));
    }
    std::int64_t size() const { return std::int64_t{end} - start; }
};

// Keeps of the source side what lies within [0, limit) and of the destination what that covers.
// False when nothing is left.
bool fit(Side& source, Side& dest, int limit) {
    const std::int64_t full = source.size();
    const std::int64_t room = dest.size();
    if (full <= 0 || room <= 0) return false;
    const int start = std::max(source.start, 0);
    const int end = std::min(source.end, limit);
    if (start >= end) return false;
    // Both cuts come from the old source ends, so this must stay ahead of the lines that overwrite
    // them. Rounding down keeps a destination pixel that is partly covered.
    const auto before = static_cast<int>((start - source.start) * room / full);
    const auto after = static_cast<int>((source.end - end) * room / full);
    const bool mirrored = source.mirrored != dest.mirrored;
    source.start = start;
    source.end = end;
    dest.start += mirrored ? after : before;
    dest.end -= mirrored ? before : after;
    return dest.size() > 0;
}

// Lays the picture out; false when no pixel of it shows.
bool place(Image& image, Side sx, Side sy, Side dx, Side dy) {
    // The sides are copies, and `image` is left alone unless both axes keep something. Its source
    // must already have width and height, but the data may still be null, as in stretchDib().
    if (!fit(sx, dx, image.source.width) || !fit(sy, dy, image.source.height)) return false;
    image.part = {sx.start, sy.start, sx.end, sy.end};
    image.dest = {dx.start, dy.start, dx.end, dy.end};
    image.mirrorX = sx.mirrored != dx.mirrored;
    image.mirrorY = sy.mirrored != dy.mirrored;
    return true;
}

// Makes `image` show its part in the colours of the destination: a monochrome picture takes the
// text and background colour there, a coloured one becomes 1 where it has its own background
// colour. The part is copied when it changes or when source and destination are the same pixels.
void adapt(Image& image, std::shared_ptr<PixelBuffer>& room, const DeviceContext& to,
           const DeviceContext& from) {
    const PixelView source = image.source;
    const PixelView target = to.canvas->paintedPixels();
    const std::uint32_t zero = swapRedBlue(to.state.textColour);
    const std::uint32_t one = swapRedBlue(to.state.bkColour);
    // Monochrome pixels are stored as 0 or 0xFFFFFF, so with black text on a white background they
    // are the right colours already and need no copy.
    const bool coloured = source.monochrome && !target.monochrome && (zero != 0 || one != 0xFFFFFF);
    const bool keyed = !source.monochrome && target.monochrome;
    if (!coloured && !keyed && source.data != target.data) return;

    const RECT part = image.part;
    const int width = widthOf(part);
    const int height = heightOf(part);
    // The image just points at these pixels. `room` owns them, so the caller has to keep it until
    // the canvas call returns.
    room = PixelBuffer::create(width, height, target.monochrome);
    if (!room) throw std::bad_alloc();
    const std::uint32_t key = swapRedBlue(from.state.bkColour);
    for (int y = 0; y < height; ++y) {
        const std::uint32_t* in = source.row(part.top + y) + part.left;
        std::uint32_t* out = room->view.row(y);
        if (coloured)
            std::transform(in, in + width, out,
                           [=](std::uint32_t p) { return p & 1 ? one : zero; });
        else if (keyed)
            std::transform(in, in + width, out,
                           [=](std::uint32_t p) { return (p & 0xFFFFFF) == key ? 0xFFFFFF : 0; });
        else
            std::copy_n(in, width, out);
    }
    image.source = room->view;
    image.part = {0, 0, width, height};
}

// The caller's own 32-bit pixels as a picture, where their layout is ours.
bool viewInPlace(const DibLayout& dib, const void* bits, PixelView& view) {
    if (!dib.hasPixels() || reinterpret_cast<std::uintptr_t>(bits) % 4 != 0) return false;
    auto* first = static_cast<std::uint32_t*>(const_cast<void*>(bits));
    view = {first, dib.width, dib.height, dib.width, false};
    if (!dib.topDown) {
        // The first stored row is the lowest, so the view begins at the last one and steps back.
        // For 3 by 2 pixels the data moves on by 3 and the stride is -3.
        view.data += std::ptrdiff_t{dib.height - 1} * dib.width;
        view.stride = -view.stride;
    }
    return true;
}

}  // namespace

// Reduces a raster operation of brush, source and destination to one of source and destination, or
// gives 0 if the brush matters. The brush picks the upper or lower half of the table byte, so
// equal halves mean it has no say. SRCCOPY has 0xCC: 12 + 1 = 13, R2_COPYPEN. PATCOPY has 0xF0 and
// gives 0.
int sourceRop2(std::uint32_t rop) {
    const std::uint32_t table = rop >> 16 & 0xFF;
    return (table >> 4) == (table & 0xF) ? static_cast<int>(table & 0xF) + 1 : 0;
}

// The same for brush and destination, or 0 if the source matters. The source picks between
// neighbouring pairs of bits, so bits 0, 1, 4 and 5 must equal bits 2, 3, 6 and 7. PATCOPY, 0xF0,
// gives 3 << 2 = 12, plus 1 is R2_COPYPEN; DSTINVERT, 0x55, gives 1 + 4 = 5, plus 1 is R2_NOT.
int brushRop2(std::uint32_t rop) {
    const std::uint32_t table = rop >> 16 & 0xFF;
    if ((table & 0x33) != (table >> 2 & 0x33)) return 0;
    return static_cast<int>((table & 3) | (table >> 4 & 3) << 2) + 1;
}

int PatBlt(HDC dc, int x, int y, int width, int height, std::uint32_t rop) {
    const auto context = findDc(dc);
    const int rop2 = brushRop2(rop);
    if (!context || rop2 == 0) return 0;
    const Side across(x, width);
    const Side down(y, height);
    const RECT rect{across.start, down.start, across.end, down.end};
    if (isEmpty(rect)) return 1;
    // Black, white and inversion do not ask the brush.
    const bool ownColour = rop2 == R2_BLACK || rop2 == R2_WHITE || rop2 == R2_NOT;
    const Brush any;
    return context->canvas->fillRect(context->state, rect, ownColour ? any : context->state.brush(),
                                     rop2);
}

int BitBlt(HDC dc, int x, int y, int width, int height, HDC source, int xSource, int ySource,
           std::uint32_t rop) {
    return StretchBlt(dc, x, y, width, height, source, xSource, ySource, width, height, rop);
}

int StretchBlt(HDC dc, int x, int y, int width, int height, HDC source, int xSource, int ySource,
               int widthSource, int heightSource, std::uint32_t rop) {
    // This goes ahead of the lookup of the source, so operations that read no source work without
    // a source dc. Of the rest, those that mix brush and source get 0 from sourceRop2() and fail.
    if (brushRop2(rop) != 0) return PatBlt(dc, x, y, width, height, rop);
    const auto to = findDc(dc);
    const auto from = findDc(source);
    if (!to || !from || sourceRop2(rop) == 0) return 0;
    Image image;
    image.source = from->canvas->paintedPixels();
    image.rop = rop;
    if (image.source.width == 0) return 0;
    if (!place(image, {xSource, widthSource}, {ySource, heightSource}, {x, width}, {y, height}))
        return 1;
    constexpr int kPrinter = 2;
    // On a printer a plain copy is tried by key, then as layers, then row by row, before the
    // pixels are handed over. A result from drawLayers() ends the call even if it is 0, and the
    // row branch also returns whatever comes of it.
    if (to->device.technology == kPrinter && rop == SRCCOPY) {
        image.key = from->canvas->keyOf(image.part);
        if (image.key && to->canvas->drawByKey(to->state, image)) return 1;
        if (const auto drawn = drawLayers(*to, image, *from->canvas)) return *drawn;
        if (image.key && image.keepsSize()) {
            const PictureRows rows = from->canvas->rowsOf(image.part);
            return rows && to->canvas->rowImage(to->state, image, rows);
        }
    }
    image.source = from->canvas->pixelsOf(image.part);
    if (!image.source.data) return 0;
    std::shared_ptr<PixelBuffer> room;
    adapt(image, room, *to, *from);
    return to->canvas->image(to->state, image);
}

// The corners say where the upper left, upper right and lower left of the part go. A part that
// reaches beyond the source is refused, not cut as in StretchBlt, and so is a mask that is too
// small or not monochrome.
int PlgBlt(HDC dc, const POINT* corners, HDC source, int xSource, int ySource, int width,
           int height, HBITMAP mask, int xMask, int yMask) {
    const auto to = findDc(dc);
    const auto from = findDc(source);
    if (!to || !from || !corners || width <= 0 || height <= 0) return 0;
    Image image;
    image.source = from->canvas->pixels();
    const auto within = [&](const PixelView& pixels, int x, int y) {
        return pixels.data && x >= 0 && y >= 0 && width <= pixels.width - x &&
               height <= pixels.height - y;
    };
    if (!within(image.source, xSource, ySource)) return 0;
    image.part = {xSource, ySource, xSource + width, ySource + height};

    std::shared_ptr<Bitmap> maskBitmap;
    if (mask != 0) {
        maskBitmap = findHandle<Bitmap>(mask);
        if (!maskBitmap) return 0;
        const PixelView& bits = maskBitmap->pixels->view;
        if (!bits.monochrome || !within(bits, xMask, yMask)) return 0;
        // The mask is shifted so that its 0, 0 belongs to the first pixel of the part. maskBitmap
        // keeps its pixels alive until the call ends.
        image.mask = {bits.row(yMask) + xMask, width, height, bits.stride, true};
    }
    std::array<POINT, 3> placed;
    // Within this range the fourth corner, two corners added less the first, is at most 3 * 2^27
    // and fits an int.
    std::transform(corners, corners + 3, placed.begin(), [](POINT p) {
        return POINT{static_cast<int>(std::clamp<std::int64_t>(p.x, -kFar, kFar)),
                     static_cast<int>(std::clamp<std::int64_t>(p.y, -kFar, kFar))};
    });
    std::shared_ptr<PixelBuffer> room;
    adapt(image, room, *to, *from);
    return to->canvas->skewedImage(to->state, image, placed);
}

int StretchDIBits(HDC dc, int xDest, int yDest, int widthDest, int heightDest, int xSource,
                  int ySource, int widthSource, int heightSource, const void* bits,
                  const BITMAPINFO* info, std::uint32_t usage, std::uint32_t rop) {
    return usage != DIB_RGB_COLORS ? 0
                                   : stretchSharedDib(dc, {xDest, yDest, widthDest, heightDest},
                                                      {xSource, ySource, widthSource, heightSource},
                                                      info, bits, nullptr, rop);
}

namespace {

// Bits with their owner, or a JPEG.
int stretchDib(HDC dc, const BlitBox& to, const BlitBox& from, const BITMAPINFO* info,
               const void* bits, std::shared_ptr<const void> owner,
               std::shared_ptr<const SharedJpeg> jpeg, std::uint32_t rop) {
    const auto context = findDc(dc);
    const auto dib = DibLayout::read(info);
    if (!context || !dib || (!bits && !jpeg) || sourceRop2(rop) == 0) return 0;

    Image image;
    image.source = {nullptr, dib->width, dib->height, dib->width, false};
    image.rop = rop;
    const Side across(from.x, from.width);
    Side down(from.y, from.height);
    // A source rectangle in a bottom-up picture counts from the lowest row, but views count from
    // the top. With height 2, rows 0 to 1 become 1 to 2. The new start is set aside because the
    // old one is still needed for the end.
    if (!dib->topDown) {
        const int start = dib->height - down.end;
        down.end = dib->height - down.start;
        down.start = start;
    }
    // The answer is the height of the whole picture, not the number of rows drawn, even when
    // nothing shows.
    if (!place(image, across, down, {to.x, to.width}, {to.y, to.height})) return dib->height;
    return context->canvas->dibImage(context->state,
                                     {image, *dib, bits, std::move(owner), std::move(jpeg)})
               ? dib->height
               : 0;
}

}  // namespace

int stretchSharedDib(HDC dc, const BlitBox& to, const BlitBox& from, const BITMAPINFO* info,
                     const void* bits, std::shared_ptr<const void> owner, std::uint32_t rop) {
    return stretchDib(dc, to, from, info, bits, std::move(owner), nullptr, rop);
}

// The source is the whole picture, which lets Canvas::jpegPixels() replace the part later. `info`
// is read here ahead of the checks in stretchDib(), so it must not be null.
int stretchSharedJpeg(HDC dc, const BlitBox& to, const BITMAPINFO* info,
                      std::shared_ptr<const SharedJpeg> picture, std::uint32_t rop) {
    const BlitBox all{0, 0, info->bmiHeader.biWidth, info->bmiHeader.biHeight};
    return stretchDib(dc, to, all, info, nullptr, nullptr, std::move(picture), rop);
}

// Gives the places of the upper left, upper right and lower left of the picture as stored, under
// its turn. If cornerOf(1, 0) is (1, 1), the second corner is (right.x, lower.y). Mixing x and y
// this way needs a destination with upright sides.
std::array<POINT, 3> DibImage::jpegCorners() const {
    const auto [left, right, lower] = image.corners();
    const PictureTurn turn = jpeg->data().turn;
    const auto corner = [&](int column, int row) {
        const auto [x, y] = turn.cornerOf(column, row);
        return POINT{x == 0 ? left.x : right.x, y == 0 ? left.y : lower.y};
    };
    return {corner(0, 0), corner(1, 0), corner(0, 1)};
}

PictureRows DibImage::rows() const {
    if (jpeg || dib.isRunLength()) return nullptr;
    std::vector<std::uint32_t> row(static_cast<std::size_t>(widthOf(image.part)));
    // The function carries the row buffer, so a row is good until the next call. It also points
    // back to this DibImage, which must outlive it.
    return [this, row](int y) mutable {
        decodeDibRow(dib, storedRow(image.part.top + y), image.part.left, widthOf(image.part),
                     row.data());
        return row.data();
    };
}

// Asks for pixels to suit the size of the destination. They may differ in size from the stored
// picture, so the part becomes all of them while `dest` stays. The new DibImage has no JPEG, so
// dibImage() does not come back here.
bool Canvas::jpegPixels(const DcState& state, const DibImage& picture) {
    Image image = picture.image;
    const auto [info, bits] = picture.jpeg->pixels(widthOf(image.dest), heightOf(image.dest));
    const auto dib = DibLayout::read(info);
    if (!dib) return false;
    image.source = {nullptr, dib->width, dib->height, dib->width, false};
    image.part = {0, 0, dib->width, dib->height};
    return dibImage(state, {image, *dib, bits.get(), bits});
}

PictureRows Canvas::rowsOf(const RECT& part) const {
    const PixelView all = pixelsOf(part);
    return all.data ? rowsIn(all, part) : nullptr;
}

bool Canvas::rowImage(const DcState& state, const Image& picture, const PictureRows& rows) {
    const int width = widthOf(picture.part), height = heightOf(picture.part);
    const auto pixels = PixelBuffer::create(width, height, false);
    if (!pixels) throw std::bad_alloc();
    // Row 0 is the top of the part. It is copied at once, since the next call may reuse the
    // buffer, as the function from DibImage::rows() does.
    for (int y = 0; y < height; ++y) std::copy_n(rows(y), width, pixels->view.row(y));
    Image gathered = picture;
    gathered.source = pixels->view;
    gathered.part = pixels->view.box();
    return image(state, gathered);
}

// The JPEG test has to come first, because a JPEG from stretchSharedJpeg() has null bits, and
// viewInPlace() tests their alignment but not for null.
bool Canvas::dibImage(const DcState& state, const DibImage& picture) {
    if (picture.jpeg) return jpegPixels(state, picture);
    Image decoded = picture.image;
    std::shared_ptr<PixelBuffer> pixels;
    if (!viewInPlace(picture.dib, picture.bits, decoded.source)) {
        pixels = decodeDib(picture.dib, picture.bits);
        if (!pixels) throw std::bad_alloc();  // or the picture would be missing unnoticed
        decoded.source = pixels->view;
    }
    return image(state, decoded);
}

}  // namespace platform::inline oxlayer
