#include "platform/print/service_jobs.h"

#include <algorithm>
#include <limits>
#include <mutex>

#include "platform/codepage.h"
#include "platform/print/service_connection.h"

namespace platform::inline oxlayer {

namespace {

constexpr std::uint32_t kPrintCancelled = 63;
constexpr std::uint32_t kInvalidParameter = 87;

struct AbandonedJob {
    std::string server;
    std::string printer;
    std::string title;
    std::uint32_t id;

    bool operator==(const AbandonedJob&) const = default;
};

// Of this process, and not taken back yet.
struct AbandonedJobs {
    ForkSafe<std::mutex> guard;
    std::vector<AbandonedJob> jobs;
};

AbandonedJobs& abandonedJobs() {
    return madeOnce([] { return AbandonedJobs(); });
}

// False while the service does not answer.
bool takeBack(http_t* http, const AbandonedJob& job) {
    const auto isAnswered = [] { return GetLastError() != RPC_S_SERVER_UNAVAILABLE; };
    Message question = newRequest(IPP_OP_GET_JOB_ATTRIBUTES, job.printer, job.id);
    wantAttributes(question, {"job-name"});
    const Message answer = ask(http, std::move(question), "/");
    if (!answer) return isAnswered();
    // The numbers of a service that was set up anew begin again.
    if (textOf(ippFindAttribute(answer.get(), "job-name", IPP_TAG_NAME)) != job.title) return true;
    Message request = newRequest(IPP_OP_CANCEL_JOB, job.printer, job.id);
    ippAddBoolean(request.get(), IPP_TAG_OPERATION, "purge-job", 1);
    return ask(http, std::move(request), "/jobs/") || isAnswered();
}

std::string nameInUri(const std::string& uri) {
    char scheme[HTTP_MAX_URI], user[HTTP_MAX_URI], host[HTTP_MAX_URI], path[HTTP_MAX_URI];
    int port = 0;
    httpSeparateURI(HTTP_URI_CODING_ALL, uri.c_str(), scheme, sizeof scheme, user, sizeof user,
                    host, sizeof host, &port, path, sizeof path);
    const std::string_view whole = path;
    return std::string(whole.substr(whole.find_last_of('/') + 1));
}

std::uint32_t statusOf(int state) {
    switch (state) {
        case IPP_JSTATE_HELD:
            return JOB_STATUS_PAUSED;
        case IPP_JSTATE_PROCESSING:
            return JOB_STATUS_PRINTING;
        case IPP_JSTATE_STOPPED:
            return JOB_STATUS_BLOCKED;
        case IPP_JSTATE_CANCELED:
            return JOB_STATUS_DELETED;
        case IPP_JSTATE_ABORTED:
            return JOB_STATUS_ERROR;
        case IPP_JSTATE_COMPLETED:
            return JOB_STATUS_PRINTED;
        default:
            return 0;
    }
}

// The first job of a document in several has no such attribute, and the service keeps those that it
// does not know.
constexpr const char* kFirstJob = "oxel-first-job";

struct QueuedJob {
    JOB_INFO_1 info;
    std::int32_t firstJob = 0;  // of its document; 0 when it is that itself
    int state = 0;

