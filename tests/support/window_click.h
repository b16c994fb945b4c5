// Clicks as a window system tells them.
#pragma once

#include <QCoreApplication>
#include <QTest>
#include <QWidget>
#include <QWindow>

namespace ox::test {

// So many milliseconds after the one before. It goes to the window, which finds the widget there.
inline void clickWindow(const QWidget& window, QPoint place, int after) {
    static int time = 0;
    time += after;
    for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
        const bool isDown = type == QEvent::MouseButtonPress;
        qt_handleMouseEvent(window.windowHandle(), place, window.mapToGlobal(place),
                            isDown ? Qt::LeftButton : Qt::NoButton, Qt::LeftButton, type, {}, time);
        QCoreApplication::processEvents();
    }
}

}  // namespace ox::test
