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

}  // namespace ox
