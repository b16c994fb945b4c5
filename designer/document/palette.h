// The colours to choose from: 30 of the palette and six of the user's own, kept in the settings.
#pragma once

#include "designer/document/settings.h"

namespace designer {

inline constexpr int kPaletteColours = 30;
inline constexpr int kOwnColours = 6;

int paletteColour(const Settings& settings, int number);
int ownColour(const Settings& settings, int number);
void setOwnColour(Settings& settings, int number, int colour);

}  // namespace designer
