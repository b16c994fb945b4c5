// Whose files are used without a second look.
#pragma once

#include <sys/stat.h>
#include <unistd.h>

namespace platform::inline oxlayer {

// The user's own and the superuser's. Others may have put theirs where this program would look.
inline bool isTrusted(const struct stat& file) {
    return file.st_uid == ::geteuid() || file.st_uid == 0;
}

}  // namespace platform::inline oxlayer