    std::int32_t id() const { return static_cast<std::int32_t>(info.JobId); }
    std::int32_t document() const { return firstJob ? firstJob : id(); }
    bool isOver() const { return state >= IPP_JSTATE_CANCELED; }
};

void readJobAttribute(QueuedJob& queued, ipp_attribute_t* attribute) {
    JOB_INFO_1& job = queued.info;
    const std::string_view name = ippGetName(attribute);
    const auto number = [&] { return ippGetInteger(attribute, 0); };
    const auto count = [&] { return static_cast<std::uint32_t>(std::max(0, number())); };
    const auto text = [&] { return cp932FromUtf8(textOf(attribute)); };
    if (name == "job-id") job.JobId = count();
    if (name == "job-printer-uri") job.pPrinterName = cp932FromUtf8(nameInUri(textOf(attribute)));
    if (name == "job-name") job.pDocument = text();
    if (name == "job-originating-user-name") job.pUserName = text();
    if (name == "job-originating-host-name") job.pMachineName = text();
    if (name == "document-format") job.pDatatype = text();
    if (name == "job-printer-state-message") job.pStatus = text();
    if (name == "job-priority") job.Priority = count();
    if (name == "job-impressions") job.TotalPages = count();
    if (name == "job-impressions-completed") job.PagesPrinted = count();
    if (name == "time-at-creation") job.Submitted = utcTime(number());
    if (name == kFirstJob) queued.firstJob = number();
    if (name == "job-state") job.Status |= statusOf(queued.state = number());
    if (name == "job-state-reasons")
        for (const std::string& reason : textsOf(attribute))
            if (reason == "job-incoming") job.Status |= JOB_STATUS_SPOOLING;
}

constexpr const char* const kJobAttributes[] = {"job-id",
                                                "job-name",
                                                "job-originating-user-name",
                                                "job-originating-host-name",
                                                "document-format",
                                                "job-printer-state-message",
                                                "job-priority",
                                                "job-impressions",
                                                "job-impressions-completed",
                                                "job-printer-uri",
                                                "time-at-creation",
                                                "job-state",
                                                "job-state-reasons",
                                                kFirstJob};
// Enough to tell which jobs make up a document; each takes its time where hundreds wait.
constexpr const char* const kPartAttributes[] = {"job-id", kFirstJob, "job-state"};

// In the order of the queue. Nothing when the service refuses.
std::optional<std::vector<QueuedJob>> jobsOf(http_t* http, const std::string& printer,
                                             const char* which,
                                             std::span<const char* const> attributes,
                                             std::int32_t lowestId = 1) {
    Message request = newRequest(IPP_OP_GET_JOBS, printer);
    ippAddInteger(request.get(), IPP_TAG_OPERATION, IPP_TAG_INTEGER, "first-job-id", lowestId);
    ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_KEYWORD, "which-jobs", nullptr, which);
    wantAttributes(request, attributes);
    const Message answer = ask(http, std::move(request), "/");
    if (!answer) return std::nullopt;
    return readObjects<QueuedJob>(answer.get(), IPP_TAG_JOB, readJobAttribute);
}

// What people see as the queue, each job with its place there.
std::optional<std::vector<QueuedJob>> queueOf(http_t* http, const std::string& printer,
                                              bool keepsPrinted,
                                              std::span<const char* const> attributes) {
    auto jobs = jobsOf(http, printer, keepsPrinted ? "all" : "not-completed", attributes);
    if (!jobs) return jobs;
    std::erase_if(*jobs, [](const QueuedJob& job) { return job.state == IPP_JSTATE_CANCELED; });
    std::uint32_t position = 0;
    for (QueuedJob& job : *jobs) job.info.Position = ++position;
    return jobs;
}

// Also of those that are over, as long as the service remembers them.
std::optional<QueuedJob> findJob(http_t* http, const std::string& printer, std::uint32_t job) {
    Message request = newRequest(IPP_OP_GET_JOB_ATTRIBUTES, printer, job);
    wantAttributes(request, kJobAttributes);
    const Message answer = ask(http, std::move(request), "/");
    if (!answer) return std::nullopt;
    // The service finds a job by its number alone, whichever printer is named with it.
    auto found = readObjects<QueuedJob>(answer.get(), IPP_TAG_JOB, readJobAttribute);
    if (found.empty() || found.front().info.pPrinterName != cp932FromUtf8(printer))
        return std::nullopt;
    return std::move(found.front());
}

// All that a document consists of, printed or not.
std::vector<QueuedJob> partsOf(http_t* http, const std::string& printer, std::int32_t document,
                               const char* which = "all") {
    auto parts =
        jobsOf(http, printer, which, kPartAttributes, document).value_or(std::vector<QueuedJob>());
    std::erase_if(parts, [=](const QueuedJob& job) { return job.document() != document; });
    return parts;
}

// The service gives up a job that waits long for its document, and one that somebody held and
// released meanwhile. It still takes the document for it, and prints nothing.
enum class Fate { Alive, GivenUp, Cancelled, Forgotten };

// title: empty once the job has its document.
Fate fateOf(http_t* http, const std::string& printer, const std::string& title, std::int32_t job) {
    Message request =
        newRequest(IPP_OP_GET_JOB_ATTRIBUTES, printer, static_cast<std::uint32_t>(job));
    wantAttributes(request, {"job-name", "job-state", "time-at-processing"});
    const Message answer = ask(http, std::move(request), "/");
    if (!answer && cupsLastError() == IPP_STATUS_ERROR_NOT_FOUND) return Fate::Forgotten;
    // The numbers of a service that lost its jobs begin again: this one is another document.
    if (answer && !title.empty() &&
        textOf(ippFindAttribute(answer.get(), "job-name", IPP_TAG_NAME)) != title)
        return Fate::GivenUp;
    const int state = answer ? numberIn(answer, "job-state", IPP_TAG_ENUM) : 0;
    if (state == IPP_JSTATE_CANCELED) return Fate::Cancelled;
    const bool begun = state && numberIn(answer, "time-at-processing", IPP_TAG_INTEGER);
    return state == IPP_JSTATE_ABORTED && !begun ? Fate::GivenUp : Fate::Alive;
}

// False when the service refuses.
bool setJobNumber(http_t* http, const std::string& printer, std::int32_t job, const char* name,
                  int value) {
    Message request =
        newRequest(IPP_OP_SET_JOB_ATTRIBUTES, printer, static_cast<std::uint32_t>(job));
    ippAddInteger(request.get(), IPP_TAG_JOB, IPP_TAG_INTEGER, name, value);
    return ask(http, std::move(request), "/jobs/") != nullptr;
}

// Cancels what is left of a document when one of its jobs was cancelled; false when none was.
bool cancelWhole(http_t* http, const std::string& printer, std::int32_t document) {
    const std::vector<QueuedJob> parts = partsOf(http, printer, document);
    if (std::ranges::find(parts, IPP_JSTATE_CANCELED, &QueuedJob::state) == parts.end())
        return false;
    for (const QueuedJob& part : parts)
        if (!part.isOver())
            ask(http, newRequest(IPP_OP_CANCEL_JOB, printer, part.info.JobId), "/jobs/");
    return true;
}

}  // namespace

