#include "platform/print/print_service.h"

#include <cups/cups.h>
#include <signal.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <ctime>
#include <limits>
#include <mutex>

#include "platform/codepage.h"
#include "platform/fork_safe.h"
#include "platform/registry.h"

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
        static constinit ForkSafeOnce started;
        started([] {
            struct sigaction ofHost;
            ::sigaction(SIGPIPE, nullptr, &ofHost);
            httpInitialize();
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
    const ForkPause pause_;
    sigset_t brokenPipe_;
    sigset_t ofThread_;
    bool wasPending_;
};

struct CloseHttp {
    void operator()(http_t* http) const { httpClose(http); }
};
using Connection = std::unique_ptr<http_t, CloseHttp>;
struct DeleteIpp {
    void operator()(ipp_t* message) const { ippDelete(message); }
};
using Message = std::unique_ptr<ipp_t, DeleteIpp>;

// Once an answer has not come in time, the library's further attempts end at once.
int giveUp(http_t* http, void*) {
    constexpr double kNoTime = 0.001;
    httpSetTimeout(http, kNoTime, giveUp, nullptr);
    return 0;
}

// The library reads for each thread once which service is meant, and takes the local one where it
// cannot open the file that says so.
bool canAskService() {
    constexpr std::size_t kOpenAtOnce = 3;
    return hasFreeDescriptors(kOpenAtOnce);
}

Connection connect(double answerSeconds = kAnswerSeconds) {
    if (!canAskService()) return nullptr;
    // The library's own callback would ask for a password on the terminal.
    cupsSetPasswordCB2([](const char*, http_t*, const char*, const char*,
                          void*) -> const char* { return nullptr; },
                       nullptr);
    Connection http(httpConnect2(cupsServer(), ippPort(), nullptr, AF_UNSPEC, cupsEncryption(), 1,
                                 kConnectMs, nullptr));
    if (http) httpSetTimeout(http.get(), answerSeconds, giveUp, nullptr);
    return http;
}

// A service that is installed elsewhere may leave no trace while it is away.
std::atomic<bool> wasReached = false;
std::atomic<bool> hadPrinters = false;

// Whether this machine prints through a service, be it out of reach now. Without any configuration
// and without a socket of its own the library names the local host, where nobody may ever have
// installed one.
bool hasService() {
    return wasReached || std::string_view(cupsServer()) != "localhost" ||
           ::access("/usr/sbin/cupsd", F_OK) == 0;
}

void setServiceError() {
    switch (cupsLastError()) {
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
            return SetLastError(RPC_S_SERVER_UNAVAILABLE);  // or it cannot do it
    }
}

bool setUnreachable() {
    SetLastError(RPC_S_SERVER_UNAVAILABLE);
    return false;
}

std::string printerUri(const std::string& printer) {
    char uri[HTTP_MAX_URI];
    httpAssembleURIf(HTTP_URI_CODING_ALL, uri, sizeof uri, "ipp", nullptr, "localhost", 0,
                     "/printers/%s", printer.c_str());
    return uri;
}

std::string nameInUri(const std::string& uri) {
    char scheme[HTTP_MAX_URI], user[HTTP_MAX_URI], host[HTTP_MAX_URI], path[HTTP_MAX_URI];
    int port = 0;
    httpSeparateURI(HTTP_URI_CODING_ALL, uri.c_str(), scheme, sizeof scheme, user, sizeof user,
                    host, sizeof host, &port, path, sizeof path);
    const std::string_view whole = path;
    return std::string(whole.substr(whole.find_last_of('/') + 1));
}

// The printer is left out of questions about all of them.
Message newRequest(ipp_op_t operation, const std::string& printer = {}) {
    Message request(ippNewRequest(operation));
    if (!printer.empty())
        ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_URI, "printer-uri", nullptr,
                     printerUri(printer).c_str());
    ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_NAME, "requesting-user-name", nullptr,
                 cupsUser());
    return request;
}

// About a job of this printer.
Message newRequest(ipp_op_t operation, const std::string& printer, std::uint32_t job) {
    Message request = newRequest(operation, printer);
    ippAddInteger(request.get(), IPP_TAG_OPERATION, IPP_TAG_INTEGER, "job-id",
                  static_cast<int>(job));
    return request;
}

