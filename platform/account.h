// The user that this process works for.
#pragma once

#include <string>

namespace platform::inline oxlayer {

// Empty for a user without one, as services and containers have them: nothing is kept then.
std::string homeFolder();
// The folder that a variable names, else the one of that name at home; empty without either.
std::string homeFolder(const char* variable, const char* name);
std::string userName();

}  // namespace platform::inline oxlayer
