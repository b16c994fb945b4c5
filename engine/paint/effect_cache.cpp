/*
 * Finds the kept effect of one key, and forgets those of a whole object at once.
 */
#include "engine/paint/effect_cache.h"

#include <limits>

namespace ox {

const KeptEffect* EffectCache::find(const EffectKey& key) const {
    const auto found = effects_.find(key);
    return found == effects_.end() ? nullptr : &found->second;
}

void EffectCache::remove(std::int32_t objectKind, std::int32_t recordIndex) {
    constexpr std::int32_t kLowest = std::numeric_limits<std::int32_t>::min();
    constexpr std::int32_t kHighest = std::numeric_limits<std::int32_t>::max();
    // Keys sort by kind and record first, so an object's effects stand side by side whatever their
    // effect and part.
    effects_.erase(effects_.lower_bound({objectKind, recordIndex, kLowest, kLowest}),
                   effects_.upper_bound({objectKind, recordIndex, kHighest, kHighest}));
}

}  // namespace ox
