#include "platform/help.h"

#include <spawn.h>
#include <sys/wait.h>

#include <algorithm>
#include <cctype>
#include <cstring>
#include <utility>

#include "platform/files.h"
#include "platform/registry.h"

extern char** environ;

namespace platform {
namespace {

HandlerSlot<HelpHandler> handler;

// Spaces, Japanese names and the signs with a meaning of their own are written as codes.
std::string fileUrl(const std::string& path) {
    std::string url = "file://";
    for (const char c : path) {
        if (std::isalnum(static_cast<unsigned char>(c)) || std::strchr("/-._~", c)) {
            url += c;
        } else {
            constexpr char kDigits[] = "0123456789ABCDEF";
            url += {'%', kDigits[static_cast<unsigned char>(c) >> 4], kDigits[c & 15]};
        }
    }
    return url;
}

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
    // A topic may name a place on its page, as in "lines.html#width".
    const std::size_t placeAt = std::min(topic.find('#'), topic.size());
    const std::string path =
        resolvePath(folder + "/" + std::string(name) + "/" + std::string(topic.substr(0, placeAt)));
    if (placeAt == 0 || !fileExists(path)) return false;
    const std::string page = fileUrl(path) + std::string(topic.substr(placeAt));
    const HelpHandler host = handler.get();
    return host ? host(owner, page) : openInViewer(page);
}

void setHelpHandler(HelpHandler newHandler, SetHandler how) {
    handler.set(std::move(newHandler), how);
}

}  // namespace platform
