/*
 * Shows one page in a frame and keeps the canvas, rulers, scroll bars and labels in step.
 * refresh() runs the whole chain: layOut() places the widgets, fitCanvas() sizes the canvas for
 * paper and zoom, and scrollCanvas() moves it. A scroll bar that changes enters at scrollCanvas()
 * alone. The two axes, x_ and y_, hold the state between these steps in twips; widgets are placed
 * in pixels.
 */
#include "designer/canvas/page_view.h"

#include <QCoreApplication>
#include <QSignalBlocker>

#include "designer/canvas/view_texts.h"
#include "designer/document/setting_keys.h"

namespace designer {
namespace {

constexpr int kRuler = 18;  // pixels, as all lengths of the layout
constexpr int kBar = 16;
constexpr int kPanelWidth = 216;
constexpr int kPanelHeight = 17;
constexpr int kPageBar = 67;
constexpr int kShortestBar = 80;  // that can still be scrolled with

int pixels(int twips) {
    return rounded(static_cast<double>(twips) / kTwipsPerPixel);
}

}  // namespace

// The widgets are members that also have a Qt parent. Each is declared after its parent, so it is
// destroyed first and leaves the parent's list of children; in another order the parent would
// delete a member. current_ likewise has to stand before the rulers that are given it.
PageView::PageView(Document& document, QWidget* parent)
    : QWidget(parent),
      document_(document),
      frame_(this),
      acrossFrame_(this),
      downFrame_(this),
      canvas_(document, &frame_),
      across_(Qt::Horizontal, current_, &acrossFrame_),
      down_(Qt::Vertical, current_, &downFrame_),
      horizontal_(Qt::Horizontal, this),
      vertical_(Qt::Vertical, this),
      panel_(this),
      size_(&panel_),
      place_(&panel_),
      page_(&panel_),
      pages_(Qt::Horizontal, this) {
    frame_.setObjectName("PictureFrame");
    frame_.setAutoFillBackground(true);
    frame_.setBackgroundRole(QPalette::Mid);
    canvas_.setObjectName("PictureDraw");
    canvas_.setRulers(&across_, &down_);
    acrossFrame_.setObjectName("PictureHrulerFrame");
    downFrame_.setObjectName("PictureVrulerFrame");
    across_.setObjectName("PictureHruler");
    down_.setObjectName("PictureVruler");
    panel_.setObjectName("PanelXY");
    size_.setObjectName("LabelXY");
    place_.setObjectName("LabelXY2");
    page_.setObjectName("LabelPageCount");
    page_.setAlignment(Qt::AlignRight | Qt::AlignVCenter);

    QFont small = panel_.font();
    small.setPixelSize(10);
    panel_.setFont(small);

    horizontal_.setObjectName("HScroll");
    vertical_.setObjectName("VScroll");
    for (QScrollBar* bar : {&horizontal_, &vertical_}) {
        // The range is the same for all paper and zooms; the axes translate a bar's value into a
        // position.
        bar->setRange(0, kScrollRange);
        connect(bar, &QScrollBar::valueChanged, this, &PageView::scrollCanvas);
    }
    pages_.setObjectName("VScrollPage");
    // Without tracking, valueChanged comes when the slider is let go, so dragging it doesn't turn
    // every page on the way.
    pages_.setTracking(false);
    pages_.setPageStep(1);
    connect(&pages_, &QScrollBar::valueChanged, this, &PageView::turnPage);
}

void PageView::resizeEvent(QResizeEvent*) {
    refresh();
}

void PageView::wheelEvent(QWheelEvent* event) {
    // Sent, not posted: a posted event would be deleted by Qt, and this one belongs to the caller.
    QCoreApplication::sendEvent(&vertical_, event);
}

void PageView::refresh() {
    // Has to come first, since fitCanvas() reads the size that frame_ gets here.
    layOut();
    fitCanvas();
    canvas_.redraw(FormCanvas::Stale::kView);

    size_.setText(sizeText(document_));
    page_.setText(QStringLiteral("%1ﾍﾟｰｼﾞ").arg(document_.page()));
    // setRange() may clamp the value, and either call would then reach turnPage() as if the user
    // had turned the page.
    const QSignalBlocker quiet(pages_);
    pages_.setRange(1, std::max(document_.pageCount(), 1));
    pages_.setValue(document_.page());
    pages_.setEnabled(document_.pageCount() > 1);
}

void PageView::layOut() {
    const bool rulers = document_.settings().get(keys::kDispRuler);
    const int ruler = rulers ? kRuler : 0;
    const int bottom = height() - 2 - kBar;
    // A pane of 400 by 300 with rulers has its bottom row at 282 and a frame of 367 by 264 at (18,
    // 18). The extra pixel lets the vertical bar, at 384, cover the frame's last column.
    const QRect frame(ruler, ruler, std::max(width() - ruler - kBar + 1, 1),
                      std::max(bottom - ruler, 1));
    frame_.setGeometry(frame);
    acrossFrame_.setGeometry(ruler, 0, frame.width(), kRuler);
    downFrame_.setGeometry(0, ruler, kRuler, frame.height());
    acrossFrame_.setVisible(rulers);
    downFrame_.setVisible(rulers);

    const int right = frame.x() + frame.width();
    // In a narrow pane the page number alone stands beside the bars.
    const int beside = kPageBar + 6;
    // With 400 pixels, 385 - 216 - 73 leaves 96 for the horizontal bar, which is enough; below a
    // width of 384 the pane is narrow.
    const bool narrow = right - kPanelWidth - beside < kShortestBar;
    const int panel = narrow ? 50 : kPanelWidth;
    panel_.setGeometry(0, bottom, panel, kPanelHeight);
    size_.setGeometry(4, 0, 60, kPanelHeight);
    place_.setGeometry(64, 0, 102, kPanelHeight);
    size_.setVisible(!narrow);
    place_.setVisible(!narrow);
    // At 166 this follows place_ directly; in a narrow panel it is at 0.
    page_.setGeometry(panel - 50, 0, 46, kPanelHeight);
    pages_.setGeometry(panel, bottom, kPageBar, kBar);
    pages_.setVisible(document_.mode() != Mode::kReportPrinting);
    const int left = panel + beside;
    horizontal_.setGeometry(left, bottom, std::max(right - left, 1), kBar);
    vertical_.setGeometry(right - 1, frame.y(), kBar, std::max(frame.height() - 7, 1));
}

void PageView::fitCanvas() {
    const QSize page = document_.canvasPage().page;
    const int zoom = document_.zoom();
    const QSize zoomed(rounded(page.width() * (zoom / 100.0)),
                       rounded(page.height() * (zoom / 100.0)));
    const QSize frame = frame_.size() * kTwipsPerPixel;
    const QSize canvas = canvasSize(document_.settings().get(keys::kPictureSize),
                                    document_.pageSettings().landscape, frame, zoomed);
    // forgetPlace() empties paper_, so the same paper counts as other paper too. The signals are
    // blocked because the axes still hold the old sizes; scrollCanvas() runs below once they are
    // set.
    if (std::exchange(paper_, page) != page) {  // other paper is shown from its corner
        const QSignalBlocker across(horizontal_);
        const QSignalBlocker down(vertical_);
        horizontal_.setValue(0);
        vertical_.setValue(0);
    }
    x_.frame = frame.width();
    y_.frame = frame.height();
    x_.page = zoomed.width();
    y_.page = zoomed.height();
    x_.canvas = canvas.width();
    y_.canvas = canvas.height();

    const QSize size(std::max(pixels(canvas.width()), 1), std::max(pixels(canvas.height()), 1));
    canvas_.resize(size);
    across_.resize(size.width(), kRuler);
    down_.resize(kRuler, size.height());
    const auto setSteps = [&](QScrollBar& bar, int length) {
        const ScrollSteps steps = scrollSteps(length, zoom);
        bar.setPageStep(steps.page);
        bar.setSingleStep(steps.single);
    };
    setSteps(horizontal_, page.width());
    setSteps(vertical_, page.height());
    // Called directly, as a new size or zoom moves the canvas even where the bars keep their
    // values.
    scrollCanvas();
}

void PageView::scrollCanvas() {
    x_.scroll(horizontal_.value());
    y_.scroll(vertical_.value());
    canvas_.place({x_.origin, y_.origin}, visiblePart());
    // The canvas lies at its origin less the start of the visible part: origin 0 and view 3000 put
    // it 3000 twips to the left of the frame's edge. Each ruler follows along its own direction
    // only.
    const QPoint at(pixels(x_.origin - x_.view), pixels(y_.origin - y_.view));
    canvas_.move(at);
    across_.move(at.x(), 0);
    down_.move(0, at.y());
    Q_EMIT scrolled();
}

void PageView::centre(QPoint place) {
    const QPoint zoomed = canvas_.map().toZoomed(place);
    // Each bar that changes runs scrollCanvas() at once. Values stop at the ends of the range.
    horizontal_.setValue(x_.valueFor(zoomed.x()));
    vertical_.setValue(y_.valueFor(zoomed.y()));
}

QRect PageView::visiblePart() const {
    return {x_.view, y_.view, x_.frame, y_.frame};
}

bool PageView::scroll(Direction direction) {
    if (direction == Direction::kNone) return false;
    const bool upright = direction == Direction::kUp || direction == Direction::kDown;
    const bool back = direction == Direction::kUp || direction == Direction::kLeft;
    QScrollBar& bar = upright ? vertical_ : horizontal_;
    const int before = bar.value();
    bar.setValue(before + (back ? -3 : 3) * bar.singleStep());
    // False once the bar is at its end: with a single step of 100, going up from 150 stops at 0
    // and is true, the next call is false.
    return bar.value() != before;
}

void PageView::showPointer(QPoint place, QPoint snapped) {
    // The rulers mark the snapped place, while the text gives the one that isn't snapped.
    across_.setMark(snapped);
    down_.setMark(snapped);
    place_.setText(placeText(document_, place));
}

void PageView::turnPage(int page) {
    if (document_.turnPage(page)) return;
    // The page was not turned, so the bar goes back to the document's page, silently, or this
    // method would be called again.
    const QSignalBlocker quiet(pages_);
    pages_.setValue(document_.page());
}

}  // namespace designer
