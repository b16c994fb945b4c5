/*
 * Wires the parts of the viewer's window together and carries out calls of the host. Puts store a
 * value and bring the window in line with it, those of layout and lock after closing the open
 * field. Page count and keys go through loadNamed first and then ask `open_`, which may be another
 * document than the one `shown_` has in the window. Results leave through `members`, and `fail`
 * also notes errors for LastDllError.
 */
#include "controls/viewer/viewer.h"

#include <algorithm>
#include <cstdlib>

#include <QApplication>
#include <QFileDialog>

#include "controls/members/engine_text.h"
#include "controls/viewer/value_texts.h"
#include "desktop/double_click.h"
#include "engine/job/settings.h"
#include "engine/pdf/pdf_settings.h"

namespace ox::controls {

namespace {

constexpr auto kException = static_cast<std::int32_t>(0x80020009);

}  // namespace

// `display_` takes a reference to `settings`, so `settings` has to stay declared before it in the
// class.
Viewer::Viewer(COxrvw101Ctrl& window)
    : members(window, COxrvw101Ctrl::staticMetaObject,
              QStringLiteral("Oxrvw101Ctrl.Oxrvw101Ctrl.1"), kViewerValueTexts),
      window_(window),
      display_(window, settings, *this),
      toolBar_(&window),
      editor_(window) {
    connect(&display_, &PageDisplay::aboutToScroll, this, &Viewer::closeField);
    connect(&display_, &PageDisplay::scrolled, this, &Viewer::followScroll);
    connect(&toolBar_, &ToolBar::pressed, this, &Viewer::runCommand);
    connect(&toolBar_, &ToolBar::resized, this, &Viewer::refresh);
    connect(&editor_, &FieldEditor::nextWanted, this, &Viewer::openNextField);
    toolBar_.hide();
    guardDoubleClicks();
}

Viewer::~Viewer() {
    // Questions of a file dialog stand on the stack. They end with it, and it stays until the call
    // that opened it has returned.
    for (QFileDialog* const dialog :
         window_.findChildren<QFileDialog*>(QString(), Qt::FindDirectChildrenOnly)) {
        // Inner questions end before their dialog. Without a parent, the dialog is no longer
        // deleted as a child of the window, which would hit an object on the stack.
        for (QDialog* const question : dialog->findChildren<QDialog*>()) question->reject();
        dialog->reject();
        dialog->setParent(nullptr);
    }
    // A dialog that asks how to print has nothing to print any more.
    auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
    if (isOutputRunning_ && dialog) dialog->reject();
}

std::int32_t Viewer::fail(ViewerError error, const QString& detail) {
    return fail(PlayEnd{error, 0, detail});
}

std::int32_t Viewer::fail(const PlayEnd& end) {
    const auto code = static_cast<std::int32_t>(end.error);
    // Noted before the host is told, since the host may then delete the viewer.
    keep(end);
    // Cancelling is the user's choice and no fault.
    if (!end || end.error == ViewerError::kPrintCancelled) return members.done(code);
    const QString text = textOf(end.error);
    return members.fail(code, end.detail.isEmpty() ? text : text + u' ' + end.detail);
}

// An engine code wins over the viewer's own error. An error that isKept turns down, such as
// kPassword, leaves the earlier LastDllError standing.
void Viewer::keep(const PlayEnd& end) {
    if (end.engineCode)
        lastDllError = end.engineCode;
    else if (isKept(end.error))
        lastDllError = static_cast<std::int32_t>(end.error);
}

std::int32_t Viewer::putScale(int scale) {
    // 0 passes as a special value: `zoom` gets 0 while printing uses 100. With 150 both get 150,
    // and 20 is refused before anything but LastDllError changes.
    if (scale != 0 && (scale < 25 || scale > 1000)) {
        lastDllError = static_cast<std::int32_t>(ViewerError::kScale);
        return members.fail(kException, textOf(ViewerError::kScale));
    }
    printScale_ = scale == 0 ? 100 : scale;
    zoom(scale);
    return members.done();
}

std::int32_t Viewer::putLayout(int layout) {
    if (layout < 0 || layout > 2) return fail(ViewerError::kLayoutTypes);
    // What was typed is stored while the old layout still stands.
    closeField();
    settings.LayoutTypes = layout;
    refresh();
    display_.scrollToPage(display_.page());
    return members.done();
}

std::int32_t Viewer::putLocked(int locked) {
    if (!members.designMode()) closeField();
    settings.Locked = locked;
    window_.update();
    return members.done();
}

std::int32_t Viewer::pageCount() {
    if (members.designMode()) return members.done(kNothingDone), 0;
    if (const std::int32_t error = loadNamed()) return error;
    if (!open_.document) return fail(missing(settings.FileName));
    return open_.pageCount() < 1 ? fail(ViewerError::kDownload) : open_.pageCount();
}

QString Viewer::key(int index) {
    if (members.designMode()) return members.done(kNothingDone), QString();
    // Checked before loadNamed, so a wrong index does not set off loading.
    if (index < 1 || index > 5) return fail(ViewerError::kKeyIndex), QString();
    if (loadNamed()) return {};
    if (!open_.document) return fail(missing(settings.FileName)), QString();
    if (open_.pageCount() < 1) return fail(ViewerError::kFormat), QString();
    members.done();
    return decoded(std::string(open_.document->key(index)));
}

std::int32_t Viewer::goToPage(int page) {
    const int count = open_.pageCount();
    if (count < 1 || members.designMode()) return members.done();
    settings.Page = std::clamp(page, 1, count);
    const bool isShown = shown_.document == open_.document && display_.page() == settings.Page;
    // With 10 pages and page 10 shown, 15 is clamped to 10 and nothing is shown again, but asking
    // for 10 itself shows the page anew.
    return isShown && page != settings.Page ? members.done() : showPage();
}

std::int32_t Viewer::setParameter(int key, const QString& text) {
    struct NumberRule {
        int key;
        int low;
        int high;
    };
    constexpr NumberRule kNumbers[] = {
        {SetLongKey::kJpegQuality, 1, 100}, {SetLongKey::kJpegProgressive, 0, 1},
        {SetLongKey::kTiffPlain, 0, 1},     {PdfSetting::kRevision, 2, 3},
        {PdfSetting::kMayPrint, 0, 1},      {PdfSetting::kMayChange, 0, 1},
        {PdfSetting::kMayCopy, 0, 1},       {PdfSetting::kMayAnnotate, 0, 1}};
    const std::string bytes = encoded(text);
    for (const NumberRule& rule : kNumbers) {
        if (rule.key != key) continue;
        // strtol stops at the first character that does not belong to the number, so "80%" gives
        // 80. Text without a number gives 0, which a rule from 1 to 100 refuses.
        const long value = std::strtol(bytes.c_str(), nullptr, 10);
        if (value < rule.low || value > rule.high) return fail(ViewerError::kParameter);
        numberOptions_[key] = static_cast<std::int32_t>(value);
        return members.done();
    }
    // The keys from kOwnerPassword to kTrapped count as one range, so a constant placed between
    // them becomes a text key.
    const bool isText = (key >= PdfSetting::kOwnerPassword && key <= PdfSetting::kTrapped) ||
                        key == SetStringKey::kXpsFolder || key == SetStringKey::kXpsDriver;
    // Passwords are judged as UTF-16, other texts by the length of their encoded bytes.
    const bool fits = PdfSetting::isPassword(key) ? canBePassword<char16_t>(text.toStdU16String())
                                                  : bytes.size() <= 256;
    if (!isText || !fits) return fail(ViewerError::kParameter);
    // kNotSet takes the entry out of the map instead of storing a text.
    if (text == kNotSet)
        textOptions_.erase(key);
    else
        textOptions_[key] = text;
    return members.done();
}

std::int32_t Viewer::embedFont(const QString& name) {
    constexpr std::size_t kMostFonts = 500;
    // The limit comes before the search, so with 500 names a repeated one fails too. Below that a
    // repeat succeeds and adds nothing.
    if (fonts_.size() >= kMostFonts) return fail(ViewerError::kNoFontFile);
    if (std::find(fonts_.begin(), fonts_.end(), name) == fonts_.end()) fonts_.push_back(name);
    return members.done();
}

}  // namespace ox::controls
