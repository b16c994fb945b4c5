#include "designer/widgets/surface.h"

#include <QtMath>

#include "designer/document/units.h"
#include "platform/gdi.h"
#include "platform/window_surface.h"

namespace designer {

Surface::~Surface() {
    close();
}

void Surface::close() {
    if (dc_) platform::ReleaseDC(window_, dc_);
    if (window_) platform::destroyWindowSurface(window_);
    dc_ = window_ = 0;
}

bool Surface::fit(QSize size, qreal ratio) {
    const QSize pixels(qMax(1, qCeil(size.width() * ratio)), qMax(1, qCeil(size.height() * ratio)));
    const std::int32_t dpi = qRound(96 * ratio);
    ratio_ = ratio;
    if (window_ && pixels == pixels_ && dpi == dpi_) return false;
    // A window that keeps its resolution keeps its number, by which the clipboard knows the view.
    if (window_ && dpi == dpi_) {
        platform::ReleaseDC(window_, dc_);
        platform::resizeWindowSurface(window_, pixels.width(), pixels.height());
    } else {
        close();
        window_ = platform::createWindowSurface(pixels.width(), pixels.height(), dpi);
    }
    dc_ = window_ ? platform::GetDC(window_) : 0;
    platform::setTextSmoothing(dc_, true);
    pixels_ = pixels;
    dpi_ = dpi;
    return true;
}

void Surface::fill(QColor colour) {
    const platform::RECT all{0, 0, pixels_.width(), pixels_.height()};
    const auto brush =
        platform::CreateSolidBrush(static_cast<platform::COLORREF>(fromColor(colour)));
    platform::FillRect(dc_, &all, brush);
    platform::DeleteObject(brush);
}

QImage Surface::image() const {
    const platform::WindowPixels pixels = platform::windowPixels(window_);
    if (!pixels.data) return {};
    QImage image(reinterpret_cast<const uchar*>(pixels.data.get()), pixels.width, pixels.height,
                 pixels.stride * 4, QImage::Format_RGB32);
    image.setDevicePixelRatio(ratio_);
    return image;
}

void Surface::paint(QPainter& painter, const QRect& part) const {
    painter.drawImage(part, image(),
                      QRectF(part.x() * ratio_, part.y() * ratio_, part.width() * ratio_,
                             part.height() * ratio_));
}

}  // namespace designer
