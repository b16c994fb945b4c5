/*
 * Brings effects onto the page and avoids making or laying them twice. draw() takes the pictures
 * from the kept effects of a document, from those repeated between pages, or from the maker, and
 * lay() puts them down with the shift of their object. How they go down depends on the output:
 * pixels are changed at once, handed to a printer's sheet for later, or written to a metafile
 * whose page is unknown. For a PDF the changes gather in changes_ until finish() writes them as
 * one picture. repeated_ tells finish() whether an earlier picture may serve again.
 */
#include "engine/paint/effect_page.h"

#include <algorithm>
#include <new>

#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/output/page_size.h"
#include "engine/output/restored.h"
#include "engine/output/shadow_page.h"
#include "engine/paint/paint_memory.h"
#include "engine/paint/effect_layer.h"
#include "engine/paint/paint_memory.h"
#include "engine/pdf/pdf_writer.h"
#include "platform/page_sheet.h"
#include "platform/rect.h"

namespace ox {

using platform::POINT;
using platform::RECT;

namespace {

// Both must have the same size. One differing channel is enough to mark a pixel.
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
    if (const platform::HDC page = readablePage(context)) return readPixels(page, part);
    const bool isPossible = isPossiblePage(widthOf(part), heightOf(part));
    // A page that cannot be read gives a fresh Raster of the right size; an impossible size gives
    // an empty one, which ends layEffect().
    return isPossible ? Raster(widthOf(part), heightOf(part)) : Raster();
}

// On a printer's page while an object is drawn that needs its pixels.
bool drawsOnSheetAlone(const OutputContext& context) {
    return destinationOf(context) == Destination::kPrinterPicture && context.shadow.dc;
}

// Of the object's corner, in device pixels.
POINT placeOfCurrentObject(const OutputContext& context) {
    // Stays at 0, 0 for a record type without sx and for a record that is not found. The shift
    // between two drawings is then 0 as well.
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

// Names the look by a hash and finds the solid part. Runs after trimming, when picture, mask and
// place are final. The place itself stays out of the hash, so that equal pictures at different
// places share a key.
void nameLook(EffectPicture& effect) {
    const Raster& picture = effect.picture;
    const Mask& mask = effect.mask;
    platform::ContentHash look;
    look.add(picture.width(), picture.height(), effect.transparency)
        .addBytes(picture.bits().data(), picture.bits().size())
        .add(mask.width(), mask.height());
    for (std::int32_t y = 0; y < mask.height(); ++y)
        look.addBytes(mask.row(y), static_cast<std::size_t>(mask.width()));
    for (const RECT& part : effect.hidden)
        look.add(platform::moved(part, {-effect.place.left, -effect.place.top}));
    effect.key = look.key();
    const RECT solid = mask.bounds();
    const auto isFull = [&] {
        // The mask has a solid part only if its whole bounding box is set; a letter with a gap in
        // it keeps none.
        for (std::int32_t y = solid.top; y < solid.bottom; ++y)
            if (std::find(mask.row(y) + solid.left, mask.row(y) + solid.right, 0) !=
                mask.row(y) + solid.right)
                return false;
        return true;
    };
    if (isFull()) effect.solid = solid;
}

// A letter is small beside the room that its effect may take. Where a pixel of the page is a whole
// number of the picture's, all but what changes the page can go without any pixel looking
// different.
EffectPictures trimmed(EffectPictures effects) {
    constexpr std::int32_t kSmoothed = 3;  // around a mask, see smoothMaskEdges
    for (EffectPicture& effect : effects) {
        const std::int32_t width = widthOf(effect.place), height = heightOf(effect.place);
        if (isEmpty(effect.place) || effect.picture.empty()) continue;
        // Kept from before the cut: countAsChanged() still reports the full room of the effect.
        effect.wholePlace = effect.place;
        const std::int32_t scale = effect.picture.width() / width;
        // Coarser pictures and broken ratios stay whole, such as 250 pixels on a place of 100,
        // where the scale would be 2.
        if (scale < 1 || effect.picture.width() != scale * width ||
            effect.picture.height() != scale * height)
            continue;
        const RECT ink = effect.mask.empty() ? effect.picture.inkBounds() : effect.mask.bounds();
        // The ink is rounded outwards to whole page pixels. With a picture 40 wide on 10 pixels
        // and ink from 9 to 22, this gives 2 to 6, then -1 to 9 with the room for smoothing, cut
        // to 0 to 9. The picture keeps its columns 0 to 36.
        const RECT inked = platform::intersection(
            {0, 0, width, height},
            platform::grown({ink.left / scale, ink.top / scale, (ink.right + scale - 1) / scale,
                             (ink.bottom + scale - 1) / scale},
                            kSmoothed));
        const RECT part{inked.left * scale, inked.top * scale, inked.right * scale,
                        inked.bottom * scale};
        // Without ink nothing is left to lay, and lay() stops after counting the room as changed.
        effect.picture = isEmpty(ink) ? Raster() : effect.picture.part(part);
        if (!effect.mask.empty()) effect.mask = effect.mask.part(part);
        effect.place = platform::moved(inked, {effect.place.left, effect.place.top});
    }
    for (EffectPicture& effect : effects) nameLook(effect);
    return effects;
}

// Where a coarser picture without a mask changes the page: its white leaves it as it is.
RECT changedBy(const EffectPicture& effect, const RECT& place) {
    const std::int32_t width = effect.picture.width(), height = effect.picture.height();
    if (!effect.mask.empty() || width >= widthOf(place) || height >= heightOf(place)) return place;
    constexpr std::int32_t kMixed = 2;  // pixels beside each other, in the larger picture
    const RECT ink = effect.picture.inkBounds();
    if (isEmpty(ink)) return {};
    // Stretching mixes neighbouring pixels, so colour reaches beyond the ink.
    const RECT inked = platform::intersection({0, 0, width, height}, platform::grown(ink, kMixed));
    const auto edge = [](std::int32_t i, std::int32_t from, std::int32_t to, std::int32_t up) {
        return static_cast<std::int32_t>((std::int64_t{i} * to + up) / from);
    };
    // Left and top round down, right and bottom up. With 10 picture pixels on 25, columns 2 to 7
    // become 5 to 18.
    return platform::moved(
        {edge(inked.left, width, widthOf(place), 0), edge(inked.top, height, heightOf(place), 0),
         edge(inked.right, width, widthOf(place), width - 1),
         edge(inked.bottom, height, heightOf(place), height - 1)},
        {place.left, place.top});
}

}  // namespace

// Every effect passes here, and its pictures stay good while object, zoom and resolution do.
void EffectPage::draw(EffectKind kind, std::int32_t part,
                      const std::function<EffectPictures()>& make, const EffectObject* object) {
    // Not called until the pictures are really needed, as making them is the costly part.
    const auto pictures = [&] { return picturesOf(kind, make, object); };
    if (!effectsAreKept(context_)) return drawOnPage(kind, part, pictures);
    const EffectKey key{context_.currentObjectKind, context_.currentObjectIndex,
                        static_cast<std::int32_t>(kind), part};
    const POINT at = placeOfCurrentObject(context_);
    KeptEffect effect;
    if (const KeptEffect* found = findKeptEffect(context_, key)) {
        effect = *found;
    } else {
        const PlacedPictures made = pictures();
        // The corner is stored without the shift that the pictures already need. With the object
        // at 100 and a shift of 30, 70 is kept: lay() gets 30 now, and 40 once the object has
        // moved to 110.
        effect = {made.pictures, {at.x - made.moved.x, at.y - made.moved.y}};
        keepEffect(context_, key, effect);
    }
    lay({effect.pictures, {at.x - effect.objectAt.x, at.y - effect.objectAt.y}});
}

PlacedPictures EffectPage::picturesOf(EffectKind kind, const std::function<EffectPictures()>& make,
                                      const EffectObject* object) {
    std::string look = object ? object->look(context_) : std::string();
    // An object without a look of its own is made for this place, so there is nothing to shift.
    if (look.empty()) return {std::make_shared<const EffectPictures>(trimmed(make()))};
    const RECT extent = object->extent(context_);
    const std::string key = RepeatedEffects::keyOfLook(context_, kind, look);
    RepeatedEffects& effects = paintMemory(context_).pageEffects;
    // Same look, other corner: made for an extent at 50 and wanted at 80, the pictures move by 30.
    if (const KeptEffect* found = effects.findLook(key))
        return {found->pictures, {extent.left - found->objectAt.x, extent.top - found->objectAt.y}};
    const auto pictures = std::make_shared<const EffectPictures>(trimmed(make()));
    effects.addLook(key, {pictures, {extent.left, extent.top}});
    return {pictures};
}

void EffectPage::drawOnPage(EffectKind kind, std::int32_t part,
                            const std::function<PlacedPictures()>& make) {
    const std::string key = RepeatedEffects::keyOf(context_, kind, part);
    const auto found = key.empty() ? nullptr : paintMemory(context_).pageEffects.find(key);
    // The sheet takes the pictures without their pixels being read, so there is nothing to
    // compare.
    if (found && drawsOnSheetAlone(context_)) return lay(found->made);
    if (found) {
        for (std::size_t i = 0; i < found->made.pictures->size(); ++i) layAgain(*found, i);
        return;
    }
    // Something new is on the page, so finish() must not look for an earlier PDF picture.
    repeated_ = false;
    const PlacedPictures made = make();
    lay(made);
    // An empty key marks an effect that is not remembered for later pages.
    if (!key.empty()) paintMemory(context_).pageEffects.add(key, made);
}

// What it makes of the page is known where the page shows the same as before.
void EffectPage::layAgain(RepeatedEffect& effect, std::size_t number) {
    constexpr std::int64_t kMostPixels = 4'000'000;
    constexpr int kMostMisses = 4;  // then there are fields under it, which change all the time
    const EffectPicture& picture = (*effect.made.pictures)[number];
    const POINT moved = effect.made.moved;
    const RECT part = shownOf(platform::moved(picture.place, moved));
    // Nothing to see here, but the room counts as changed just as lay() would count it.
    if (isEmpty(part) || picture.picture.empty()) return countAsChanged(picture, moved);
    // Comparing needs a readable page, and pays only while it mostly hits and the part is not too
    // large. 2000 x 2000 pixels are still compared.
    if (!readablePage(context_) || effect.misses >= kMostMisses ||
        std::int64_t{widthOf(part)} * heightOf(part) > kMostPixels) {
        repeated_ = false;
        return lay(effect.made, number);
    }
    // Has to be read before lay() changes these pixels.
    Raster before = readPage(context_, part);
    if (number < effect.laid.size()) {
        const LaidEffect& laid = effect.laid[number];
        // Same place and same pixels underneath give the same result, so the stored pixels are
        // written without any mixing.
        if (laid.part == part && laid.before == before) {
            countAsChanged(picture, moved);
            return write(part, laid.after, laid.changed);
        }
        // An empty `before` means that nothing was stored to compare with, which is no miss.
        if (!laid.before.empty()) ++effect.misses;
    }
    repeated_ = false;
    lay(effect.made, number);
    Raster after = readPage(context_, part);
    if (before.empty() || after.empty()) return;
    // The mask of changed pixels is wanted only for a PDF.
    Mask changed = pdfOf(context_) ? difference(before, after) : Mask();
    paintMemory(context_).pageEffects.keepLaid(
        effect, number, {part, std::move(before), std::move(after), std::move(changed)});
}

void EffectPage::lay(const PlacedPictures& made) {
    for (std::size_t i = 0; i < made.pictures->size(); ++i) lay(made, i);
}

RECT EffectPage::shownOf(const RECT& place) const {
    // An unreadable page has no visible part to cut to, so the place stays whole.
    return readablePage(context_) ? intersection(place, visiblePage(context_)) : place;
}

void EffectPage::countAsChanged(const EffectPicture& effect, POINT moved) {
    const RECT part = shownOf(platform::moved(effect.wholePlace, moved));
    if (isEmpty(part)) return;
    // The change has no mask, so makePdfEffect() draws nothing for it, but it widens the rectangle
    // that finish() covers.
    if (pdfOf(context_)) changes_.push_back({part, {}});
    growDirtyRect(context_, part);
}

void EffectPage::lay(const PlacedPictures& made, std::size_t number) {
    const EffectPicture& effect = (*made.pictures)[number];
    countAsChanged(effect, made.moved);
    if (effect.picture.empty()) return;
    const RECT place = platform::moved(effect.place, made.moved);
    const RECT part = shownOf(changedBy(effect, place));
    if (isEmpty(part)) return;
    // Must come before any reading: on a printer's sheet the pixels are mixed later, by the sheet.
    if (drawsOnSheetAlone(context_)) return layLater(made, number, {effect, place, part});

    const bool isReadable = readablePage(context_) != 0;
    const auto read = [&](const RECT& band) { return readPage(context_, band); };
    layEffect({effect, place, part}, isReadable, read, [&](const LaidRows& laid) {
        Mask changed;
        if (!isReadable || pdfOf(context_)) {
            changed = difference(laid.before, laid.after);
            // Over an unknown page, white covers too.
            if (!isReadable && !laid.covering.empty()) unite(changed, laid.covering);
            // Cut only now, because the pictures compared above still have their margin rows.
            changed = changed.part(laid.inner);
        }
        if (context_.outputKind == OutputKind::kMetafiles)
            writeToMetafile(laid.rows, laid.after.part(laid.inner),
                            effect.mask.empty() ? nullptr : &changed);
        else
            write(laid.rows, laid.after.part(laid.inner), std::move(changed));
    });
}

// Nobody needs the pixels when the printer has had the same before.
void EffectPage::layLater(const PlacedPictures& made, std::size_t number,
                          const EffectLayer& layer) {
    platform::ContentHash look;
    // The look is named by picture and place together, so the same picture elsewhere on the sheet
    // is a different change.
    look.add(layer.effect.key.high, layer.effect.key.low, layer.place);
    const bool isLaid = platform::changePage(
        context_.shadow.dc, {layer.part, hiddenBy(layer), look.key(),
                             [pictures = made.pictures, number, place = layer.place](
                                 platform::HDC page, const RECT& within) {
                                 layEffect({(*pictures)[number], place, within}, page);
                             },
                             layer.effect.mask.empty(), reachOf(layer)});
    if (!isLaid) throw std::bad_alloc();
    growDirtyRect(context_, layer.part);
}

void EffectPage::write(const RECT& part, const Raster& after, Mask changed) {
    const std::int32_t width = after.width(), height = after.height();
    const platform::BITMAPINFO info = after.info();
    if (pdfOf(context_)) {
        // The shadow page must show the effect at once, since later effects and finish() read it.
        platform::StretchDIBits(context_.shadow.dc, part.left, part.top, width, height, 0, 0, width,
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
    // Relies on a fresh Raster being white: only the covered pixels are blackened in it, and the
    // others in the picture.
    Raster hole(picture.width(), picture.height());
    for (std::int32_t y = 0; y < picture.height(); ++y)
        for (std::int32_t x = 0; x < picture.width(); ++x)
            std::fill_n((covering->row(y)[x] ? hole : picture).at(x, y), 3, 0);
    // The order counts. Where covered, a page byte 5A becomes 00 and then takes the picture's C8;
    // elsewhere, white leaves it 5A and black adds nothing.
    add(hole, platform::SRCAND);
    add(picture, platform::SRCPAINT);
}

namespace {

// Transparent where nothing changed.
void makePdfEffect(PdfEffect& effect, const RECT& all) {
    const Raster& page = effect.page;
    const std::int32_t width = page.width(), height = page.height();
    // One bit for each pixel, in rows of whole 16-bit words: a width of 17 takes 4 bytes.
    const std::size_t maskRow = static_cast<std::size_t>(width + 15) / 16 * 2;
    // New bytes are 0, so a pixel is transparent until a change sets its bit.
    effect.opaque.resize(maskRow * height);
    // Viewers mix colours over the edge of the mask, so the pixels beside it are there too.
    effect.picture = Raster(width, height);
    for (const EffectChange& change : effect.changes)
        for (std::int32_t row = 0; row < change.changed.height(); ++row)
            for (std::int32_t column = 0; column < change.changed.width(); ++column) {
                if (!change.changed.row(row)[column]) continue;
                // Changes are placed on the page, the picture begins at the corner of `all`.
                const std::int32_t x = change.part.left - all.left + column;
                const std::int32_t y = change.part.top - all.top + row;
                // The leftmost pixel has the highest bit: x = 10 sets 20 hex in the second byte of
                // its row.
                effect.opaque[maskRow * y + x / 8] |= static_cast<std::uint8_t>(0x80 >> x % 8);
                // Copies the changed pixel with its neighbours, three by three, cut off at the
                // borders. The neighbours get colour but no bit of their own.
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
    // One rectangle around all changes, so the PDF gets a single picture however many effects
    // there were.
    for (const EffectChange& change : changes_) all = united(all, change.part);
    Raster page = readPage(context_, all);
    if (page.empty()) return;

    // A picture from an earlier page is taken only if the page's pixels and the changes are both
    // equal; the same rectangle alone is not enough.
    auto effect = repeated_ ? paintMemory(context_).pageEffects.findInPdf(all) : nullptr;
    if (!effect || effect->page != page || effect->changes != changes_) {
        // Takes over changes_ and the page, so neither may be read from here on except through
        // `effect`.
        effect = std::make_shared<PdfEffect>(std::move(changes_), std::move(page));
        makePdfEffect(*effect, all);
        if (repeated_) paintMemory(context_).pageEffects.addToPdf(all, effect);
    }
    Dib dib;
    dib.width = widthOf(all);
    // Negative because the rows run from the top down.
    dib.height = -heightOf(all);
    dib.bitCount = 24;
    // The bits belong to `effect`, which must live until drawDib() has returned.
    dib.bits = effect->picture.bits();
    dib.opaque = effect->opaque;
    // Only for an effect that outlives this call in the paint memory; any other is gone at its
    // end.
    if (repeated_) dib.memo = &effect->memo;
    context_.pdfWriter->drawDib({}, all.left, all.top, widthOf(all), heightOf(all), dib,
                                platform::SRCCOPY);
    changes_.clear();
}

}  // namespace ox
