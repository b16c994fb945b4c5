// Members about printers and the documents that wait there. They need no job of their own.
#include <optional>

#include "controls/members/engine_text.h"
#include "controls/printing/printing_control.h"
#include "desktop/handlers.h"
#include "engine/form/error_codes.h"
#include "include/oxrapi101.h"
#include "platform/print.h"

using namespace ox::controls;
using enum PrintingError;

namespace {

// The id of the running job's document; nothing after telling that no job runs.
std::optional<std::int32_t> runningJobId(PrintingControl& d) {
    if (d.job) return oxGetLong(d.job, OX_GET_PRINT_JOB);
    d.fail(kJobId, ox::kBadHandle);
    return std::nullopt;
}

// The document that the host has named, else that of the running job.
std::int32_t namedJobId(const PrintingControl& d) {
    return d.jobId < 1 && d.job ? oxGetLong(d.job, OX_GET_PRINT_JOB) : d.jobId;
}

// PrinterName, or the running job's printer; empty after telling that there is none.
std::string jobPrinter(PrintingControl& d) {
    if (!d.settings.PrinterName.isEmpty()) return encoded(d.settings.PrinterName);
    QString name;
    const std::int32_t result = askText(name, [&](std::int32_t size, char* buffer) {
        return oxGetStringEx(d.job, OX_STRING_PRINTER, size, buffer);
    });
    if (name.isEmpty()) d.fail(kPrinterNames, result);
    return encoded(name);
}

// A text about PrinterName, which must be there.
template <class Ask>
QString askPrinter(PrintingControl& d, PrintingError error, Ask ask) {
    QString text;
    if (!d.has(Needs::kRunMode)) return text;
    if (d.settings.PrinterName.isEmpty()) return d.fail(kNoPrinterName), text;
    const std::string printer = encoded(d.settings.PrinterName);
    const std::int32_t result = askText(
        text, [&](std::int32_t size, char* buffer) { return ask(printer.c_str(), size, buffer); });
    if (result) d.fail(error, result);
    return text;
}

// Attributes and texts of a printer leave LastDllError alone.
bool tellPrinterError(PrintingControl& d, std::int32_t result) {
    switch (result) {
        case ox::kPrinterUnreadable:
            return d.fail(kReadPrinter);
        case ox::kPrinterRefused:
            return d.fail(kWritePrinter);
        case ox::kNoDefaultPrinter:
            return d.fail(kNoDefaultPrinter);
        default:
            return false;
    }
}

enum PrinterNumber : std::int32_t { kSpoolType = 1, kHolds, kSpooledFirst, kKeeps, kAdvanced };

int getNumber(PrintingControl& d, PrinterNumber id) {
    if (!d.has(Needs::kRunMode)) return 0;
    const std::int32_t result = oxGetPrinterLong(encoded(d.settings.PrinterName).c_str(), id);
    return tellPrinterError(d, result) ? 0 : result;
}

int setNumber(PrintingControl& d, PrinterNumber id, int value) {
    if (!d.has(Needs::kRunMode)) return d.members.result();
    const bool isSpoolType = id == kSpoolType;
    if (value < (isSpoolType ? 1 : 0) || value > (isSpoolType ? 3 : 1)) return d.fail(kParameter);
    if (d.settings.PrinterName.isEmpty()) return d.fail(kNoPrinterName);
    const std::int32_t result =
        oxSetPrinterLong(encoded(d.settings.PrinterName).c_str(), id, value);
    return tellPrinterError(d, result) ? d.members.result() : d.members.done();
}

enum PrinterText : std::int32_t {
    kServer = 1,
    kProcessor,
    kDataType,
    kAllServers,
    kAllProcessors,
    kAllDataTypes
};

// False after telling an error.
bool getText(PrintingControl& d, const std::string& name, PrinterText id, QString& text) {
    const std::int32_t result = askText(text, [&](std::int32_t size, char* buffer) {
        return oxGetPrinterString(name.c_str(), id, size, buffer);
    });
    if (result >= 0 || tellPrinterError(d, result)) return result >= 0;
    d.fail(kReadPrinter);
    return false;
}

QString getText(PrintingControl& d, PrinterText id) {
    QString text;
    if (d.has(Needs::kRunMode)) getText(d, encoded(d.settings.PrinterName), id, text);
    return text;
}

int setText(PrintingControl& d, PrinterText id, const QString& value) {
    if (!d.has(Needs::kRunMode)) return d.members.result();
    const std::int32_t result =
        oxSetPrinterString(encoded(d.settings.PrinterName).c_str(), id, encoded(value).c_str());
    return tellPrinterError(d, result) ? d.members.result() : d.members.done();
}

}  // namespace

QString COxrlib101Ctl::AllPrinterNames() {
    QString names;
    if (!d->has(Needs::kRunMode)) return names;
    const std::int32_t result = askText(names, oxGetPrinterName);
    if (result) d->fail(kPrinterNames, result);
    return names;
}

