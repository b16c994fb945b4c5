/*
 * Stores a window's position and size in the settings as twips, 15 to the pixel, and puts them
 * back as pixels. keepPlace() writes what restorePlace() reads, so both must use the same four
 * names and the same factor. restorePlace() settles the size first, because the limits for the
 * position depend on it.
 */
#include "designer/widgets/window_place.h"

#include <QScreen>
#include <algorithm>

namespace designer {
namespace {

constexpr int kTwipsPerPixel = 15;
constexpr QSize kUsualSize(8000 / kTwipsPerPixel, 5000 / kTwipsPerPixel);

}  // namespace

QRect roomOf(const QWidget& window) {
    constexpr int kTitle = 37;  // no usual desktop has higher ones
    return window.screen()->availableGeometry().adjusted(0, kTitle, 0, 0);
}

void restorePlace(QWidget& window, const Settings& settings, const NumberKey& key) {
    const auto pixels = [&](const char* side) { return settings.get(key, side) / kTwipsPerPixel; };
    const QRect room = roomOf(window);
    QSize size(pixels("Width"), pixels("Height"));
    // A width or height that comes to 0 or less counts as nothing kept; 8000 by 5000 twips then
    // give 533 by 333 pixels.
    const bool isKept = !size.isEmpty();
    if (!isKept) size = kUsualSize;
    size = size.boundedTo(room.size());
    window.resize(size);
    QRect place({pixels("Left"), pixels("Top")}, size);
    if (!isKept)
        place.moveCenter(
            (window.parentWidget() ? window.parentWidget()->geometry() : room).center());
    const auto inside = [](int place, int from, int to) {
        return std::max(std::min(place, to), from);
    };
    // With its title.
    const int top = window.screen()->availableGeometry().top();
    // right() is the last pixel inside, hence the + 1: in a room from 0 to 1919, a width of 533
    // may start at 1387 at most.
    window.move(inside(place.x(), room.left(), room.right() + 1 - size.width()),
                inside(place.y(), top, top + room.height() - size.height()));
}

void keepPlace(const QWidget& window, Settings& settings, const NumberKey& key) {
    const auto keep = [&](const char* side, int pixels) {
        settings.set(key, side, pixels * kTwipsPerPixel);
    };
    // x() and y() count the frame, width() and height() do not, just as move() and resize() take
    // them.
    keep("Left", window.x());
    keep("Top", window.y());
    keep("Width", window.width());
    keep("Height", window.height());
}

}  // namespace designer
