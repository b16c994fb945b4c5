/*
 * Keeps device, inode, size and change time of a file with the second they were taken, and judges
 * by them whether a later state is the same.
 */
#include "platform/file_state.h"

#include <cerrno>

#include "platform/system_error.h"

namespace platform::inline oxlayer {

FileState::FileState(const struct stat& file)
    : device_(file.st_dev),
      number_(file.st_ino),
      size_(file.st_size),
      changed_(file.st_ctim),
      taken_(std::time(nullptr)) {}

FileState FileState::of(const std::string& path) {
    struct stat file {};
    if (::stat(path.c_str(), &file) == 0) return FileState(file);
    throwUnlessMissing(errno);
    return {};
}

bool FileState::isStill(const FileState& now) const {
    constexpr std::time_t kStep = 2;
    // A file changed at second 100 needs a state taken at 103 or later; 102 proves nothing.
    return isOfSameFile(now) && size_ == now.size_ && changed_.tv_sec == now.changed_.tv_sec &&
           changed_.tv_nsec == now.changed_.tv_nsec &&
           (!exists() || taken_ > changed_.tv_sec + kStep);
}

}  // namespace platform::inline oxlayer
