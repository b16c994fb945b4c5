#include "engine/job/job_table.h"

#include <utility>

#include "engine/job/job_context.h"
#include "platform/handles.h"

namespace ox {

namespace {

struct JobEntry final : platform::HandleObject {
    static constexpr platform::HandleKind kKind = platform::HandleKind::job;
    explicit JobEntry(std::unique_ptr<OutputContext> context)
        : HandleObject(kKind), context(std::move(context)) {}

    const std::unique_ptr<OutputContext> context;
};

// Shares the entry's life, points at its context.
std::shared_ptr<OutputContext> contextOf(const std::shared_ptr<JobEntry>& entry) {
    return entry ? std::shared_ptr<OutputContext>(entry, entry->context.get()) : nullptr;
}

}  // namespace

std::int32_t openJobHandle(std::unique_ptr<OutputContext> context) {
    return platform::openHandle(std::make_shared<JobEntry>(std::move(context)));
}

std::shared_ptr<OutputContext> findContext(std::int32_t handle) {
    return contextOf(platform::findHandle<JobEntry>(handle));
}

std::shared_ptr<Job> findJob(std::int32_t handle) {
    return std::dynamic_pointer_cast<Job>(findContext(handle));
}

std::shared_ptr<OutputContext> closeJobHandle(std::int32_t handle) {
    const auto entry = platform::findHandle<JobEntry>(handle);
    return entry && platform::closeHandle(handle) ? contextOf(entry) : nullptr;
}

}  // namespace ox
