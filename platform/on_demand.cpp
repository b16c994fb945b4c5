#include "platform/on_demand.h"

#include <dlfcn.h>

#include <atomic>
#include <cerrno>
#include <cstring>
#include <stdexcept>
#include <string_view>

#include "platform/fork_safe.h"
#include "platform/free_memory.h"

namespace platform::inline oxlayer {

namespace {

// Never closed: its functions are called from now on.
void* load(const char* library) {
    if (void* const loaded = dlopen(library, RTLD_NOW | RTLD_NOLOAD)) return loaded;
    constexpr std::size_t kFirstParts = 1 << 17;  // which pixman takes for granted
    const MemoryReserve reserve(kFirstParts);
    return dlopen(library, RTLD_NOW | RTLD_LOCAL);
}

}  // namespace

std::optional<bool> canLoad(const char* library) {
    const ForkPause pause;
    if (load(library)) return true;
    // The reason is told in words only, those of the system.
    const std::string_view failure = dlerror();
    for (const int shortage : {ENOMEM, EMFILE, ENFILE})
        if (failure.ends_with(std::strerror(shortage))) return std::nullopt;
    return false;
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
