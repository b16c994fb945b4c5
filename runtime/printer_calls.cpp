/*
 * The exported calls around printers: dialogs, printer settings, print queues, and printing of
 * metafiles and raw files. Each turns the caller's C strings into arguments for an engine function
 * and passes its code back. Calls on an open job go through withJob, the others mostly through
 * guarded. Texts return through answer or answerIfAny, which check the buffer before the engine is
 * asked and leave it alone when the engine reports a code.
 */
#include "engine/api/answer.h"
#include "engine/api/print_jobs.h"
#include "engine/api/printers.h"
#include "engine/job/job_dialogs.h"
#include "engine/job/job_printer.h"
#include "engine/job/page_cycle.h"
#include "engine/recording/metafile_document.h"
#include "engine/recording/recorder.h"
#include "include/oxrapi101.h"
#include "platform/gdi.h"
#include "runtime/call.h"

using namespace ox;

namespace {

std::string named(const char* printer) {
    return std::string(textOrEmpty(printer));
}

// ask(text) gives a code; its text then answers by the caller's size.
template <typename Ask>
std::int32_t answer(std::int32_t size, char* buffer, Ask ask, std::int32_t noBuffer = kNoMemory) {
    // The buffer is checked first, so a bad one costs no printer query. Size 0 with a null buffer
    // passes as a question for the length. The code for a bad buffer is a parameter because the
    // two job info calls report kBadArgument where the others report kNoMemory.
    return guarded<kNoMemory>([&]() -> std::int32_t {
        if (size < 0 || lacksBuffer(size, buffer)) return noBuffer;
        std::string text;
        const std::int32_t result = ask(text);
        return result ? result : copyAnswer(text, size, buffer);
    });
}

// The same for texts that are not there at all when they are empty.
template <typename Ask>
std::int32_t answerIfAny(std::int32_t size, char* buffer, Ask ask) {
    return guarded<kNoMemory>([&]() -> std::int32_t {
        if (size < 0 || lacksBuffer(size, buffer)) return kNoMemory;
        std::string text;
        const std::int32_t result = ask(text);
        // An empty text returns 0 and leaves the buffer as it was, so the caller cannot tell it
        // from a filled buffer by the code alone. In answer, an empty text is still copied and
        // needs one byte for its zero.
        return result || text.empty() ? result : copyAnswer(text, size, buffer);
    });
}

}  // namespace

OX_API std::int32_t oxSetDevMode(std::int32_t handle, std::int32_t mode, const char* printer,
                                 const char* settings) {
    return withJob(handle, [&](Job& job) {
        const std::string name = callerText(job, printer);
        return perform(job, SetDevMode{0, mode, name, textOrEmpty(settings)});
    });
}

OX_API std::int32_t oxPrintCMF(std::int32_t scale, std::int32_t x, std::int32_t y,
                               std::int32_t copies, const char* printer, const char* documentName,
                               const char* files, std::int32_t* failed) {
    constexpr std::size_t kMostFiles = 50;
    return guarded<kFailed, kNoMemory>([&] {
        const std::string name = named(printer);
        MetafilePrint print{scale, x, y, copies, name, textOrEmpty(documentName), {}};
        std::string_view list = textOrEmpty(files);
        // Files are separated by tabs, and an empty entry ends the list: "a\tb\t\tc" prints a and
        // b only. Entries past the fiftieth are dropped without an error.
        while (!list.empty() && list[0] != '\t' && print.files.size() < kMostFiles) {
            const std::string_view file = list.substr(0, list.find('\t'));
            print.files.emplace_back(file);
            // The last name has no tab behind it, so the length is capped at what is left;
            // remove_prefix must not go beyond the end.
            list.remove_prefix(std::min(file.size() + 1, list.size()));
        }
        // Handed out on success as well as on failure, so the caller's variable does not keep an
        // old number once printMetafiles has returned.
        std::int32_t number = 0;
        const std::int32_t result = printMetafiles(print, number);
        if (failed) *failed = number;
        return result;
    });
}

// The text is both question and answer: up to seven numbers are read from it, and the chosen
// printer is written over them. An error from the dialog leaves it unchanged. Success returns the
// length of the answer, while a job that does not print returns 0 at once.
OX_API std::int32_t oxPrintDialog(std::int32_t handle, char* text) {
    return withJob(handle, [&](Job& job) -> std::int32_t {
        if (!isPrinting(job)) return kOk;
        if (!text) return kNoMemory;
        PrintNumbers numbers = parsePrintNumbers(text, 7);
        // The sixth and seventh numbers mean other things than in oxPrintDialogEx. Here a sixth of
        // 0 turns page numbers on and the seventh is collate; there the sixth is collate, set by 1
        // alone, and a seventh other than 0 turns page numbers on.
        numbers.question.pageNumbers = numbers.sixth == 0;
        numbers.question.collate = numbers.seventh != 0;
        PrintAnswer chosen;
        if (const std::int32_t error = askForPrinter(job, numbers.question, chosen)) return error;
        const std::string result = chosen.text(false);
        // No size comes with this call, so the copy is told of no limit; the caller's buffer must
        // hold the whole answer, which may be longer than the request.
        copyAnswer(result, INT32_MAX, text);
        return static_cast<std::int32_t>(result.size());
    });
}

