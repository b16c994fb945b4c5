/*
 * Keeps drawn effects with the context for later use. Finding and keeping depend on
 * effectsAreKept; removing and clearing do not.
 */
#include "engine/paint/paint_memory.h"

#include <utility>

#include "engine/output/context.h"
#include "engine/paint/effect_view.h"

namespace ox {

PaintMemory& paintMemory(OutputContext& context) {
    // Created at first use; the functions that look up or remove do without it.
    if (!context.paintMemory) context.paintMemory = std::make_shared<PaintMemory>();
    return *context.paintMemory;
}

const KeptEffect* findKeptEffect(const OutputContext& context, const EffectKey& key) {
    // Null means not found, whether keeping is off, nothing was stored yet or the key is unknown.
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
    // Empties the effects but leaves the shared memory itself in place.
    if (context.paintMemory) context.paintMemory->objectEffects = {};
}

}  // namespace ox
