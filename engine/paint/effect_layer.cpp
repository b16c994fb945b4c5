#include "engine/paint/effect_layer.h"

#include <algorithm>
#include <new>

#include "engine/output/page_size.h"
#include "platform/page_sheet.h"
#include "platform/rect.h"

namespace ox {

using platform::RECT;

namespace {

constexpr std::int32_t kSmoothed = 3;  // pixels around a mask, see smoothMaskEdges

// White leaves the page as it is, channel by channel.
void darken(Raster& page, const Raster& effect, std::int32_t transparency) {
    const std::int32_t share = std::clamp(transparency, 0, 99) * 255 / 100;
    std::transform(page.bits().begin(), page.bits().end(), effect.bits().begin(),
                   page.bits().begin(), [share](std::uint8_t under, std::uint8_t over) {
                       const std::int32_t left = over - (255 - under) * share / 255;
                       return static_cast<std::uint8_t>(std::clamp<std::int32_t>(left, 0, under));
                   });
}

void cover(Raster& page, const Raster& effect, const Mask& mask) {
    for (std::int32_t y = 0; y < page.height(); ++y)
        for (std::int32_t x = 0; x < page.width(); ++x)
            if (mask.row(y)[x]) std::copy_n(effect.at(x, y), 3, page.at(x, y));
    smoothMaskEdges(page, mask);
}

// Mixes a finer picture with the page by the share of each pixel that it covers. The picture takes
// width x height pixels of the page, of which `page` begins at (left, top).
void coverSmoothly(Raster& page, const EffectPicture& effect, std::int32_t left, std::int32_t top,
                   std::int32_t width, std::int32_t height) {
    const Raster& picture = effect.picture;
    const auto edge = [](std::int32_t i, std::int32_t from, std::int32_t to) {
        return static_cast<std::int32_t>(std::int64_t{i} * from / to);
    };
    for (std::int32_t y = 0; y < page.height(); ++y) {
        const std::int32_t first = edge(top + y, picture.height(), height);
        const std::int32_t end = edge(top + y + 1, picture.height(), height);
        for (std::int32_t x = 0; x < page.width(); ++x) {
            const std::int32_t from = edge(left + x, picture.width(), width);
            const std::int32_t to = edge(left + x + 1, picture.width(), width);
            std::int32_t covered = 0, sums[3] = {};
            for (std::int32_t row = first; row < end; ++row)
                for (std::int32_t column = from; column < to; ++column) {
                    if (!effect.mask.row(row)[column]) continue;
                    ++covered;
                    for (int i = 0; i < 3; ++i) sums[i] += picture.at(column, row)[i];
                }
            if (covered == 0) continue;
            const std::int32_t all = (end - first) * (to - from);
            std::uint8_t* pixel = page.at(x, y);
            for (int i = 0; i < 3; ++i)
                pixel[i] = static_cast<std::uint8_t>((sums[i] + (all - covered) * pixel[i]) / all);
        }
    }
}

}  // namespace

Raster readPixels(platform::HDC page, const RECT& part) {
    if (!isPossiblePage(widthOf(part), heightOf(part))) return {};
    Raster pixels(widthOf(part), heightOf(part));
    // Only a page without memory for its pixels cannot be read.
    if (!platform::readPage(page, part, pixels.bits().data())) throw std::bad_alloc();
    return pixels;
}

void layEffect(const EffectLayer& layer, bool isPageKnown,
               const std::function<Raster(const RECT&)>& read,
               const std::function<void(const LaidRows&)>& write) {
    const auto& [effect, place, part] = layer;
    const std::int32_t width = widthOf(place), height = heightOf(place);
    const bool isFiner =
        !effect.mask.empty() && effect.picture.width() > width && effect.picture.height() > height;
    ScaledPicture scaled(effect.picture, isFiner ? effect.picture.width() : width,
                         isFiner ? effect.picture.height() : height);
    constexpr std::int32_t kBandPixels = 240'000;
    const std::int32_t rows =
        isPageKnown ? std::max(kBandPixels / widthOf(part), 1) : heightOf(part);
    // Smoothed edges depend on the rows around them, as they were before.
    const std::int32_t margin = effect.mask.empty() || isFiner ? 0 : kSmoothed;
    Raster rowsAbove;
    for (std::int32_t top = part.top; top < part.bottom; top += rows) {
        const std::int32_t bottom = std::min(top + rows, part.bottom);
        const RECT band{part.left, std::max(top - margin, part.top), part.right,
                        std::min(bottom + margin, part.bottom)};
        const RECT shown{band.left - place.left, band.top - place.top, band.right - place.left,
                         band.bottom - place.top};
        Raster before = read(band);
        if (before.empty()) return;
        std::ranges::copy(rowsAbove.bits(), before.bits().begin());
        Raster after = before;
        Mask mask;
        if (!effect.mask.empty() && (!isFiner || !isPageKnown))
            mask = scaledMask(effect.mask, width, height, shown);
        if (isFiner) {
            coverSmoothly(after, effect, shown.left, shown.top, width, height);
        } else {
            const Raster picture = scaled.part(shown);
            if (picture.empty()) return;
            if (mask.empty())
                darken(after, picture, effect.transparency);
            else
                cover(after, picture, mask);
        }
        write({{part.left, top, part.right, bottom},
               {0, top - band.top, widthOf(band), bottom - band.top},
               before,
               after,
               mask});
        if (margin > 0) {
            const std::int32_t above = std::max(bottom - margin, part.top);
            rowsAbove =
                before.part({0, std::max(above - band.top, 0), widthOf(band), bottom - band.top});
        }
    }
}

void layEffect(const EffectLayer& layer, platform::HDC page) {
    const auto read = [&](const RECT& band) { return readPixels(page, band); };
    layEffect(layer, true, read, [&](const LaidRows& laid) {
        const Raster shown = laid.after.part(laid.inner);
        const platform::BITMAPINFO info = shown.info();
        platform::StretchDIBits(page, laid.rows.left, laid.rows.top, shown.width(), shown.height(),
                                0, 0, shown.width(), shown.height(), shown.bits().data(), &info,
                                platform::DIB_RGB_COLORS, platform::SRCCOPY);
    });
}

RECT hiddenBy(const EffectLayer& layer) {
    const auto& [effect, place, part] = layer;
    if (isEmpty(effect.solid)) return {};
    // Effects under this one may have smoothed what lies at its edge.
    constexpr std::int32_t kEdge = kSmoothed + 1;
    const auto on = [](std::int32_t i, std::int32_t from, std::int32_t to) {
        return static_cast<std::int32_t>(std::int64_t{i} * to / from);
    };
    const std::int32_t width = effect.mask.width(), height = effect.mask.height();
    const RECT solid{on(effect.solid.left, width, widthOf(place)) + 1,
                     on(effect.solid.top, height, heightOf(place)) + 1,
                     on(effect.solid.right, width, widthOf(place)),
                     on(effect.solid.bottom, height, heightOf(place))};
    return intersection(part,
                        platform::grown(platform::moved(solid, {place.left, place.top}), -kEdge));
}

}  // namespace ox
