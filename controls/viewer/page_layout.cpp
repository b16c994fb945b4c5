/*
 * Computes where pages lie on a canvas, at which scale, and how far the scroll bars reach.
 * layOutPages() runs layOut() until the bars it assumed are the ones it finds. Each run derives
 * the free room, then the scale, the page size, the places and canvas, and last the scroll ranges,
 * and each step needs the results before it. Pages come in hundredths of a millimetre and leave in
 * pixels, and a requested scale of 0 means fitting the page to the window.
 */
#include "controls/viewer/page_layout.h"

#include <algorithm>

namespace ox::controls {

namespace {

constexpr int kDesk = 20;  // round a sheet

// An inch has 2540 hundredths of a millimetre. The minimum of 1 keeps percent() from dividing by
// zero.
int pixels(std::int64_t hundredthMm) {
    return static_cast<int>(std::max<std::int64_t>(hundredthMm * kScreenDpi / 2540, 1));
}

// The percentage at which a length of 100 % becomes the wanted one.
int percent(int wanted, int length) {
    // Rounds down, so that the fitted page does not outgrow its room: 500 of 800 gives 62, and 62
    // % of 800 is 496.
    return static_cast<int>(std::int64_t{wanted} * 100 / length);
}

int scaled(int length, int scale) {
    return std::max(static_cast<int>(std::int64_t{length} * scale / 100), 1);
}

// Centres a part on a canvas of at least the free size. Gives where it begins.
int centre(int& canvas, int free) {
    // The canvas passed in already includes the desk. A sheet of 400 makes a canvas of 460; with
    // 800 free, the sheet starts at 190 and the canvas grows to 800.
    if (canvas >= free) return kDesk;
    const int start = (free - canvas) / 2 + kDesk;
    canvas = free;
    return start;
}

void placePlainPage(const LayoutRequest& request, QSize free, QSize full, PageLayout& layout) {
    // A fitted page is centred, and its canvas is exactly the free room, so there is nothing to
    // scroll.
    if (request.scale == 0) {
        layout.corner = {(free.width() - layout.page.width()) / 2,
                         (free.height() - layout.page.height()) / 2};
        layout.canvas = free;
        return;
    }
    // Printed offsets move the page on it, so there is some more room.
    const int margin = kScreenDpi * 60 / 254;
    layout.corner = {};
    layout.canvas = {margin + scaled(full.width(), layout.scale),
                     margin + scaled(full.height(), layout.scale)};
}

void placeSheets(QSize free, PageLayout& layout) {
    int width = layout.page.width() + 3 * kDesk;
    int height = layout.page.height() + 3 * kDesk;
    layout.corner.setX(centre(width, free.width()));
    if (!layout.isRow()) {
        layout.corner.setY(centre(height, free.height()));
        layout.canvas = {width, height};
        return;
    }
    // From the top of one sheet to the top of the next. Two sheets of 500 have a pitch of 540 and
    // a total of 1080. With 1200 free, the wider pitch of 560 fits too, and the first sheet starts
    // at 60.
    layout.pitch = layout.page.height() + 2 * kDesk;
    layout.corner.setY(kDesk);
    const int total = layout.pitch * layout.pageCount;
    if (free.height() >= total) {
        // Spread out where there is room for it.
        if (free.height() >= height * layout.pageCount) layout.pitch = height;
        layout.corner.setY((free.height() - layout.pitch * layout.pageCount) / 2 + kDesk);
    }
    layout.canvas = {width, total};
}

void findRanges(const LayoutRequest& request, PageLayout& layout) {
    const int width = request.window.width();
    const int height = request.window.height();
    layout.horizontal = layout.vertical = {};
    if (!request.hasBars) return;
    const bool isFitted = request.scale == 0;
    // A bar appears when something is missing from view. The highest value may be larger than the
    // missing length, to leave some desk after the page.
    const auto range = [](int missing, int highest) {
        return missing > 0 ? ScrollRange{true, highest} : ScrollRange{};
    };
    if (layout.style == PageStyle::kPlain) {
        if (isFitted) return;
        const int across = layout.canvas.width() - width;
        const int down = layout.canvas.height() - height;
        layout.horizontal = range(across, across);
        layout.vertical = range(down, down);
        return;
    }
    // What a page and the desk round it need.
    const int needsWidth = layout.isRow() ? layout.canvas.width() : layout.page.width() + 2 * kDesk;
    const int needsHeight =
        layout.isRow() ? layout.canvas.height() : layout.page.height() + 2 * kDesk;
    // The bar of the other direction takes its room from the window first. In a row the width is
    // taken whole.
    const int freeWidth = height < needsHeight && !layout.isRow() ? width - kBarSize : width;
    const int freeHeight = width < needsWidth && !isFitted ? height - kBarSize : height;
    if (!isFitted)
        layout.horizontal = range(needsWidth - freeWidth, needsWidth - freeWidth + kDesk);
    // For a single sheet of 1000 in a window 600 high, with no horizontal bar, 1040 is needed and
    // 440 is missing, and the bar reaches to 460.
    layout.vertical = range(needsHeight - freeHeight,
                            needsHeight - (layout.isRow() ? height : freeHeight) + kDesk);
}

PageLayout layOut(const LayoutRequest& request, bool hasHorizontal, bool hasVertical) {
    PageLayout layout;
    layout.style = request.style;
    layout.pageCount = std::max(request.pageCount, 1);
    // The tool bar and the horizontal bar lie in the same strip, so its height is taken off once.
    const QSize free(
        request.window.width() - (hasVertical ? kBarSize : 0),
        request.window.height() - (hasHorizontal || request.hasToolBar ? kBarSize : 0));
    const QSize full(pixels(request.page.width), pixels(request.page.height));
    layout.scale = request.scale;
    if (request.scale == 0) {
        const int desk = request.style == PageStyle::kPlain ? 0 : 2 * kDesk;
        // The smaller percentage makes both directions fit. With 800 x 600 free and a page of 793
        // x 1122, the width allows 95 and the height 49, so 49 is used. The lower limit also
        // catches windows too small for the desk, where the percentage would be zero or negative.
        layout.scale = std::clamp(std::min(percent(free.width() - desk, full.width()),
                                           percent(free.height() - desk, full.height())),
                                  1, 1000);
    }
    layout.page = {scaled(full.width(), layout.scale), scaled(full.height(), layout.scale)};
    if (layout.style == PageStyle::kPlain)
        placePlainPage(request, free, full, layout);
    else
        placeSheets(free, layout);
    findRanges(request, layout);
    return layout;
}

}  // namespace

// Numbers start at 1. The pitch matters for rows, where each sheet lies that much lower than the
// one before.
QRect PageLayout::pageRect(int number) const {
    return QRect(corner + QPoint(0, pitch * (number - 1)), page);
}

int PageLayout::pageAt(int scroll, int height) const {
    if (!isRow() || pitch < 1) return 1;
    // At the end of the scroll range the last sheet may still not have reached the top, so it is
    // chosen here explicitly. Elsewhere the pitch decides: 1100 with a pitch of 540 is page 3.
    if (scroll + height >= canvas.height()) return pageCount;
    return std::clamp(scroll / pitch + 1, 1, pageCount);
}

int PageLayout::scrollTo(int number) const {
    // The last sheets may not be able to reach the top, so the value stops at the end of the
    // range.
    return isRow() ? std::clamp(pitch * (number - 1), 0, vertical.highest) : 0;
}

PageLayout layOutPages(const LayoutRequest& request) {
    // A bar takes room from the page, which may call for the other bar.
    PageLayout layout = layOut(request, false, false);
    // Too tall a page brings the vertical bar, and the narrower room may then bring the horizontal
    // one, which takes a second round. The limit also ends cases where a bar makes the fitted
    // pages small enough to do without it, and the two states would alternate forever.
    for (int round = 0; round < 2; ++round) {
        const bool across = layout.horizontal.isShown;
        const bool down = layout.vertical.isShown;
        layout = layOut(request, across, down);
        if (layout.horizontal.isShown == across && layout.vertical.isShown == down) break;
    }
    return layout;
}

}  // namespace ox::controls
