// What painting made for a job or designer document and uses again.
#pragma once

#include "engine/paint/effect_cache.h"
#include "engine/paint/fill_brushes.h"
#include "engine/paint/repeated_effects.h"

namespace ox {

struct OutputContext;

struct PaintMemory {
    FillBrushes brushes;
    EffectCache objectEffects;  // while a form is edited
    RepeatedEffects pageEffects;
};

PaintMemory& paintMemory(OutputContext&);

// Of a designer document's objects, where effectsAreKept().
const KeptEffect* findKeptEffect(const OutputContext&, const EffectKey&);
void keepEffect(OutputContext&, const EffectKey&, KeptEffect);
void removeEffectCacheEntries(OutputContext&, std::int32_t objectKind, std::int32_t recordIndex);
void clearEffectCache(OutputContext&);

}  // namespace ox
