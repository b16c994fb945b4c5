/*
 * Answers for two desktop colours, asking the host program's handler first and falling back to
 * fixed values where it gives none; other indexes get 0 without asking it.
 */
#include "platform/system_colours.h"

#include <utility>

namespace platform::inline oxlayer {
namespace {

HandlerSlot<SystemColourHandler> handler;

}  // namespace

COLORREF GetSysColor(int index) {
    if (index != COLOR_BTNFACE && index != COLOR_BTNTEXT) return 0;
    if (const auto host = handler.get())
        if (const auto colour = host(index)) return *colour;
    return index == COLOR_BTNFACE ? RGB(240, 240, 240) : RGB(0, 0, 0);
}

void setSystemColourHandler(SystemColourHandler newHandler, SetHandler how) {
    handler.set(std::move(newHandler), how);
}

}  // namespace platform::inline oxlayer
