#pragma once

#include "desktop/screen_font.h"

namespace designer {

using ox::screenFont;

}  // namespace designer
