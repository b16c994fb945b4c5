// Libraries that are loaded by the first call of one of their functions. Each brings others along,
// and a process that makes one PDF needs hardly any of them. CMake names them, ox_on_demand() there
// makes the functions; callers notice nothing.
#pragma once

#include <optional>

namespace platform::inline oxlayer {

struct OnDemandFunction {
    void* address;  // until it is known: of what looks it up
    char name[1];   // as long as it is
};

// For libraries that the system can do without: loads it. Nothing while memory or descriptors are
// short, when nobody knows whether it is installed.
std::optional<bool> canLoad(const char* library);

}  // namespace platform::inline oxlayer

// Gives the function's address and keeps it. Throws where there is no such library.
extern "C" void* oxFindOnDemand(const char* library, platform::OnDemandFunction& function);
