#include "engine/paint/paint_memory.h"

#include "engine/output/context.h"

namespace ox {

PaintMemory& paintMemory(OutputContext& context) {
    if (!context.paintMemory) context.paintMemory = std::make_shared<PaintMemory>();
    return *context.paintMemory;
}

}  // namespace ox
