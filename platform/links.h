// Symbolic links on the way to a file that is written.
#pragma once

#include <optional>
#include <string>

namespace platform::inline oxlayer {

// The path without links, also when nothing stands there yet. None: a link of another user leads
// somewhere from a folder that is not theirs alone, so that they would choose what is overwritten.
// Some systems refuse that by themselves, for a part of these folders.
std::optional<std::string> followLinks(const std::string& path);

}  // namespace platform::inline oxlayer
