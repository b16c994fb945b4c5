#include "designer/widgets/window_place.h"

#include <QScreen>
#include <algorithm>

namespace designer {
namespace {

constexpr int kTwipsPerPixel = 15;
constexpr QSize kUsualSize(8000 / kTwipsPerPixel, 5000 / kTwipsPerPixel);

}  // namespace

void restorePlace(QWidget& window, const Settings& settings, const NumberKey& key) {
    const auto pixels = [&](const char* side) { return settings.get(key, side) / kTwipsPerPixel; };
    const QRect screen = window.screen()->availableGeometry();
    QSize size(pixels("Width"), pixels("Height"));
    const bool isKept = !size.isEmpty();
    if (!isKept) size = kUsualSize;
    size = size.boundedTo(screen.size());
    window.resize(size);
    QRect place({pixels("Left"), pixels("Top")}, size);
    if (!isKept)
        place.moveCenter(
            (window.parentWidget() ? window.parentWidget()->geometry() : screen).center());
    const auto inside = [](int place, int from, int to) {
        return std::max(std::min(place, to), from);
    };
    window.move(inside(place.x(), screen.left(), screen.right() + 1 - size.width()),
                inside(place.y(), screen.top(), screen.bottom() + 1 - size.height()));
}

void keepPlace(const QWidget& window, Settings& settings, const NumberKey& key) {
    const auto keep = [&](const char* side, int pixels) {
        settings.set(key, side, pixels * kTwipsPerPixel);
    };
    keep("Left", window.x());
    keep("Top", window.y());
    keep("Width", window.width());
    keep("Height", window.height());
}

}  // namespace designer