OX_API std::int32_t oxPrintDialogEx(std::int32_t handle, const char* request, std::int32_t size,
                                    char* buffer) {
    return withJob(handle, [&](Job& job) -> std::int32_t {
        if (!isPrinting(job)) return kOk;
        if (size < 0 || lacksBuffer(size, buffer)) return kNoMemory;
        PrintNumbers numbers = parsePrintNumbers(textOrEmpty(request), 7);
        numbers.question.collate = numbers.sixth == 1;
        numbers.question.pageNumbers = numbers.seventh != 0;
        PrintAnswer chosen;
        if (const std::int32_t error = askForPrinter(job, numbers.question, chosen)) return error;
        // The length is known only after the user has chosen. A caller whose buffer is too small
        // gets the needed size, and calling again asks the user again, so a roomy buffer should be
        // passed at once.
        return copyAnswer(answerFor(job, chosen.text(true)), size, buffer);
    });
}

OX_API std::int32_t oxGetPrintDC(char* text) {
    return guarded<kFailed>([&]() -> std::int32_t {
        if (!text) return kFailed;
        PrintAnswer chosen;
        // Only five numbers are read here, and the text is overwritten only when a device context
        // comes back. The caller then owns it and gives it back through oxDeletePrintDC; 0 means
        // there is none.
        const platform::HDC dc = askForPrinterDc(parsePrintNumbers(text, 5).question, chosen);
        if (dc) copyAnswer(chosen.text(false), INT32_MAX, text);
        return dc;
    });
}

OX_API std::int32_t oxDeletePrintDC(std::int32_t printerDc) {
    // DeleteDC reports success as non-zero, the reverse of the codes here, hence the translation.
    return platform::DeleteDC(printerDc) ? kOk : kDcNotDeleted;
}

OX_API std::int32_t oxGetPrinterDevMode(const char* printer, std::int32_t size, char* buffer) {
    return answer(size, buffer,
                  [&](std::string& text) { return getPrinterSettings(named(printer), text); });
}

OX_API std::int32_t oxMakeDevFile(const char* printer, const char* path) {
    return guarded<kNoMemory>([&] { return makeSettingsFile(named(printer), textOrEmpty(path)); });
}

OX_API std::int32_t oxGetPrinterName(std::int32_t size, char* buffer) {
    // getPrinterNames already has the shape answer expects, a function that fills a text and
    // returns a code, so it needs no lambda.
    return answer(size, buffer, getPrinterNames);
}

OX_API std::int32_t oxGetPrinterString(const char* name, std::int32_t id, std::int32_t size,
                                       char* buffer) {
    return answerIfAny(size, buffer,
                       [&](std::string& text) { return getPrinterText(named(name), id, text); });
}

OX_API std::int32_t oxSetPrinterString(const char* printer, std::int32_t id, const char* text) {
    return guarded<kNoMemory>(
        [&] { return setPrinterText(named(printer), id, textOrEmpty(text)); });
}

OX_API std::int32_t oxGetPrinterLong(const char* printer, std::int32_t id) {
    return guarded<kNoMemory>([&] { return getPrinterNumber(named(printer), id); });
}

OX_API std::int32_t oxSetPrinterLong(const char* printer, std::int32_t id, std::int32_t value) {
    return guarded<kNoMemory>([&] { return setPrinterNumber(named(printer), id, value); });
}

OX_API std::int32_t oxSetJobStatus(const char* printer, std::int32_t jobId, std::int32_t command) {
    return guarded<kNoMemory>([&] { return controlPrintJob(named(printer), jobId, command); });
}

OX_API std::int32_t oxGetJobStatus(const char* printer, std::int32_t jobId) {
    return guarded<kNoMemory>([&] { return getPrintJobStatus(named(printer), jobId); });
}

OX_API std::int32_t oxGetJobInfo(const char* printer, std::int32_t jobId, std::int32_t size,
                                 char* buffer) {
    return answer(
        size, buffer,
        [&](std::string& text) { return describePrintJob(named(printer), jobId, text); },
        kBadArgument);
}

OX_API std::int32_t oxGetAllJobInfo(const char* printer, std::int32_t size, char* buffer) {
    return answer(
        size, buffer, [&](std::string& text) { return describePrintJobs(named(printer), text); },
        kBadArgument);
}

OX_API std::int32_t oxPrintFile(const char* path, const char* printer) {
    return guarded<kNoMemory>(
        [&] { return printRawFile(textOrEmpty(path), textOrEmpty(printer)); });
}
