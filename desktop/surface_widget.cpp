/*
 * Ties each widget to a surface of the platform layer that is made and destroyed with it, and
 * keeps a table from surface to widget for widgetOf(). Painting shows the surface; a new size
 * reaches it before resized() is emitted, so listeners find it ready.
 */
#include "desktop/surface_widget.h"

#include <QHash>
#include <QPaintEvent>
#include <QPainter>

#include <algorithm>
#include <cmath>

#include "desktop/help_window.h"
#include "desktop/window_picture.h"
#include "platform/window_surface.h"

namespace ox {

namespace {

// All of the thread that windows live in.
QHash<platform::HWND, QWidget*>& widgets() {
    static QHash<platform::HWND, QWidget*> all;
    return all;
}

// Rounded up and at least 1: 101 units at 1.25 give 127 pixels, and a width of 0 gives 1.
int pixels(int length, double scale) {
    return std::max(1, static_cast<int>(std::ceil(length * scale)));
}

}  // namespace

SurfaceWidget::SurfaceWidget(QWidget* parent)
    : QWidget(parent),
      scale_(devicePixelRatioF()),
      surface_(platform::createWindowSurface(pixels(width(), scale_), pixels(height(), scale_),
                                             static_cast<int>(logicalDpiX() * scale_ + 0.5))) {
    setAttribute(Qt::WA_OpaquePaintEvent);
    widgets().insert(surface_, this);
}

SurfaceWidget::~SurfaceWidget() {
    widgets().remove(surface_);
    platform::destroyWindowSurface(surface_);
}

void SurfaceWidget::paintEvent(QPaintEvent* event) {
    QPainter painter(this);
    // With WA_OpaquePaintEvent Qt erases nothing beforehand, so the area has to be filled when
    // there is no picture.
    if (!paintWindow(painter, surface_, event->rect(), scale_))
        painter.fillRect(event->rect(), Qt::white);
}

void SurfaceWidget::resizeEvent(QResizeEvent*) {
    platform::resizeWindowSurface(surface_, pixels(width(), scale_), pixels(height(), scale_));
    Q_EMIT resized();
}

QWidget* widgetOf(platform::HWND window) {
    QWidget* const widget = widgets().value(window);
    return widget ? widget : askingWindow();
}

}  // namespace ox
