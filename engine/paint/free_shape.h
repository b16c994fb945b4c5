// The effects of a shape, which the free drawing calls share with the objects of a form.
#pragma once

#include "engine/form/records.h"
#include "engine/paint/shape_params.h"

namespace ox {

// Draws the shadow, fade-out and soft edge that the attributes ask for; call it before the shape
// itself is drawn. Nothing happens on a job that draws straight to the printer. True when the shape
// needs no more drawing: an inner shadow or a soft edge has taken its place.
bool drawFreeShape(OutputContext&, const ShapeParams&, const ExtendedDrawAttributes&);

// Fills a shape by a picture, without its outline: for gradients and textures of transparent
// objects, whose white lets the page show through, and for fills that the PDF writer does not know.
void drawRasterFilledShape(OutputContext&, const ShapeParams&, const ExtendedDrawAttributes&);

}  // namespace ox
