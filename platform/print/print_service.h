// The print service as the printer calls need it. Nothing here waits long for a service that is
// missing or hangs, and the list of printers is remembered.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "platform/files.h"
#include "platform/print.h"

typedef struct _http_s http_t;

namespace platform::inline oxlayer {

struct SheetPoints {
    double width = 0;
    double height = 0;
};

// The service's words for the numbers of dmDuplex from 1 on.
inline constexpr std::array<const char*, 3> kSides = {"one-sided", "two-sided-long-edge",
                                                      "two-sided-short-edge"};

struct ServicePrinter {
    std::string name;    // UTF-8
    std::string server;  // empty for this machine
    bool colour = false;
    bool grey = false;       // unless colours are asked for
    std::int16_t sides = 1;  // as dmDuplex, unless another is asked for
    std::int32_t maxCopies = 1;
    std::int32_t resolution = 600;  // dots per inch of its pages, unless others are asked for
    std::vector<std::int32_t> resolutions;  // that can be asked for
    std::string media;                      // the default paper by its standard name
    std::int32_t margin = 423;              // 0.01 mm, the widest of the four
    std::vector<std::string> papers;        // by their standard names; empty when it does not tell
    std::vector<SheetPoints> sheets;        // their sizes, upright
    std::vector<std::string> trays;         // likewise
    bool duplex = false;
};

struct ServicePrinters {
    bool answered = true;  // false: a service has printers, but nobody knows them now
    std::vector<ServicePrinter> printers;
    std::string defaultName;  // empty without printers
};

std::shared_ptr<const ServicePrinters> servicePrinters();
// They are known for some seconds: the next call asks the service anew. False where that would tell
// nothing new.
bool forgetServicePrinters();

// What the printer's driver calls its colours as a "ColorModel"; empty where it has none.
std::string colourModel(const std::string& printer);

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

// Jobs of this process, printed or not. What cannot be reached now is taken back as soon as the
// service is asked for something again.
void takeBackServiceJobs(const std::string& printer, const std::string& title,
                         std::span<const std::int32_t> jobs);

bool serviceJobs(const std::string& printer, std::vector<JOB_INFO_1>& jobs);
std::optional<JOB_INFO_1> serviceJob(const std::string& printer, std::uint32_t job);
bool controlServiceJob(const std::string& printer, std::uint32_t job, std::uint32_t command);

}  // namespace platform::inline oxlayer
