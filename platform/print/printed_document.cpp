/*
 * Brings a document to its printer as one or several jobs: startJob() opens a delivery and a page
 * writer on its file, startPage() counts each page into the job, and finishJob() ends the writer
 * before the delivery. Jobs that are printed in sets wait in set_ until finishSets() has sent
 * their remaining copies. sentJobs_ gathers the ids on the way, so that drop() can take them back,
 * and finish() empties it once everything has gone out.
 */
#include "platform/print/printed_document.h"

#include <algorithm>
#include <utility>

#include "platform/mixed_text.h"
#include "platform/print/printed_pages.h"
#include "platform/print/service_jobs.h"
#include "platform/print/xps_pages.h"

namespace platform::inline oxlayer {

bool PrintedDocument::start(const DOCINFO& info, std::shared_ptr<File> openFile,
                            const DEVMODE& settings) {
    title_ = info.lpszDocName ? info.lpszDocName : "";
    output_ = info.lpszOutput ? info.lpszOutput : "";
    openFile_ = std::move(openFile);
    file_.clear();
    return startJob(settings);
}

bool PrintedDocument::startJob(const DEVMODE& settings) {
    count_ = 0;
    job_ = openFile_ ? deliveryInto(openFile_, printer_, title_)
                     : startDelivery(printer_, settings, title_, output_, Content::Pages,
                                     sentJobs_.empty() ? 0 : sentJobs_.front());
    if (!job_) return false;
    if (printer_.kind == Printer::Kind::Xps)
        pages_ = std::make_unique<XpsPages>(job_->file(), title_);
    else
        pages_ = std::make_unique<PrintedPages>(job_->file(), title_);
    jobId_ = job_->id();
    sets_ = job_->sets(settings);
    return true;
}

std::int32_t PrintedDocument::startNextJob(const DEVMODE& settings) {
    if (!job_) return SP_ERROR;
    // A set goes on only if both jobs have the same number of copies. With 3 on either side, this
    // job goes out once and joins set_; if the next one has 1, the set ends here and its other
    // copies are sent before that job starts.
    const bool setGoesOn = sets_ > 1 && job_->sets(settings) == sets_;
    const std::int32_t result = finishJob(setGoesOn || !set_.empty());
    if (result <= 0) return result;
    if (!setGoesOn && !finishSets()) return SP_ERROR;
    job_.reset();
    return startJob(settings) ? 1 : SP_ERROR;
}

std::int32_t PrintedDocument::startPage(PageFrame frame, const DEVMODE& settings) {
    if (job_->holdsCopies() && settings.dmFields & DM_COPIES) {
        frame.copies = std::clamp<int>(settings.dmCopies, 1, kMostCopies);
        frame.sorted = settings.dmFields & DM_COLLATE && settings.dmCollate;
    }
    job_->setPages(++count_);
    return pages_->startPage(frame);
}

std::int32_t PrintedDocument::finishJob(bool inSet) {
    const std::int32_t result = pages_->finish();
    pages_.reset();  // before the file that it writes to
    // Without a page there is nothing to print, as on any printer.
    if (result <= 0 || count_ == 0) return result;
    if (!(inSet ? job_->finishOneCopy() : job_->finish())) return SP_ERROR;
    // Id and path are read here because the last step may move job_ into set_.
    jobId_ = job_->id();
    file_ = job_->path();
    sentJobs_.push_back(jobId_);
    if (inSet) set_.push_back(std::move(job_));
    return result;
}

// The other copies of the jobs that are printed in sets.
bool PrintedDocument::finishSets() {
    // The first copy went out in finishJob(), so counting starts at 1: jobs A and B in 3 sets were
    // sent as A B, and this adds A B A B.
    for (int copy = 1; copy < sets_ && !set_.empty(); ++copy)
        for (const auto& job : set_) {
            if (!job->finishOneCopy()) return false;
            sentJobs_.push_back(job->id());
        }
    set_.clear();
    return true;
}

std::int32_t PrintedDocument::finish() {
    const std::int32_t result = finishJob(!set_.empty());
    if (result <= 0) return result;
    if (!finishSets()) return SP_ERROR;
    sentJobs_.clear();
    return result;
}

void PrintedDocument::drop() {
    const std::uint32_t error = GetLastError();
    openFile_.reset();
    pages_.reset();  // before the file that it writes to
    // All at once: a service that hangs is waited for each time.
    std::vector<std::int32_t> jobs = std::exchange(sentJobs_, {});
    // The running job joins the finished ones, so that one loop leaves them all and collects the
    // ids that are not 0.
    if (job_) set_.push_back(std::move(job_));
    for (const auto& job : set_)
        if (const std::int32_t id = job->leaveJob()) jobs.push_back(id);
    set_.clear();
    takeBackServiceJobs(printer_.facts.name, title_, jobs);
    SetLastError(error);  // clearing up may have errors of its own
}

}  // namespace platform::inline oxlayer
