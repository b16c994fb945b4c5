// Help pages of the system's programs.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "platform/handler_slot.h"
#include "platform/types.h"

namespace platform::inline oxlayer {

// A page that is there, and the place in it that was asked for.
struct HelpPage {
    std::string path;
    std::string place;  // may be empty
};

// The page of a topic of a help file, "page" or "page#place". Pages lie in <folder>/<file without
// its ending>/, the folder being the setting [Help] Folder, else share/oxelreport/help where this
// library is installed or was built.
std::optional<HelpPage> findHelpPage(std::string_view file, std::string_view topic);

// Shows it. False when there is no such page. Without a handler the dialog program does, and where
// that cannot, the viewer of files opens the page at its beginning.
bool showHelp(HWND owner, std::string_view file, std::string_view topic);

using HelpHandler = std::function<bool(HWND owner, const HelpPage& page)>;
void setHelpHandler(HelpHandler handler, SetHandler how = SetHandler::kAlways);

}  // namespace platform::inline oxlayer