QString COxrlib101Ctl::PrinterDefaultName() {
    if (!d->has(Needs::kRunMode)) return {};
    const QString name = decoded(platform::defaultPrinterName());
    if (name.isEmpty()) d->fail(kDefaultPrinter, ox::kBadHandle);
    return name;
}

QString COxrlib101Ctl::PrinterDevMode() {
    if (designMode()) return d->settings.PrinterDevMode;
    const QString text = askPrinter(*d, kReadSettings, oxGetPrinterDevMode);
    if (!text.isEmpty()) d->settings.PrinterDevMode = text;
    return text;
}

int COxrlib101Ctl::setPrinterDevMode(QString value) {
    d->settings.PrinterDevMode = value;
    if (d->job) d->sendPrinterSettings(path(value));
    return d->members.done();
}

int COxrlib101Ctl::MakeDevFile(const QString& filename) {
    ox::installDesktopHandlers();
    const std::int32_t result =
        oxMakeDevFile(encoded(d->settings.PrinterName).c_str(), path(filename).c_str());
    return result < 0 ? d->fail(kReadSettings, result) : d->members.done();
}

#define OX_PRINTER_NUMBER(Member, id)           \
    int COxrlib101Ctl::Member() {               \
        return getNumber(*d, id);               \
    }                                           \
    int COxrlib101Ctl::set##Member(int value) { \
        return setNumber(*d, id, value);        \
    }

OX_PRINTER_NUMBER(PrinterSpoolType, kSpoolType)
OX_PRINTER_NUMBER(PrinterEnableDevq, kHolds)
OX_PRINTER_NUMBER(PrinterDoCmpleteFirst, kSpooledFirst)
OX_PRINTER_NUMBER(PrinterKeepPrintedJobs, kKeeps)
OX_PRINTER_NUMBER(PrinterEmfSpool, kAdvanced)

QString COxrlib101Ctl::PrinterServerName() {
    return getText(*d, kServer);
}

QString COxrlib101Ctl::PrinterProcessorName() {
    return getText(*d, kProcessor);
}

int COxrlib101Ctl::setPrinterProcessorName(QString value) {
    return setText(*d, kProcessor, value);
}

QString COxrlib101Ctl::PrinterDataType() {
    return getText(*d, kDataType);
}

int COxrlib101Ctl::setPrinterDataType(QString value) {
    return setText(*d, kDataType, value);
}

QString COxrlib101Ctl::PrinterAllServerName() {
    return getText(*d, kAllServers);
}

QString COxrlib101Ctl::PrinterAllProcName() {
    QString server, names;
    if (d->has(Needs::kRunMode) && getText(*d, encoded(d->settings.PrinterName), kServer, server))
        getText(*d, encoded(server), kAllProcessors, names);
    return names;
}

QString COxrlib101Ctl::PrinterAllDataType() {
    const std::string printer = encoded(d->settings.PrinterName);
    QString server, processor, types;
    if (d->has(Needs::kRunMode) && getText(*d, printer, kServer, server) &&
        getText(*d, printer, kProcessor, processor) && !processor.isEmpty())
        getText(*d, encoded(server + u',' + processor), kAllDataTypes, types);
    return types;
}

int COxrlib101Ctl::JobId() {
    if (!d->has(Needs::kRunMode)) return 0;
    if (d->outputKind() == ox::OutputKind::kSpool) return d->spoolJobId;
    const auto id = runningJobId(*d);
    if (id) d->jobId = *id;
    return id.value_or(0);
}

int COxrlib101Ctl::setJobId(int value) {
    if (!d->has(Needs::kRunMode)) return d->members.result();
    d->jobId = value;
    return d->members.done();
}

int COxrlib101Ctl::LastJobId() {
    return d->has(Needs::kRunMode) ? d->jobId : 0;
}

QString COxrlib101Ctl::JobInfo() {
    const bool asksForJob = !designMode() && !d->settings.PrinterName.isEmpty() && d->jobId < 1;
    if (asksForJob && !runningJobId(*d)) return {};
    return askPrinter(*d, kJobInfo, [&](const char* printer, std::int32_t size, char* buffer) {
        return oxGetJobInfo(printer, namedJobId(*d), size, buffer);
    });
}

QString COxrlib101Ctl::AllJobInfo() {
    return askPrinter(*d, kJobInfo, oxGetAllJobInfo);
}

int COxrlib101Ctl::JobStatus() {
    if (!d->has(Needs::kRunMode)) return 0;
    const std::string printer = jobPrinter(*d);
    if (printer.empty()) return 0;
    const std::int32_t status = oxGetJobStatus(printer.c_str(), namedJobId(*d));
    if (status >= 0) return status;
    d->lastDllError = status;
    return -1;
}

int COxrlib101Ctl::setJobStatus(int value) {
    if (!d->has(Needs::kRunMode)) return d->members.result();
    if (value < 1 || value > 4) return d->fail(kJobCommandRange);
    const std::string printer = jobPrinter(*d);
    if (printer.empty()) return d->members.result();
    const std::int32_t result = oxSetJobStatus(printer.c_str(), namedJobId(*d), value);
    return result < 0 ? d->fail(kJobCommand, result) : d->members.done();
}
