/*
 * Shows a picture from the draw function and keeps it between paints. The function is called again
 * only when the room has another size or redraw() has cleared the remembered one.
 */
#include "designer/widgets/sample_view.h"

#include <QPainter>

namespace designer {

SampleView::SampleView(std::function<QImage(QSize size)> draw) : draw_(std::move(draw)) {
    setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
    setAccessibleName(QStringLiteral("サンプル"));
    QSizePolicy policy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    policy.setVerticalStretch(1);
    setSizePolicy(policy);
}

void SampleView::redraw() {
    // A default QSize is -1 by -1 and so differs from the room at the next paint.
    drawn_ = {};
    update();
}

QSize SampleView::sizeHint() const {
    constexpr QSize kSmallest(120, 56);
    return kSmallest;
}

void SampleView::paintEvent(QPaintEvent* event) {
    const QRect room = contentsRect();
    if (std::exchange(drawn_, room.size()) != room.size()) picture_ = draw_(room.size());
    QPainter(this).drawImage(room.topLeft(), picture_);
    // The frame is painted last, over the picture.
    QFrame::paintEvent(event);
}

}  // namespace designer
