#include "engine/job/job_table.h"

#include <dlfcn.h>

#include <mutex>
#include <utility>

#include "engine/job/job_context.h"
#include "platform/handles.h"

namespace ox {

namespace {

// The table of handles is that of the process, a job that of the library that made it: another one
// may have another engine. Each library has its own copy of this, so its address tells them apart.
constexpr char kThisLibrary{};

struct JobEntry final : platform::HandleObject {
    static constexpr platform::HandleKind kKind = platform::HandleKind::job;
    explicit JobEntry(std::unique_ptr<OutputContext> context)
        : HandleObject(kKind), context(std::move(context)) {}

    const void* const library = &kThisLibrary;
    const std::unique_ptr<OutputContext> context;
    std::recursive_mutex mutex;  // a call may look its job up again
    bool closed = false;
};

// A thread's use of a context. The lock goes before the entry that it belongs to.
struct Use {
    explicit Use(std::shared_ptr<JobEntry> used) : entry(std::move(used)), lock(entry->mutex) {}

    const std::shared_ptr<JobEntry> entry;
    const std::lock_guard<std::recursive_mutex> lock;
};

std::shared_ptr<JobEntry> findEntry(std::int32_t handle) {
    auto entry = platform::findHandle<JobEntry>(handle);
    return entry && entry->library == &kThisLibrary ? entry : nullptr;
}

}  // namespace

std::int32_t openJobHandle(std::unique_ptr<OutputContext> context) {
    return platform::openHandle(std::make_shared<JobEntry>(std::move(context)));
}

std::shared_ptr<OutputContext> findContext(std::int32_t handle) {
    auto entry = findEntry(handle);
    if (!entry) return nullptr;
    const auto use = std::make_shared<Use>(std::move(entry));
    // Another thread may have closed it while this one waited.
    if (use->entry->closed) return nullptr;
    return std::shared_ptr<OutputContext>(use, use->entry->context.get());
}

std::shared_ptr<Job> findJob(std::int32_t handle) {
    return std::dynamic_pointer_cast<Job>(findContext(handle));
}

void* exportOfOwner(std::int32_t handle, const char* name) {
    const auto entry = platform::findHandle<JobEntry>(handle);
    if (!entry || entry->library == &kThisLibrary) return nullptr;
    Dl_info owner;
    if (!dladdr(entry->library, &owner)) return nullptr;
    void* const library = dlopen(owner.dli_fname, RTLD_LAZY | RTLD_NOLOAD);
    if (!library) return nullptr;
    void* const function = dlsym(library, name);
    dlclose(library);  // it stays loaded, as its job does
    return function;
}

bool closeJobHandle(std::int32_t handle) {
    auto entry = findEntry(handle);
    if (!entry) return false;
    const Use use(std::move(entry));
    use.entry->closed = true;
    return platform::closeHandle(handle) != nullptr;
}

}  // namespace ox
