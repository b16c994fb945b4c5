/*
 * Maps a root and key to a section of the settings files. Reading goes straight to layerSetting();
 * writing reads the user's whole file, changes one value in the text and replaces the file, all
 * under a named mutex so that writers do not undo each other's changes.
 */
#include "platform/registry.h"

#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <mutex>

#include "platform/files.h"
#include "platform/kernel.h"
#include "platform/system_error.h"

namespace platform::inline oxlayer {

namespace {

std::string sectionOf(HKEY root, std::string_view key) {
    std::string section =
        root == HKEY_LOCAL_MACHINE ? "HKEY_LOCAL_MACHINE\\" : "HKEY_CURRENT_USER\\";
    return section += key;
}

}  // namespace

std::optional<std::string> registryValue(HKEY root, std::string_view key, std::string_view name) {
    return layerSetting(sectionOf(root, key), name);
}

bool setRegistryValue(HKEY root, std::string_view key, std::string_view name,
                      std::string_view value) {
    const std::string path = userSettingsFile();
    // Makes each parent folder in turn: for /a/b/c.ini first /a, then /a/b. The search starts at 1
    // to pass over the root.
    for (std::size_t slash = path.find('/', 1); slash != std::string::npos;
         slash = path.find('/', slash + 1))
        ::mkdir(path.substr(0, slash).c_str(), 0700);  // those that exist refuse
    if (path.empty() || !mayUseSettings(path)) {
        setSystemError(path.empty() ? ENOENT : EACCES);
        return false;
    }
    // The name holds the user's number, so only writers of the same account wait for each other.
    NamedMutex writers("settings" + std::to_string(::geteuid()));
    if (!writers.lock()) return false;
    const std::lock_guard guard(writers, std::adopt_lock);

    const auto content = readFileIfAny(path);
    if (!content) return false;  // it must not be lost
    const auto text =
        withSetting({content->begin(), content->end()}, sectionOf(root, key), name, value);
    if (!text) setSystemError(EINVAL);
    return text && replaceFile(resolvePath(path), *text);
}

}  // namespace platform::inline oxlayer
