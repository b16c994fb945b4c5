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

    explicit operator bool() const { return lock_.isLocked() || file_; }
    void unlock();

  private:
    void lockFile(const QString& path);

    QLockFile lock_;       // a file beside the shared one
    platform::File file_;  // the shared one itself, where its folder takes no other
};

}  // namespace designer
