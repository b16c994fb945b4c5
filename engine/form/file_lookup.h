// Files that forms and callers name, looked for in a folder of the job.
#pragma once

#include <string>
#include <string_view>

namespace ox {

// The file of the same last name in the folder, in UTF-8; the name as it stands without a folder.
std::string fileInFolder(std::string_view folder, std::string_view name);

}  // namespace ox
