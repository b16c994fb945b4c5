#include "platform/print/print_service.h"

#include <signal.h>

#include <algorithm>
#include <chrono>
#include <ctime>
#include <mutex>

#include "platform/codepage.h"
#include "platform/print/cups_library.h"

namespace platform::inline oxlayer {

namespace {

constexpr int kConnectMs = 300;
// A service that hangs must not hold up those who only ask for printers.
constexpr double kListSeconds = 2;
constexpr double kAnswerSeconds = 30;

// A service that goes away in the middle of a call raises a signal that would end the host program.
// The library has the whole process ignore it from its start on; but how the host takes that
// signal, and what its child programs inherit, is the host's matter. So it is kept away from this
// thread only and only while the library works.
class ServiceCall {
  public:
    ServiceCall() {
        static std::once_flag started;
        std::call_once(started, [] {
            struct sigaction ofHost;
            ::sigaction(SIGPIPE, nullptr, &ofHost);
            if (CupsLibrary::find()) cups().httpInitialize();
            ::sigaction(SIGPIPE, &ofHost, nullptr);
        });
        sigemptyset(&brokenPipe_);
        sigaddset(&brokenPipe_, SIGPIPE);
        sigset_t pending;
        sigpending(&pending);
        wasPending_ = sigismember(&pending, SIGPIPE) == 1;
        ::pthread_sigmask(SIG_BLOCK, &brokenPipe_, &ofThread_);
    }
    ~ServiceCall() {
        constexpr timespec kAtOnce{};
        while (!wasPending_ && sigtimedwait(&brokenPipe_, nullptr, &kAtOnce) == SIGPIPE) {
        }
        ::pthread_sigmask(SIG_SETMASK, &ofThread_, nullptr);
    }
    ServiceCall(const ServiceCall&) = delete;
    ServiceCall& operator=(const ServiceCall&) = delete;

