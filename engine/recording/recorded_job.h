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

// Makes a job of kind 5, whose document has not begun, add to a record file from now on. The texts
// but the first are its settings 16 to 18. The codes of RecordFile::open; the job is then as
// before.
std::int32_t recordInFile(Job&, std::string_view path, std::string_view documentText);

}  // namespace ox
