// Who may read and write a file: owner, group, mode, access control list; and its extended
// attributes, where some shares keep more of the same.
#pragma once

#include <sys/stat.h>

#include <string>
#include <utility>
#include <vector>

namespace platform::inline oxlayer {

// Whether this user may; file: as stat() tells of the path.
bool mayWrite(const std::string& path, const struct stat& file);

class AccessRights {
  public:
    AccessRights(const std::string& path, const struct stat& file);

    // Gives them to an open file, as far as this user may and the file system knows them. False:
    // somebody who has access to the one would have none, or other people would have it, to the
    // other; or the rights could not be read.
    bool giveTo(int descriptor) const;

  private:
    bool ownersLoseNothing() const;

    struct stat file_;
    bool known_ = true;
    std::vector<std::pair<std::string, std::string>> attributes_;  // names and values
};

}  // namespace platform::inline oxlayer
