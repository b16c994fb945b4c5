// Finished effects of a designer document's objects: a redraw lays the kept pictures over the page
// in place of making them again. They are in device pixels of one view, so whatever changes the
// view, the page or the form drops them all.
#pragma once

#include <compare>
#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "platform/types.h"

namespace ox {

struct EffectPicture;

struct EffectKey {
    std::int32_t objectKind;
    std::int32_t recordIndex;
    std::int32_t effect;
    std::int32_t part;  // tells the characters of a text apart

    auto operator<=>(const EffectKey&) const = default;
};

struct KeptEffect {
    std::shared_ptr<const std::vector<EffectPicture>> pictures;
    platform::POINT objectAt;  // device pixels; an object that was only moved keeps its effects
};

class EffectCache {
  public:
    bool empty() const { return effects_.empty(); }
    // Null when nothing is kept.
    const KeptEffect* find(const EffectKey& key) const;
    void keep(const EffectKey& key, KeptEffect effect) { effects_[key] = std::move(effect); }
    void remove(std::int32_t objectKind, std::int32_t recordIndex);

  private:
    std::map<EffectKey, KeptEffect> effects_;
};

}  // namespace ox
