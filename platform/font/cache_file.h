// Files in the user's cache folder, for what takes long to find out at each start. One that
// somebody else wrote or that was damaged counts as none.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace platform::inline oxlayer {

std::optional<std::string> readCacheFile(const std::string& name);

// Without it the next start is slower.
void writeCacheFile(const std::string& name, std::string_view content);

// Tells a content from others. Another version of the C++ library gives other ones.
std::string checkOf(std::string_view content);

// When a file or folder was changed; a missing one may come.
std::string stampOf(const std::string& path);

}  // namespace platform::inline oxlayer
