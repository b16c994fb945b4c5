/*
 * Turns the pixels of a platform window into Qt images and paints them on widgets. Two ways lead
 * from the pixels to an image: copied puts a cut-out into memory of its own, while
 * lastWindowPicture wraps the existing memory and keeps it alive. Both set the top byte of the
 * pixels they hand on.
 */
#include "desktop/window_picture.h"

#include <algorithm>

#include "platform/window_surface.h"

namespace ox {

namespace {

constexpr std::uint32_t kOpaque = 0xFF000000;

QImage copied(const platform::WindowPixels& pixels, const QRect& wanted) {
    const QRect part = wanted & QRect(0, 0, pixels.width, pixels.height);
    if (!pixels.data || part.isEmpty()) return {};
    QImage picture(part.size(), QImage::Format_RGB32);
    if (picture.isNull()) return {};
    for (int y = 0; y < part.height(); ++y) {
        // The stride counts pixels, not bytes, and rows lie that far apart whatever the width is.
        const std::uint32_t* const row =
            pixels.data.get() + (part.y() + y) * pixels.stride + part.x();
        std::transform(row, row + part.width(), reinterpret_cast<QRgb*>(picture.scanLine(y)),
                       [](std::uint32_t pixel) { return pixel | kOpaque; });
    }
    return picture;
}

}  // namespace

QImage windowPicture(platform::HWND window, const QRect& part) {
    return copied(platform::windowPixels(window), part);
}

QImage windowPicture(platform::HWND window) {
    const platform::WindowPixels pixels = platform::windowPixels(window);
    return copied(pixels, {0, 0, pixels.width, pixels.height});
}

QImage lastWindowPicture(platform::HWND window) {
    using Memory = std::shared_ptr<std::uint32_t>;
    const platform::WindowPixels pixels = platform::windowPixels(window);
    if (!pixels.data) return {};
    const Memory memory = std::const_pointer_cast<std::uint32_t>(pixels.data);
    // Written in place, so the memory behind the window changes too.
    std::for_each_n(memory.get(), pixels.stride * pixels.height,
                    [](std::uint32_t& pixel) { pixel |= kOpaque; });
    // The image holds a shared pointer on the heap, which the cleanup deletes when the last QImage
    // on this memory goes. Qt wants the stride in bytes, hence times four.
    return QImage(
        reinterpret_cast<uchar*>(memory.get()), pixels.width, pixels.height, pixels.stride * 4,
        QImage::Format_RGB32, [](void* kept) { delete static_cast<Memory*>(kept); },
        new Memory(memory));
}

bool paintWindow(QPainter& painter, platform::HWND window, const QRect& part, qreal ratio) {
    const platform::WindowPixels pixels = platform::windowPixels(window);
    if (!pixels.data) return false;
    // Rounded outwards to whole pixels: at ratio 1.5, x 1 and width 3 span 1.5 to 6, which takes
    // in the pixels 1 to 5.
    const QRect covered =
        QRectF(part.x() * ratio, part.y() * ratio, part.width() * ratio, part.height() * ratio)
            .toAlignedRect() &
        QRect(0, 0, pixels.width, pixels.height);
    QImage picture = copied(pixels, covered);
    picture.setDevicePixelRatio(ratio);
    painter.save();
    // The rounding can reach past the part by a fraction of a pixel, which the clip cuts off.
    painter.setClipRect(part, Qt::IntersectClip);
    painter.drawImage(QPointF(covered.topLeft()) / ratio, picture);
    painter.restore();
    return true;
}

}  // namespace ox
