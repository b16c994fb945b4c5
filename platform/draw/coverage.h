// Fills outlines and draws wide lines: a pixel is covered when its centre is, or when its centre
// lies on the left or upper edge. Nothing is smoothed.
#pragma once

#include "platform/draw/ink.h"

namespace platform::inline oxlayer {

// Open figures are closed.
void fillOutline(const Painter& painter, const Outline& outline, int polyFillMode);
void strokeOutline(const Painter& painter, const Outline& outline, const Pen& pen, int dashDpi);

}  // namespace platform::inline oxlayer