template <std::size_t N>
void wantAttributes(const Message& request, const char* const (&names)[N]) {
    ippAddStrings(request.get(), IPP_TAG_OPERATION, IPP_TAG_KEYWORD, "requested-attributes", N,
                  nullptr, names);
}

Message ask(http_t* http, Message request, const char* resource) {
    Message answer(cupsDoRequest(http, request.release(), resource));
    if (answer && cupsLastError() <= IPP_STATUS_OK_EVENTS_COMPLETE) return answer;
    setServiceError();
    return nullptr;
}

std::string textOf(ipp_attribute_t* attribute) {
    const char* text = attribute ? ippGetString(attribute, 0, nullptr) : nullptr;
    return text ? text : "";
}

std::vector<std::string> textsOf(ipp_attribute_t* attribute) {
    std::vector<std::string> texts;
    for (int i = 0; i < ippGetCount(attribute); ++i)
        if (const char* text = ippGetString(attribute, i, nullptr)) texts.emplace_back(text);
    return texts;
}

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

// Of both directions the smaller one.
std::int32_t dotsPerInch(ipp_attribute_t* attribute, int element) {
    int down = 0;
    ipp_res_t unit = IPP_RES_PER_INCH;
    const int across = ippGetResolution(attribute, element, &down, &unit);
    const double dots = std::min(across, down);
    constexpr double kCentimetres = 2.54;  // in an inch
    return static_cast<std::int32_t>(unit == IPP_RES_PER_CM ? dots * kCentimetres + 0.5 : dots);
}

// Drivers have their sizes in whole points, and the service gives those cut to 0.01 mm.
double pointsOf(ipp_t* size, const char* name) {
    ipp_attribute_t* const attribute = ippFindAttribute(size, name, IPP_TAG_INTEGER);
    const double points = attribute ? ippGetInteger(attribute, 0) * 72 / 2540.0 : 0;
    constexpr double kCut = 72 / 2540.0;
    return std::abs(std::round(points) - points) <= kCut ? std::round(points) : points;
}

void readPrinterAttribute(ServicePrinter& printer, ipp_attribute_t* attribute) {
    const std::string_view name = ippGetName(attribute);
    if (name == "printer-name") printer.name = textOf(attribute);
    if (name == "color-supported") printer.colour = ippGetBoolean(attribute, 0) != 0;
    if (name == "print-color-mode-default") printer.grey = textOf(attribute) == "monochrome";
    if (name == "copies-supported") ippGetRange(attribute, 0, &printer.maxCopies);
    if (name == "printer-resolution-default")
        if (const std::int32_t dots = dotsPerInch(attribute, 0); dots > 0)
            printer.resolution = dots;
    if (name == "printer-resolution-supported")
        for (int i = 0; i < ippGetCount(attribute); ++i)
            printer.resolutions.push_back(dotsPerInch(attribute, i));
    if (name == "media-supported") printer.papers = textsOf(attribute);
    if (name == "media-size-supported")
        for (int i = 0; i < ippGetCount(attribute); ++i) {
            ipp_t* const size = ippGetCollection(attribute, i);
            printer.sheets.push_back(
                {pointsOf(size, "x-dimension"), pointsOf(size, "y-dimension")});
        }
    if (name == "media-source-supported") printer.trays = textsOf(attribute);
    if (name == "sides-default")
        if (const auto found = std::ranges::find(kSides, textOf(attribute)); found != kSides.end())
            printer.sides = static_cast<std::int16_t>(found - kSides.begin() + 1);
    if (name == "sides-supported") printer.duplex = ippGetCount(attribute) > 1;
    if (name == "media-default") printer.media = textOf(attribute);
    if (name == "media-col-default") {
        std::int32_t widest = -1;
        for (const char* side :
             {"media-left-margin", "media-right-margin", "media-top-margin", "media-bottom-margin"})
            if (ipp_attribute_t* margin =
                    ippFindAttribute(ippGetCollection(attribute, 0), side, IPP_TAG_INTEGER))
                widest = std::max(widest, ippGetInteger(margin, 0));
        if (widest >= 0) printer.margin = std::min(widest, 5000);
    }
}

