// A document on its way to a printer. It is one print job, unless settings that a job has only once
// change between two pages: the pages so far are then a job of their own.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "platform/files.h"
#include "platform/print.h"
#include "platform/print/delivery.h"
#include "platform/print/page_writer.h"

namespace platform::inline oxlayer {

// What gives a number is above 0 on success, or an SP_ code with a last error.
class PrintedDocument {
  public:
    explicit PrintedDocument(const Printer& printer) : printer_(printer) {}
    ~PrintedDocument() { drop(); }
    PrintedDocument(const PrintedDocument&) = delete;
    PrintedDocument& operator=(const PrintedDocument&) = delete;

    // False with a last error. `openFile` takes the document in place of the printer, or is null.
    bool start(const DOCINFO& info, std::shared_ptr<File> openFile, const DEVMODE& settings);
    // Whether a page with these settings can go on in the running job.
    bool takes(const DEVMODE& settings) const { return job_ && job_->takes(settings); }
    std::int32_t startNextJob(const DEVMODE& settings);
    std::int32_t startPage(PageFrame frame, const DEVMODE& settings);
    Canvas& page() { return pages_->page(); }  // the open one
    std::int32_t endPage() { return pages_->endPage(); }
    std::int32_t finish();
    // Takes back what was begun, with the jobs that wait for the printer; nothing after finish().
    void drop();

    // Of the document in print, else of the last one; 0 before the first.
    std::int32_t job() const { return jobId_; }
    const std::string& file() const { return file_; }

  private:
    bool startJob(const DEVMODE& settings);
    std::int32_t finishJob(bool inSet);
    bool finishSets();

    const Printer& printer_;
    std::string title_;
    std::string output_;
    std::shared_ptr<File> openFile_;
    std::string file_;
    std::unique_ptr<Delivery> job_;
    std::unique_ptr<PageWriter> pages_;
    int count_ = 0;                               // of the pages in the running job
    int sets_ = 1;                                // of the running job
    std::vector<std::unique_ptr<Delivery>> set_;  // its finished jobs, when there are several
    std::vector<std::int32_t> sentJobs_;
    std::int32_t jobId_ = 0;
};

}  // namespace platform::inline oxlayer
