// The jobs and designer documents that callers know by handle. A handle is positive and not given
// again soon, so that of a closed job is refused. Any thread may look up any job; who has found one
// has it alone.
#pragma once

#include <cstdint>
#include <memory>

namespace ox {

struct Job;
struct OutputContext;

// 0 when the table is full.
std::int32_t openJobHandle(std::unique_ptr<OutputContext> context);

// Null for 0, a closed or a foreign handle. Waits while another thread holds the context; the
// thread that got it gives it up. Nobody asks for one while holding another, or two threads may
// wait for each other.
std::shared_ptr<OutputContext> findContext(std::int32_t handle);
// Null also for a designer document.
std::shared_ptr<Job> findJob(std::int32_t handle);

// The exported function of this name in the library that made the job or document, when that is
// another one than this.
void* exportOfOwner(std::int32_t handle, const char* name);

// Takes the context out of the table; it lives on as long as somebody holds it. False as above. Of
// two racing callers only one succeeds.
bool closeJobHandle(std::int32_t handle);

}  // namespace ox
