#include "engine/form/file_lookup.h"

#include "platform/mixed_text.h"

namespace ox {

std::string fileInFolder(std::string_view folder, std::string_view name) {
    if (folder.empty()) return std::string{name};
    // In code page 932 a backslash may be half of a character; in UTF-8 it never is.
    const std::string path = platform::utf8Text(name);
    const std::size_t separator = path.find_last_of("/\\:");
    const std::size_t start = separator == std::string::npos ? 0 : separator + 1;
    return platform::utf8Text(folder) + "/" + path.substr(start);
}

}  // namespace ox
