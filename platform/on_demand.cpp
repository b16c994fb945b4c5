#include "platform/on_demand.h"

#include <dlfcn.h>

#include <atomic>
#include <stdexcept>

void* oxFindOnDemand(const char* library, platform::OnDemandFunction& function) {
    // Never closed: functions of it are called from now on.
    void* const loaded = dlopen(library, RTLD_NOW | RTLD_LOCAL);
    void* const found = loaded ? dlsym(loaded, function.name) : nullptr;
    if (!found) throw std::runtime_error(dlerror());
    std::atomic_ref(function.address).store(found, std::memory_order_relaxed);
    return found;
}
