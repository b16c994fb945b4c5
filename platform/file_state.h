// For who keeps what was read of a file or folder: tells whether it is still the same.
#pragma once

#include <sys/stat.h>

#include <cstdint>
#include <ctime>
#include <string>

namespace platform::inline oxlayer {

class FileState {
  public:
    FileState() = default;  // of a file that is not there
    explicit FileState(const struct stat& file);
    // Taken before the file is read. Throws where nobody knows.
    static FileState of(const std::string& path);

    bool exists() const { return number_ != 0; }
    bool isOfSameFile(const FileState& other) const {
        return device_ == other.device_ && number_ == other.number_;
    }
    // Whether nothing has changed from this one until `now`. File systems count time in steps of up
    // to two seconds: shortly after a change there may have been another one, and nobody knows.
    bool isStill(const FileState& now) const;

  private:
    dev_t device_ = 0;
    ino_t number_ = 0;
    std::int64_t size_ = 0;
    std::timespec changed_{};  // unlike the time of the last write, nobody can set it
    std::time_t taken_ = 0;
};

}  // namespace platform::inline oxlayer
