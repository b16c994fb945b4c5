// The part of the viewer's window that shows pages: their places, the scroll bars, and the pictures
// of pages, which are kept until something on them changes.
#pragma once

#include <functional>

#include <QCache>
#include <QDeadlineTimer>
#include <QImage>
#include <QObject>

#include "controls/viewer/page_layout.h"
#include "controls/viewer/page_picture.h"
#include "controls/viewer/viewer_settings.h"

class QPainter;
class QScrollBar;
class QWidget;

namespace ox::controls {

// Where pages come from. Each answer may change; call refresh() of the display then.
class PageSource {
  public:
    virtual ~PageSource() = default;
    virtual std::shared_ptr<const ViewedDocument> shownDocument() = 0;  // null: none
    // What tells a picture of a page from one with other values of its fields.
    virtual std::int64_t revision(std::int32_t page) = 0;
    virtual FillFields fillFields() = 0;
};

class PageDisplay : public QObject {
    Q_OBJECT

  public:
    PageDisplay(QWidget& window, const ViewerSettings& settings, PageSource& source);

    // After a change of the window, the scale, the layout or the document.
    void layOut();
    const PageLayout& layout() const { return layout_; }
    bool hasToolBar() const;
    void setToolBarSize(QSize size) { toolBar_ = size; }

    // The page of a layout that shows one. Gives how drawing it ended.
    PlayEnd showPage(std::int32_t page);
    std::int32_t page() const { return page_; }
    // In a row of sheets, where all are shown anyway.
    void turnTo(std::int32_t page) { page_ = page; }

    // In the window.
    QRect pageRect(std::int32_t page) const;
    QRect pagesArea() const;  // without bars and border

    // In a row of sheets, to the page's sheet.
    void scrollToPage(std::int32_t page);
    // False when nothing moved.
    bool scrollBy(QPoint distance);
    // Scrolls until a place in the window can be seen.
    void reveal(const QRect& place);
    bool canScrollDown() const { return layout_.vertical.isShown; }
    // In a row of sheets, the one that counts as the current page.
    std::int32_t pageInView() const;

    void paint(QPainter& painter, const QRect& part);

  Q_SIGNALS:
    void aboutToScroll();
    void scrolled();

  private:
    struct Picture {
        QImage image;
        PlayEnd end;
        QDeadlineTimer expires{QDeadlineTimer::Forever};
    };

    PageStyle style() const;
    QPoint origin() const;  // of the canvas in the window
    bool hasEdge() const;
    int footHeight() const;  // of the bars below the pages
    void placeBars();
    QRect pictureRect(std::int32_t page) const;
    // A part of the page's picture; large pages are drawn in tiles, as far as they are seen. One
    // that failed is kept for a moment, but not for who tries again.
    const Picture& picture(std::int32_t page, const QRect& part, bool triesAgain = false);
    QSize tileSize(const QSize& picture) const;
    void paintPage(QPainter& painter, std::int32_t page, const QRect& seen);

    QWidget& window_;
    const ViewerSettings& settings_;
    PageSource& source_;
    QScrollBar* horizontal_;
    QScrollBar* vertical_;
    PageLayout layout_;
    QSize toolBar_;
    std::int32_t page_ = 1;
    ReferencePrinter printer_;
    QCache<QString, Picture> pictures_;
};

}  // namespace ox::controls
