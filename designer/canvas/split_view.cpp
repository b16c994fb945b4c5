/*
 * Stacks the sections of a form in one scrolled column, where the index in sections_ is the page
 * number less one. rebuild() matches the views to the pages and then calls refresh(), which draws
 * all sections if something they share has changed, makes the document's page the current section
 * and lays everything out. Presses and the close button go the other way: they ask the document to
 * turn the page. showForm() or rebuild() has to run before canvas(), visiblePart(), showPointer()
 * or centre(), which need a section to exist.
 */
#include "designer/canvas/split_view.h"

#include <QCoreApplication>
#include <QScopedValueRollback>
#include <algorithm>
#include <utility>

#include "designer/canvas/snapping.h"
#include "designer/document/setting_keys.h"

namespace designer {
namespace {

constexpr int kBar = 16;  // pixels, as all lengths of the layout
constexpr int kBelow = 123;
constexpr int kLeastHeight = 300;  // twips

}  // namespace

// The ruler is a child of acrossFrame_, which cuts it off when it is scrolled. The section views
// are children of base_ but owned by sections_; that member is declared later and so destroyed
// first, which takes the views out of base_ before it would delete its children.
SplitView::SplitView(Document& document, QWidget* parent)
    : QWidget(parent),
      document_(document),
      base_(this),
      acrossFrame_(this),
      across_(Qt::Horizontal, current_, &acrossFrame_),
      corner_(this),
      feedback_(&base_),
      horizontal_(Qt::Horizontal, this),
      vertical_(Qt::Vertical, this) {
    setObjectName("pictSpltFrame");
    setAutoFillBackground(true);
    setBackgroundRole(QPalette::Mid);
    base_.setObjectName("pictSpltBase");
    acrossFrame_.setObjectName("pictSpltHrulerFrame");
    across_.setObjectName("pictSpltHruler");
    corner_.setObjectName("pictSpltSpace");
    corner_.setAutoFillBackground(true);
    corner_.setBackgroundRole(QPalette::Window);
    feedback_.setObjectName("pictSpltBar");
    feedback_.setAutoFillBackground(true);
    feedback_.setBackgroundRole(QPalette::Window);
    feedback_.setPalette(QColor(0xFF, 0x80, 0x80));
    feedback_.hide();
    horizontal_.setObjectName("scrSpltHolz");
    vertical_.setObjectName("scrSpltVert");
    connect(&horizontal_, &QScrollBar::valueChanged, this, &SplitView::scrollAcross);
    connect(&vertical_, &QScrollBar::valueChanged, this,
            [this](int value) { base_.move(0, -value); });
}

FormCanvas& SplitView::canvas() {
    return sections_[currentIndex_].view->canvas();
}

QRect SplitView::visiblePart() const {
    // The whole canvas of the section counts as visible, wherever the scroll bars stand.
    return {QPoint(), sections_[currentIndex_].view->canvas().size() * kTwipsPerPixel};
}

void SplitView::showPointer(QPoint, QPoint snapped) {
    across_.setMark(snapped);
    sections_[currentIndex_].view->setMark(snapped);
}

// The height of a section is not part of this, so a new height alone redraws no other section.
SplitView::Look SplitView::look() const {
    const Settings& settings = document_.settings();
    const PageSettings& page = document_.pageSettings();
    return {document_.zoom(),
            page.paper,
            page.area,
            page.canvasGridPitch,
            settings.get(keys::kColorGrid),
            settings.get(keys::kColorPaper),
            settings.get(keys::kGridDraw),
            settings.get(keys::kFieldNameDraw),
            settings.get(keys::kKeyFieldDraw)};
}

int SplitView::canvasWidth() const {
    return rounded(document_.canvasPage().cell.width() * (document_.zoom() / 100.0) /
                   kTwipsPerPixel) +
           1;
}

int SplitView::indexOf(const SectionView* section) const {
    const auto found = std::ranges::find_if(
        sections_, [&](const Section& other) { return other.view.get() == section; });
    return static_cast<int>(found - sections_.begin());
}

void SplitView::addSection() {
    auto view = std::make_unique<SectionView>(document_, across_, &base_);
    SectionView* section = view.get();
    // The raw pointer is good for as long as the connection: Qt drops it when the view, which is
    // the sender or owns it, is destroyed.
    connect(section, &SectionView::closeWanted, this, [this, section] { close(section); });
    HeightBar& bar = section->bar();
    connect(&bar, &HeightBar::pressed, this, [this, section] {
        turnTo(section->canvas());
        // The document may not have turned the page, and then no height bar is shown.
        if (section->canvas().isCurrent()) dragHeight(section, 0);
    });
    connect(&bar, &HeightBar::dragged, this,
            [this, section](int pixels) { dragHeight(section, pixels); });
    connect(&bar, &HeightBar::released, this,
            [this, section](int pixels) { setHeight(section, pixels); });
    sections_.push_back({std::move(view), true});
    // Comes before the connection below because Qt calls slots in the order they were connected.
    // Listeners that connect to the canvas directly in this signal get a press while the section
    // is not yet current.
    Q_EMIT sectionAdded(&section->canvas());
    // Behind those who edit the current section: this press only makes another one current.
    connect(&section->canvas(), &FormCanvas::pressed, this, [this, section] {
        if (!section->canvas().isCurrent()) turnTo(section->canvas());
    });
}

void SplitView::turnTo(const FormCanvas& canvas) {
    // A refresh() that runs while the page turns sees this flag and leaves out reveal(), so the
    // section stays under the mouse.
    const QScopedValueRollback pressed(pressed_, true);
    const auto at = std::ranges::find_if(
        sections_, [&](const Section& section) { return &section.view->canvas() == &canvas; });
    if (at != sections_.end()) document_.turnPage(static_cast<int>(at - sections_.begin()) + 1);
}

// Which windows were closed, when one section has come, gone or changed its place.
void SplitView::keepOpen(std::size_t count) {
    // Only the flags are moved; the views keep their places and rebuild() has them drawn again.
    // currentIndex_ is still the old current section here, and `now` is the new one. With flags
    // open, closed, open and a fourth page added as page 2, they become open, open, closed, open.
    // One page less drops the flag at the old index, and an equal count swaps the old and the new
    // index.
    std::vector<bool> open;
    for (const Section& section : sections_) open.push_back(section.open);
    const auto now = static_cast<std::size_t>(document_.page() - 1);
    const auto at = [&](std::size_t index) {
        return open.begin() + static_cast<std::ptrdiff_t>(std::min(index, open.size()));
    };
    if (count == open.size() + 1)
        open.insert(at(now), true);
    else if (count + 1 == open.size())
        open.erase(at(std::min(currentIndex_, open.size() - 1)));
    else if (count == open.size())
        std::iter_swap(at(currentIndex_), at(now));
    // Covers a larger difference: surplus flags go from the end, and added sections start open.
    open.resize(count, true);
    while (sections_.size() < count) addSection();
    sections_.resize(count);
    for (std::size_t i = 0; i < count; ++i) sections_[i].open = open[i];
}

// Opening all sections first matters because keepOpen() carries the flags over. The bars go back
// to 0 last, as rebuild() may scroll to the current section.
void SplitView::showForm() {
    for (Section& section : sections_) section.open = true;
    currentIndex_ = 0;
    rebuild();
    horizontal_.setValue(0);
    vertical_.setValue(0);
}

void SplitView::rebuild() {
    // At least one section is kept even without pages, so canvas() has something to return.
    const auto count = static_cast<std::size_t>(std::max(document_.pageCount(), 1));
    // keepOpen() may destroy the canvas this points to; refresh() sets it again.
    current_ = nullptr;
    keepOpen(count);
    currentIndex_ = std::min(currentIndex_, count - 1);
    // An empty Look differs from that of a real page, so refresh() draws everything. Its empty
    // paper also keeps refresh() from taking this for a change of paper, which would open the
    // closed sections.
    drawn_ = {};
    refresh();
}

void SplitView::refresh() {
    // drawing_ stops a call that arrives while drawAll() is visiting the pages.
    if (drawing_ || sections_.empty()) return;
    const auto now = static_cast<std::size_t>(document_.page() - 1);
    if (now >= sections_.size()) return;  // rebuild() is on its way
    // The last section was left before anybody saw what had changed on it.
    const bool missed = now != currentIndex_ && currentIndex_ < sections_.size() &&
                        sections_[currentIndex_].view->canvas().isStale();
    if (const Look wanted = look(); wanted != drawn_ || missed) {
        // Another paper or area opens all closed sections again; a new zoom or colour does not.
        const bool otherPaper =
            !drawn_.paper.isEmpty() && (wanted.paper != drawn_.paper || wanted.area != drawn_.area);
        if (otherPaper)
            for (Section& section : sections_) section.open = true;
        drawn_ = wanted;
        drawAll();
    }
    const bool turned = std::exchange(currentIndex_, now) != now;
    // Turning to a closed section opens it, so the current one is always on view.
    sections_[now].open = true;
    current_ = &canvas();
    // Done on each refresh, since the height of the section may have changed while the Look did
    // not.
    sections_[now].view->fit(document_.pageSettings().sectionHeight, document_.zoom(),
                             canvasWidth());
    for (std::size_t i = 0; i < sections_.size(); ++i) {
        sections_[i].view->setCurrent(i == now);
        sections_[i].view->setKey(document_.pageKey(static_cast<std::int32_t>(i + 1)));
    }
    canvas().redraw(FormCanvas::Stale::kView);
    layOut();
    if (turned && !pressed_) reveal(*sections_[now].view);
}

// As much of the section as there is room for, its beginning first.
void SplitView::reveal(const SectionView& section) {
    const int above = document_.settings().get(keys::kDispRuler) ? SectionView::kRuler : 0;
    const int top = section.y() - above;
    const int bottom = section.y() + section.slotHeight() - vertical_.height();
    // Scrolls no further than needed. With the bar at 0 and 600 high, a section at 500 with a slot
    // of 400 needs 300 to show its end. With a slot of 800 that would be 700, but `top`, 482 with
    // the ruler, wins and its beginning is seen.
    vertical_.setValue(std::min(std::max(vertical_.value(), bottom), top));
}

void SplitView::centre(QPoint place) {
    const SectionView& section = *sections_[currentIndex_].view;
    const QPoint at = canvas().map().toCanvas(place) / kTwipsPerPixel;
    horizontal_.setValue(at.x() - horizontal_.width() / 2);
    // The place is counted from the canvas, which begins kHead below the top of its section.
    vertical_.setValue(section.y() + SectionView::kHead + at.y() - vertical_.height() / 2);
}

void SplitView::drawAll() {
    const QScopedValueRollback drawing(drawing_, true);
    const BusyPointer busy(document_.questions());
    const int width = canvasWidth();
    across_.resize(width, SectionView::kRuler);
    document_.visitPages(1, document_.pageCount(), [&](std::int32_t page, std::int32_t result) {
        // A page that fails is passed over, and true lets the visit go on to the next.
        if (result < 0) return true;
        SectionView& section = *sections_[static_cast<std::size_t>(page - 1)].view;
        // Closed sections are fitted and drawn too, so they are up to date when they are opened
        // again.
        section.fit(document_.visitedPage().sectionHeight, document_.zoom(), width);
        section.canvas().drawVisited();
        return true;
    });
}

void SplitView::layOut() {
    const bool rulers = document_.settings().get(keys::kDispRuler);
    const int ruler = rulers ? SectionView::kRuler : 0;
    int height = ruler;
    for (const Section& section : sections_)
        if (section.open) height += section.view->slotHeight();
    height += kBelow;

    const int wanted = canvasWidth() + ruler;
    const bool scrollsDown = height > this->height();
    const int baseWidth = std::max(width() - (scrollsDown ? kBar : 0), 1);
    // The vertical bar can make the horizontal one necessary: in a width of 800 it leaves 784, too
    // little for a content of 790.
    const bool scrollsAcross = wanted > baseWidth;
    const int seen = std::max(this->height() - (scrollsAcross ? kBar : 0), 1);
    // The range of a hidden bar is 0, which also takes its value back to 0. With 500 pixels out of
    // sight, the steps are 50 and 10.
    const auto setBar = [](QScrollBar& bar, bool shown, int hidden) {
        bar.setVisible(shown);
        bar.setRange(0, shown ? std::max(hidden, 0) : 0);
        bar.setPageStep(std::max(hidden / 10, 1));
        bar.setSingleStep(std::max(hidden / 50, 1));
    };
    vertical_.setGeometry(baseWidth, 0, kBar, seen);
    setBar(vertical_, scrollsDown || height > seen, height - seen);
    horizontal_.setGeometry(0, seen, baseWidth, kBar);
    setBar(horizontal_, scrollsAcross, wanted - baseWidth);

    acrossFrame_.setGeometry(ruler, 0, std::max(baseWidth - ruler, 1), SectionView::kRuler);
    acrossFrame_.setVisible(rulers);
    corner_.setGeometry(0, 0, SectionView::kRuler, SectionView::kRuler);
    corner_.setVisible(rulers);
    // Read after the ranges are set, as a shorter range may have lowered the value.
    base_.setGeometry(0, -vertical_.value(), baseWidth, height);

    int y = ruler;
    for (Section& section : sections_) {
        section.view->setVisible(section.open);
        // A closed section takes no room, so the next one moves up into its place.
        if (!section.open) continue;
        section.view->move(0, y);
        section.view->lower();  // the bar of the one above lies on top
        y += section.view->slotHeight();
    }
    // Needed even if the bar did not move: the views still have to take over the new width and
    // heights.
    scrollAcross();
}

void SplitView::scrollAcross() {
    const bool rulers = document_.settings().get(keys::kDispRuler);
    const int value = horizontal_.value();
    // Only the ruler and the canvases move sideways; captions and vertical rulers keep their
    // place.
    across_.move(-value, 0);
    for (Section& section : sections_)
        section.view->layOut((rulers ? SectionView::kRuler : 0) - value, rulers, base_.width());
}

void SplitView::resizeEvent(QResizeEvent*) {
    layOut();
}

void SplitView::wheelEvent(QWheelEvent* event) {
    if (vertical_.isVisible()) QCoreApplication::sendEvent(&vertical_, event);
}

void SplitView::close(const SectionView* section) {
    const auto index = static_cast<std::size_t>(indexOf(section));
    // The last open section cannot be closed.
    if (std::ranges::count_if(sections_, &Section::open) < 2) return;
    if (index == currentIndex_) {
        // The next one below, or else the nearest above.
        std::size_t next = index + 1;
        while (next < sections_.size() && !sections_[next].open) ++next;
        // The loop upwards needs no lower bound: at least two sections are open and none of them
        // is below, so one is above.
        if (next == sections_.size())
            for (next = index - 1; !sections_[next].open;) --next;
        // If the page does not turn, the section stays open and current.
        if (!document_.turnPage(static_cast<std::int32_t>(next + 1))) return;
    }
    sections_[index].open = false;
    layOut();
}

int SplitView::heightAfter(const SectionView* section, int pixels) const {
    const Snapping snapping = snappingOf(document_);
    // The way is on the screen, so at zoom 200 the same drag changes the height by half as much.
    // The least height is applied after snapping and holds even where it is not on a grid line.
    const int way = rounded(pixels * kTwipsPerPixel * 100.0 / document_.zoom());
    const int height = section->twips() + way;
    return std::max(snapping.on() ? snapping.y(height) : height, kLeastHeight);
}

void SplitView::dragHeight(const SectionView* section, int pixels) {
    if (!document_.canEdit()) return;
    // A press without movement shows the true height; snapping it would make the bar jump at once.
    const int height = pixels == 0 ? section->twips() : heightAfter(section, pixels);
    // The same rounding as in SectionView::fit(), so the bar starts exactly at the end of the
    // section.
    const int shown = rounded(height * (document_.zoom() / 100.0) / kTwipsPerPixel);
    feedback_.setGeometry(0, section->y() + SectionView::kHead + shown, base_.width(),
                          SectionView::kBar);
    feedback_.raise();
    feedback_.show();
}

void SplitView::setHeight(const SectionView* section, int pixels) {
    feedback_.hide();
    // A mere click must not snap the height. The call names no page, so the section has to be the
    // document's current one.
    if (pixels != 0 && indexOf(section) == document_.page() - 1)
        document_.setSectionHeight(heightAfter(section, pixels));
}

}  // namespace designer
