// Help pages of the system's programs.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "platform/handler_slot.h"
#include "platform/types.h"

namespace platform::inline oxlayer {

// Shows a page of a help file. Pages lie in <folder>/<file without its ending>/<topic>, the folder
// being the setting [Help] Folder, else /usr/share/oxelreport/help; "#" and a place in the page may
// follow. False when there is no such page. Without a handler the desktop's viewer opens it at its
// beginning.
bool showHelp(HWND owner, std::string_view file, std::string_view topic);

using HelpHandler =
    std::function<bool(HWND owner, const std::string& page, const std::string& place)>;
void setHelpHandler(HelpHandler handler, SetHandler how = SetHandler::kAlways);

}  // namespace platform::inline oxlayer