// Attributes of all objects follow each other, with a nameless one between two objects.
template <typename Object, typename Read>
std::vector<Object> readObjects(ipp_t* answer, ipp_tag_t group, Read&& read) {
    std::vector<Object> objects;
    bool inObject = false;
    for (ipp_attribute_t* attribute = ippFirstAttribute(answer); attribute;
         attribute = ippNextAttribute(answer)) {
        if (ippGetGroupTag(attribute) != group || !ippGetName(attribute)) {
            inObject = false;
            continue;
        }
        if (!inObject) objects.emplace_back();
        inObject = true;
        read(objects.back(), attribute);
    }
    return objects;
}

// Whether anybody ever set up a printer that only the service knows, be it out of reach now.
bool hasQueues() {
    const std::string_view server = cupsServer();
    const bool isOwn = server == "localhost" || server.ends_with("/run/cups/cups.sock");
    const char* const folder = std::getenv("CUPS_SERVERROOT");
    const std::string queues = std::string(folder ? folder : "/etc/cups") + "/printers.conf";
    return hadPrinters || !isOwn || ::access(queues.c_str(), F_OK) == 0;
}

ServicePrinters fetchPrinters() {
    ServicePrinters found;
    if (!hasService()) return found;
    found.answered = false;
    const Connection http = connect(kListSeconds);
    if (!http) {
        found.answered = canAskService() && !hasQueues();
        return found;
    }
    Message request = newRequest(IPP_OP_CUPS_GET_PRINTERS);
    wantAttributes(request, {"printer-name", "color-supported", "copies-supported", "media-default",
                             "media-col-default", "media-supported", "media-source-supported",
                             "sides-supported", "sides-default", "printer-resolution-default",
                             "printer-resolution-supported", "media-size-supported",
                             "print-color-mode-default"});
    const Message answer = ask(http.get(), std::move(request), "/");
    // Without any printer the service finds none.
    found.answered = answer || cupsLastError() == IPP_STATUS_ERROR_NOT_FOUND;
    if (found.answered) wasReached = true;
    if (!answer) return found;
    takeBackAbandoned(http.get());
    found.printers =
        readObjects<ServicePrinter>(answer.get(), IPP_TAG_PRINTER, readPrinterAttribute);
    std::erase_if(found.printers, [](const ServicePrinter& p) { return p.name.empty(); });
    if (found.printers.empty()) return found;
    hadPrinters = true;

    const std::string server = cupsServer();
    if (server[0] != '/' && server != "localhost" && server != "127.0.0.1" && server != "::1")
        for (ServicePrinter& printer : found.printers) printer.server = "\\\\" + server;

    // The user's own choice comes before the server's. It may name a printer that is gone.
    const char* chosen = cupsGetDefault2(http.get());
    const auto isChosen = [&](const ServicePrinter& p) { return chosen && p.name == chosen; };
    const auto choice = std::find_if(found.printers.begin(), found.printers.end(), isChosen);
    found.defaultName = (choice == found.printers.end() ? found.printers.front() : *choice).name;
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
    if (name == "job-state") job.Status |= statusOf(number());
    if (name == "job-state-reasons")
        for (int i = 0; i < ippGetCount(attribute); ++i) {
            const std::string_view reason = ippGetString(attribute, i, nullptr);
            if (reason == "job-incoming") job.Status |= JOB_STATUS_SPOOLING;
        }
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
                                                "job-state-reasons"};

std::int32_t numberIn(const Message& answer, const char* name, ipp_tag_t type) {
    ipp_attribute_t* const found = ippFindAttribute(answer.get(), name, type);
    return found ? ippGetInteger(found, 0) : 0;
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

// The first job of a document in several has no such attribute, and the service keeps those that it
// does not know.
constexpr const char* kFirstJob = "oxel-first-job";

struct PartOfDocument {
    std::int32_t job = 0, firstJob = 0;
    int state = 0;
};

// Cancels what is left of a document when one of its jobs was cancelled; false when none was.
bool cancelWhole(http_t* http, const std::string& printer, std::int32_t firstJob) {
    Message request = newRequest(IPP_OP_GET_JOBS, printer);
    ippAddInteger(request.get(), IPP_TAG_OPERATION, IPP_TAG_INTEGER, "first-job-id", firstJob);
    ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_KEYWORD, "which-jobs", nullptr, "all");
    wantAttributes(request, {"job-id", "job-state", kFirstJob});
    const Message answer = ask(http, std::move(request), "/");
    if (!answer) return false;
    std::vector<PartOfDocument> parts = readObjects<PartOfDocument>(
        answer.get(), IPP_TAG_JOB, [](PartOfDocument& part, ipp_attribute_t* attribute) {
            const std::string_view name = ippGetName(attribute);
            if (name == "job-id") part.job = ippGetInteger(attribute, 0);
            if (name == "job-state") part.state = ippGetInteger(attribute, 0);
            if (name == kFirstJob) part.firstJob = ippGetInteger(attribute, 0);
        });
    std::erase_if(parts, [=](const PartOfDocument& part) {
        return part.job != firstJob && part.firstJob != firstJob;
    });
    if (std::ranges::find(parts, IPP_JSTATE_CANCELED, &PartOfDocument::state) == parts.end())
        return false;
    for (const PartOfDocument& part : parts)
        if (part.state < IPP_JSTATE_CANCELED)
            ask(http, newRequest(IPP_OP_CANCEL_JOB, printer, static_cast<std::uint32_t>(part.job)),
                "/jobs/");
    return true;
}

