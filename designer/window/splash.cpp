/*
 * Paints the start picture in code, with icon, name and version on white, so that it is sharp at
 * any pixel density.
 */
#include "designer/window/splash.h"

#include <QApplication>
#include <QPainter>

#include "designer/widgets/icons.h"

namespace designer {

QPixmap splashPicture() {
    constexpr QSize kSize(440, 200);
    constexpr int kMargin = 36;
    constexpr int kIcon = 96;
    const QColor ink(0x3A, 0x42, 0x50);
    const QColor blue(0x1F, 0x6F, 0xD0);
    const double ratio = qApp->devicePixelRatio();
    // At a ratio of 2 the picture has 880 x 400 pixels. The ratio is set before the painter
    // begins, which then still counts in 440 x 200.
    QPixmap picture(kSize * ratio);
    picture.setDevicePixelRatio(ratio);
    picture.fill(Qt::white);
    QPainter painter(&picture);
    painter.fillRect(0, 0, kSize.width(), 8, blue);
    programIcon().paint(&painter, kMargin, (kSize.height() - kIcon) / 2, kIcon, kIcon);
    // 168: the margin, the icon and a margin again.
    const int left = 2 * kMargin + kIcon;
    QFont font = QApplication::font();
    font.setPixelSize(30);
    font.setBold(true);
    painter.setFont(font);
    painter.setPen(ink);
    painter.drawText(left, 100, "OxelReport101");
    font.setPixelSize(15);
    font.setBold(false);
    painter.setFont(font);
    painter.drawText(left, 130, "Version " + QApplication::applicationVersion());
    painter.setPen(ink);
    // An outline reaches one further than its size, so without the -1 its right and lower edges
    // would be cut off.
    painter.drawRect(0, 0, kSize.width() - 1, kSize.height() - 1);
    return picture;
}

}  // namespace designer