// What failed while the service was away must not be printed once it is back.
void takeBackAbandoned(http_t* http) {
    AbandonedJobs& abandoned = abandonedJobs();
    std::vector<AbandonedJob> jobs;
    {
        const std::lock_guard lock(abandoned.guard);
        jobs = abandoned.jobs;
    }
    const std::string server = cupsServer();
    for (const AbandonedJob& job : jobs) {
        if (job.server != server) continue;
        if (!takeBack(http, job)) return;
        const std::lock_guard lock(abandoned.guard);
        std::erase(abandoned.jobs, job);
    }
}

ServiceJob::ServiceJob(std::string printerName, std::string jobTitle, ServiceOptions jobOptions,
                       std::int32_t firstJob)
    : printer_(std::move(printerName)),
      title_(std::move(jobTitle)),
      options_(std::move(jobOptions)),
      firstJob_(firstJob) {
    const ServiceCall call;
    const Connection http = connect();
    if (!http) {
        setUnreachable();
        return;
    }
    takeBackAbandoned(http.get());
    create(http.get());
}

ServiceJob::~ServiceJob() {
    if (const std::int32_t job = leave()) takeBackServiceJobs(printer_, title_, {&job, 1});
}

std::int32_t ServiceJob::leave() {
    return complete_ ? 0 : std::exchange(jobId_, 0);
}

