// Documents that go to the print service, and its jobs.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "platform/files.h"
#include "platform/print.h"

typedef struct _http_s http_t;

namespace platform::inline oxlayer {

using ServiceOptions = std::vector<std::pair<std::string, std::string>>;

// A document on its way to the service. The job exists and has its id from the start; it prints
// when the document is complete and goes away when that never happens.
class ServiceJob {
  public:
    // firstJob: of a document that has several; whoever cancels one of them cancels all.
    ServiceJob(std::string printer, std::string title, ServiceOptions options,
               std::int32_t firstJob = 0);
    ~ServiceJob();
    ServiceJob(const ServiceJob&) = delete;
    ServiceJob& operator=(const ServiceJob&) = delete;

    // 0 when the service refused it. Another one after send() when the service had given up the
    // first.
    std::int32_t id() const { return jobId_; }

    // In place of the copies that the options ask for.
    void takeOneCopy();
    // The whole document from the start of the file. `pages`: 0 when nobody knows. Sent again it is
    // another job.
    bool send(File& document, const char* format, int pages);
    // Leaves the job to who takes back several at once; 0 when there is nothing to take back.
    std::int32_t leave();

  private:
    bool create(http_t* http);
    bool upload(http_t* http, File& document, const char* format);

    std::string printer_;
    std::string title_;
    ServiceOptions options_;
    std::int32_t firstJob_;
    std::int32_t jobId_ = 0;
    bool oneCopy_ = false;
    bool complete_ = false;
};

// What was to be taken back while the service did not answer.
void takeBackAbandoned(http_t* http);

// Jobs of this process, printed or not. What cannot be reached now is taken back as soon as the
// service is asked for something again.
void takeBackServiceJobs(const std::string& printer, const std::string& title,
                         std::span<const std::int32_t> jobs);

// keepsPrinted: printed documents stay in the queue, as their user chose.
bool serviceJobs(const std::string& printer, bool keepsPrinted, std::vector<JOB_INFO_1>& jobs);
// Any job of a document in several stands for it until its last one is over.
std::optional<JOB_INFO_1> serviceJob(const std::string& printer, bool keepsPrinted,
                                     std::uint32_t job);
// Acts on the whole document.
bool controlServiceJob(const std::string& printer, std::uint32_t job, std::uint32_t command);

}  // namespace platform::inline oxlayer
