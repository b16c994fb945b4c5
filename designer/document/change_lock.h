// Keeps other designers from changing a shared file while this one reads it, changes something and
// writes it.
#pragma once

#include <QElapsedTimer>
#include <QString>
#include <cstdint>
#include <string>

#include "platform/files.h"

namespace designer {

// What a file has in common only with itself as long as nobody writes it. Who lets the user decide
// between two locks looks at it again.
struct LastWrite {
    std::int64_t size = -1;
    std::int64_t seconds = 0, nanoseconds = 0;

    bool operator==(const LastWrite&) const = default;
};
LastWrite lastWriteOf(const QString& path);

// A file "….lock" beside the shared one says that somebody is at it. Those who may make no file
// there write the shared one in its place, so they can lock that itself; whoever puts another file
// in its place cannot, since shares do that badly with a file that is open.
class ChangeLock {
  public:
    // Waits for others, whose changes take a moment.
    explicit ChangeLock(const QString& path);
    ~ChangeLock() { unlock(); }
    ChangeLock(const ChangeLock&) = delete;
    ChangeLock& operator=(const ChangeLock&) = delete;

    explicit operator bool() const { return locked_; }
    void unlock();

  private:
    bool tryLock();
    int makeMark();
    bool isLeftBehind() const;

    std::string path_, markPath_;
    platform::File mark_;
    platform::File file_;
    LastWrite others_;  // their mark, and since when it is the same
    QElapsedTimer sinceOthers_;
    bool locked_ = false;
};

}  // namespace designer
