/*
 * Changes page pixels by the picture of an effect, in one of three ways. A picture without a mask
 * darkens the page, one with a mask replaces the pixels under it and has its edges smoothed, and a
 * masked one finer than the page is averaged down into it. layEffect() works in bands through a
 * reader and a writer, so the same code serves pages that can be read and those that cannot. On a
 * readable page a picture without a mask skips the bands and is mixed in place.
 */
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
void darken(std::span<std::uint8_t> page, const std::uint8_t* effect, std::int32_t transparency) {
    // 0 to 99 percent become 0 to 252; 50 gives 127.
    const auto share = static_cast<std::uint8_t>(std::clamp(transparency, 0, 99) * 255 / 100);
    const auto with = [&](auto lessen) {
        std::transform(page.begin(), page.end(), effect, page.begin(),
                       [=](std::uint8_t under, std::uint8_t over) {
                           // Capped at `over`, so that the subtraction below cannot wrap round.
                           // With transparency 50, page 200 and effect 180: 55 * 127 / 255 = 27 is
                           // taken off, and 153 remains. Over a white page nothing is taken off
                           // and the effect shows as it is.
                           const std::uint8_t less = std::min(lessen(under), over);
                           // The minimum with `under` keeps the page from ever getting lighter.
                           return std::min(static_cast<std::uint8_t>(over - less), under);
                       });
    };
    // Without transparency this is the darker of the two, channel by channel.
    if (share == 0) return with([](std::uint8_t) { return std::uint8_t{0}; });
    with([share](std::uint8_t under) {
        // At most 255 * 252 = 64260, which fits 16 bits.
        return static_cast<std::uint8_t>(static_cast<std::uint16_t>((255 - under) * share) / 255);
    });
}

// Calls with each part of the effect's object that lies in the first row of `rows`, from the left.
template <class Call>
void eachHidden(const EffectLayer& layer, const RECT& rows, Call call) {
    const auto& [effect, place, part] = layer;
    // The hidden parts are stored for the effect's own place, but the layer may lie elsewhere.
    // With places 100 and 130, a part from 110 to 120 is looked for at 140 to 150.
    const platform::POINT way{place.left - effect.place.left, place.top - effect.place.top};
    // The binary search needs the parts sorted by their bottom. It skips those that end above the
    // row, and the loop stops at the first that begins below it.
    for (auto hidden = std::ranges::upper_bound(effect.hidden, rows.top - way.y, {}, &RECT::bottom);
         hidden != effect.hidden.end() && hidden->top + way.y <= rows.top; ++hidden)
        if (const RECT seen = intersection(moved(*hidden, way), rows); !isEmpty(seen)) call(seen);
}

void darkenRow(const EffectLayer& layer, const RECT& row, std::uint8_t* page,
               const std::uint8_t* picture, std::size_t pixelBytes) {
    // A byte offset into both rows, at the end of the last hidden part.
    std::size_t first = 0;
    const auto darkenTo = [&](std::int32_t x) {
        darken({page + first, page + pixelBytes * (x - row.left)}, picture + first,
               layer.effect.transparency);
    };
    // Darkens the gaps between the hidden parts, which must come from the left for this. With a
    // row from 10, a part from 14 to 20 and 3 bytes a pixel, bytes 0 to 11 are darkened and the
    // next gap begins at byte 30.
    eachHidden(layer, row, [&](const RECT& hidden) {
        darkenTo(hidden.left);
        first = pixelBytes * (hidden.right - row.left);
    });
    darkenTo(row.right);
}

void darkenPage(const EffectLayer& layer, platform::HDC page) {
    const auto mix = [&](const RECT& row, std::uint32_t* under, const std::uint32_t* over) {
        // Pixels have four bytes here against three in a Raster, hence the pixelBytes of
        // darkenRow().
        darkenRow(layer, row, reinterpret_cast<std::uint8_t*>(under),
                  reinterpret_cast<const std::uint8_t*>(over), sizeof *over);
    };
    const Raster& picture = layer.effect.picture;
    RECT rest = layer.part;
    const auto darkenTo = [&](std::int32_t x) {
        if (!platform::mixPicture(page, layer.place, {rest.left, rest.top, x, rest.bottom},
                                  picture.info(), picture.bits().data(), mix))
            throw std::bad_alloc();
    };
    // Most of a box's shadow lies behind it, and is not even stretched.
    constexpr std::int32_t kWide = 256;
    eachHidden(layer, layer.part, [&](const RECT& hidden) {
        // Only a block that goes down to the end of the part can split it into a piece on its left
        // and one on its right. Others, and those under 256 pixels wide, are left to darkenRow().
        if (hidden.bottom < rest.bottom || widthOf(hidden) < kWide) return;
        darkenTo(hidden.left);
        rest.left = hidden.right;
    });
    darkenTo(rest.right);
}

bool isFinerThanPage(const EffectLayer& layer) {
    const auto& [effect, place, part] = layer;
    // Finer in both directions, so that each page pixel has at least one picture pixel in
    // coverSmoothly().
    return !effect.mask.empty() && effect.picture.width() > widthOf(place) &&
           effect.picture.height() > heightOf(place);
}

