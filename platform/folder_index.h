// Finds the files of a folder by names in other letter case. A folder is read once, and again when
// it has changed, so that looking for a name costs the same in a full one.
#pragma once

#include <string>
#include <string_view>

namespace platform::inline oxlayer {

// The name as it stands in the folder, whatever the letter case of `name`; of several the first in
// order of their bytes. Empty when there is none. folder: empty, or with a slash at its end.
std::string nameInFolder(const std::string& folder, std::string_view name);

}  // namespace platform::inline oxlayer
