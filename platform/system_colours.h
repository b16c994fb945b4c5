// The colours of the desktop, for what is drawn beside its windows.
#pragma once

#include <functional>
#include <optional>

#include "platform/gdi.h"
#include "platform/handler_slot.h"

namespace platform::inline oxlayer {

// A host program with a desktop tells the colour of COLOR_BTNFACE and COLOR_BTNTEXT. Nothing, or no
// handler: black on light grey.
using SystemColourHandler = std::function<std::optional<COLORREF>(int index)>;
void setSystemColourHandler(SystemColourHandler handler, SetHandler how = SetHandler::kAlways);

}  // namespace platform::inline oxlayer