  private:
    sigset_t brokenPipe_;
    sigset_t ofThread_;
    bool wasPending_;
};

struct CloseHttp {
    void operator()(http_t* http) const { cups().httpClose(http); }
};
using Connection = std::unique_ptr<http_t, CloseHttp>;
struct DeleteIpp {
    void operator()(ipp_t* message) const { cups().ippDelete(message); }
};
using Message = std::unique_ptr<ipp_t, DeleteIpp>;

Connection connect(double answerSeconds = kAnswerSeconds) {
    if (!CupsLibrary::find()) return nullptr;
    // The library's own callback would ask for a password on the terminal.
    cups().cupsSetPasswordCB2([](const char*, http_t*, const char*, const char*,
                                 void*) -> const char* { return nullptr; },
                              nullptr);
    Connection http(cups().httpConnect2(cups().cupsServer(), cups().ippPort(), nullptr, AF_UNSPEC,
                                        cups().cupsEncryption(), 1, kConnectMs, nullptr));
    if (http)
        cups().httpSetTimeout(
            http.get(), answerSeconds, [](http_t*, void*) { return 0; }, nullptr);
    return http;
}

void setServiceError() {
    switch (cups().cupsLastError()) {
        case IPP_STATUS_ERROR_NOT_FOUND:
            return SetLastError(1801);
        case IPP_STATUS_ERROR_FORBIDDEN:
        case IPP_STATUS_ERROR_NOT_AUTHENTICATED:
        case IPP_STATUS_ERROR_NOT_AUTHORIZED:
        case IPP_STATUS_ERROR_CUPS_AUTHENTICATION_CANCELED:
            return SetLastError(5);
        case IPP_STATUS_ERROR_NOT_POSSIBLE:
        case IPP_STATUS_ERROR_BAD_REQUEST:
        case IPP_STATUS_ERROR_ATTRIBUTES_OR_VALUES:
            return SetLastError(87);
        default:
            return SetLastError(1722);  // the server cannot be reached or cannot do it
    }
}

bool setUnreachable() {
    SetLastError(1722);
    return false;
}

std::string printerUri(const std::string& printer) {
    char uri[HTTP_MAX_URI];
    cups().httpAssembleURIf(HTTP_URI_CODING_ALL, uri, sizeof uri, "ipp", nullptr, "localhost", 0,
                            "/printers/%s", printer.c_str());
    return uri;
}

Message newRequest(ipp_op_t operation) {
    Message request(cups().ippNewRequest(operation));
    cups().ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_NAME, "requesting-user-name",
                        nullptr, cups().cupsUser());
    return request;
}

template <std::size_t N>
void wantAttributes(const Message& request, const char* const (&names)[N]) {
    cups().ippAddStrings(request.get(), IPP_TAG_OPERATION, IPP_TAG_KEYWORD, "requested-attributes",
                         N, nullptr, names);
}

Message ask(http_t* http, Message request, const char* resource) {
    Message answer(cups().cupsDoRequest(http, request.release(), resource));
    if (answer && cups().cupsLastError() <= IPP_STATUS_OK_EVENTS_COMPLETE) return answer;
    setServiceError();
    return nullptr;
}

std::string textOf(ipp_attribute_t* attribute) {
    const char* text = attribute ? cups().ippGetString(attribute, 0, nullptr) : nullptr;
    return text ? text : "";
}

std::vector<std::string> textsOf(ipp_attribute_t* attribute) {
    std::vector<std::string> texts;
    for (int i = 0; i < cups().ippGetCount(attribute); ++i)
        if (const char* text = cups().ippGetString(attribute, i, nullptr)) texts.emplace_back(text);
    return texts;
}

void readPrinterAttribute(ServicePrinter& printer, ipp_attribute_t* attribute) {
    const std::string_view name = cups().ippGetName(attribute);
    if (name == "printer-name") printer.name = textOf(attribute);
    if (name == "color-supported") printer.color = cups().ippGetBoolean(attribute, 0) != 0;
    if (name == "copies-supported") cups().ippGetRange(attribute, 0, &printer.maxCopies);
    if (name == "media-supported") printer.papers = textsOf(attribute);
    if (name == "media-source-supported") printer.trays = textsOf(attribute);
    if (name == "sides-supported") printer.duplex = cups().ippGetCount(attribute) > 1;
    if (name == "media-default") printer.media = textOf(attribute);
    if (name == "media-col-default") {
        std::int32_t widest = -1;
        for (const char* side :
             {"media-left-margin", "media-right-margin", "media-top-margin", "media-bottom-margin"})
            if (ipp_attribute_t* margin = cups().ippFindAttribute(
                    cups().ippGetCollection(attribute, 0), side, IPP_TAG_INTEGER))
                widest = std::max(widest, cups().ippGetInteger(margin, 0));
        if (widest >= 0) printer.margin = std::min(widest, 5000);
    }
}

// Attributes of all objects follow each other, with a nameless one between two objects.
template <typename Object, typename Read>
std::vector<Object> readObjects(ipp_t* answer, ipp_tag_t group, Read&& read) {
    std::vector<Object> objects;
    bool inObject = false;
    for (ipp_attribute_t* attribute = cups().ippFirstAttribute(answer); attribute;
         attribute = cups().ippNextAttribute(answer)) {
        if (cups().ippGetGroupTag(attribute) != group || !cups().ippGetName(attribute)) {
            inObject = false;
            continue;
        }
        if (!inObject) objects.emplace_back();
        inObject = true;
        read(objects.back(), attribute);
    }
    return objects;
}

ServicePrinters fetchPrinters() {
    ServicePrinters found;
    const Connection http = connect(kListSeconds);
    if (!http) return found;
    Message request = newRequest(IPP_OP_CUPS_GET_PRINTERS);
    wantAttributes(request, {"printer-name", "color-supported", "copies-supported", "media-default",
                             "media-col-default", "media-supported", "media-source-supported",
                             "sides-supported"});
    const Message answer = ask(http.get(), std::move(request), "/");
    if (!answer) return found;
    found.printers =
        readObjects<ServicePrinter>(answer.get(), IPP_TAG_PRINTER, readPrinterAttribute);
    std::erase_if(found.printers, [](const ServicePrinter& p) { return p.name.empty(); });
    if (found.printers.empty()) return found;

    const std::string server = cups().cupsServer();
    if (server[0] != '/' && server != "localhost" && server != "127.0.0.1" && server != "::1")
        for (ServicePrinter& printer : found.printers) printer.server = "\\\\" + server;

    // The user's own choice comes before the server's. It may name a printer that is gone.
    const char* chosen = cups().cupsGetDefault2(http.get());
    const auto isChosen = [&](const ServicePrinter& p) { return chosen && p.name == chosen; };
    const auto known = std::find_if(found.printers.begin(), found.printers.end(), isChosen);
    found.defaultName = (known == found.printers.end() ? found.printers.front() : *known).name;
    return found;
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

void readJobAttribute(JOB_INFO_1& job, ipp_attribute_t* attribute) {
    const std::string_view name = cups().ippGetName(attribute);
    const auto number = [&] { return cups().ippGetInteger(attribute, 0); };
    const auto count = [&] { return static_cast<std::uint32_t>(std::max(0, number())); };
    const auto text = [&] { return cp932FromUtf8(textOf(attribute)); };
    if (name == "job-id") job.JobId = count();
    if (name == "job-name") job.pDocument = text();
    if (name == "job-originating-user-name") job.pUserName = text();
    if (name == "job-originating-host-name") job.pMachineName = text();
    if (name == "document-format") job.pDatatype = text();
    if (name == "job-printer-state-message") job.pStatus = text();
    if (name == "job-priority") job.Priority = count();
    if (name == "job-impressions") job.TotalPages = count();
    if (name == "job-media-sheets-completed") job.PagesPrinted = count();
    if (name == "time-at-creation") job.Submitted = utcTime(number());
    if (name == "job-state") job.Status |= statusOf(number());
    if (name == "job-state-reasons")
        for (int i = 0; i < cups().ippGetCount(attribute); ++i) {
            const std::string_view reason = cups().ippGetString(attribute, i, nullptr);
            if (reason == "job-incoming") job.Status |= JOB_STATUS_SPOOLING;
        }
}

constexpr const char* kJobAttributes[] = {"job-id",
                                          "job-name",
                                          "job-originating-user-name",
                                          "job-originating-host-name",
                                          "document-format",
                                          "job-printer-state-message",
                                          "job-priority",
                                          "job-impressions",
                                          "job-media-sheets-completed",
                                          "time-at-creation",
                                          "job-state",
                                          "job-state-reasons"};

void nameJob(const Message& request, const std::string& printer, std::uint32_t job) {
    cups().ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_URI, "printer-uri", nullptr,
                        printerUri(printer).c_str());
    cups().ippAddInteger(request.get(), IPP_TAG_OPERATION, IPP_TAG_INTEGER, "job-id",
                         static_cast<int>(job));
}

}  // namespace

