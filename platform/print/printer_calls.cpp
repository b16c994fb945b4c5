// Printers by handle: questions, stored settings, raw documents and queues.
#include <algorithm>
#include <cstring>
#include <set>

#include "platform/codepage.h"
#include "platform/handles.h"
#include "platform/mixed_text.h"
#include "platform/print.h"
#include "platform/print/delivery.h"
#include "platform/print/local_jobs.h"
#include "platform/print/paper.h"
#include "platform/print/printers.h"
#include "platform/print/service_jobs.h"
#include "platform/print/trays.h"
#include "platform/print_dialogs.h"

namespace platform::inline oxlayer {

namespace {

constexpr std::uint32_t kInvalidHandle = 6;
constexpr std::uint32_t kNotSupported = 50;
constexpr std::uint32_t kInvalidParameter = 87;
constexpr std::uint32_t kUnknownPrintProcessor = 1798;
constexpr std::uint32_t kInvalidDatatype = 1804;

constexpr const char* kDatatypes[] = {"RAW", "TEXT"};

class PrinterObject : public HandleObject {
  public:
    static constexpr HandleKind kKind = HandleKind::printer;
    explicit PrinterObject(Printer printer) : HandleObject(kKind), printer(std::move(printer)) {}

    const Printer printer;
    std::unique_ptr<Delivery> document;
};

bool fail(std::uint32_t error) {
    SetLastError(error);
    return false;
}

std::shared_ptr<PrinterObject> opened(HANDLE printer) {
    auto object = findHandle<PrinterObject>(printer);
    if (!object) SetLastError(kInvalidHandle);
    return object;
}

bool isDatatype(const std::string& name) {
    return std::find(std::begin(kDatatypes), std::end(kDatatypes), name) != std::end(kDatatypes);
}

}  // namespace

bool OpenPrinter(const char* name, HANDLE* printer, const PRINTER_DEFAULTS*) {
    *printer = 0;
    auto found = findPrinter(name ? name : "");
    if (!found) return false;
    *printer = openHandle(std::make_shared<PrinterObject>(std::move(*found)));
    return *printer != 0;
}

bool ClosePrinter(HANDLE printer) {
    return opened(printer) && closeHandle(printer) != nullptr;
}

bool GetPrinter(HANDLE printer, PRINTER_INFO& info) {
    const auto object = opened(printer);
    if (!object) return false;
    info = printerInfo(object->printer);
    return true;
}

bool SetPrinter(HANDLE printer, const PRINTER_INFO& info) {
    const auto object = opened(printer);
    if (!object) return false;
    if (info.pPrintProcessor != kPrintProcessor) return fail(kUnknownPrintProcessor);
    if (!isDatatype(info.pDatatype)) return fail(kInvalidDatatype);
    return storePrinterInfo(object->printer, info);
}

bool EnumPrinters(std::uint32_t flags, std::vector<PRINTER_INFO>& printers) {
    printers.clear();
    for (const Printer& printer : installedPrinters())
        if (flags & (printer.facts.server.empty() ? PRINTER_ENUM_LOCAL : PRINTER_ENUM_CONNECTIONS))
            printers.push_back(printerInfo(printer));
    return true;
}

bool EnumPrintProcessors(const char*, std::vector<std::string>& processors) {
    processors = {kPrintProcessor};
    return true;
}

bool EnumPrintProcessorDatatypes(const char*, const char* processor,
                                 std::vector<std::string>& datatypes) {
    datatypes.clear();
    if (!processor || std::strcmp(processor, kPrintProcessor) != 0)
        return fail(kUnknownPrintProcessor);
    datatypes.assign(std::begin(kDatatypes), std::end(kDatatypes));
    return true;
}

std::int32_t DocumentProperties(HWND owner, HANDLE printer, DEVMODE* out, const DEVMODE* in,
                                std::uint32_t mode) {
    const auto object = opened(printer);
    if (!object) return -1;
    if (mode == 0) return sizeof(DEVMODE);
    DEVMODE settings = completeSettings(object->printer, mode & DM_IN_BUFFER ? in : nullptr);
    if ((mode & DM_IN_PROMPT) && !editPrinterSettings(owner, object->printer.facts.name, settings))
        return IDCANCEL;
    if ((mode & DM_OUT_BUFFER) && out) *out = settings;
    return IDOK;
}

std::optional<PrinterChoices> printerChoices(const std::string& name) {
    const auto printer = findPrinter(name);
    if (!printer) return std::nullopt;
    const ServicePrinter& facts = printer->facts;
    PrinterChoices choices;
    std::vector<std::int16_t> papers;
    for (const std::string& media : facts.papers)
        if (const std::int16_t code = paperOfMedia(media);
            code && std::find(papers.begin(), papers.end(), code) == papers.end())
            papers.push_back(code);
    if (papers.empty()) papers = knownPapers();
    for (const std::int16_t code : papers) choices.papers.push_back({code, paperName(code)});
    std::set<std::string> offered;
    for (const Tray& tray : numberedTrays(facts.trays))
        if (offered.insert(tray.keyword).second)
            choices.trays.push_back({tray.code, trayName(tray)});
    // A file keeps its colours.
    choices.colour = facts.colour && printer->kind == Printer::Kind::Service;
    choices.duplex = facts.duplex;
    choices.copies = facts.maxCopies;
    return choices;
}

std::int32_t DeviceCapabilities(const char* name, std::uint16_t capability) {
    const auto printer = findPrinter(name ? name : "");
    if (!printer) return -1;
    if (capability == DC_COPIES) return printer->facts.maxCopies;
    SetLastError(kInvalidParameter);
    return -1;
}

std::uint32_t StartDocPrinter(HANDLE printer, const char* name, const char*) {
    const auto object = opened(printer);
    if (!object) return 0;
    if (object->document) {
        SetLastError(kInvalidParameter);
        return 0;
    }
    object->document = startDelivery(object->printer, completeSettings(object->printer, nullptr),
                                     utf8Text(name ? name : ""), {}, Content::Raw);
    return object->document ? static_cast<std::uint32_t>(object->document->id()) : 0;
}

bool WritePrinter(HANDLE printer, const void* data, std::uint32_t size, std::uint32_t* written) {
    if (written) *written = 0;
    const auto object = opened(printer);
    if (!object) return false;
    if (!object->document) return fail(kInvalidParameter);
    const std::size_t count = object->document->file().write(data, size);
    if (written) *written = static_cast<std::uint32_t>(count);
    return count == size;
}

bool EndDocPrinter(HANDLE printer) {
    const auto object = opened(printer);
    if (!object) return false;
    const auto document = std::move(object->document);
    if (!document) return fail(kInvalidParameter);
    return document->finish();
}

bool GetJob(HANDLE printer, std::uint32_t job, JOB_INFO_1& info) {
    const auto object = opened(printer);
    if (!object) return false;
    if (object->printer.kind == Printer::Kind::Service) {
        auto found = serviceJob(object->printer.facts.name, keepsPrinted(object->printer), job);
        if (found) info = std::move(*found);
        return found.has_value();
    }
    for (JOB_INFO_1& local : localJobs(object->printer.facts.name))
        if (local.JobId == job) {
            info = std::move(local);
            return true;
        }
    return fail(kInvalidParameter);
}

bool EnumJobs(HANDLE printer, std::uint32_t first, std::uint32_t count,
              std::vector<JOB_INFO_1>& jobs) {
    jobs.clear();
    const auto object = opened(printer);
    if (!object) return false;
    std::vector<JOB_INFO_1> all;
    if (object->printer.kind != Printer::Kind::Service)
        all = localJobs(object->printer.facts.name);
    else if (!serviceJobs(object->printer.facts.name, keepsPrinted(object->printer), all))
        return false;
    const std::size_t start = std::min<std::size_t>(first, all.size());
    const std::size_t end = start + std::min<std::size_t>(count, all.size() - start);
    jobs.assign(std::make_move_iterator(all.begin() + static_cast<std::ptrdiff_t>(start)),
                std::make_move_iterator(all.begin() + static_cast<std::ptrdiff_t>(end)));
    return true;
}

bool SetJob(HANDLE printer, std::uint32_t job, std::uint32_t command) {
    const auto object = opened(printer);
    if (!object) return false;
    if (command < JOB_CONTROL_PAUSE || command > JOB_CONTROL_RESTART)
        return fail(kInvalidParameter);
    if (object->printer.kind == Printer::Kind::Service)
        return controlServiceJob(object->printer.facts.name, job, command);
    if (command != JOB_CONTROL_CANCEL) return fail(kNotSupported);
    return cancelLocalJob(object->printer.facts.name, job) || fail(kInvalidParameter);
}

}  // namespace platform::inline oxlayer
