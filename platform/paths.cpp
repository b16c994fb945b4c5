// Names of files as forms and callers carry them, turned into paths.
#include <sys/stat.h>
#include <unistd.h>

#include <climits>
#include <utility>

#include "platform/codepage.h"
#include "platform/files.h"
#include "platform/folder_index.h"
#include "platform/mixed_text.h"

namespace platform::inline oxlayer {

namespace {

bool exists(const std::string& path) {
    struct stat info {};
    return ::lstat(path.c_str(), &info) == 0;
}

std::string withSlashes(std::string_view name) {
    const bool drive = name.size() >= 2 && name[1] == ':' &&
                       ((name[0] >= 'A' && name[0] <= 'Z') || (name[0] >= 'a' && name[0] <= 'z'));
    std::string path(drive ? name.substr(2) : name);
    for (char& c : path)
        if (c == '\\') c = '/';
    return path;
}

struct Resolved {
    std::string path;
    bool found = false;
};

// Follows the path part by part, taking a part of other letter case where the exact one is missing.
Resolved followPath(const std::string& path) {
    if (exists(path)) return {path, true};
    std::string result;
    std::size_t start = 0;
    while (start < path.size()) {
        std::size_t end = path.find('/', start);
        if (end == std::string::npos) end = path.size();
        const std::string_view part(path.data() + start, end - start);
        if (!part.empty()) {
            std::string next = result + std::string(part);
            if (!exists(next)) {
                const std::string other = nameInFolder(result, part);
                if (other.empty()) return {result + path.substr(start), false};
                next = result + other;
            }
            result = std::move(next);
        }
        if (end < path.size() && (result.empty() || result.back() != '/')) result += '/';
        start = end + 1;
    }
    return {result, true};
}

// The same for a file that is to be written: only its folder is looked for.
Resolved followFolder(const std::string& path) {
    if (exists(path)) return {path, true};
    const std::size_t name = path.rfind('/') + 1;
    Resolved folder = followPath(path.substr(0, name));
    folder.path += path.substr(name);
    return folder;
}

// Some names can be read both ways, in code page 932 and in UTF-8; what exists decides.
std::string resolve(std::string_view name, Resolved (*follow)(const std::string&)) {
    // A name cannot hold a zero byte; what follows one is left over in a fixed-length field.
    name = name.substr(0, name.find('\0'));
    const std::string asGiven(name);
    if (name.empty() || exists(asGiven)) return asGiven;
    const std::string likely = utf8Text(name);
    const Resolved first = follow(withSlashes(likely));
    if (first.found) return first.path;
    const std::string other = likely == asGiven ? utf8From932(name) : asGiven;
    if (other == likely || !isValidUtf8(other)) return first.path;
    const Resolved second = follow(withSlashes(other));
    return second.found ? second.path : first.path;
}

}  // namespace

std::string resolvePath(std::string_view name) {
    return resolve(name, followPath);
}

std::string pathToWrite(std::string_view name) {
    const std::string path = resolve(name, followFolder);
    if (path.empty() || path[0] == '/') return path;
    char folder[PATH_MAX];
    return ::getcwd(folder, sizeof folder) ? std::string(folder) + '/' + path : path;
}

}  // namespace platform::inline oxlayer