using Clock = std::chrono::steady_clock;

// What was last heard of the service.
struct PrinterCache {
    static constexpr auto kCurrentFor = std::chrono::seconds(10);

    ForkSafe<std::mutex> guard;
    std::shared_ptr<const ServicePrinters> printers;
    std::string server;
    Clock::time_point expires;
    // To a service that hangs, with a small question on it: its answer tells that it is back.
    Connection waiting;

    bool isCurrent(const std::string& of) const {
        return printers && server == of && Clock::now() < expires;
    }

    // False where a new question would tell nothing: it was asked just now, nobody answers, or it
    // could not be asked since the last time.
    bool forget() {
        constexpr auto kJustNow = std::chrono::seconds(1);
        constexpr Clock::time_point kForgotten{};
        const bool isOld = printers && printers->answered && !waiting && expires != kForgotten &&
                           Clock::now() > expires - kCurrentFor + kJustNow;
        if (isOld) expires = kForgotten;
        return isOld;
    }

    void fetch(const std::string& from) {
        constexpr std::chrono::milliseconds kNoConnection(kConnectMs);
        constexpr int kWaitsForAnother = 10;
        constexpr std::chrono::duration<double> kHangs(kListSeconds / 2);
        const auto start = Clock::now();
        printers = std::make_shared<const ServicePrinters>(fetchPrinters());
        server = from;
        // One that is merely away, or that this process had no means to ask, is missed as soon as
        // it is back.
        const auto end = Clock::now();
        const auto took = end - start;
        const int waits = took < kNoConnection ? 0 : kWaitsForAnother;
        expires = end + (printers->answered ? kCurrentFor : took * waits);
        waiting = nullptr;
        if (!printers->answered && end - start > kHangs) askWhetherBack();
    }

    // One that hangs must not hold up every call.
    bool stillHangs(const std::string& of) {
        if (!waiting || server != of || httpWait(waiting.get(), 0)) return false;
        if (Clock::now() < expires) return true;
        // Perhaps another one has taken its place, and will never hear of the old question.
        constexpr int kMomentMs = 200;
        askWhetherBack();
        return waiting && !httpWait(waiting.get(), kMomentMs);
    }

  private:
    void askWhetherBack() {
        constexpr auto kAskedAgain = std::chrono::seconds(2);
        waiting = connect(kListSeconds);
        if (waiting && httpOptions(waiting.get(), "*") != 0) waiting = nullptr;
        if (waiting) expires = Clock::now() + kAskedAgain;
    }
};

PrinterCache& printerCache() {
    return madeOnce([] { return PrinterCache(); });
}

}  // namespace

std::shared_ptr<const ServicePrinters> servicePrinters() {
    PrinterCache& cache = printerCache();
    const std::lock_guard lock(cache.guard);
    const ServiceCall call;
    if (!canAskService()) {
        ServicePrinters none;
        none.answered = false;
        return std::make_shared<const ServicePrinters>(std::move(none));
    }
    const std::string server = cupsServer();
    const std::uint32_t lastError = GetLastError();
    if (cache.waiting ? !cache.stillHangs(server) : !cache.isCurrent(server)) cache.fetch(server);
    SetLastError(lastError);  // a missing service is no error of the caller
    return cache.printers;
}

bool forgetServicePrinters() {
    PrinterCache& cache = printerCache();
    const std::lock_guard lock(cache.guard);
    return cache.forget();
}

