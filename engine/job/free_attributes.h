// The pen, brush and colours of the free drawing calls, as settings made them. They are selected
// into the device when they change and again at the start of every page. The font is not here: the
// text drawers select theirs for each text.
#pragma once

#include <cstdint>

#include "platform/types.h"

namespace ox {

struct Job;

// Fill patterns that are no style of plain brushes.
constexpr std::int32_t kFirstTexture = 201;
constexpr std::int32_t kSolidInBackColour = 1000;

// kNoPen or kNoBrush, with the device as it was.
std::int32_t selectFreePen(Job&);
std::int32_t selectFreeBrush(Job&);

// Device pixels of the line width that is set.
std::int32_t freePenWidth(const Job&);

// As it is drawn: white without colours.
platform::COLORREF freeBackColour(const Job&);

void applyDrawAttributes(Job&);

}  // namespace ox
