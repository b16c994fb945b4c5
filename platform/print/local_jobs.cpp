/*
 * Keeps a list, within this process, of the documents that go to files, in the record used for
 * queue jobs. A LocalJob adds its entry when made and removes it when destroyed, unless keep() has
 * marked it as printed. localJobs() hands out copies, and cancelLocalJob() asks for an end. One
 * mutex guards the list and the id counter.
 */
#include "platform/print/local_jobs.h"

#include <unistd.h>

#include <algorithm>
#include <ctime>
#include <mutex>

#include "platform/account.h"
#include "platform/codepage.h"
#include "platform/fork_safe.h"

namespace platform::inline oxlayer {

namespace {

struct Jobs {
    ForkSafe<std::mutex> guard;
    std::vector<JOB_INFO_1> list;
    std::int32_t last = 0;

    auto find(std::uint32_t id) {
        return std::find_if(list.begin(), list.end(),
                            [=](const JOB_INFO_1& job) { return job.JobId == id; });
    }
};

Jobs& jobs() {
    return madeOnce([] { return Jobs(); });
}

}  // namespace

LocalJob::LocalJob(const std::string& printer, const std::string& title) {
    JOB_INFO_1 job;
    job.pPrinterName = cp932FromUtf8(printer);
    job.pDocument = cp932FromUtf8(title);
    job.pUserName = cp932FromUtf8(userName());
    job.pDatatype = "RAW";
    job.Status = JOB_STATUS_SPOOLING;
    job.Submitted = utcTime(std::time(nullptr));
    Jobs& all = jobs();
    const std::lock_guard lock(all.guard);
    // Runs from 1 to 0x7FFFFFFF and then starts at 1 again, so an id is never 0 or negative.
    jobId_ = all.last = all.last % 0x7FFFFFFF + 1;
    job.JobId = static_cast<std::uint32_t>(jobId_);
    all.list.push_back(std::move(job));
}

LocalJob::~LocalJob() {
    if (kept_) return;
    Jobs& all = jobs();
    const std::lock_guard lock(all.guard);
    all.list.erase(all.find(static_cast<std::uint32_t>(jobId_)));
}

bool LocalJob::isCancelled() const {
    Jobs& all = jobs();
    const std::lock_guard lock(all.guard);
    // The entry is sure to exist until keep(), since only printed ones are erased by others. After
    // keep() it may be gone, so neither this nor setPages() may be called then.
    return all.find(static_cast<std::uint32_t>(jobId_))->Status & JOB_STATUS_DELETING;
}

void LocalJob::setPages(int count) {
    Jobs& all = jobs();
    const std::lock_guard lock(all.guard);
    all.find(static_cast<std::uint32_t>(jobId_))->TotalPages = static_cast<std::uint32_t>(count);
}

void LocalJob::keep() {
    constexpr std::size_t kMost = 1000;
    Jobs& all = jobs();
    const std::lock_guard lock(all.guard);
    const auto isKept = [](const JOB_INFO_1& job) { return job.Status & JOB_STATUS_PRINTED; };
    // New entries go to the end, so the first printed one is the oldest. Where none is printed,
    // the list grows past the limit.
    if (all.list.size() >= kMost)
        if (const auto oldest = std::ranges::find_if(all.list, isKept); oldest != all.list.end())
            all.list.erase(oldest);
    // Looked up after the erase, which moves the entries behind the erased one.
    JOB_INFO_1& job = *all.find(static_cast<std::uint32_t>(jobId_));
    job.Status = JOB_STATUS_PRINTED;
    job.PagesPrinted = job.TotalPages;
    kept_ = true;
}

std::vector<JOB_INFO_1> localJobs(const std::string& printer) {
    const std::string name = cp932FromUtf8(printer);
    Jobs& all = jobs();
    const std::lock_guard lock(all.guard);
    std::vector<JOB_INFO_1> found;
    for (const JOB_INFO_1& job : all.list)
        if (job.pPrinterName == name) found.push_back(job);
    for (std::size_t i = 0; i < found.size(); ++i)
        found[i].Position = static_cast<std::uint32_t>(i + 1);
    return found;
}

bool cancelLocalJob(const std::string& printer, std::uint32_t job) {
    Jobs& all = jobs();
    const std::lock_guard lock(all.guard);
    const auto found = all.find(job);
    if (found == all.list.end() || found->pPrinterName != cp932FromUtf8(printer)) return false;
    // A printed entry is a mere record and can go at once. A running one is still looked up by its
    // LocalJob, so it is only marked, and isCancelled() reports the mark.
    if (found->Status & JOB_STATUS_PRINTED)
        all.list.erase(found);
    else
        found->Status |= JOB_STATUS_DELETING;
    return true;
}

}  // namespace platform::inline oxlayer
