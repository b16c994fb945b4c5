// Documents that this process prints without the print service, while they are being made, and
// afterwards where the printer keeps them.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/print.h"

namespace platform::inline oxlayer {

class LocalJob {
  public:
    LocalJob(const std::string& printer, const std::string& title);  // UTF-8
    ~LocalJob();
    LocalJob(const LocalJob&) = delete;
    LocalJob& operator=(const LocalJob&) = delete;

    std::int32_t id() const { return jobId_; }
    bool isCancelled() const;
    void setPages(int count);
    void keep();  // it is printed, and stays in the list until it is cancelled

  private:
    std::int32_t jobId_;
    bool kept_ = false;
};

// In the order of their start.
std::vector<JOB_INFO_1> localJobs(const std::string& printer);
bool cancelLocalJob(const std::string& printer, std::uint32_t job);

}  // namespace platform::inline oxlayer
