#include "engine/paint/effect_cache.h"

#include <limits>
#include <utility>

#include "engine/output/context.h"
#include "engine/paint/paint_memory.h"

namespace ox {

const KeptEffect* EffectCache::find(const EffectKey& key) const {
    const auto found = effects_.find(key);
    return found == effects_.end() ? nullptr : &found->second;
}

void EffectCache::remove(std::int32_t objectKind, std::int32_t recordIndex) {
    constexpr std::int32_t kLowest = std::numeric_limits<std::int32_t>::min();
    constexpr std::int32_t kHighest = std::numeric_limits<std::int32_t>::max();
    effects_.erase(effects_.lower_bound({objectKind, recordIndex, kLowest, kLowest}),
                   effects_.upper_bound({objectKind, recordIndex, kHighest, kHighest}));
}

bool effectsAreKept(const OutputContext& context) {
    return context.printMode != 1 && !context.shadow.dc;
}

const KeptEffect* findKeptEffect(const OutputContext& context, const EffectKey& key) {
    if (!effectsAreKept(context) || !context.paintMemory) return nullptr;
    return context.paintMemory->objectEffects.find(key);
}

void keepEffect(OutputContext& context, const EffectKey& key, KeptEffect effect) {
    if (effectsAreKept(context)) paintMemory(context).objectEffects.keep(key, std::move(effect));
}

void removeEffectCacheEntries(OutputContext& context, std::int32_t objectKind,
                              std::int32_t recordIndex) {
    if (context.paintMemory) context.paintMemory->objectEffects.remove(objectKind, recordIndex);
}

void clearEffectCache(OutputContext& context) {
    if (context.paintMemory) context.paintMemory->objectEffects = {};
}

}  // namespace ox
