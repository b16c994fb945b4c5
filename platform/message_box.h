// Message boxes, shown by the handler of a host program, else by the dialog program where there is
// a display. Where nobody sees them, messages go to standard error and count as confirmed.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "platform/handler_slot.h"
#include "platform/types.h"

namespace platform::inline oxlayer {

constexpr std::uint32_t MB_OK = 0;

// Text in code page 932 or UTF-8; handlers get UTF-8.
std::int32_t MessageBox(HWND owner, const char* text, const char* caption, std::uint32_t flags);

// The user's answer; 0 when nobody is there to give one.
using MessageBoxHandler = std::function<std::int32_t(
    HWND owner, const std::string& text, const std::string& caption, std::uint32_t flags)>;
void setMessageBoxHandler(MessageBoxHandler handler, SetHandler how = SetHandler::kAlways);

}  // namespace platform::inline oxlayer
