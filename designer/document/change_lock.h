// Keeps other designers from changing a shared file while this one reads it, changes something and
// writes it.
#pragma once

#include <QLockFile>
#include <QString>

#include "platform/files.h"

namespace designer {

class ChangeLock {
  public:
    // Waits for others, whose changes take a moment.
    explicit ChangeLock(const QString& path);

    explicit operator bool() const { return locked_; }
    void unlock();

  private:
    bool lockName();
    bool lockFolder(const QString& path);

    QLockFile lock_;         // a file beside the shared one, which all machines see
    platform::File folder_;  // for those who may make no file there, and against them
    bool locked_ = false;
};

// What a file has in common only with itself as long as nobody writes it. Who lets the user decide
// between two locks looks at it again.
struct LastWrite {
    std::int64_t size = -1;
    std::int64_t seconds = 0, nanoseconds = 0;

    bool operator==(const LastWrite&) const = default;
};
LastWrite lastWriteOf(const QString& path);

}  // namespace designer
