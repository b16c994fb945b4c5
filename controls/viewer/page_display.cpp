/*
 * Shows the pages of a document in a window that also holds two scroll bars and a tool bar, and
 * caches the pictures it draws. layOut() turns settings, window size and document into layout_,
 * from which bars, page rectangles and painting take their places, so it has to run after a change
 * before they are used. paint() then fills the background, works out which pages can be seen and
 * has them drawn in tiles, which picture() takes from the cache or draws. The scroll position
 * lives in the bars themselves, and origin() reads it from there.
 */
#include "controls/viewer/page_display.h"

#include <algorithm>

#include <qdrawutil.h>
#include <QPainter>
#include <QScrollBar>
#include <QWidget>

#include "engine/output/output_kind.h"

namespace ox::controls {

namespace {

// The border that qDrawWinPanel() draws in paint() is two pixels wide, and the bars are placed
// inside it.
constexpr int kEdge = 2;
constexpr int kShadow = 4;
// Costs in the cache are counted in kilobytes, so this allows 150 MB of image data.
constexpr int kCacheKilobytes = 150 * 1024;

// Red is in the lowest byte, and the shifts bind tighter than the masks: 0xFF8000 gives red 0,
// green 128 and blue 255.
QColor colourOf(int value) {
    return QColor(value & 0xFF, value >> 8 & 0xFF, value >> 16 & 0xFF);
}

}  // namespace

PageDisplay::PageDisplay(QWidget& window, const ViewerSettings& settings, PageSource& source)
    : window_(window),
      settings_(settings),
      source_(source),
      horizontal_(new QScrollBar(Qt::Horizontal, &window)),
      vertical_(new QScrollBar(Qt::Vertical, &window)),
      pictures_(kCacheKilobytes) {
    constexpr int kStep = 5;
    constexpr int kPageStep = 50;
    for (QScrollBar* const bar : {horizontal_, vertical_}) {
        bar->hide();
        bar->setSingleStep(kStep);
        bar->setPageStep(kPageStep);
        bar->setCursor(Qt::ArrowCursor);
        // The bar emits actionTriggered before its value changes and valueChanged after it, so
        // aboutToScroll() still finds the old position. It comes from the user's actions on the
        // bar, not from setValue().
        connect(bar, &QScrollBar::actionTriggered, this, &PageDisplay::aboutToScroll);
        connect(bar, &QScrollBar::valueChanged, this, &PageDisplay::scrolled);
    }
}

PageStyle PageDisplay::style() const {
    const auto style = static_cast<PageStyle>(settings_.LayoutTypes);
    // A row places its sheets with one size and one distance, so it needs a report whose pages are
    // all of one size. Without a document, or with JPEG or PNG as the output, it falls back to a
    // single sheet as well.
    if (style != PageStyle::kSheetsInRow) return style;
    const auto document = source_.shownDocument();
    const auto kind = static_cast<OutputKind>(settings_.OutDevice);
    const bool savesOnePage = kind == OutputKind::kJpeg || kind == OutputKind::kPng;
    const bool isRow = document && document->report() &&
                       !document->report()->hasPagesOfSeveralSizes() && !savesOnePage;
    return isRow ? style : PageStyle::kSheet;
}

// A border value outside the known range brings the tool bar whatever the ToolBar setting says.
// Within the range, the setting counts, and having no border also means having no tool bar.
bool PageDisplay::hasToolBar() const {
    const int border = settings_.BorderStyle;
    const bool isKnown = border >= kSunkenBorder && border <= kBorderAsNeeded;
    return isKnown ? settings_.ToolBar != 0 && border != kNoBorder : true;
}

// With kBorderAsNeeded the answer depends on the bars found by the last layOut(), so it can change
// with each layout.
bool PageDisplay::hasEdge() const {
    if (settings_.BorderStyle == kBorderAsNeeded)
        return hasToolBar() || layout_.horizontal.isShown || layout_.vertical.isShown;
    return settings_.BorderStyle != kNoBorder;
}

// The tool bar and the horizontal scroll bar share one strip, side by side, so their heights are
// not added up.
int PageDisplay::footHeight() const {
    if (hasToolBar()) return std::max(toolBar_.height(), kBarSize);
    return layout_.horizontal.isShown ? kBarSize : 0;
}

void PageDisplay::layOut() {
    const auto document = source_.shownDocument();
    LayoutRequest request;
    request.style = style();
    request.scale = settings_.Scale;
    request.window = window_.size();
    // The layout counts with a tool bar of the usual height.
    if (hasToolBar()) request.window.rheight() -= footHeight() - kBarSize;
    // Without a document there is nothing to scroll, so no bars are asked for.
    request.hasBars = settings_.BorderStyle != kNoBorder && document;
    request.hasToolBar = hasToolBar();
    // Sizes are in hundredths of a millimetre, so an A4 page stands in while there is no document.
    request.page = document ? document->pageSize(page_) : PageSize{21000, 29700};
    request.pageCount = document ? document->pageCount() : 1;
    layout_ = layOutPages(request);
    placeBars();
    window_.update();
}

void PageDisplay::placeBars() {
    const QSize size = window_.size();
    // Only what the user scrolls is told.
    const auto apply = [](QScrollBar* bar, const ScrollRange& range) {
        // A smaller range can pull the bar's value down, which would emit scrolled() although
        // nobody scrolled. layOut() repaints the window itself.
        const QSignalBlocker quiet(bar);
        bar->setRange(0, range.highest);
        bar->setVisible(range.isShown);
    };
    apply(horizontal_, layout_.horizontal);
    apply(vertical_, layout_.vertical);
    // The horizontal bar begins where the tool bar ends and stops short of the vertical one.
    // Lengths are held at 0 or more for windows smaller than the bars.
    const int left = kEdge + (hasToolBar() ? toolBar_.width() : 0);
    const int right = layout_.vertical.isShown ? kBarSize + kEdge : kEdge;
    horizontal_->setGeometry(left, size.height() - kBarSize - kEdge,
                             std::max(size.width() - left - right, 0), kBarSize);
    vertical_->setGeometry(size.width() - kBarSize - kEdge, kEdge, kBarSize,
                           std::max(size.height() - 2 * kEdge - footHeight(), 0));
}

// Scrolling moves the canvas the opposite way: with an edge of 2 and a bar at 30, it begins at
// -28.
QPoint PageDisplay::origin() const {
    const int edge = hasEdge() ? kEdge : 0;
    return QPoint(edge - horizontal_->value(), edge - vertical_->value());
}

QRect PageDisplay::pagesArea() const {
    const int edge = hasEdge() ? kEdge : 0;
    const int right = layout_.vertical.isShown ? kBarSize : 0;
    return window_.rect().adjusted(edge, edge, -edge - right, -edge - footHeight());
}

QRect PageDisplay::pageRect(std::int32_t page) const {
    // Outside a row, one page is placed at a time, so any number gets the place of the first.
    return layout_.pageRect(layout_.isRow() ? page : 1).translated(origin());
}

// A plain page at a fixed scale may be moved by the offsets of the print.
QRect PageDisplay::pictureRect(std::int32_t page) const {
    // The picture then covers the whole canvas and not just the page, so that a shifted page is
    // not cut off. picture() tests the same condition to apply the offsets, and the two must stay
    // alike.
    if (layout_.style == PageStyle::kPlain && settings_.Scale != 0)
        return QRect(origin(), layout_.canvas);
    return pageRect(page);
}

// Counts device pixels, not logical ones: 3000 x 4000 makes 12 million at a ratio of 1 and is
// drawn in one piece, but 48 million at a ratio of 2 and is cut into tiles. The leading double
// keeps the product from overflowing an int.
QSize PageDisplay::tileSize(const QSize& picture) const {
    constexpr double kMostPixels = 16e6;
    constexpr int kTile = 960;  // a whole number of 0.01 mm, so that tiles meet exactly
    const double ratio = window_.devicePixelRatioF();
    const bool isSmall =
        double{1} * picture.width() * picture.height() * ratio * ratio <= kMostPixels;
    return isSmall ? picture : QSize(kTile, kTile);
}

// The cache owns the result, and a later call may delete it to make room, so a caller has to be
// done with one picture before asking for the next. There must be a document, which the callers
// check.
const PageDisplay::Picture& PageDisplay::picture(std::int32_t page, const QRect& part,
                                                 bool triesAgain) {
    const auto document = source_.shownDocument();
    PagePictureRequest request;
    request.page = page;
    request.scale = layout_.scale;
    request.size = part.size();
    request.pixelRatio = window_.devicePixelRatioF();
    if (layout_.style == PageStyle::kPlain && settings_.Scale != 0) {
        request.offsetX = settings_.LeftMargin;
        request.offsetY = settings_.TopMargin;
    }
    // Converts the part's corner from pixels to hundredths of a millimetre and moves the page back
    // by it, so that this corner lands at the top left of the image.
    request.offsetX -= part.x() * 2540 / kScreenDpi;
    request.offsetY -= part.y() * 2540 / kScreenDpi;
    // Whatever changes the picture has to be in the key, or an outdated one would be found. The
    // revision stands for the field values.
    const QString key = QStringLiteral("%1 %2 %3x%4 %5 %6 %7 %8")
                            .arg(page)
                            .arg(request.scale)
                            .arg(request.size.width())
                            .arg(request.size.height())
                            .arg(request.pixelRatio)
                            .arg(request.offsetX)
                            .arg(request.offsetY)
                            .arg(source_.revision(page));
    const Picture* const kept = pictures_.object(key);
    // For one second a failed picture is handed out again, so that repeated painting does not
    // retry the drawing each time. showPage() does not accept it and draws anew.
    if (kept && !kept->expires.hasExpired() && !(kept->end && triesAgain)) return *kept;
    auto* const drawn = new Picture;
    drawn->end = drawPicture(*document, request, source_.fillFields(), printer_, drawn->image);
    // Memory or a font may have been missing for a moment.
    if (drawn->end) drawn->expires.setRemainingTime(std::chrono::seconds(1));
    // A picture larger than the whole cache would be thrown away at once.
    const qsizetype kilobytes = drawn->image.sizeInBytes() / 1024 + 1;
    // At four bytes a pixel, an undivided picture of 16 million pixels costs 62501, so two fit but
    // not three. The capped cost also ensures that the new picture outlives its own insertion and
    // can be returned.
    pictures_.insert(key, drawn, std::min<qsizetype>(kilobytes, kCacheKilobytes));
    return *drawn;
}

// Draws the top left tile right away to learn whether the page can be drawn. paintPage() asks for
// the same part with the same key and so finds it in the cache.
PlayEnd PageDisplay::showPage(std::int32_t page) {
    const auto document = source_.shownDocument();
    if (!document) return {};
    // The inner max keeps the upper bound from falling below the lower one when the document has
    // no pages, which std::clamp does not allow.
    page_ = std::clamp(page, 1, std::max(document->pageCount(), 1));
    layOut();
    if (document->pageCount() < 1) return {ViewerError::kFormat, 0, {}};
    if (window_.width() < 1 || window_.height() < 1) return {};
    const QSize size = pictureRect(page_).size();
    return picture(page_, QRect({}, tileSize(size).boundedTo(size)), true).end;
}

void PageDisplay::scrollToPage(std::int32_t page) {
    if (!layout_.isRow()) return;
    // scrolled() is not emitted for this jump, so the repaint has to be requested here.
    const QSignalBlocker quiet(vertical_);
    vertical_->setValue(layout_.scrollTo(page));
    window_.update();
}

// The bars limit the new values to their ranges, so comparing the origin shows whether anything
// really moved. Signals are not blocked here, and scrolled() follows a change.
bool PageDisplay::scrollBy(QPoint distance) {
    const QPoint before = origin();
    if (layout_.horizontal.isShown) horizontal_->setValue(horizontal_->value() + distance.x());
    if (layout_.vertical.isShown) vertical_->setValue(vertical_->value() + distance.y());
    return origin() != before;
}

void PageDisplay::reveal(const QRect& place) {
    const QRect area = pagesArea();
    // Gives the shortest way along one axis, but never pushes the start out of view. In an area of
    // 0 to 99, a place at 150 to 170 needs 71, one at 50 to 300 moves by 50 to show its start, and
    // one at 10 to 20 stays.
    const auto distance = [](int start, int end, int first, int last) {
        return start < first ? start - first : std::max(std::min(end - last, start - first), 0);
    };
    scrollBy({distance(place.left(), place.right(), area.left(), area.right()),
              distance(place.top(), place.bottom(), area.top(), area.bottom())});
}

std::int32_t PageDisplay::pageInView() const {
    return layout_.pageAt(vertical_->value(), window_.height());
}

void PageDisplay::paintPage(QPainter& painter, std::int32_t page, const QRect& seen) {
    const QRect place = pictureRect(page);
    if (layout_.style != PageStyle::kPlain) {
        painter.fillRect(place.translated(kShadow, kShadow), Qt::black);
        painter.fillRect(place, Qt::white);
    }
    const QSize tile = tileSize(place.size());
    const QRect wanted = (seen & place).translated(-place.topLeft());
    // Starts at the tile that holds the first wanted pixel: with tiles of 960, row 2000 begins at
    // 1920. Fixed tile positions keep the cache keys the same while scrolling.
    for (int y = wanted.top() / tile.height() * tile.height(); y <= wanted.bottom();
         y += tile.height())
        for (int x = wanted.left() / tile.width() * tile.width(); x <= wanted.right();
             x += tile.width()) {
            // The last tile in each direction is cut at the picture's end, so a width of 2000
            // leaves 80 for the third.
            const QRect part = QRect({x, y}, tile) & QRect({}, place.size());
            const QImage& image = picture(page, part).image;
            if (!image.isNull()) painter.drawImage(place.topLeft() + part.topLeft(), image);
        }
    if (layout_.style == PageStyle::kPlain) return;
    painter.setPen(Qt::black);
    // A one pixel pen draws a rectangle one pixel wider and higher than its size, hence the
    // correction.
    painter.drawRect(place.adjusted(0, 0, -1, -1));
}

void PageDisplay::paint(QPainter& painter, const QRect& part) {
    const auto document = source_.shownDocument();
    const bool hasPages = document && document->pageCount() > 0;
    painter.fillRect(part, hasPages ? colourOf(settings_.OuterColor) : QColor(Qt::white));
    const QRect area = pagesArea();
    if (hasPages) {
        painter.save();
        // Pages and shadows that are partly scrolled away would otherwise run over the border and
        // the bars.
        painter.setClipRect(area);
        if (layout_.style == PageStyle::kPlain)
            painter.fillRect(QRect(origin(), layout_.canvas), Qt::white);
        const QRect seen = area & part;
        if (!layout_.isRow()) {
            paintPage(painter, page_, seen);
        } else if (layout_.pitch > 0) {
            const int first = pageRect(1).top();
            // Skips the sheets above the part to paint: with a pitch of 1000, the first sheet at
            // -2480 and the part at 2, it starts with page 3. The gap below a sheet counts as its
            // own, so a shadow there is still painted.
            const int from = std::max((seen.top() - first) / layout_.pitch + 1, 1);
            for (int page = from; page <= document->pageCount(); ++page) {
                if (pageRect(page).top() > seen.bottom()) break;
                paintPage(painter, page, seen);
            }
        }
        painter.restore();
    }
    // What lies between and beside the bars.
    const QRect window = window_.rect();
    const QColor face = window_.palette().color(QPalette::Button);
    painter.fillRect(QRect(0, area.bottom() + 1, window.width(), footHeight()), face);
    // Comes last because the strip filled above runs across the full width, over the place of the
    // border.
    if (hasEdge()) qDrawWinPanel(&painter, window, window_.palette(), true);
}

}  // namespace ox::controls
