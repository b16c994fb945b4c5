#include "platform/help.h"

#include <dlfcn.h>
#include <spawn.h>
#include <sys/wait.h>

#include <algorithm>
#include <filesystem>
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

// Libraries lie in lib/, or one folder deeper where each kind of processor has its own.
std::string installedFolder() {
    Dl_info library{};
    if (::dladdr(&handler, &library) == 0 || !library.dli_fname) return {};
    const auto libraries = std::filesystem::path(library.dli_fname).parent_path();
    std::error_code none;
    for (const char* up : {"..", "../.."}) {
        const auto pages = libraries / up / "share/oxelreport/help";
        if (std::filesystem::is_directory(pages, none)) return pages.string();
    }
    return {};
}

std::string toUtf8(std::string_view text) {
    return isValidUtf8(text) ? std::string(text) : utf8From932(text);
}

}  // namespace

std::optional<HelpPage> findHelpPage(std::string_view file, std::string_view topic) {
    const std::string name = toUtf8(topic);
    const std::size_t mark = std::min(name.find('#'), name.size());
    if (mark == 0) return {};
    const auto chosen = layerSetting("Help", "Folder");
    HelpPage page;
    page.path = resolvePath((chosen ? *chosen : installedFolder()) + "/" +
                            toUtf8(file.substr(0, file.rfind('.'))) + "/" + name.substr(0, mark));
    if (!fileExists(page.path)) return {};
    page.place = name.substr(std::min(mark + 1, name.size()));
    return page;
}

bool showHelp(HWND owner, std::string_view file, std::string_view topic) {
    const auto page = findHelpPage(file, topic);
    if (!page) return false;
    const HelpHandler host = handler.get();
    return host ? host(owner, *page) : openInViewer(page->path);
}

void setHelpHandler(HelpHandler newHandler, SetHandler how) {
    handler.set(std::move(newHandler), how);
}

}  // namespace platform::inline oxlayer
