// What is drawn on a window of the platform layer, for Qt. The layer leaves the top byte of its
// pixels open; on some desktops a pixel without it would be a hole in the window that shows it.
#pragma once

#include <QImage>
#include <QPainter>

#include "platform/types.h"

namespace ox {

// A copy of the part, in pixels. Null for a bad window.
QImage windowPicture(platform::HWND window, const QRect& part);
QImage windowPicture(platform::HWND window);
// The window's own pixels, not a copy: of one that nobody draws on any more.
QImage lastWindowPicture(platform::HWND window);

// The part of a widget that the window fills, with so many pixels for each of the widget's. False
// for a bad window.
bool paintWindow(QPainter& painter, platform::HWND window, const QRect& part, qreal ratio);

}  // namespace ox