std::string colourModel(const std::string& printer) {
    const ServiceCall call;
    const Connection http = connect();
    File driver = createNamelessFile();
    if (!http || !driver ||
        cupsGetFd(http.get(), ("/printers/" + printer + ".ppd").c_str(), driver.handle()) !=
            HTTP_STATUS_OK)
        return {};
    std::string text(static_cast<std::size_t>(std::max<std::int64_t>(driver.size(), 0)), '\0');
    driver.seek(0);
    text.resize(driver.read(text.data(), text.size()));
    // A line for each choice: *ColorModel RGB/Colours: "..."
    constexpr std::string_view kChoice = "\n*ColorModel ";
    for (std::size_t at = 0; (at = text.find(kChoice, at)) != text.npos;) {
        at += kChoice.size();
        const std::string choice = text.substr(at, text.find_first_of("/: \r\n", at) - at);
        const std::string name = lowered(choice);
        const auto has = [&](const char* word) { return name.find(word) != name.npos; };
        if (!has("gray") && !has("grey") && !has("mono") && !has("black")) return choice;
    }
    return {};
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
        if (fate != Fate::Alive && !create(http.get())) return false;
        // A service that goes on counting has not lost the job: it keeps no history, and somebody
        // has cancelled it.
        if (fate == Fate::Forgotten && jobId_ > before) {
            complete_ = true;
            return takeBack(http.get(),
                            {cupsServer(), printer_, title_, static_cast<std::uint32_t>(jobId_)});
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

bool serviceJobs(const std::string& printer, std::vector<JOB_INFO_1>& jobs) {
    const ServiceCall call;
    const Connection http = connect();
    if (!http) return setUnreachable();
    Message request = newRequest(IPP_OP_GET_JOBS, printer);
    wantAttributes(request, kJobAttributes);
    const Message answer = ask(http.get(), std::move(request), "/");
    if (!answer) return false;
    jobs = readObjects<JOB_INFO_1>(answer.get(), IPP_TAG_JOB, readJobAttribute);
    std::uint32_t position = 0;
    for (JOB_INFO_1& job : jobs) job.Position = ++position;
    return true;
}

std::optional<JOB_INFO_1> serviceJob(const std::string& printer, std::uint32_t job) {
    const ServiceCall call;
    const Connection http = connect();
    if (!http) {
        setUnreachable();
        return std::nullopt;
    }
    Message request = newRequest(IPP_OP_GET_JOB_ATTRIBUTES, printer, job);
    wantAttributes(request, kJobAttributes);
    const Message answer = ask(http.get(), std::move(request), "/");
    if (!answer) return std::nullopt;
    // The service finds a job by its number alone, whichever printer is named with it.
    auto found = readObjects<JOB_INFO_1>(answer.get(), IPP_TAG_JOB, readJobAttribute);
    if (!found.empty() && found.front().pPrinterName == cp932FromUtf8(printer))
        return std::move(found.front());
    constexpr std::uint32_t kInvalidParameter = 87;
    SetLastError(kInvalidParameter);
    return std::nullopt;
}

bool controlServiceJob(const std::string& printer, std::uint32_t job, std::uint32_t command) {
    constexpr ipp_op_t kOperations[] = {IPP_OP_HOLD_JOB, IPP_OP_RELEASE_JOB, IPP_OP_CANCEL_JOB,
                                        IPP_OP_RESTART_JOB};
    if (!serviceJob(printer, job)) return false;
    const ServiceCall call;
    const Connection http = connect();
    if (!http) return setUnreachable();
    Message request = newRequest(kOperations[command - JOB_CONTROL_PAUSE], printer, job);
    if (!ask(http.get(), std::move(request), "/jobs/")) return false;
    if (command == JOB_CONTROL_CANCEL) {
        Message question = newRequest(IPP_OP_GET_JOB_ATTRIBUTES, printer, job);
        wantAttributes(question, {kFirstJob});
        const Message answer = ask(http.get(), std::move(question), "/");
        const std::int32_t first = answer ? numberIn(answer, kFirstJob, IPP_TAG_INTEGER) : 0;
        cancelWhole(http.get(), printer, first ? first : static_cast<std::int32_t>(job));
    }
    return true;
}

}  // namespace platform::inline oxlayer