std::shared_ptr<const ServicePrinters> servicePrinters() {
    using Clock = std::chrono::steady_clock;
    constexpr auto kKnownFor = std::chrono::seconds(10);
    constexpr auto kMissingFor = std::chrono::seconds(30);
    static std::mutex guard;
    static std::shared_ptr<const ServicePrinters> known;
    static std::string knownServer;
    static Clock::time_point expires;
    const std::lock_guard lock(guard);
    const ServiceCall call;
    const std::string server = CupsLibrary::find() ? cups().cupsServer() : "";
    if (!known || server != knownServer || Clock::now() >= expires) {
        const std::uint32_t lastError = GetLastError();
        known = std::make_shared<const ServicePrinters>(fetchPrinters());
        knownServer = server;
        expires = Clock::now() + (known->printers.empty() ? kMissingFor : kKnownFor);
        SetLastError(lastError);  // a missing service is no error of the caller
    }
    return known;
}

ServiceJob::ServiceJob(std::string printerName, std::string jobTitle, ServiceOptions jobOptions)
    : printer_(std::move(printerName)),
      title_(std::move(jobTitle)),
      options_(std::move(jobOptions)) {
    create();
}

ServiceJob::~ServiceJob() {
    const ServiceCall call;
    if (jobId_ > 0 && !complete_) {
        // On a connection of its own: the old one may stand in the middle of a document.
        const Connection fresh = connect();
        if (fresh) cups().cupsCancelJob2(fresh.get(), printer_.c_str(), jobId_, 1);
    }
    if (http_) cups().httpClose(http_);
}

bool ServiceJob::create() {
    const ServiceCall call;
    if (!http_) http_ = connect().release();
    if (!http_) return setUnreachable();
    int count = 0;
    cups_option_t* list = nullptr;
    for (const auto& [name, value] : options_)
        count = cups().cupsAddOption(name.c_str(), value.c_str(), count, &list);
    jobId_ = cups().cupsCreateJob(http_, printer_.c_str(), title_.c_str(), count, list);
    cups().cupsFreeOptions(count, list);
    if (jobId_ <= 0) setServiceError();
    return jobId_ > 0;
}

