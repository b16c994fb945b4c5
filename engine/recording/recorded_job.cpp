#include "engine/recording/recorded_job.h"

#include "engine/job/job_context.h"
#include "engine/job/job_table.h"
#include "engine/job/page_cycle.h"
#include "engine/recording/record_file.h"
#include "engine/recording/recorder.h"
#include "engine/recording/report_writer.h"
#include "engine/recording/spool_client.h"
#include "platform/files.h"

namespace ox {

namespace {

std::int32_t writeReport(const Job& job) {
    if (job.outputPath.empty()) return kOk;
    if (job.report.document.empty()) return kRecordingFailed;
    return platform::replaceFile(job.outputPath, job.report.document, platform::FileUse::Output)
               ? kOk
               : kCannotWriteFile;
}

std::int32_t sendReport(Job& job) {
    if (const std::int32_t error = job.report.recorder->finish(job)) return error;
    const std::int32_t spoolJob = writeToSpoolService(job.report.document);
    return spoolJob > 0 ? spoolJob : std::int32_t{kRecordingFailed};
}

std::int32_t deliver(Job& job) {
    if (job.document.documentAborted) return kOk;
    return job.outputKind == OutputKind::kReport ? writeReport(job) : sendReport(job);
}

}  // namespace

std::int32_t createAnyJob(const JobRequest& request) {
    const std::int32_t handle = createJob(request);
    if (const auto job = findJob(handle); job && isRecordingKind(job->outputKind))
        job->report.recorder = std::make_shared<Recorder>(*job, std::make_unique<ReportWriter>());
    return handle;
}

std::int32_t closeAnyJob(std::int32_t handle) {
    const auto job = findJob(handle);
    std::int32_t result = kOk;
    if (job && job->report.recorder) {
        try {
            result = deliver(*job);
        } catch (const std::bad_alloc&) {
            result = kRecordingFailed;
        }
    }
    const std::int32_t closed = closeJob(handle);
    return closed ? closed : result;
}

}  // namespace ox
