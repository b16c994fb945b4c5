// What effects make of their objects, to be laid over the page (effect_page.h).
#pragma once

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "engine/paint/raster.h"
#include "platform/content_key.h"
#include "platform/rect.h"

namespace ox {

// A finished piece of an effect. It can be kept and laid over the page again.
struct EffectPicture {
    Raster picture;
    // What covers the page. Without one the picture darkens the page and its white leaves it as it
    // is.
    Mask mask;
    platform::RECT place;           // device pixels
    std::int32_t transparency = 0;  // percent, of a picture that darkens
    // Its place with the empty edges that it may have lost: the page counts as changed there, so
    // that what is brought to printers and PDFs does not depend on the ink.
    platform::RECT wholePlace{};
    platform::ContentKey key{};  // equal only for those that look the same
    // Of a picture that darkens, what lies behind its object: device pixels as inkOf() lists them.
    std::vector<platform::RECT> hidden{};
    platform::RECT solid{};  // all that the mask has, when that is one rectangle
};
using EffectPictures = std::vector<EffectPicture>;
// A list in braces would copy the pixels.
inline EffectPictures onlyPicture(EffectPicture picture) {
    EffectPictures pictures;
    pictures.push_back(std::move(picture));
    return pictures;
}

// Pictures that were made at another place, perhaps.
struct PlacedPictures {
    std::shared_ptr<const EffectPictures> pictures;
    platform::POINT moved{};
};

// Pixels of the page that an effect has changed.
struct EffectChange {
    platform::RECT part;
    Mask changed;

    bool operator==(const EffectChange&) const = default;
};

// What an effect is, among those of one object.
enum class EffectKind {
    kShadow = 2,
    kFade = 3,  // or soft edge
    kBevel = 4,
    kInnerShadow = 5,
    kDeformedText = 6,
    kFill = 8,
};

}  // namespace ox
