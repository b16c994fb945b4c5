#include "engine/paint/effect_page.h"

#include <algorithm>
#include <new>

#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/output/restored.h"
#include "engine/output/shadow_page.h"
#include "engine/paint/effect_cache.h"
#include "engine/paint/repeated_effects.h"
#include "engine/pdf/pdf_writer.h"
#include "platform/rect.h"

namespace ox {

using platform::POINT;
using platform::RECT;

namespace {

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

Mask difference(const Raster& a, const Raster& b) {
    Mask mask(a.width(), a.height());
    for (std::int32_t y = 0; y < a.height(); ++y)
        for (std::int32_t x = 0; x < a.width(); ++x)
            mask.row(y)[x] = !std::equal(a.at(x, y), a.at(x, y) + 3, b.at(x, y));
    return mask;
}

void unite(Mask& mask, const Mask& other) {
    for (std::int32_t y = 0; y < mask.height(); ++y)
        for (std::int32_t x = 0; x < mask.width(); ++x) mask.row(y)[x] |= other.row(y)[x];
}

Raster readPage(OutputContext& context, const RECT& part) {
    const std::int32_t width = widthOf(part), height = heightOf(part);
    MemoryDc memory = createWhiteDc(width, height);
    if (!memory) return {};
    // Only a page without memory for its pixels cannot be read.
    if (readablePage(context) && !blitFromPage(context, memory.dc(), 0, 0, width, height, part.left,
                                               part.top, platform::SRCCOPY))
        throw std::bad_alloc();
    return readBitmap(memory, width, height);
}

// Of the object's corner, in device pixels.
POINT placeOfCurrentObject(const OutputContext& context) {
    POINT place{};
    withRecordType(context.currentObjectKind, [&](auto type) {
        using Record = typename decltype(type)::type;
        if constexpr (requires(const Record& record) { record.sx; })
            if (const Record* record = context.form.section().record<Record>(
                    context.currentObjectKind, context.currentObjectIndex))
                place = pageTransform(context).point(record->sx, record->sy);
    });
    return place;
}

RepeatedEffects& repeatedEffects(OutputContext& context) {
    if (!context.repeatedEffects) context.repeatedEffects = std::make_shared<RepeatedEffects>();
    return *context.repeatedEffects;
}

// A letter is small beside the room that its effect may take. Where a pixel of the page is a whole
// number of the picture's, all but what changes the page can go without any pixel looking
// different.
EffectPictures trimmed(EffectPictures effects) {
    constexpr std::int32_t kSmoothed = 3;  // around a mask, see smoothMaskEdges
    for (EffectPicture& effect : effects) {
        const std::int32_t width = widthOf(effect.place), height = heightOf(effect.place);
        if (isEmpty(effect.place) || effect.picture.empty()) continue;
        effect.wholePlace = effect.place;
        const std::int32_t scale = effect.picture.width() / width;
        if (scale < 1 || effect.picture.width() != scale * width ||
            effect.picture.height() != scale * height)
            continue;
        const RECT ink = (effect.mask.empty() ? effect.picture.ink() : effect.mask).bounds();
        const RECT kept = platform::intersection(
            {0, 0, width, height},
            platform::grown({ink.left / scale, ink.top / scale, (ink.right + scale - 1) / scale,
                             (ink.bottom + scale - 1) / scale},
                            kSmoothed));
        const RECT part{kept.left * scale, kept.top * scale, kept.right * scale,
                        kept.bottom * scale};
        effect.picture = isEmpty(ink) ? Raster() : effect.picture.part(part);
        if (!effect.mask.empty()) effect.mask = effect.mask.part(part);
        effect.place = platform::moved(kept, {effect.place.left, effect.place.top});
    }
    return effects;
}

// Where a coarser picture without a mask changes the page: its white leaves it as it is.
RECT changedBy(const EffectPicture& effect, const RECT& place) {
    const std::int32_t width = effect.picture.width(), height = effect.picture.height();
    if (!effect.mask.empty() || width >= widthOf(place) || height >= heightOf(place)) return place;
    constexpr std::int32_t kMixed = 2;  // pixels beside each other, in the larger picture
    const RECT ink = effect.picture.ink().bounds();
    if (isEmpty(ink)) return {};
    const RECT kept = platform::intersection({0, 0, width, height}, platform::grown(ink, kMixed));
    const auto edge = [](std::int32_t i, std::int32_t from, std::int32_t to, std::int32_t up) {
        return static_cast<std::int32_t>((std::int64_t{i} * to + up) / from);
    };
    return platform::moved(
        {edge(kept.left, width, widthOf(place), 0), edge(kept.top, height, heightOf(place), 0),
         edge(kept.right, width, widthOf(place), width - 1),
         edge(kept.bottom, height, heightOf(place), height - 1)},
        {place.left, place.top});
}

}  // namespace

// Every effect passes here, and its pictures stay good while object, zoom and resolution do.
void EffectPage::draw(EffectKind kind, std::int32_t part,
                      const std::function<EffectPictures()>& make, const EffectObject* object) {
    const auto pictures = [&] { return picturesOf(kind, make, object); };
    if (!effectsAreKept(context_)) return drawOnPage(kind, part, pictures);
    const EffectKey key{context_.currentObjectKind, context_.currentObjectIndex,
                        static_cast<std::int32_t>(kind), part};
    const POINT at = placeOfCurrentObject(context_);
    KeptEffect effect;
    if (const KeptEffect* kept = findKeptEffect(context_, key)) {
        effect = *kept;
    } else {
        const PlacedPictures made = pictures();
        effect = {made.pictures, {at.x - made.moved.x, at.y - made.moved.y}};
        keepEffect(context_, key, effect);
    }
    for (const EffectPicture& picture : *effect.pictures)
        lay(picture, {at.x - effect.objectAt.x, at.y - effect.objectAt.y});
}

PlacedPictures EffectPage::picturesOf(EffectKind kind, const std::function<EffectPictures()>& make,
                                      const EffectObject* object) {
    std::string look = object ? object->look(context_) : std::string();
    if (look.empty()) return {std::make_shared<const EffectPictures>(trimmed(make()))};
    const RECT extent = object->extent(context_);
    const std::string key = RepeatedEffects::keyOfLook(context_, kind, look);
    RepeatedEffects& effects = repeatedEffects(context_);
    if (const KeptEffect* known = effects.findLook(key))
        return {known->pictures, {extent.left - known->objectAt.x, extent.top - known->objectAt.y}};
    const auto pictures = std::make_shared<const EffectPictures>(trimmed(make()));
    effects.addLook(key, {pictures, {extent.left, extent.top}});
    return {pictures};
}

void EffectPage::drawOnPage(EffectKind kind, std::int32_t part,
                            const std::function<PlacedPictures()>& make) {
    const std::string key = RepeatedEffects::keyOf(context_, kind, part);
    const auto known = key.empty() ? nullptr : repeatedEffects(context_).find(key);
    if (known) {
        for (std::size_t i = 0; i < known->made.pictures->size(); ++i) layAgain(*known, i);
        return;
    }
    repeated_ = false;
    const PlacedPictures made = make();
    for (const EffectPicture& picture : *made.pictures) lay(picture, made.moved);
    if (!key.empty()) repeatedEffects(context_).add(key, made);
}

// What it makes of the page is known where the page shows the same as before.
void EffectPage::layAgain(RepeatedEffect& effect, std::size_t number) {
    constexpr std::int64_t kMostPixels = 4'000'000;
    constexpr int kMostMisses = 4;  // then there are fields under it, which change all the time
    const EffectPicture& picture = (*effect.made.pictures)[number];
    const POINT moved = effect.made.moved;
    const RECT part = shownOf(platform::moved(picture.place, moved));
    if (isEmpty(part) || picture.picture.empty()) return countAsChanged(picture, moved);
    if (!readablePage(context_) || effect.misses >= kMostMisses ||
        std::int64_t{widthOf(part)} * heightOf(part) > kMostPixels) {
        repeated_ = false;
        return lay(picture, moved);
    }
    Raster before = readPage(context_, part);
    if (number < effect.laid.size()) {
        const LaidEffect& laid = effect.laid[number];
        if (laid.part == part && laid.before == before) {
            countAsChanged(picture, moved);
            return write(part, laid.after, laid.changed);
        }
        if (!laid.before.empty()) ++effect.misses;
    }
    repeated_ = false;
    lay(picture, moved);
    Raster after = readPage(context_, part);
    if (before.empty() || after.empty()) return;
    Mask changed = reachesPdf(context_) ? difference(before, after) : Mask();
    context_.repeatedEffects->keepLaid(
        effect, number, {part, std::move(before), std::move(after), std::move(changed)});
}

RECT EffectPage::shownOf(const RECT& place) const {
    return readablePage(context_) ? intersection(place, visiblePage(context_)) : place;
}

void EffectPage::countAsChanged(const EffectPicture& effect, POINT moved) {
    const RECT part = shownOf(platform::moved(effect.wholePlace, moved));
    if (isEmpty(part)) return;
    if (reachesPdf(context_)) changes_.push_back({part, {}});
    growDirtyRect(context_, part);
}

// In bands that the processor's cache holds: a sheet of paper has too many pixels for copies of it.
void EffectPage::lay(const EffectPicture& effect, POINT moved) {
    countAsChanged(effect, moved);
    const RECT place = platform::moved(effect.place, moved);
    const bool isReadable = readablePage(context_) != 0;
    if (effect.picture.empty()) return;
    const RECT part = shownOf(changedBy(effect, place));
    if (isEmpty(part)) return;

    const std::int32_t width = widthOf(place), height = heightOf(place);
    const bool isFiner =
        !effect.mask.empty() && effect.picture.width() > width && effect.picture.height() > height;
    const ScaledPicture scaled(effect.picture, isFiner ? effect.picture.width() : width,
                               isFiner ? effect.picture.height() : height);
    constexpr std::int32_t kBandPixels = 240'000;
    const std::int32_t rows =
        isReadable ? std::max(kBandPixels / widthOf(part), 1) : heightOf(part);
    // Smoothed edges depend on the rows around them, as they were before.
    const std::int32_t margin = effect.mask.empty() || isFiner ? 0 : 3;
    Raster rowsAbove;
    for (std::int32_t top = part.top; top < part.bottom; top += rows) {
        const std::int32_t bottom = std::min(top + rows, part.bottom);
        const RECT band{part.left, std::max(top - margin, part.top), part.right,
                        std::min(bottom + margin, part.bottom)};
        const RECT shown{band.left - place.left, band.top - place.top, band.right - place.left,
                         band.bottom - place.top};
        Raster before = readPage(context_, band);
        if (before.empty()) return;
        std::ranges::copy(rowsAbove.bits(), before.bits().begin());
        Raster after = before;
        Mask mask;
        if (!effect.mask.empty() && (!isFiner || !isReadable))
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
        const RECT inner{0, top - band.top, widthOf(band), bottom - band.top};
        Mask changed;
        if (!isReadable || reachesPdf(context_)) {
            changed = difference(before, after);
            // Over an unknown page, white covers too.
            if (!isReadable && !mask.empty()) unite(changed, mask);
            changed = changed.part(inner);
        }
        const RECT shownRows{part.left, top, part.right, bottom};
        if (context_.outputKind == OutputKind::kMetafiles)
            writeToMetafile(shownRows, after.part(inner), effect.mask.empty() ? nullptr : &changed);
        else
            write(shownRows, after.part(inner), std::move(changed));
        if (margin > 0) {
            const std::int32_t above = std::max(bottom - margin, part.top);
            rowsAbove =
                before.part({0, std::max(above - band.top, 0), widthOf(band), bottom - band.top});
        }
    }
}

void EffectPage::write(const RECT& part, const Raster& after, Mask changed) {
    const std::int32_t width = after.width(), height = after.height();
    const platform::BITMAPINFO info = after.info();
    if (reachesPdf(context_)) {
        platform::StretchDIBits(context_.shadowDc, part.left, part.top, width, height, 0, 0, width,
                                height, after.bits().data(), &info, platform::DIB_RGB_COLORS,
                                platform::SRCCOPY);
        changes_.push_back({part, std::move(changed)});
    } else {
        devStretchDIBits(context_, part.left, part.top, width, height, 0, 0, width, height,
                         after.bits(), &info, platform::SRCCOPY);
    }
    growDirtyRect(context_, part);
}

// What the page shows is not known here. A picture without a mask darkens it, whatever it is. Of
// others only the covering pixels may be seen: they are made black, then the picture is added.
void EffectPage::writeToMetafile(const RECT& part, Raster picture, const Mask* covering) {
    const platform::BITMAPINFO info = picture.info();
    const auto add = [&](const Raster& layer, std::uint32_t rop) {
        devStretchDIBits(context_, part.left, part.top, picture.width(), picture.height(), 0, 0,
                         picture.width(), picture.height(), layer.bits(), &info, rop);
    };
    if (!covering) return add(picture, platform::SRCAND);
    Raster hole(picture.width(), picture.height());
    for (std::int32_t y = 0; y < picture.height(); ++y)
        for (std::int32_t x = 0; x < picture.width(); ++x)
            std::fill_n((covering->row(y)[x] ? hole : picture).at(x, y), 3, 0);
    add(hole, platform::SRCAND);
    add(picture, platform::SRCPAINT);
}

namespace {

// Transparent where nothing changed.
void makePdfEffect(PdfEffect& effect, const RECT& all) {
    const Raster& page = effect.page;
    const std::int32_t width = page.width(), height = page.height();
    const std::size_t maskRow = static_cast<std::size_t>(width + 15) / 16 * 2;
    effect.opaque.resize(maskRow * height);
    // Viewers mix colours over the edge of the mask, so the pixels beside it are there too.
    effect.picture = Raster(width, height);
    for (const EffectChange& change : effect.changes)
        for (std::int32_t row = 0; row < change.changed.height(); ++row)
            for (std::int32_t column = 0; column < change.changed.width(); ++column) {
                if (!change.changed.row(row)[column]) continue;
                const std::int32_t x = change.part.left - all.left + column;
                const std::int32_t y = change.part.top - all.top + row;
                effect.opaque[maskRow * y + x / 8] |= static_cast<std::uint8_t>(0x80 >> x % 8);
                const std::int32_t first = std::max(x - 1, 0), end = std::min(x + 2, width);
                for (std::int32_t near = std::max(y - 1, 0); near < std::min(y + 2, height); ++near)
                    std::copy_n(page.at(first, near), std::size_t{3} * (end - first),
                                effect.picture.at(first, near));
            }
}

}  // namespace

void EffectPage::finish() {
    if (changes_.empty()) return;
    RECT all = changes_[0].part;
    for (const EffectChange& change : changes_) all = united(all, change.part);
    Raster page = readPage(context_, all);
    if (page.empty()) return;

    auto effect = repeated_ ? context_.repeatedEffects->findInPdf(all) : nullptr;
    if (!effect || effect->page != page || effect->changes != changes_) {
        effect = std::make_shared<PdfEffect>(std::move(changes_), std::move(page));
        makePdfEffect(*effect, all);
        if (repeated_) context_.repeatedEffects->addToPdf(all, effect);
    }
    Dib dib;
    dib.width = widthOf(all);
    dib.height = -heightOf(all);
    dib.bitCount = 24;
    dib.bits = effect->picture.bits();
    dib.opaque = effect->opaque;
    if (repeated_) dib.memo = &effect->memo;
    context_.pdfWriter->drawDib({}, all.left, all.top, widthOf(all), heightOf(all), dib,
                                platform::SRCCOPY);
    changes_.clear();
}

}  // namespace ox