// By a request of its own: the library's function goes on to ask for all printers when the service
// does not answer, a minute each time.
bool ServiceJob::create(http_t* http) {
    jobId_ = 0;
    complete_ = false;
    int count = 0;
    cups_option_t* list = nullptr;
    for (const auto& [name, value] : options_)
        count = cupsAddOption(name.c_str(), value.c_str(), count, &list);
    Message request = newRequest(IPP_OP_CREATE_JOB, printer_);
    ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_NAME, "job-name", nullptr,
                 title_.c_str());
    cupsEncodeOptions2(request.get(), count, list, IPP_TAG_JOB);
    cupsFreeOptions(count, list);
    if (firstJob_) ippAddInteger(request.get(), IPP_TAG_JOB, IPP_TAG_INTEGER, kFirstJob, firstJob_);
    if (const Message answer = ask(http, std::move(request), "/"))
        jobId_ = numberIn(answer, "job-id", IPP_TAG_INTEGER);
    return jobId_ > 0;
}

bool ServiceJob::upload(http_t* http, File& document, const char* format) {
    const auto goesOn = [](http_status_t status) {
        if (status != HTTP_STATUS_CONTINUE) setServiceError();
        return status == HTTP_STATUS_CONTINUE;
    };
    if (!document.seek(0) ||
        !goesOn(cupsStartDocument(http, printer_.c_str(), jobId_, title_.c_str(), format, 1)))
        return false;
    std::vector<char> block(1 << 16);
    while (const std::size_t count = document.read(block.data(), block.size()))
        if (!goesOn(cupsWriteRequestData(http, block.data(), count))) return false;
    if (document.failed()) return false;
    // The library's own function calls it a success when the end could not even be sent.
    const Message answer(cupsGetResponse(http, ("/printers/" + printer_).c_str()));
    if (answer && cupsLastError() <= IPP_STATUS_OK_EVENTS_COMPLETE) return true;
    setServiceError();
    return false;
}

void ServiceJob::takeOneCopy() {
    oneCopy_ = true;
    std::erase_if(options_, [](const auto& option) { return option.first == "copies"; });
}

bool ServiceJob::send(File& document, const char* format, int pages) {
    const ServiceCall call;
    const Connection http = connect();
    if (!http) return setUnreachable();
    if (complete_ && !firstJob_) firstJob_ = jobId_;
    if (firstJob_ && cancelWhole(http.get(), printer_, firstJob_)) return complete_ = true;
    const std::int32_t before = complete_ ? std::numeric_limits<std::int32_t>::max() : jobId_;
    Fate fate = complete_ ? Fate::Forgotten : fateOf(http.get(), printer_, title_, jobId_);
    // A job can be given up also while its document is on the way. A second one then goes on for
    // it, and none for that one.
    for (int uploads = 0; uploads < 2 && fate != Fate::Cancelled; ++uploads) {
        // Else its document would count as one that lost a part.
        if (fate == Fate::GivenUp)
            takeBack(http.get(),
                     {cupsServer(), printer_, title_, static_cast<std::uint32_t>(jobId_)});
        if (fate != Fate::Alive && !create(http.get())) return false;
        // A service that goes on counting has not lost the job. It keeps no history: somebody has
        // cancelled it, or it has waited too long.
        if (fate == Fate::Forgotten && jobId_ > before) {
            SetLastError(kPrintCancelled);
            return false;
        }
        if (oneCopy_ && !setJobNumber(http.get(), printer_, jobId_, "copies", 1)) return false;
        // For those who ask how far it is: the service itself counts what is printed only.
        if (pages > 0) setJobNumber(http.get(), printer_, jobId_, "job-impressions", pages);
        if (!upload(http.get(), document, format)) return false;
        fate = fateOf(http.get(), printer_, {}, jobId_);
        if (fate != Fate::GivenUp) break;
    }
    complete_ = fate != Fate::GivenUp;
    return complete_ || setUnreachable();
}

