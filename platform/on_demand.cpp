#include "platform/on_demand.h"

#include <dlfcn.h>

#include <atomic>
#include <stdexcept>

#include "platform/fork_safe.h"

namespace platform::inline oxlayer {

namespace {

// Never closed: its functions are called from now on.
void* load(const char* library) {
    return dlopen(library, RTLD_NOW | RTLD_LOCAL);
}

}  // namespace

bool canLoad(const char* library) {
    const ForkPause pause;
    return load(library) != nullptr;
}

}  // namespace platform::inline oxlayer

void* oxFindOnDemand(const char* library, platform::OnDemandFunction& function) {
    const platform::ForkPause pause;
    void* const loaded = platform::load(library);
    void* const found = loaded ? dlsym(loaded, function.name) : nullptr;
    if (!found) throw std::runtime_error(dlerror());
    std::atomic_ref(function.address).store(found, std::memory_order_relaxed);
    return found;
}
