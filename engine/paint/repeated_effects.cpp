/*
 * Remembers finished effects under keys made of the raw bytes of everything they depend on, so
 * that a later page finds them by comparing strings. Three maps hold effects of single objects,
 * effects shared by objects that look alike, and pictures laid into a PDF by place. They share one
 * byte budget: each addition is charged through makeRoom() first, which empties all three together
 * when the limit would be passed.
 */
#include "engine/paint/repeated_effects.h"

#include <type_traits>

#include "engine/output/context.h"
#include "engine/output/text_state.h"
#include "engine/paint/effect_view.h"

namespace ox {

namespace {

// 64 MiB. Pictures of 3,000,000 bytes fit 22 times; the 23rd makes the store begin anew.
constexpr std::size_t kMostBytes = std::size_t{64} << 20;

std::size_t bytesOf(const Raster& raster) {
    return raster.bits().size();
}
std::size_t bytesOf(const Mask& mask) {
    return std::size_t(mask.width()) * mask.height();
}

template <class... Values>
void append(std::string& key, const Values&... values) {
    // Padding bytes have no fixed value and would give equal values different keys, so types that
    // contain any are refused.
    static_assert((std::has_unique_object_representations_v<Values> && ...));
    (key.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
}

std::size_t bytesOf(const EffectPictures& pictures) {
    std::size_t bytes = 0;
    for (const EffectPicture& picture : pictures)
        bytes += bytesOf(picture.picture) + bytesOf(picture.mask) +
                 std::span(picture.hidden).size_bytes();
    return bytes;
}

// What changes the look of every object.
void appendSettings(std::string& key, const OutputContext& context) {
    append(key, context.outputKind, context.view.targetDpi, context.view.zoom, context.colourMode,
           context.text->sizeBasedFontWidth, context.text->scriptGap, context.text->pitchPerSlot);
}

}  // namespace

std::string RepeatedEffects::keyOf(const OutputContext& context, EffectKind kind,
                                   std::int32_t part) {
    std::string key;
    if (!context.drawsFormOnly) return key;
    const std::int32_t object = context.currentObjectKind, index = context.currentObjectIndex;
    append(key, kind, part, object, effectArea(context));
    appendSettings(key, context);
    const View& view = context.view;
    append(key, view.scrollX, view.scrollY, view.originX, view.originY, view.printOffsetX,
           view.printOffsetY);
    append(key, context.clipX, context.clipY, context.clipWidth, context.clipHeight);
    // The zero ends a name of varying length, so that its bytes cannot be taken for those of the
    // header behind it.
    key.append(context.text->externalCharFile) += '\0';
    const FormHeader& form = context.form.header;
    key.append(reinterpret_cast<const char*>(&form), sizeof form);

    const SectionSlot& section = context.form.section();
    const std::size_t size = recordSizeOfKind(object);
    // An object can extend over several records; all of its run go into the key, so a change in a
    // later one also counts.
    const std::span<const std::byte> records = section.bytes(object).subspan(
        size * std::size_t(index), size * std::size_t(section.recordRun(object, index)));
    key.append(reinterpret_cast<const char*>(records.data()), records.size());
    // Only keys of this kind contain the font table; for others a different table changes nothing.
    if (object == TEXT2) {
        const std::vector<FontEntry>& fonts = context.form.fontTable;
        key.append(reinterpret_cast<const char*>(fonts.data()), fonts.size() * sizeof(FontEntry));
    }
    return key;
}

std::shared_ptr<RepeatedEffect> RepeatedEffects::find(const std::string& key) const {
    const auto found = effects_.find(key);
    return found == effects_.end() ? nullptr : found->second;
}

void RepeatedEffects::add(const std::string& key, const PlacedPictures& made) {
    // Before the insertion, as making room may empty the map.
    makeRoom(key.size(), *made.pictures);
    effects_[key] = std::make_shared<RepeatedEffect>(made);
}

// Unlike keyOf(), adds neither scroll position nor clip, so objects in different places can share
// an entry.
std::string RepeatedEffects::keyOfLook(const OutputContext& context, EffectKind kind,
                                       const std::string& look) {
    std::string key;
    append(key, kind);
    appendSettings(key, context);
    return key += look;
}

const KeptEffect* RepeatedEffects::findLook(const std::string& key) const {
    const auto found = looks_.find(key);
    // Points into the map, and is valid only until an addition empties it or replaces the entry.
    return found == looks_.end() ? nullptr : &found->second;
}

void RepeatedEffects::addLook(const std::string& key, KeptEffect effect) {
    makeRoom(key.size(), *effect.pictures);
    looks_[key] = std::move(effect);
}

void RepeatedEffects::keepLaid(RepeatedEffect& effect, std::size_t picture, LaidEffect laid) {
    // This may drop the effect from the map, so the caller must hold its shared pointer meanwhile.
    // `before` is counted twice to cover `after`.
    makeRoom(2 * bytesOf(laid.before) + bytesOf(laid.changed));
    effect.laid.resize(effect.made.pictures->size());
    effect.laid[picture] = std::move(laid);
}

std::shared_ptr<PdfEffect> RepeatedEffects::findInPdf(const platform::RECT& place) const {
    std::string key;
    append(key, place);
    const auto found = inPdf_.find(key);
    return found == inPdf_.end() ? nullptr : found->second;
}

void RepeatedEffects::addToPdf(const platform::RECT& place, std::shared_ptr<PdfEffect> effect) {
    std::string key;
    append(key, place);
    makeRoom(4 * bytesOf(effect->page));
    inPdf_[key] = std::move(effect);
}

// Forms with so many effects begin anew: what is in use stays with its users.
void RepeatedEffects::makeRoom(std::size_t bytes) {
    // Something larger than the limit is still accepted; the next addition then clears it away.
    if (bytes_ + bytes > kMostBytes) {
        effects_.clear();
        looks_.clear();
        inPdf_.clear();
        counted_.clear();
        bytes_ = 0;
    }
    bytes_ += bytes;
}

void RepeatedEffects::makeRoom(std::size_t keyBytes, const EffectPictures& pictures) {
    makeRoom(keyBytes + (counted_.contains(&pictures) ? 0 : bytesOf(pictures)));
    // Inserted last, because making room may just have emptied the set.
    counted_.insert(&pictures);
}

}  // namespace ox
