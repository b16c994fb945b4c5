#include "platform/print/service_printers.h"

#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cmath>
#include <mutex>

#include "platform/files.h"
#include "platform/print/paper.h"
#include "platform/print/service_connection.h"
#include "platform/print/service_jobs.h"
#include "platform/registry.h"

namespace platform::inline oxlayer {

namespace {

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
double pointsOf(int hundredthMm) {
    const double points = hundredthMm * 72 / 2540.0;
    constexpr double kCut = 72 / 2540.0;
    return std::abs(std::round(points) - points) <= kCut ? std::round(points) : points;
}

SheetRange sheetsOf(ipp_t* size) {
    const auto side = [&](const char* name) {
        ipp_attribute_t* const attribute = ippFindAttribute(size, name, IPP_TAG_ZERO);
        int most = 0;
        int least = ippGetRange(attribute, 0, &most);
        if (ippGetValueTag(attribute) == IPP_TAG_INTEGER) least = ippGetInteger(attribute, 0);
        return std::pair(pointsOf(least), pointsOf(std::max(least, most)));
    };
    const auto [narrowest, widest] = side("x-dimension");
    const auto [shortest, longest] = side("y-dimension");
    return {{narrowest, shortest}, {widest, longest}};
}

void readPrinterAttribute(ServicePrinter& printer, ipp_attribute_t* attribute) {
    const std::string_view name = ippGetName(attribute);
    if (name == "printer-name") printer.name = textOf(attribute);
    if (name == "color-supported") printer.colour = ippGetBoolean(attribute, 0) != 0;
    if (name == "print-color-mode-default") printer.grey = textOf(attribute) == "monochrome";
    if (name == "copies-supported") {
        ippGetRange(attribute, 0, &printer.maxCopies);
        printer.maxCopies = std::max(printer.maxCopies, 1);
    }
    if (name == "printer-resolution-default")
        if (const std::int32_t dots = dotsPerInch(attribute, 0); dots > 0)
            printer.resolution = dots;
    if (name == "printer-resolution-supported")
        for (int i = 0; i < ippGetCount(attribute); ++i)
            printer.resolutions.push_back(dotsPerInch(attribute, i));
    if (name == "media-supported") printer.papers = textsOf(attribute);
    if (name == "media-size-supported")
        for (int i = 0; i < ippGetCount(attribute); ++i)
            if (const SheetRange sheets = sheetsOf(ippGetCollection(attribute, i));
                sheets.most.width > 0 && sheets.most.height > 0)
                printer.sheets.push_back(sheets);
    if (name == "media-source-supported") printer.trays = textsOf(attribute);
    if (name == "sides-default")
        if (const auto found = std::ranges::find(kSides, textOf(attribute)); found != kSides.end())
            printer.sides = static_cast<std::int16_t>(found - kSides.begin() + 1);
    if (name == "sides-supported") printer.duplex = ippGetCount(attribute) > 1;
    if (name == "media-default") printer.media = textOf(attribute);
    if (name == "media-col-default") {
        std::vector<std::int32_t> margins;
        for (const char* side :
             {"media-left-margin", "media-right-margin", "media-top-margin", "media-bottom-margin"})
            if (ipp_attribute_t* margin =
                    ippFindAttribute(ippGetCollection(attribute, 0), side, IPP_TAG_INTEGER))
                margins.push_back(ippGetInteger(margin, 0));
        if (!margins.empty()) printer.margin = std::clamp(std::ranges::min(margins), 0, 5000);
    }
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
    for (ServicePrinter& printer : found.printers) {
        if (printer.papers.empty() || printer.sheets.empty()) continue;
        // The service does not find the default paper of a driverless printer that prints up to its
        // edge.
        if (printer.media == "unknown") printer.margin = 0;
        if (!printer.media.empty() && printer.media != "unknown") continue;
        const auto a4 = std::ranges::find(printer.papers, DMPAPER_A4, paperOfMedia);
        printer.media = a4 == printer.papers.end() ? printer.papers.front() : *a4;
    }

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

}  // namespace platform::inline oxlayer