void cover(Raster& page, const Raster& effect, const Mask& mask) {
    for (std::int32_t y = 0; y < page.height(); ++y)
        for (std::int32_t x = 0, end; (x = mask.next(x, y, true)) < page.width(); x = end) {
            end = mask.next(x, y, false);
            std::copy(effect.at(x, y), effect.at(end, y), page.at(x, y));
        }
    // Comes after all rows are copied, since smoothing mixes a pixel with those around it, below
    // as well as above.
    smoothMaskEdges(page, mask);
}

// Mixes a finer picture with the page by the share of each pixel that it covers. The picture takes
// width x height pixels of the page, of which `page` begins at (left, top).
void coverSmoothly(Raster& page, const EffectPicture& effect, std::int32_t left, std::int32_t top,
                   std::int32_t width, std::int32_t height) {
    const Raster& picture = effect.picture;
    // The end of one page pixel's share is the start of the next one's, so no picture pixel counts
    // twice or is lost. With 250 columns on 100 pixels, pixel 0 takes columns 0 and 1, and pixel 1
    // takes 2 to 4. The product is 64 bits wide because it may exceed 32.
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
            // Uncovered picture pixels count with the colour of the page. If 2 of 6 are covered
            // with value 30 over a page of 90, the result is (60 + 4 * 90) / 6 = 70.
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
    const bool isFiner = isFinerThanPage(layer);
    ScaledPicture scaled(effect.picture, isFiner ? effect.picture.width() : width,
                         isFiner ? effect.picture.height() : height);
    constexpr std::int32_t kBandPixels = 240'000;
    // A known page 2400 pixels wide goes in bands of 100 rows, an unknown one in a single band, so
    // `write` is called once for it. The part must not be empty, as its width divides here.
    const std::int32_t rows =
        isPageKnown ? std::max(kBandPixels / widthOf(part), 1) : heightOf(part);
    // Smoothed edges depend on the rows around them, as they were before.
    const std::int32_t margin = reachOf(layer);
    Raster rowsAbove;
    for (std::int32_t top = part.top; top < part.bottom; top += rows) {
        const std::int32_t bottom = std::min(top + rows, part.bottom);
        const RECT band{part.left, std::max(top - margin, part.top), part.right,
                        std::min(bottom + margin, part.bottom)};
        const RECT shown{band.left - place.left, band.top - place.top, band.right - place.left,
                         band.bottom - place.top};
        Raster before = read(band);
        if (before.empty()) return;
        // The page already shows the previous band's result in the margin rows above. With bands
        // of 100 rows and a margin of 3, rows 97 to 99 are put back here as they were before, or
        // they would be smoothed twice.
        std::ranges::copy(rowsAbove.bits(), before.bits().begin());
        Raster after = before;
        Mask mask;
        // coverSmoothly() reads the effect's own mask. For a finer picture the scaled one is
        // needed only by a writer that does not know the page.
        if (!effect.mask.empty() && (!isFiner || !isPageKnown))
            mask = scaledMask(effect.mask, width, height, shown);
        if (isFiner) {
            coverSmoothly(after, effect, shown.left, shown.top, width, height);
        } else {
            const Raster picture = scaled.part(shown);
            if (picture.empty()) return;
            if (!mask.empty())
                cover(after, picture, mask);
            else
                for (std::int32_t y = band.top; y < band.bottom; ++y)
                    darkenRow(layer, {band.left, y, band.right, y + 1}, after.row(y - band.top),
                              picture.row(y - band.top), 3);
        }
        write({{part.left, top, part.right, bottom},
               {0, top - band.top, widthOf(band), bottom - band.top},
               before,
               after,
               mask});
        if (margin > 0) {
            // Kept from `before`, not from `after`, and just as many rows as the next band reads
            // above its own.
            const std::int32_t above = std::max(bottom - margin, part.top);
            rowsAbove =
                before.part({0, std::max(above - band.top, 0), widthOf(band), bottom - band.top});
        }
    }
}

void layEffect(const EffectLayer& layer, platform::HDC page) {
    if (layer.effect.mask.empty()) return darkenPage(layer, page);
    const auto read = [&](const RECT& band) { return readPixels(page, band); };
    layEffect(layer, true, read, [&](const LaidRows& laid) {
        const Raster shown = laid.after.part(laid.inner);
        const platform::BITMAPINFO info = shown.info();
        platform::StretchDIBits(page, laid.rows.left, laid.rows.top, shown.width(), shown.height(),
                                0, 0, shown.width(), shown.height(), shown.bits().data(), &info,
                                platform::DIB_RGB_COLORS, platform::SRCCOPY);
    });
}

std::int32_t reachOf(const EffectLayer& layer) {
    // Darkening and averaging take a page pixel by itself, without its neighbours.
    return layer.effect.mask.empty() || isFinerThanPage(layer) ? 0 : kSmoothed;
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
    // Division rounds down, so left and top go one further and a partly covered pixel stays out. A
    // solid from 3 to 7 in a mask 10 wide, on 25 pixels, gives 7 + 1 = 8 to 17; the edge then
    // leaves 12 to 13.
    const RECT solid{on(effect.solid.left, width, widthOf(place)) + 1,
                     on(effect.solid.top, height, heightOf(place)) + 1,
                     on(effect.solid.right, width, widthOf(place)),
                     on(effect.solid.bottom, height, heightOf(place))};
    return intersection(part,
                        platform::grown(platform::moved(solid, {place.left, place.top}), -kEdge));
}

}  // namespace ox
