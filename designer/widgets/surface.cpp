/*
 * Holds a window of the platform layer with its drawing context, and carries the drawn pixels over
 * to Qt. fit() must come first, as it makes both; drawing then goes to dc(), and paint() or
 * image() hands over the result. keep() and restore() use a second bitmap of the same size, which
 * lasts until the size or resolution changes.
 */
#include "designer/widgets/surface.h"

#include <QtMath>

#include "designer/document/units.h"
#include "desktop/window_picture.h"
#include "platform/gdi.h"
#include "platform/window_surface.h"

namespace designer {

Surface::~Surface() {
    close();
}

void Surface::dropKept() {
    // The context goes first: a bitmap cannot be deleted while it is selected in one.
    if (keptDc_) platform::DeleteDC(keptDc_);
    if (kept_) platform::DeleteObject(kept_);
    keptDc_ = kept_ = 0;
}

void Surface::close() {
    dropKept();
    // Needs the window, so it comes before the window goes.
    if (dc_) platform::ReleaseDC(window_, dc_);
    if (window_) platform::destroyWindowSurface(window_);
    dc_ = window_ = 0;
}

bool Surface::fit(QSize size, qreal ratio) {
    // Rounded up, so that no edge is lost: 101 logical pixels at 1.5 are 151.5, hence 152.
    const QSize pixels(qMax(1, qCeil(size.width() * ratio)), qMax(1, qCeil(size.height() * ratio)));
    const std::int32_t dpi = qRound(96 * ratio);
    // Set even when the rest stays: a small change of ratio can leave pixels and dpi alike, yet
    // painting uses it.
    ratio_ = ratio;
    if (window_ && pixels == pixels_ && dpi == dpi_) return false;
    dropKept();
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
        platform::CreateSolidBrush(static_cast<platform::COLORREF>(fromColour(colour)));
    platform::FillRect(dc_, &all, brush);
    platform::DeleteObject(brush);
}

void Surface::keep() {
    if (!keptDc_) {
        keptDc_ = platform::CreateCompatibleDC(dc_);
        kept_ = platform::CreateCompatibleBitmap(dc_, pixels_.width(), pixels_.height());
        platform::SelectObject(keptDc_, kept_);
    }
    platform::BitBlt(keptDc_, 0, 0, pixels_.width(), pixels_.height(), dc_, 0, 0,
                     platform::SRCCOPY);
}

void Surface::restore() {
    // Without a kept picture this does nothing.
    if (keptDc_)
        platform::BitBlt(dc_, 0, 0, pixels_.width(), pixels_.height(), keptDc_, 0, 0,
                         platform::SRCCOPY);
}

QImage Surface::image() const {
    QImage image = ox::windowPicture(window_);
    image.setDevicePixelRatio(ratio_);
    return image;
}

void Surface::paint(QPainter& painter, const QRect& part) const {
    ox::paintWindow(painter, window_, part, ratio_);
}

}  // namespace designer
