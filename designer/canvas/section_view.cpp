/*
 * Shows one section with its caption, close button, canvas, vertical ruler and height bar.
 * HeightBar only reports a drag in pixels and changes no height itself; whoever listens decides
 * what becomes of it. fit() sizes the canvas from the height and the zoom and keeps the height in
 * pixels, from which layOut() then places the children, so fit() has to come first.
 */
#include "designer/canvas/section_view.h"

#include <QMouseEvent>
#include <algorithm>

namespace designer {

HeightBar::HeightBar(QWidget* parent) : QWidget(parent) {
    setCursor(Qt::SizeVerCursor);
}

int HeightBar::wayOf(const QMouseEvent* event) const {
    // Measured on the screen, so the way stays right even if the bar itself moves during the drag.
    return qRound(event->globalPosition().y() - start_);
}

void HeightBar::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    start_ = event->globalPosition().y();
    held_ = true;
    Q_EMIT pressed();
}

void HeightBar::mouseMoveEvent(QMouseEvent* event) {
    if (held_) Q_EMIT dragged(wayOf(event));
}

void HeightBar::mouseReleaseEvent(QMouseEvent* event) {
    // Without a press on the bar there is no signal, and held_ is already cleared when the
    // listeners run.
    if (event->button() == Qt::LeftButton && std::exchange(held_, false))
        Q_EMIT released(wayOf(event));
}

// Members are built in the order of the class: own_ stands between canvas_ and down_, so it
// already points to the canvas when the ruler receives it.
SectionView::SectionView(Document& document, Ruler& across, QWidget* parent)
    : QWidget(parent),
      caption_(this),
      close_(QStringLiteral("×"), this),
      canvas_(document, this),
      down_(Qt::Vertical, own_, this),
      bar_(this) {
    canvas_.setObjectName("pictSpltWin");
    down_.setObjectName("pictSpltVruler");
    caption_.setObjectName("lblSpltWin");
    caption_.setAutoFillBackground(true);
    caption_.setBackgroundRole(QPalette::Window);  // not that of the frame around all
    bar_.setObjectName("imgSplt");
    close_.setObjectName("btnSpltEnd");
    close_.setFocusPolicy(Qt::NoFocus);
    connect(&close_, &QPushButton::clicked, this, &SectionView::closeWanted);
    canvas_.setRulers(&across, &down_);
    canvas_.setCurrent(false);
}

void SectionView::setKey(const QString& key) {
    caption_.setText(" " + key);
}

void SectionView::setCurrent(bool current) {
    constexpr QColor kCurrent(0xC0, 0xC0, 0xFF);
    constexpr QColor kOther(0xC0, 0xC0, 0xC0);
    QPalette colours = caption_.palette();
    colours.setColor(QPalette::Window, current ? kCurrent : kOther);
    colours.setColor(QPalette::WindowText, Qt::black);
    caption_.setPalette(colours);
    // The mark follows the mouse on the current section only; without this the old one would stay
    // on the ruler.
    if (!current) setMark({});
    canvas_.setCurrent(current);
}

void SectionView::fit(int twips, int zoom, int width) {
    twips_ = twips;
    shownHeight_ = rounded(static_cast<double>(twips) * zoom / 100 / kTwipsPerPixel);
    // shownHeight_ leaves this extra row out, so the row falls at slotHeight(), where the bar
    // begins.
    const QSize size(width, shownHeight_ + 1);  // with the line at the section's end
    canvas_.resize(size);
    canvas_.place({}, {{}, size * kTwipsPerPixel});
    down_.resize(kRuler, shownHeight_ + 1);
}

void SectionView::layOut(int left, bool rulers, int width) {
    // The widget is kBar taller than its slot and reaches into the next one, whose caption starts
    // kBar lower to leave room for the bar.
    resize(width, slotHeight() + kBar);
    caption_.setGeometry(0, kBar, width, kCaption);
    close_.setGeometry(width - 18, kBar, 16, kCaption - 1);
    canvas_.move(left, kHead);
    down_.move(0, kHead);
    down_.setVisible(rulers);
    // The canvas slides under the ruler when `left` becomes smaller, so the ruler has to lie above
    // it.
    down_.raise();
    bar_.setGeometry(0, slotHeight(), width, kBar);
    bar_.raise();
}

}  // namespace designer