bool ServiceJob::begin(const char* format) {
    const ServiceCall call;
    if (!http_) return setUnreachable();
    const auto start = [&] {
        return cups().cupsStartDocument(http_, printer_.c_str(), jobId_, title_.c_str(), format,
                                        1) == HTTP_STATUS_CONTINUE;
    };
    if (start()) return true;
    // The service drops connections and, after a longer time, also jobs without a document, which
    // a report of many pages can take to draw.
    cups().httpClose(http_);
    http_ = connect().release();
    if (!http_) return setUnreachable();
    const auto job = serviceJob(printer_, static_cast<std::uint32_t>(jobId_));
    constexpr std::uint32_t kOver = JOB_STATUS_DELETED | JOB_STATUS_ERROR | JOB_STATUS_PRINTED;
    if ((!job || (job->Status & kOver)) && !create()) return false;
    if (start()) return true;
    setServiceError();
    return false;
}

bool ServiceJob::write(const void* data, std::size_t size) {
    const ServiceCall call;
    if (cups().cupsWriteRequestData(http_, static_cast<const char*>(data), size) ==
        HTTP_STATUS_CONTINUE)
        return true;
    setServiceError();
    return false;
}

bool ServiceJob::finish() {
    const ServiceCall call;
    complete_ = cups().cupsFinishDocument(http_, printer_.c_str()) <= IPP_STATUS_OK_EVENTS_COMPLETE;
    if (!complete_) setServiceError();
    return complete_;
}

bool ServiceJob::send(File& document, const char* format) {
    if (!document.seek(0) || !begin(format)) return false;
    std::vector<char> block(1 << 16);
    while (const std::size_t count = document.read(block.data(), block.size()))
        if (!write(block.data(), count)) return false;
    return !document.failed() && finish();
}

bool serviceJobs(const std::string& printer, std::vector<JOB_INFO_1>& jobs) {
    const ServiceCall call;
    const Connection http = connect();
    if (!http) return setUnreachable();
    Message request = newRequest(IPP_OP_GET_JOBS);
    cups().ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_URI, "printer-uri", nullptr,
                        printerUri(printer).c_str());
    wantAttributes(request, kJobAttributes);
    const Message answer = ask(http.get(), std::move(request), "/");
    if (!answer) return false;
    jobs = readObjects<JOB_INFO_1>(answer.get(), IPP_TAG_JOB, readJobAttribute);
    std::uint32_t position = 0;
    for (JOB_INFO_1& job : jobs) {
        job.pPrinterName = cp932FromUtf8(printer);
        job.Position = ++position;
    }
    return true;
}

std::optional<JOB_INFO_1> serviceJob(const std::string& printer, std::uint32_t job) {
    const ServiceCall call;
    const Connection http = connect();
    if (!http) {
        setUnreachable();
        return std::nullopt;
    }
    Message request = newRequest(IPP_OP_GET_JOB_ATTRIBUTES);
    nameJob(request, printer, job);
    wantAttributes(request, kJobAttributes);
    const Message answer = ask(http.get(), std::move(request), "/");
    if (!answer) return std::nullopt;
    auto found = readObjects<JOB_INFO_1>(answer.get(), IPP_TAG_JOB, readJobAttribute);
    if (found.empty()) return std::nullopt;
    found.front().pPrinterName = cp932FromUtf8(printer);
    return std::move(found.front());
}

bool controlServiceJob(const std::string& printer, std::uint32_t job, std::uint32_t command) {
    const ServiceCall call;
    constexpr ipp_op_t kOperations[] = {IPP_OP_HOLD_JOB, IPP_OP_RELEASE_JOB, IPP_OP_CANCEL_JOB,
                                        IPP_OP_RESTART_JOB};
    const Connection http = connect();
    if (!http) return setUnreachable();
    Message request = newRequest(kOperations[command - JOB_CONTROL_PAUSE]);
    nameJob(request, printer, job);
    return ask(http.get(), std::move(request), "/jobs/") != nullptr;
}

}  // namespace platform::inline oxlayer
