// Where pages lie in the viewer's window: sizes, places and scroll ranges, in units of the widget
// of 1/96 inch. The canvas is all that can be scrolled over; for a row of sheets it is as wide as
// one of them.
#pragma once

#include <QRect>
#include <QSize>

#include "controls/viewer/viewed_document.h"

namespace ox::controls {

constexpr int kScreenDpi = 96;
constexpr int kBarSize = 16;  // scroll bars and the tool bar

enum class PageStyle {
    kPlain = 0,       // a page without an edge
    kSheet = 1,       // on the desk, with a shadow
    kSheetsInRow = 2  // below each other
};

struct LayoutRequest {
    PageStyle style = PageStyle::kSheet;
    int scale = 0;  // as ViewerSettings
    QSize window;
    bool hasBars = true;  // scroll bars may come
    bool hasToolBar = false;
    PageSize page;
    int pageCount = 1;
};

struct ScrollRange {
    bool isShown = false;
    int highest = 0;
};

struct PageLayout {
    PageStyle style = PageStyle::kSheet;
    int scale = 100;  // never 0
    QSize page;       // at the scale
    QPoint corner;    // of the first page on the canvas
    QSize canvas;
    int pitch = 0;  // from sheet to sheet in a row
    int pageCount = 1;
    ScrollRange horizontal;
    ScrollRange vertical;

    bool isRow() const { return style == PageStyle::kSheetsInRow; }
    // From 1; on the canvas.
    QRect pageRect(int number) const;
    // The page that counts as the current one at a scroll position, for a window of this height.
    int pageAt(int scroll, int height) const;
    int scrollTo(int number) const;
};

PageLayout layOutPages(const LayoutRequest&);

}  // namespace ox::controls
