// Jobs of every kind of output, those that record included.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/job/job.h"

namespace ox {

struct Job;

// As createJob, with a recorder for kinds 5 and 7.
std::int32_t createAnyJob(const JobRequest&);

// As closeJob. A kept report document goes to the job's output path: kCannotWriteFile, or
// kRecordingFailed when there is none. One for the spool service is handed over and gives its id
// there, kRecordingFailed when it is not taken.
std::int32_t closeAnyJob(std::int32_t handle);

}  // namespace ox