void takeBackServiceJobs(const std::string& printer, const std::string& title,
                         std::span<const std::int32_t> jobs) {
    if (jobs.empty()) return;
    const ServiceCall call;
    AbandonedJobs& abandoned = abandonedJobs();
    {
        const std::lock_guard lock(abandoned.guard);
        for (const std::int32_t job : jobs)
            abandoned.jobs.push_back(
                {cupsServer(), printer, title, static_cast<std::uint32_t>(job)});
    }
    if (const Connection http = connect(kListSeconds)) takeBackAbandoned(http.get());
}

bool serviceJobs(const std::string& printer, bool keepsPrinted, std::vector<JOB_INFO_1>& jobs) {
    const ServiceCall call;
    const Connection http = connect();
    if (!http) return setUnreachable();
    auto queue = queueOf(http.get(), printer, keepsPrinted, kJobAttributes);
    if (!queue) return false;
    for (QueuedJob& job : *queue) jobs.push_back(std::move(job.info));
    return true;
}

std::optional<JOB_INFO_1> serviceJob(const std::string& printer, bool keepsPrinted,
                                     std::uint32_t id) {
    const ServiceCall call;
    const Connection http = connect();
    if (!http) {
        setUnreachable();
        return std::nullopt;
    }
    SetLastError(kInvalidParameter);
    auto found = findJob(http.get(), printer, id);
    const std::int32_t document = found ? found->document() : static_cast<std::int32_t>(id);
    // A document that lost a part has failed, whatever becomes of the others. Else it is there
    // until its last part is over.
    std::vector<QueuedJob> parts = partsOf(http.get(), printer, document, "aborted");
    if (parts.empty()) {
        // Nobody needs the state of those that wait.
        const std::span attributes(kPartAttributes, keepsPrinted ? 3 : 2);
        auto queue = queueOf(http.get(), printer, keepsPrinted, attributes);
        if (!queue) return std::nullopt;
        parts = std::move(*queue);
        std::erase_if(parts, [&](const QueuedJob& job) {
            return job.document() != document || (job.isOver() && job.info.JobId != id);
        });
    }
    const auto part = std::ranges::min_element(parts, {}, [&](const QueuedJob& job) {
        return std::pair(job.isOver(), job.info.JobId != id);
    });
    if (part == parts.end()) return std::nullopt;
    if (part->info.JobId != id) found = findJob(http.get(), printer, part->info.JobId);
    if (!found) return std::nullopt;
    found->info.JobId = id;
    found->info.Position = part->info.Position;
    return std::move(found->info);
}

bool controlServiceJob(const std::string& printer, std::uint32_t id, std::uint32_t command) {
    constexpr ipp_op_t kOperations[] = {IPP_OP_HOLD_JOB, IPP_OP_RELEASE_JOB, IPP_OP_CANCEL_JOB,
                                        IPP_OP_RESTART_JOB};
    const ServiceCall call;
    const Connection http = connect();
    if (!http) return setUnreachable();
    SetLastError(kInvalidParameter);
    const auto asked = findJob(http.get(), printer, id);
    const std::int32_t document = asked ? asked->document() : static_cast<std::int32_t>(id);
    // Each job says itself whether this can be done with it.
    bool isDone = false;
    for (const QueuedJob& part : partsOf(http.get(), printer, document)) {
        const auto operation = kOperations[command - JOB_CONTROL_PAUSE];
        if (ask(http.get(), newRequest(operation, printer, part.info.JobId), "/jobs/"))
            isDone = true;
        else if (GetLastError() == RPC_S_SERVER_UNAVAILABLE)
            return false;
    }
    return isDone;
}

}  // namespace platform::inline oxlayer
