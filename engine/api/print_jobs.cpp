/*
 * Looks up, describes and steers the documents in a printer's queue, and sends files to a printer
 * unchanged. The calls share no state: each opens the queue for itself and holds it in a local
 * object until it returns. Lookups by id go through findPrintJob, and one job or a whole queue is
 * put into words by the same describe, so both texts have the same fields.
 */
#include "engine/api/print_jobs.h"

#include <algorithm>
#include <cstdlib>
#include <tuple>
#include <vector>

#include "engine/form/error_codes.h"
#include "engine/job/creation_error.h"
#include "engine/job/opened_printer.h"
#include "platform/files.h"
#include "platform/print.h"

namespace ox {

namespace {

using platform::JOB_INFO_1;

constexpr std::size_t kLongestName = 256;

// An empty name is refused here and does not stand for the default printer, as it does in
// printRawFile.
bool isBadName(const std::string& printer) {
    return printer.empty() || printer.size() > kLongestName;
}

std::int32_t findPrintJob(const std::string& printer, std::int32_t id, JOB_INFO_1& job) {
    if (isBadName(printer)) return kNoPrinter;
    const OpenedPrinter queue(printer);
    // The id is tested before the cast, which would turn -1 into 4294967295. A queue that does not
    // open gives the same code as an unknown id.
    const bool found = id > 0 && queue.handle() &&
                       platform::GetJob(queue.handle(), static_cast<std::uint32_t>(id), job);
    return found ? kOk : kNoPrintJob;
}

std::string localTime(const platform::SYSTEMTIME& utc) {
    // A time that cannot be converted gives an empty text, and the description then ends in a
    // comma. Numbers are not padded: five past nine and three seconds is "9:5:3".
    const auto time = platform::utcToLocal(utc);
    if (!time) return {};
    const auto number = [](std::uint16_t value) { return std::to_string(value); };
    return number(time->wHour) + ':' + number(time->wMinute) + ':' + number(time->wSecond) + ' ' +
           number(time->wYear) + '/' + number(time->wMonth) + '/' + number(time->wDay);
}

std::string describe(const JOB_INFO_1& job) {
    std::string text;
    // An empty field still gets its comma, so the fields after it keep their places.
    for (const std::string* part : {&job.pPrinterName, &job.pMachineName, &job.pUserName,
                                    &job.pDocument, &job.pDatatype, &job.pStatus})
        text.append(*part).append(",");
    for (const std::uint32_t number :
         {job.Status, job.Priority, job.Position, job.TotalPages, job.PagesPrinted})
        text.append(std::to_string(number)).append(",");
    return text + localTime(job.Submitted);
}

// The file by its path, or by its last name in the current folder and those where programs lie.
platform::File openAnywhere(std::string_view path) {
    platform::File file(path, platform::FileMode::Read);
    if (file) return file;
    const std::size_t separator = path.find_last_of("/\\");
    const std::string name(separator == std::string_view::npos ? path : path.substr(separator + 1));
    // A path that ends in a separator has no last name to look for.
    if (name.empty()) return file;
    file = platform::File(name, platform::FileMode::Read);
    const char* const folders = std::getenv("PATH");
    std::string_view rest = folders ? folders : "";
    while (!file && !rest.empty()) {
        const std::string folder(rest.substr(0, rest.find(':')));
        // No colon follows the last folder, so its length plus one would pass the end: of "/a:/b"
        // the first round removes three characters and the second two, not three.
        rest.remove_prefix(std::min(folder.size() + 1, rest.size()));
        // Empty entries are skipped. The loop ends with the first file that opens, so the order of
        // PATH decides.
        if (!folder.empty()) file = platform::File(folder + "/" + name, platform::FileMode::Read);
    }
    return file;
}

}  // namespace

std::int32_t controlPrintJob(const std::string& printer, std::int32_t job, std::int32_t command) {
    // The arguments are checked before the queue is opened, so a wrong command is reported even
    // where the printer does not exist.
    if (command < 1 || command > 4) return kBadArgument;
    if (isBadName(printer)) return kNoPrinter;
    const OpenedPrinter queue(printer);
    if (!queue.handle()) return kCannotOpenPrinter;
    if (platform::SetJob(queue.handle(), static_cast<std::uint32_t>(job),
                         static_cast<std::uint32_t>(command)))
        return kOk;
    publishSystemError();
    return kJobCommandRefused;
}

std::int32_t getPrintJobStatus(const std::string& printer, std::int32_t id) {
    JOB_INFO_1 job;
    const std::int32_t error = findPrintJob(printer, id, job);
    return error ? error : static_cast<std::int32_t>(job.Status);
}

std::int32_t describePrintJob(const std::string& printer, std::int32_t id, std::string& text) {
    JOB_INFO_1 job;
    if (const std::int32_t error = findPrintJob(printer, id, job)) return error;
    text = describe(job);
    return kOk;
}

std::int32_t findJobId(const std::string& printer, std::string_view document) {
    constexpr std::size_t kLongestDocument = 39;
    document = document.substr(0, kLongestDocument);
    const OpenedPrinter queue(printer);
    std::vector<JOB_INFO_1> jobs;
    if (printer.empty() || !queue.handle()) return -1;
    // A failed listing is published but has no code of its own; with no jobs listed the answer is
    // -1.
    if (!platform::EnumJobs(queue.handle(), 0, UINT32_MAX, jobs)) publishSystemError();
    // Jobs without a name are dropped as well, or an empty document name would match them.
    std::erase_if(jobs, [=](const JOB_INFO_1& job) {
        return job.pDocument.empty() || job.pDocument != document;
    });
    // The tuple runs from year to millisecond, so comparing it compares the times. max_element
    // keeps the first of equal ones, the one that stands earlier in the list.
    const auto newest = std::ranges::max_element(jobs, {}, [](const JOB_INFO_1& job) {
        const platform::SYSTEMTIME& time = job.Submitted;
        return std::tuple(time.wYear, time.wMonth, time.wDay, time.wHour, time.wMinute,
                          time.wSecond, time.wMilliseconds);
    });
    return newest == jobs.end() ? -1 : static_cast<std::int32_t>(newest->JobId);
}

std::int32_t describePrintJobs(const std::string& printer, std::string& text) {
    if (isBadName(printer)) return kNoPrinter;
    const OpenedPrinter queue(printer);
    if (!queue.handle()) return kCannotOpenPrinter;
    std::vector<JOB_INFO_1> jobs;
    if (!platform::EnumJobs(queue.handle(), 0, UINT32_MAX, jobs)) {
        publishSystemError();
        return kNoPrintJob;
    }
    // Appends to what text already holds, whereas describePrintJob replaces it.
    for (const JOB_INFO_1& job : jobs)
        text.append(std::to_string(job.JobId)).append(",").append(describe(job)).append("\r\n");
    return kOk;
}

std::int32_t printRawFile(std::string_view path, std::string_view printer) {
    constexpr std::int32_t kNoFile = -4;
    constexpr std::int32_t kNoSuchPrinter = -5;
    constexpr std::int32_t kNotStarted = -6;
    constexpr std::int32_t kNotHandedOver = -7;
    // The file comes before the printer, so that no document is started for a file that is
    // missing.
    platform::File file = openAnywhere(path);
    if (!file) return kNoFile;
    const OpenedPrinter queue(printer.size() < kLongestName ? std::string(printer) : std::string());
    if (!queue.handle()) return kNoSuchPrinter;
    if (!platform::StartDocPrinter(queue.handle(), std::string(path).c_str(), "RAW"))
        return kNotStarted;
    // A document that is not ended goes with the queue, so no half of a file is printed.
    std::vector<char> block(1 << 16);
    // A read of 0 ends the loop both at the end of the file and on a failure, so the return below
    // has to ask file.failed(). After a failed read the document is not ended. An empty file is
    // started and ended as an empty document and gives kOk.
    while (const std::size_t count = file.read(block.data(), block.size()))
        if (!platform::WritePrinter(queue.handle(), block.data(), static_cast<std::uint32_t>(count),
                                    nullptr))
            return kNotHandedOver;
    return !file.failed() && platform::EndDocPrinter(queue.handle()) ? kOk : kNotHandedOver;
}

}  // namespace ox
