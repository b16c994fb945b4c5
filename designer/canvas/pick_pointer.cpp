/*
 * Paints the mouse pointers for the two pick modes at run time on a small transparent picture.
 * pickPointer() chooses the strokes and the hot spot; drawn() paints them and wraps the picture in
 * a cursor.
 */
#include "designer/canvas/pick_pointer.h"

#include <QPainter>
#include <QPixmap>

namespace designer {
namespace {

constexpr int kSize = 32;

// White around black lines, to be seen on any ground.
template <class Draw>
QCursor drawn(QPoint hot, Draw&& draw) {
    QPixmap picture(kSize, kSize);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(Qt::white, 5, Qt::SolidLine, Qt::RoundCap));
    // The strokes run twice, 5 wide and then 2 wide, which leaves a white rim of 1.5 on either
    // side. A `draw` that set its own pen would lose that rim.
    draw(painter);
    painter.setPen(QPen(Qt::black, 2, Qt::SolidLine, Qt::RoundCap));
    draw(painter);
    return QCursor(picture, hot.x(), hot.y());
}

}  // namespace

QCursor pickPointer(MouseEditor::Pick pick) {
    switch (pick) {
        case MouseEditor::Pick::kScissors:
            return drawn({3, 3}, [](QPainter& painter) {  // the tips of the blades
                painter.drawLine(3, 3, 20, 20);
                painter.drawLine(3, 9, 18, 15);
                painter.drawEllipse(QPoint(23, 23), 4, 4);
                painter.drawEllipse(QPoint(23, 14), 4, 4);
            });
        case MouseEditor::Pick::kZoomCentre:
            return drawn({12, 12}, [](QPainter& painter) {
                painter.drawEllipse(QPoint(12, 12), 8, 8);
                // The handle starts where the circle crosses the diagonal: 12 + 8 * 0.71 is about
                // 18.
                painter.drawLine(18, 18, 27, 27);
            });
        case MouseEditor::Pick::kNone:
            break;
    }
    return Qt::ArrowCursor;
}

}  // namespace designer
