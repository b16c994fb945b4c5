// Symbolic links on the way to a file that is written.
#pragma once

#include <optional>
#include <string>

namespace platform::inline oxlayer {

// The path without links, also when nothing stands there yet. None: a link of another user stands
// in the way, who would choose what is overwritten. Some systems refuse that by themselves in
// folders for everybody.
std::optional<std::string> followLinks(const std::string& path);

}  // namespace platform::inline oxlayer
