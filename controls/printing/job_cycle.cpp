// A job from Start to End or Abort.
#include <algorithm>
#include <string>
#include <utility>

#include <QPointer>

#include "controls/members/engine_text.h"
#include "controls/printing/printing_control.h"
#include "desktop/handlers.h"
#include "engine/form/error_codes.h"
#include "engine/job/creation_error.h"
#include "engine/job/job_dialogs.h"
#include "engine/job/job_printer.h"
#include "engine/job/job_table.h"
#include "engine/job/settings.h"
#include "engine/recording/recorded_job.h"
#include "include/oxrapi101.h"
#include "platform/files.h"

namespace ox::controls {

namespace {

using enum PrintingError;

// Gives back a reference to one of its arguments, so both must outlive the use.
const QString& firstOf(const QString& name, const QString& other) {
    return name.isEmpty() ? other : name;
}

}  // namespace

// createJob() gets the handle; prepareJob() sets the job up and starts the document. The first
// error ends both. A job that exists by then is closed here, so neither helper has to clean up,
// and after a failed Start the host finds no job open.
std::int32_t PrintingControl::start() {
    if (job) return fail(kAlreadyStarted);
    fileIsMissing_ = false;  // an End from now on is not for that document
    // A dialog in prepareJob() lets the host run, and it may delete the control, and this object
    // with it.
    const QPointer<QObject> control(&members.control());
    const std::int32_t error = resultOf([this] {
        const std::int32_t refused = createJob();
        return refused ? refused : prepareJob();
    });
    // The control is gone: only the local error may be touched from here.
    if (!control) return error;
    if (!error) return members.done();
    if (job) closeAnyJob(std::exchange(job, 0));
    // A script that goes on all the same would take it for its own.
    document = "";
    return error;
}

std::int32_t PrintingControl::createJob() {
    // Fixed for the whole job: taking the document and closing go by kind_, not by what the host
    // sets later.
    kind_ = outputKind();
    if (kind_ == OutputKind::kWindow && !winHdc) return fail(kNoWindow);
    const bool drawsOnWindow =
        kind_ == OutputKind::kWindow || kind_ == OutputKind::kSpool || kind_ == OutputKind::kPdf;
    // Picture files are named when the job is created, a printer's file only in startDocument().
    const std::string output =
        isImageKind(kind_) ? path(firstOf(settings.OutFileName, settings.ImageFileName)) : "";
    JobRequest request{
        settings.OutDevice,   0,     prnHdc, drawsOnWindow ? winHdc : 0, settings.ImageWidth,
        settings.ImageHeight, output};
    // A PDF that is measured with a device wants a window beside it.
    if (kind_ == OutputKind::kPdf && prnHdc && !winHdc) request.windowDc = kDesktopDc;
    request.opensPagesOnPuts = false;
    const std::int32_t handle = createAnyJob(request);
    if (handle <= 0) return fail(creationError(openErrorOfThread()));
    job = handle;
    return kOk;
}

// Runs on a job that exists but has not started: fonts and options first, then form, drawing and
// printer, and startDocument() last. Each error returns at once and leaves the closing to start().
std::int32_t PrintingControl::prepareJob() {
    if (kind_ == OutputKind::kReport || kind_ == OutputKind::kPdf) {
        QString refused;
        if (const std::int32_t result = options.handOverFonts(job, refused)) {
            // fail() gets the face as its detail here, so the engine's number is kept in
            // lastDllError.
            lastDllError = result;
            return fail(kNoFontFile, refused);
        }
        options.handOverPdf(job);
    }
    handOverOptions();
    if (!settings.FormName.isEmpty()) {
        if (const std::int32_t result = loadForm(settings)) {
            lastDllError = result;
            PrintingError error{};
            // formError() translates the results it knows; any other goes to the host as the
            // engine's own number, without a description.
            return formError(result, error) ? fail(error) : members.fail(result, {});
        }
    }
    applyDrawing();
    if (kind_ != OutputKind::kPdf && settings.PrintMode != 0)
        oxSetLong(job, SetLongKey::kPrintMode, settings.PrintMode);
    if (const std::int32_t error = setUpPrinter()) return error;
    oxSetLong(job, SetLongKey::kOverflow, settings.CharOverFlow);
    oxSetString(job, SetStringKey::kOverflow, encoded(settings.NumOverFlow).c_str());
    oxSetString(job, SetStringKey::kCellSeparator, encoded(settings.GridSeparator).c_str());
    oxSetString(job, SetStringKey::kPictureFolder, path(settings.ImagePath).c_str());
    if (!settings.DocumentDataType.isEmpty())
        oxSetString(job, SetStringKey::kPrintDataType, encoded(settings.DocumentDataType).c_str());
    return startDocument();
}

// In this order; what the engine does not take stays as it is there.
void PrintingControl::handOverOptions() {
    oxSetLong(job, SetLongKey::kJpegQuality, settings.JpegQuality);
    oxSetLong(job, SetLongKey::kJpegProgressive, settings.JpegProgressive);
    oxSetLong(job, SetLongKey::kTiffPlain, settings.TiffCompression);
    // Goes over only if the host has set it; the two QR corrections below start with 0 and so
    // always go.
    options.handOverNumber(job, SetLongKey::kOriginMode);
    if (!settings.TempPathName.isEmpty())
        oxSetString(job, SetStringKey::kXpsFolder, path(settings.TempPathName).c_str());
    if (!settings.XpsDriverName.isEmpty())
        oxSetString(job, SetStringKey::kXpsDriver, encoded(settings.XpsDriverName).c_str());
    options.handOverKeys(job);
    options.handOverEras(job);
    options.handOverNumber(job, SetLongKey::kQrCorrection);
    options.handOverNumber(job, SetLongKey::kMicroQrCorrection);
    options.handOverText(job, SetStringKey::kSubstituteFonts);
    options.handOverText(job, SetStringKey::kExternalChars);
    if (!settings.FormPath.isEmpty())
        oxSetString(job, SetStringKey::kFormFolder, path(settings.FormPath).c_str());
}

// The job keeps these for every page and beside those of the form's objects.
void PrintingControl::applyDrawing() {
    const PrintingSettings& s = settings;
    const std::pair<std::int32_t, std::int32_t> numbers[] = {
        {SetLongKey::kOutline, s.OutLine},     {SetLongKey::kColourMode, s.ColorMode},
        {SetLongKey::kBackMode, s.BackMode},   {SetLongKey::kBackColour, s.BkColor},
        {SetLongKey::kForeColour, s.FrColor},  {SetLongKey::kLineWidth, s.LineWidth},
        {SetLongKey::kLineStyle, s.LineStyle}, {SetLongKey::kFill, s.FillPattern},
    };
    for (const auto& [setting, value] : numbers) oxSetLong(job, setting, value);
    oxSetFont(job, encoded(s.FontName).c_str(), s.FontSize, s.FontItalic, s.FontBold, s.FontScale,
              s.FontAngle);
}

std::int32_t PrintingControl::setUpPrinter() {
    // The values of SetPrinter, 0 to 3. This kFormPaper hides the error of the same name, hence
    // PrintingError::kFormPaper below.
    enum SetUp { kAsItIs, kFormPaper, kDialog, kSettings };
    if (kind_ != OutputKind::kPrinter && kind_ != OutputKind::kReport &&
        kind_ != OutputKind::kSpool && kind_ != OutputKind::kXps)
        return kOk;
    switch (settings.SetPrinter) {
        case kFormPaper:
            if (settings.FormName.isEmpty()) return fail(kNoFormName);
            return applyFormPaper() ? fail(PrintingError::kFormPaper) : kOk;
        case kDialog:
            return kind_ == OutputKind::kPrinter ? askForPrinter() : kOk;
        case kSettings: {
            const std::int32_t result = sendPrinterSettings(path(settings.PrinterDevMode));
            return result ? fail(kPrinterSettings, result) : kOk;
        }
        // Also for values outside the list. With a prnHdc the host brings its own device, so no
        // name is set.
        default:
            // The printer opens with the document, by its name.
            if (kind_ == OutputKind::kPrinter && !prnHdc)
                namePrinter(*findJob(job), encoded(settings.PrinterName));
            return kOk;
    }
}

// Asks the job for orientation, paper, height and width and sends them as one text in that order.
// Orientation 2, paper 9, height 2970 and width 2100 become "2,9,2100,2970", since kAcross swaps
// the last two.
std::int32_t PrintingControl::applyFormPaper() {
    constexpr std::int32_t kAcross = 2;
    std::int32_t values[4] = {};
    constexpr std::int32_t kQuestions[] = {OX_GET_ORIENTATION, OX_GET_PAPER, OX_GET_HEIGHT,
                                           OX_GET_WIDTH};
    // Negative means failure. The caller reports only kFormPaper, so the number itself is kept in
    // lastDllError.
    for (std::size_t i = 0; i < std::size(values); ++i)
        if ((values[i] = oxGetLong(job, kQuestions[i])) < 0) return lastDllError = values[i];
    if (values[0] == kAcross) std::swap(values[2], values[3]);
    std::string text = std::to_string(values[0]);
    for (const std::int32_t value : {values[1], values[2], values[3]})
        text.append(",").append(std::to_string(value));
    const std::int32_t result = sendPrinterSettings(text);
    if (result) lastDllError = result;
    return result;
}

std::int32_t PrintingControl::sendPrinterSettings(const std::string& text) const {
    return oxSetDevMode(job, settings.Temporary == 1, encoded(settings.PrinterName).c_str(),
                        text.c_str());
}

std::int32_t PrintingControl::askForPrinter() {
    installDesktopHandlers();
    const auto page = [](int number) { return static_cast<std::uint16_t>(number); };
    PrintQuestion question;
    question.printer = encoded(settings.PrinterName);
    question.lowestPage = page(settings.MinPage);
    question.highestPage = page(settings.MaxPage);
    // The range offered at first is pulled into the allowed one: FromPage 0 with MinPage 1 becomes
    // 1, ToPage 99 with MaxPage 10 becomes 10.
    question.fromPage = page(std::max(settings.FromPage, settings.MinPage));
    question.toPage = page(std::min(settings.ToPage, settings.MaxPage));
    question.copies = page(settings.Copies);
    question.collate = settings.Collate == 1;
    question.pageNumbers = settings.AllowSelection != 0;
    PrintAnswer answer;
    // The host may delete it while the dialog is open.
    const QPointer<QObject> control(&members.control());
    const std::int32_t result = ox::askForPrinter(*findJob(job), question, answer);
    // Returns the bare number, because fail() would record the error in an object that no longer
    // exists.
    if (!control) return errorNumberOf(kCancelled);
    if (result == kDialogCancelled) return fail(kCancelled);
    if (result) return fail(kPrintDialog, result);
    // Reached only with an answer; a cancelled or failed dialog leaves the settings as they were.
    settings.PrinterName = decoded(answer.printer);
    settings.FromPage = answer.fromPage;
    settings.ToPage = answer.toPage;
    settings.Copies = answer.copies;
    settings.Collate = answer.collate;
    return kOk;
}

std::int32_t PrintingControl::startDocument() {
    // Only a printer prints into a file of its own; pictures know theirs already.
    const std::string output = kind_ == OutputKind::kPrinter ? path(settings.OutFileName) : "";
    const std::int32_t result = oxStartDoc(job, marked(settings.DocName).c_str(), output.c_str());
    if (result == kNoPrinterDc) return fail(kPrinterContext, result);
    // The result only says that the start failed; the system's own error number is asked for while
    // the job still exists.
    if (result == kStartDocFailed) return fail(kStartDocument, oxGetLong(job, kSystemError));
    if (result) return failDrawing(kStartDocument, result);
    // No name was given, so the host can now read which printer the job uses.
    if (kind_ == OutputKind::kPrinter && settings.PrinterName.isEmpty())
        settings.PrinterName = decoded(printerOf(*findJob(job)));
    return kOk;
}

std::int32_t PrintingControl::endPage() {
    if (!job) return fail(kNotStarted);
    // Belongs to the page that ends now, so it goes over before oxEndPage(). It is cleared whether
    // the page ends well or not.
    oxSetStringW(job, SetStringKey::kBookmark, wide(bookMark));
    bookMark.clear();
    const std::int32_t result = oxEndPage(job);
    pageFile_ = documentPath();
    if (!result) return members.done();
    return fail(pageError(result),
                result == kEndPageFailed ? oxGetLong(job, kSystemError) : result);
}

// A file that cannot be written may be asked for again, by another name. No job waits for that: the
// host may go on with the next document.
std::int32_t PrintingControl::end(bool isAborted) {
    // No job is fine while a document waits for its file. If OutFileName cannot be opened, the
    // first End returns kOpenFile with the job closed; the host sets another name, and the second
    // End skips the block below and only writes.
    if (!job && !fileIsMissing_) return fail(kNotStarted);
    std::int32_t failure = kOk;
    if (job) {
        options.endDocument();
        // Whatever comes of this one: the document before it is another customer's.
        if (!isAborted && isFileKind(kind_)) document = "";
        const std::int32_t result = isAborted ? oxAbortDoc(job) : oxEndDoc(job);
        if (result) failure = fail(isAborted ? kAbort : kEndDocument, result);
        if (result && !isAborted) oxAbortDoc(job);  // nobody gets half a document
        // Before closeJob(), because the bytes are asked from the job.
        if (!result && !isAborted) failure = resultOf([this] { return takeDocument(); });
        const std::int32_t closed = closeJob();
        // A positive result is the number of a spool job, not an error. An earlier failure is the
        // one to report.
        if (closed < 0 && !failure) failure = fail(kEndDocument, closed);
        options.forgetFonts();
    }
    // A failed write returns with fileIsMissing_ still true, which lets the next End try again. An
    // abort gives the file up instead.
    if (fileIsMissing_ && !isAborted)
        if (const std::int32_t error = resultOf([this] { return writeDocument(); })) return error;
    fileIsMissing_ = false;
    return failure ? failure : members.done();
}

// A job that failed leaves the file as it is.
std::int32_t PrintingControl::takeDocument() {
    if (!isFileKind(kind_)) return kOk;
    const std::int32_t size = oxGetLong(job, OX_GET_DOCUMENT_SIZE);
    // Nothing to take: document stays empty, as end() left it, and no file is written.
    if (size <= 0) return kOk;
    QByteArray finished(size, Qt::Uninitialized);
    if (const std::int32_t result = oxGetDocument(job, finished.data()))
        return fail(kEndDocument, result);
    document = std::move(finished);
    // A picture has been written with its page, unless the file was named since.
    fileIsMissing_ = isDocumentKind(kind_) || documentPath() != pageFile_;
    return kOk;
}

QString PrintingControl::documentPath() const {
    return kind_ == OutputKind::kPdf ? settings.OutFileName
                                     : firstOf(settings.OutFileName, settings.ImageFileName);
}

std::int32_t PrintingControl::writeDocument() {
    const QString name = documentPath();
    // No name is no error: the bytes are still there in document.
    if (name.isEmpty()) return kOk;
    platform::FileReplacer file(path(name), platform::FileUse::Output);
    if (!file) return fail(kOpenFile);
    const bool isWritten = file.write(document.constData(), std::size_t(document.size()));
    // commit() is reached only after a complete write; a failure of either gives kWriteFile.
    return isWritten && file.commit() ? kOk : fail(kWriteFile);
}

std::int32_t PrintingControl::closeJob() {
    // Reset first, so that a failed close does not leave the number of an earlier job; a new one
    // is set only if positive.
    if (kind_ == OutputKind::kSpool) spoolJobId = kBadHandle;
    const std::int32_t result = closeAnyJob(job);
    job = 0;
    if (kind_ == OutputKind::kSpool && result > 0) spoolJobId = result;
    return result;
}

}  // namespace ox::controls
