// The jobs and designer documents that callers know by handle. A handle is positive and not given
// again soon, so that of a closed job is refused. Any thread may look up any job; one job is used
// by one thread at a time.
#pragma once

#include <cstdint>
#include <memory>

namespace ox {

struct Job;
struct OutputContext;

// 0 when the table is full.
std::int32_t openJobHandle(std::unique_ptr<OutputContext> context);

// Null for 0, a closed or a foreign handle. The context lives as long as somebody holds it.
std::shared_ptr<OutputContext> findContext(std::int32_t handle);
// Null also for a designer document.
std::shared_ptr<Job> findJob(std::int32_t handle);

// Takes the context out of the table; null as above. Only one of two racing callers gets it.
std::shared_ptr<OutputContext> closeJobHandle(std::int32_t handle);

}  // namespace ox
