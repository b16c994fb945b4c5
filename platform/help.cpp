#include "platform/help.h"

#include <spawn.h>
#include <sys/wait.h>

#include <algorithm>
#include <utility>

#include "platform/codepage.h"
#include "platform/files.h"
#include "platform/registry.h"

extern char** environ;

namespace platform::inline oxlayer {
namespace {

HandlerSlot<HelpHandler> handler;

// Starts the viewer in a session of its own, so that it is nobody's child to wait for.
bool openInViewer(const std::string& page) {
    char setsid[] = "setsid";
    char fork[] = "--fork";
    char viewer[] = "xdg-open";
    std::string path = page;
    char* const arguments[] = {setsid, fork, viewer, path.data(), nullptr};
    pid_t child = 0;
    if (::posix_spawnp(&child, setsid, nullptr, nullptr, arguments, environ) != 0) return false;
    int status = 0;
    return ::waitpid(child, &status, 0) == child && status == 0;
}

}  // namespace

bool showHelp(HWND owner, std::string_view file, std::string_view topic) {
    const std::string folder =
        layerSetting("Help", "Folder").value_or("/usr/share/oxelreport/help");
    const std::string_view name = file.substr(0, file.rfind('.'));
    const std::size_t mark = std::min(topic.find('#'), topic.size());
    const std::string page =
        resolvePath(folder + "/" + std::string(name) + "/" + std::string(topic.substr(0, mark)));
    if (mark == 0 || !fileExists(page)) return false;
    const HelpHandler host = handler.get();
    if (!host) return openInViewer(page);
    const std::string_view place = topic.substr(std::min(mark + 1, topic.size()));
    return host(owner, page, isValidUtf8(place) ? std::string(place) : utf8From932(place));
}

void setHelpHandler(HelpHandler newHandler, SetHandler how) {
    handler.set(std::move(newHandler), how);
}

}  // namespace platform::inline oxlayer
