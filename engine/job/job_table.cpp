#include "engine/job/job_table.h"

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
};

std::shared_ptr<JobEntry> findEntry(std::int32_t handle) {
    auto entry = platform::findHandle<JobEntry>(handle);
    return entry && entry->library == &kThisLibrary ? entry : nullptr;
}

// Shares the entry's life, points at its context.
std::shared_ptr<OutputContext> contextOf(const std::shared_ptr<JobEntry>& entry) {
    return entry ? std::shared_ptr<OutputContext>(entry, entry->context.get()) : nullptr;
}

}  // namespace

std::int32_t openJobHandle(std::unique_ptr<OutputContext> context) {
    return platform::openHandle(std::make_shared<JobEntry>(std::move(context)));
}

std::shared_ptr<OutputContext> findContext(std::int32_t handle) {
    return contextOf(findEntry(handle));
}

std::shared_ptr<Job> findJob(std::int32_t handle) {
    return std::dynamic_pointer_cast<Job>(findContext(handle));
}

std::shared_ptr<OutputContext> closeJobHandle(std::int32_t handle) {
    const auto entry = findEntry(handle);
    return entry && platform::closeHandle(handle) ? contextOf(entry) : nullptr;
}

}  // namespace ox
