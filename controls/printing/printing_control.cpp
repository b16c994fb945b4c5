/*
 * Sets up and tears down one control, turns failures into error numbers with texts, and decides
 * whether a member may go on. Both kinds of fail() end in the first, which joins text and detail
 * for members; the second also stores the engine's result in lastDllError. Code that needs a job
 * asks has() before it uses job. What recordResetPoint() has recorded is what refresh() brings
 * back.
 */
#include "controls/printing/printing_control.h"

#include "controls/members/engine_text.h"
#include "controls/printing/value_texts.h"
#include "engine/form/error_codes.h"
#include "engine/recording/recorded_job.h"
#include "include/oxrapi101.h"
#include "platform/gdi.h"
#include "platform/window_surface.h"

namespace ox::controls {

using namespace Qt::StringLiterals;

PrintingControl::PrintingControl(COxrlib101Ctl& control)
    : members(control, COxrlib101Ctl::staticMetaObject, u"Oxrlib101.Oxrlib101Ctl.1"_s,
              kValueTexts) {
    members.loaded = [this] { recordResetPoint(); };
}

PrintingControl::~PrintingControl() {
    if (job) {
        oxAbortDoc(job);
        closeAnyJob(job);
    }
    // Each context is released before the window it belongs to is destroyed; the map is keyed by
    // the context.
    for (const auto& [dc, window] : windows) {
        platform::ReleaseDC(window, dc);
        platform::destroyWindowSurface(window);
    }
}

std::int32_t PrintingControl::fail(PrintingError error, const QString& detail) {
    const QString text = textOf(error);
    return members.fail(errorNumberOf(error), detail.isEmpty() ? text : text + u' ' + detail);
}

std::int32_t PrintingControl::fail(PrintingError error, std::int32_t result) {
    lastDllError = result;
    return fail(error);
}

std::int32_t PrintingControl::failDrawing(PrintingError error, std::int32_t result) {
    if (result == kFontNotEmbeddable) {
        QString face;
        askText(face, [&](std::int32_t size, char* buffer) {
            return oxGetStringEx(job, OX_STRING_FACE, size, buffer);
        });
        return fail(PrintingError::kNoFontFile, face);
    }
    // The character is told as at least four hexadecimal digits, filled with zeros: 0x41 gives
    // 0041.
    if (result == kCharacterNotEmbeddable)
        return fail(PrintingError::kRefusedCharacter,
                    u"%1"_s.arg(oxGetLong(job, OX_GET_CHARACTER), 4, 16, QChar(u'0')));
    return fail(error, result);
}

bool PrintingControl::has(Needs needs) {
    // Design mode comes first and is not told as a failure. The other tests follow the order of
    // Needs, so a member that needs a field hears of a missing job first.
    if (members.designMode())
        members.done(kNothingDone);
    else if (needs >= Needs::kJob && !job)
        fail(PrintingError::kNotStarted);
    else if (needs >= Needs::kForm && settings.FormName.isEmpty())
        fail(PrintingError::kNoFormName);
    else if (needs >= Needs::kField && settings.FieldName.isEmpty())
        fail(PrintingError::kNoFieldName);
    else
        return true;
    return false;
}

void PrintingControl::recordResetPoint() {
    if (!resetPoint_ && !members.designMode()) resetPoint_ = settings;
}

std::int32_t PrintingControl::refresh() {
    // If nothing was recorded before, the present settings become the reset point and the restore
    // below changes nothing.
    recordResetPoint();
    if (job) closeAnyJob(job);
    job = 0;
    fileIsMissing_ = false;
    lastDllError = winHdc = prnHdc = jobId = spoolJobId = 0;
    barcode.clear();
    if (resetPoint_) settings = *resetPoint_;
    return members.done();
}

}  // namespace ox::controls
