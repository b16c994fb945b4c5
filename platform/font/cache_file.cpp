#include "platform/font/cache_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <functional>

#include "platform/account.h"
#include "platform/files.h"
#include "platform/system_error.h"

namespace platform::inline oxlayer {

namespace {

// Empty where nothing can be kept.
std::string cacheFolder() {
    const std::string folder = homeFolder("XDG_CACHE_HOME", ".cache");
    return folder.empty() ? folder : folder + "/oxelreport";
}

}  // namespace

std::string checkOf(std::string_view content) {
    return std::to_string(std::hash<std::string_view>()(content));
}

std::string stampOf(const std::string& path) {
    struct stat info {};
    if (::stat(path.c_str(), &info) != 0) {
        throwUnlessMissing(errno);
        return "-";
    }
    // Not the time of the last write: all files of some systems have the same.
    return std::to_string(info.st_ctim.tv_sec) + '.' + std::to_string(info.st_ctim.tv_nsec);
}

std::optional<std::string> readCacheFile(const std::string& name) {
    const std::string folder = cacheFolder();
    if (folder.empty()) return std::nullopt;
    File file(::open((folder + '/' + name).c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
    struct stat info {};
    if (!file || ::fstat(file.handle(), &info) != 0 || info.st_uid != ::geteuid())
        return std::nullopt;
    std::string content(static_cast<std::size_t>(info.st_size), '\0');
    if (file.read(content.data(), content.size()) != content.size()) return std::nullopt;
    // Disks fail, and a computer that loses its power may leave zeros in what was written last.
    const std::size_t end = content.find('\n');
    if (end == content.npos) return std::nullopt;
    const std::string_view body = std::string_view(content).substr(end + 1);
    if (std::string_view(content).substr(0, end) != checkOf(body)) return std::nullopt;
    content.erase(0, end + 1);
    return content;  // by itself, so that it is not copied
}

void writeCacheFile(const std::string& name, std::string_view content) {
    const std::string folder = cacheFolder();
    if (folder.empty()) return;
    for (std::size_t slash = folder.find('/', 1);; slash = folder.find('/', slash + 1)) {
        ::mkdir(folder.substr(0, slash).c_str(), 0700);  // those that exist refuse
        if (slash == std::string::npos) break;
    }
    replaceFile(folder + '/' + name, checkOf(content) + '\n' + std::string(content),
                FileUse::Output);
}

}  // namespace platform::inline oxlayer
