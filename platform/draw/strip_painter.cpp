/*
 * Turns page calls into pixel rows on demand. The function that rowsOf returns keeps the strip it
 * painted last; a row outside it makes paint clear a new strip to white and replay the calls whose
 * boxes touch it. Strips normally share room_, so readers of one painter overwrite each other's
 * rows.
 */
#include "platform/draw/strip_painter.h"

#include <algorithm>
#include <cstring>
#include <new>

#include "platform/draw/raster_canvas.h"

namespace platform::inline oxlayer {

namespace {

PixelView paint(const PageCalls& page, const RECT& strip, const PageCalls::Numbers& calls,
                std::shared_ptr<PixelBuffer>& room) {
    const int width = widthOf(page.page());
    if (!room || room->view.width != width || room->view.height < heightOf(strip)) {
        room = nullptr;  // not both at once
        room = PixelBuffer::create(width, heightOf(strip), false);
        if (!room) throw std::bad_alloc();
    }
    // The view carries the strip's top and bottom, so rows are addressed by page y although the
    // buffer holds the strip alone.
    const PixelView pixels{room->view.data, width, strip.bottom, width, false, strip.top};
    for (int y = strip.top; y < strip.bottom; ++y)
        std::memset(pixels.row(y) + strip.left, 0xFF, sizeof(std::uint32_t) * widthOf(strip));
    RasterCanvas canvas(pixels);
    canvas.drawWithin(strip);
    for (const PageCalls::Number number : calls)
        if (!isEmpty(intersection(page[number].box, strip))) page.draw(number, canvas);
    return pixels;
}

}  // namespace

PictureRows StripPainter::rowsOf(const PageCalls& page, const RECT& part,
                                 PageCalls::Numbers calls) {
    constexpr int kStripHeight = 96;
    const bool isOnePiece =
        std::ranges::any_of(calls, [&](PageCalls::Number number) { return page[number].isPacked; });
    // The painter and the page are captured by reference and must outlive the returned function.
    return [this, &page, part, calls = std::move(calls), isOnePiece, strip = RECT{},
            ownRoom = std::shared_ptr<PixelBuffer>(), pixels = PixelView{}](int row) mutable {
        const int y = part.top + row;
        // A part from 0 to 200 read downwards is painted as 0 to 96, 96 to 192 and 192 to 200.
        if (y < strip.top || y >= strip.bottom) {
            strip = {part.left, y, part.right,
                     isOnePiece ? part.bottom : std::min(y + kStripHeight, part.bottom)};
            pixels = paint(page, page.groundOf(strip, calls), calls, isOnePiece ? ownRoom : room_);
        }
        return pixels.row(y) + part.left;
    };
}

}  // namespace platform::inline oxlayer
