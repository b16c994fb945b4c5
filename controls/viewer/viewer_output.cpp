// Printing and saving.
#include <algorithm>

#include <QPointer>
#include <QScopeGuard>
#include <QTimer>

#include "controls/members/engine_text.h"
#include "controls/viewer/field_table.h"
#include "controls/viewer/viewer.h"
#include "engine/form/error_codes.h"
#include "platform/files.h"

namespace ox::controls {

OutputResult Viewer::output(OutputKind target, bool asksForPrinter) {
    // A print dialog runs its own event loop, so the host can ask for output while one is under
    // way. That second call is refused.
    if (isOutputRunning_) return {{ViewerError::kCreateJob, 0, {}}, {}, {}};
    // At least 1, as std::clamp needs a low bound that is not above the high one.
    const int pages = std::max(open_.pageCount(), 1);
    // Page and MinPage are corrected in the settings themselves, MaxPage only in the request. With
    // 12 pages, a MaxPage of -1 or 20 prints up to 12, and 0 becomes 1.
    settings.Page = std::clamp(settings.Page, 1, pages);
    settings.MinPage = std::clamp(settings.MinPage, 1, pages);
    DocumentOutputRequest request;
    request.document = open_.document;
    request.target = target;
    request.asksForPrinter = asksForPrinter;
    request.firstPage = settings.MinPage;
    request.lastPage = settings.MaxPage == -1 ? pages : std::clamp(settings.MaxPage, 1, pages);
    request.copies = settings.Copies;
    request.scale = printScale_;
    request.offsetX = settings.LeftMargin;
    request.offsetY = settings.TopMargin;
    request.documentName = settings.DocName;
    request.printerName = settings.PrinterName;
    request.printerSettings = settings.PrinterDevMode;
    request.texts = textOptions_;
    request.numbers = numberOptions_;
    request.fonts = fonts_;
    // What the user types while a dialog is open is not printed half.
    const auto kept = std::make_shared<InputFields>(fields());
    // Both callbacks share one copy of the fields, which lives as long as either of them.
    request.fillFields = [kept](Job& job, const PlayedLabel& label) { kept->fill(job, label); };
    request.fillPage = [kept](Job& job, std::int32_t page) { kept->fillBookmark(job, page); };
    isOutputRunning_ = true;
    const QPointer<Viewer> viewer(this);
    const auto done = qScopeGuard([&] {
        if (viewer) isOutputRunning_ = false;
    });
    OutputResult result = outputDocument(request);
    if (!viewer) return result;
    // Runs after this call has returned and the guard has cleared isOutputRunning_; before that
    // runWaiting would give up at once. With the viewer as its context the timer ends with it.
    QTimer::singleShot(0, this, [this] { runWaiting(false); });
    return result;
}

std::int32_t Viewer::print(bool asksForPrinter, bool hasWaited) {
    std::int32_t result = 0;
    if (!isReady(asksForPrinter ? &Requests::printDialog : &Requests::print, hasWaited, result))
        return result;
    if (const PlayEnd missed = missedData()) return fail(missed);
    closeField();
    // The focus went to the window, and the host may have named a file that is missing.
    if (!open_.document) return fail(missing(settings.FileName));
    const QPointer<Viewer> viewer(this);  // the host may delete it while the dialog is open
    const OutputResult printed = output(OutputKind::kPrinter, asksForPrinter);
    // The result is a local, so its error can still be returned when the viewer is gone.
    if (!viewer) return static_cast<std::int32_t>(printed.end.error);
    if (!printed.printer.isEmpty()) settings.PrinterName = printed.printer;
    return fail(printed.end);
}

// Makes the bytes for saveFile and documentData. It cannot wait, so a download under way counts as
// a failure. Reports are written from the document with the present field values and the password;
// other kinds go through output like a print job.
OutputResult Viewer::outputFile() {
    closeField();
    if (loadNamed()) return {{ViewerError::kWriteFile, 0, {}}, {}, {}};
    if (lookForData(false) || dataState_ == State::kLoading)
        return {{ViewerError::kDownload, 0, {}}, {}, {}};
    if (PlayEnd missed = missedData()) return {std::move(missed), {}, {}};
    if (!open_.document) return {{ViewerError::kNoFileName, 0, {}}, {}, {}};
    if (open_.document->metafiles()) return {{ViewerError::kWriteFile, 0, {}}, {}, {}};
    if (outputKind() != OutputKind::kReport) return output(outputKind());
    if (open_.pageCount() < 1) return {{ViewerError::kFormat, 0, {}}, {}, {}};
    OutputResult result;
    result.end = endOfCall([&]() -> PlayEnd {
        const auto saved =
            savedDocument(*open_.document->report(), fields(), encoded(settings.Password));
        if (!saved) return {ViewerError::kWriteFile, 0, {}};
        // QByteArray copies the bytes, which it must, as the saved ones end with the lambda.
        result.bytes = {reinterpret_cast<const char*>(saved->data()), std::ssize(*saved)};
        return {};
    });
    return result;
}

std::int32_t Viewer::saveFile() {
    if (members.designMode()) return members.done(kNothingDone);
    if (outputKind() == OutputKind::kNone) return members.done();
    if (settings.SaveFileName.isEmpty()) return fail(ViewerError::kWriteFile);
    const QPointer<Viewer> viewer(this);
    const OutputResult saved = outputFile();
    if (!viewer) return static_cast<std::int32_t>(saved.end.error);
    keep(saved.end);
    if (saved.end.error == ViewerError::kNoFontFile || saved.end.engineCode == kFontNotEmbeddable)
        return fail(ViewerError::kNoFontFile, saved.end.detail);
    const auto* const bytes = reinterpret_cast<const std::uint8_t*>(saved.bytes.constData());
    // With no bytes, whatever else went wrong becomes kWriteFile; the font errors were told apart
    // above.
    if (saved.bytes.isEmpty() ||
        !platform::replaceFile(path(settings.SaveFileName),
                               {bytes, static_cast<std::size_t>(saved.bytes.size())},
                               platform::FileUse::Output))
        return fail(ViewerError::kWriteFile);
    // The file is whole but for that character.
    if (saved.end) return fail(saved.end);
    return members.done();
}

QByteArray Viewer::documentData() {
    if (members.designMode() || outputKind() == OutputKind::kNone) {
        members.done();
        return {};
    }
    const QPointer<Viewer> viewer(this);
    OutputResult made = outputFile();
    if (!viewer) return {};
    // The host learns that there are no bytes, not which step failed. An error that left bytes
    // behind counts as success here, whereas saveFile returns it.
    if (made.bytes.isEmpty())
        fail(ViewerError::kNoDocumentData);
    else
        members.done();
    // A member of a local is not moved by a plain return, hence std::move.
    return std::move(made.bytes);
}

}  // namespace ox::controls
