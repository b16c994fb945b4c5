#include "platform/access_rights.h"

#include <fcntl.h>
#include <grp.h>
#include <pwd.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <optional>
#include <string_view>

#include "platform/fork_safe.h"

namespace platform::inline oxlayer {

namespace {

constexpr char kAccessList[] = "system.posix_acl_access";
constexpr mode_t kPermissions = 0777;

// Others belong to the content, such as its checksums, or to the file system.
bool isKept(std::string_view attribute) {
    return attribute.starts_with("user.") || attribute.starts_with("system.") ||
           attribute == "security.selinux";
}

// Whether there is nothing for this user. Other failures pass, and tell nothing.
bool isNone(int error) {
    return error == EOPNOTSUPP || error == ENOSYS || error == ENODATA || error == EACCES ||
           error == EPERM;
}

// What one of the calls for attributes gives; none where it fails.
template <typename Read>
std::optional<std::string> readWhole(Read read) {
    std::string content;
    for (;;) {
        const ssize_t size = read(nullptr, 0);
        if (size < 0) return std::nullopt;
        if (size == 0) return content;
        content.resize(static_cast<std::size_t>(size));
        const ssize_t length = read(content.data(), content.size());
        if (length >= 0) {
            content.resize(static_cast<std::size_t>(length));
            return content;
        }
        if (errno != ERANGE) return std::nullopt;  // it has grown
    }
}

std::optional<std::string> attributeOf(int descriptor, const char* name) {
    return readWhole(
        [&](char* data, std::size_t size) { return ::fgetxattr(descriptor, name, data, size); });
}

bool isInGroup(uid_t user, gid_t group) {
    const ForkPause pause;  // the system's lists of users have locks
    char buffer[4096];
    passwd entry{};
    passwd* found = nullptr;
    if (::getpwuid_r(user, &entry, buffer, sizeof buffer, &found) != 0 || !found) return false;
    int count = 64;
    std::vector<gid_t> groups(static_cast<std::size_t>(count));
    while (::getgrouplist(found->pw_name, found->pw_gid, groups.data(), &count) < 0)
        groups.resize(std::max(groups.size() * 2, static_cast<std::size_t>(count)));
    groups.resize(static_cast<std::size_t>(count));
    return std::ranges::find(groups, group) != groups.end();
}

}  // namespace

// Asked of the mode bits too, since the superuser passes every check.
bool mayWrite(const std::string& path, const struct stat& file) {
    return (file.st_mode & 0222) && ::faccessat(AT_FDCWD, path.c_str(), W_OK, AT_EACCESS) == 0;
}

AccessRights::AccessRights(const std::string& path, const struct stat& file) : file_(file) {
    auto names = readWhole(
        [&](char* data, std::size_t size) { return ::listxattr(path.c_str(), data, size); });
    known_ = names || isNone(errno);
    // Windows shares do not name theirs, and tell modes that they do not have.
    if (names) names->append("system.cifs_acl").push_back('\0');
    for (std::size_t at = 0; names && at < names->size(); at += std::strlen(&(*names)[at]) + 1) {
        const char* const name = &(*names)[at];
        if (!isKept(name)) continue;
        auto value = readWhole([&](char* data, std::size_t size) {
            return ::getxattr(path.c_str(), name, data, size);
        });
        known_ &= value || isNone(errno);
        if (value) attributes_.emplace_back(name, *std::move(value));
    }
}

bool AccessRights::giveTo(int descriptor) const {
    struct stat now {};
    if (::fstat(descriptor, &now) != 0) return false;
    // The owner first: changing it clears mode bits. Only the superuser may give files away, but
    // everybody may choose among the own groups.
    if ((now.st_uid != file_.st_uid || now.st_gid != file_.st_gid) &&
        ::fchown(descriptor, file_.st_uid, file_.st_gid) != 0 && now.st_gid != file_.st_gid)
        (void)!::fchown(descriptor, static_cast<uid_t>(-1), file_.st_gid);

    // A new file may have got a list from its folder.
    const bool hasList = std::ranges::any_of(
        attributes_, [](const auto& attribute) { return attribute.first == kAccessList; });
    if (!hasList) ::fremovexattr(descriptor, kAccessList);
    bool given = true;
    for (const auto& [name, value] : attributes_)
        if (attributeOf(descriptor, name.c_str()) != value &&
            ::fsetxattr(descriptor, name.c_str(), value.data(), value.size(), 0) != 0)
            given &= !name.starts_with("system.");

    // Shares where all files have one owner and mode refuse any change, and need none. Others say
    // that they made it and did not.
    const mode_t mode = file_.st_mode & 07777;
    if (::fstat(descriptor, &now) != 0) return false;
    if ((now.st_mode & 07777) != mode && ::fchmod(descriptor, mode) == 0 &&
        ::fstat(descriptor, &now) != 0)
        return false;

    // With a list, the mode tells nothing of the group.
    const bool groupMatters = hasList || (mode >> 3 & 7) != (mode & 7);
    return known_ && given && (now.st_mode & kPermissions) == (mode & kPermissions) &&
           (now.st_gid == file_.st_gid || !groupMatters) &&
           (now.st_uid == file_.st_uid || (!hasList && ownersLoseNothing()));
}

// When the file becomes another user's, the owner until then has the rights of the group or of all,
// and the new one those of the owner, which may be less.
bool AccessRights::ownersLoseNothing() const {
    const mode_t own = file_.st_mode >> 6 & 7;
    const mode_t left =
        (isInGroup(file_.st_uid, file_.st_gid) ? file_.st_mode >> 3 : file_.st_mode) & 7;
    constexpr mode_t kReadAndWrite = 6;
    return (own & kReadAndWrite) == kReadAndWrite && (file_.st_uid == 0 || (own & ~left) == 0);
}

}  // namespace platform::inline oxlayer
