#include "platform/links.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <climits>

#include "platform/owners.h"

namespace platform::inline oxlayer {

namespace {

// The owner of a folder decides where the folders in it are, but not which file is overwritten.
bool mayFollow(const struct stat& link, const std::string& folder, bool isFile) {
    if (isTrusted(link)) return true;
    struct stat around {};
    return !isFile && ::stat(folder.empty() ? "." : folder.c_str(), &around) == 0 &&
           link.st_uid == around.st_uid;
}

}  // namespace

std::optional<std::string> followLinks(const std::string& path) {
    std::string done;  // has no links, and ends with "/" or is empty
    std::string rest = path;
    for (int links = 0; !rest.empty();) {
        const std::size_t end = std::min(rest.find('/'), rest.size());
        const std::size_t next = std::min(rest.find_first_not_of('/', end), rest.size());
        const std::string here = done + rest.substr(0, end);
        struct stat info {};
        char target[PATH_MAX];
        ssize_t length = 0;
        if (end > 0 && ::lstat(here.c_str(), &info) != 0) return done + rest;
        if (S_ISLNK(info.st_mode)) {
            constexpr int kMostLinks = 40;  // as the system has it
            if (!mayFollow(info, done, next == rest.size()) || ++links > kMostLinks)
                return std::nullopt;
            length = ::readlink(here.c_str(), target, sizeof target);
        }
        if (length > 0) {
            const std::string to(target, static_cast<std::size_t>(length));
            if (to.front() == '/') done.clear();
            rest = to + (end < rest.size() ? "/" : "") + rest.substr(next);
        } else {
            done = here + (end < rest.size() ? "/" : "");
            rest.erase(0, next);
        }
    }
    return done;
}

}  // namespace platform::inline oxlayer
