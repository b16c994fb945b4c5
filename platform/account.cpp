/*
 * Finds the home folder and the name of the user that the process runs as. For the folder, HOME
 * wins when it is set and not empty; otherwise the system's user database is asked by effective
 * user id.
 */
#include "platform/account.h"

#include <pwd.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <new>

#include "platform/files.h"
#include "platform/fork_safe.h"

namespace platform::inline oxlayer {

namespace {

std::string accountField(char* passwd::*field, std::string fallback) {
    const ForkPause pause;  // the system's lists of users have locks
    char buffer[4096];
    passwd entry{};
    passwd* found = nullptr;
    const int error = ::getpwuid_r(::geteuid(), &entry, buffer, sizeof buffer, &found);
    if (found) return found->*field;
    constexpr std::size_t kOpenAtOnce = 3;
    // A user without an entry gets the fallback. A lookup short of memory or descriptors proves
    // nothing about the user, so it throws instead.
    if (error == ENOMEM || !hasFreeDescriptors(kOpenAtOnce)) throw std::bad_alloc();
    return fallback;
}

}  // namespace

std::string homeFolder() {
    const char* home = std::getenv("HOME");
    return home && *home ? home : accountField(&passwd::pw_dir, "");
}

std::string homeFolder(const char* variable, const char* name) {
    const char* own = std::getenv(variable);
    if (own && *own) return own;
    const std::string home = homeFolder();
    return home.empty() ? home : home + '/' + name;
}

std::string userName() {
    return accountField(&passwd::pw_name, std::to_string(::geteuid()));
}

}  // namespace platform::inline oxlayer
