/*
 * Keeps the state of the open form and carries out commands on it through the editing library. A
 * new or opened form comes in through takeForm, which replaces all state before it sends signals.
 * Changes of objects run through edit or takeStep, which read the selection back and mark the form
 * as modified. Whatever the library needs for drawing goes to it in pushView, so a changed value
 * has no effect there until that is called. Commands that could lose work first commit pending
 * input and then ask, and saving holds a ChangeLock while the file is compared and written.
 */
#include "designer/document/document.h"

#include <fcntl.h>

#include <QFile>
#include <QFileInfo>
#include <algorithm>

#include "designer-engine/document_pages.h"
#include "designer/document/change_lock.h"
#include "designer/document/form_opening.h"
#include "designer/document/new_form.h"
#include "designer/document/next_object_look.h"
#include "designer/document/selection_reader.h"
#include "designer/document/setting_keys.h"
#include "designer/document/text_bytes.h"
#include "include/oxedit101.h"
#include "platform/files.h"

namespace designer {
namespace {

using Icon = Questions::Icon;
using PasswordAnswer = Questions::PasswordAnswer;

// The form as it was before it is saved in the newest version: "name.old.oxf" or, when there is
// one, "name.old2.oxf" and so on.
bool keepOldForm(const QFileInfo& file) {
    // For "order.v2.oxf" the stem ends in "order.v2.old", so the names tried are
    // "order.v2.old.oxf", "order.v2.old2.oxf", "order.v2.old3.oxf" and so on.
    const QString stem = file.path() + "/" + file.completeBaseName() + ".old";
    QString path = stem + ".oxf";
    for (int i = 2;; ++i) {
        // Made at once: a colleague's designer may look for a name too.
        const platform::File made(::open(QFile::encodeName(path).constData(),
                                         O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, 0666));
        // O_EXCL lets open() succeed only if the name was free. A name that is taken leads to the
        // next number; any other error, such as a folder without write permission, would come back
        // for every name and ends the search.
        if (made) break;
        if (errno != EEXIST) return false;
        path = stem + QString::number(i) + ".oxf";
    }
    if (platform::copyFile(file.filePath().toStdString(), path.toStdString())) return true;
    // Removes the file made to hold the name, so that no empty or partial one passes for the old
    // form.
    QFile::remove(path);
    return false;
}

}  // namespace

Document::Document(Settings& settings, Questions& questions, QObject* parent)
    : QObject(parent),
      settings_(settings),
      questions_(questions),
      recentFiles_(settings, keys::kGlbLastFiles) {}

Document::~Document() = default;

bool Document::start() {
    const QString folder = settings_.workFolder();
    if (!folder.isEmpty()) deleteAbandonedWorkFiles(folder, settings_.get(keys::kWorkFileName));
    // Has to be settled before newForm, since takeForm looks at mode_. Values other than 1 and 2
    // leave form design. A first form of variable length brings the mode back to form design even
    // if 1 or 2 was stored.
    const std::int32_t mode = settings_.get(keys::kOxlibFlag);
    if (printsOnly())
        mode_ = Mode::kReportPrinting;
    else if (mode == 1 || mode == 2)
        mode_ = static_cast<Mode>(mode);
    settings_.set(keys::kColorMode, true);
    if (!newForm(settings_.get(keys::kStaticForm) == 0 && !printsOnly() ? FormKind::kVariable
                                                                        : FormKind::kFixed))
        return false;
    // Comes after newForm because takeForm fills fonts_, which this uses, and drops the effects of
    // the record.
    loadNextObjectLook(settings_, fonts_, record_);
    dropEffects(record_);
    return true;
}

bool Document::keepSettings() {
    storeNextObjectLook(record_, fonts_, settings_);
    return settings_.save();
}

bool Document::printsOnly() const {
    return settings_.get(keys::kPrintSenyouMode) == 1;
}

bool Document::commitPending() {
    // What is committed may itself save, turn or ask.
    if (!commitPending_ || committing_) return true;
    // The flag makes a nested call return true at once, so a save started by the commit goes
    // through instead of committing again without end.
    committing_ = true;
    const bool accepted = commitPending_();
    committing_ = false;
    return accepted;
}

// ---- The form

// All of the state is new before anybody is told.
void Document::takeForm(EngineForm form, const FormOrigin& origin) {
    // Worked out before mode_ changes, because the answer is needed again for the signal at the
    // end.
    const bool designs = origin.designs && mode_ != Mode::kFormDesign;
    // Both forms have to exist here: the old one goes with the next assignment. For the first form
    // the old handle is 0.
    printer_.passOn(handle(), form.handle());
    form_ = std::move(form);
    kind_ = form_->kind();
    fileInfo_ = form_->readFileInfo();
    path_ = origin.path;
    fileContent_ = origin.content;
    fileReadOnly_ = origin.readOnly;
    oldForm_ = origin.oldForm;
    passwordNumber_ = origin.passwordNumber;
    // A form opened without an answer to the password is shown but counts as read-only; setMode
    // asks again before form design.
    passwordGiven_ = origin.password != PasswordAnswer::kCancelled;
    lockedByPassword_ = origin.password == PasswordAnswer::kReadOnly;
    if (designs) {
        mode_ = Mode::kFormDesign;
        settings_.set(keys::kOxlibFlag, 0);
    }
    // Cleared now, but told only at the end, when listeners can read the new form.
    const bool wasModified = std::exchange(modified_, false);
    zoom_ = 100;
    undoSize_ = settings_.get(keys::kUndoBufferSize);
    selection_ = {};
    pageEdited_ = false;
    // Nothing is selected in the new form. The rest of the record stays as the look of the next
    // object.
    record_.kind = ObjectKind::kNone;
    dropEffects(record_);
    readPage();
    keepForNewForms(pageSettings_, settings_);

    // A printer that is already open is kept for the next form. This follows readPage, whose
    // settings it uses, and precedes pushView, which hands on the printer's context and
    // resolution.
    if (printer_.dc() == 0) printer_.openDefault(handle(), pageSettings_.landscape);
    printer_.fit(handle(), pageSettings_);
    pushView();
    if (!fonts_.read(handle())) tell(QStringLiteral("フォントの取得に失敗しました。"));
    if (mode_ == Mode::kReportPrinting) blyAllocFieldMemory(handle());

    Q_EMIT formReplaced();
    if (designs) Q_EMIT modeChanged();  // who redraws at it has the new form by now
    Q_EMIT editabilityChanged();
    if (wasModified) Q_EMIT modifiedChanged();
}

bool Document::newForm(FormKind kind) {
    // At the start there is no form yet and so nothing to ask about.
    if (form_ && !mayDiscard()) return false;
    auto form = makeForm(kind, handle(), settings_, questions_);
    if (!form) return false;
    form->show({}, {}, newFileInfo(settings_));
    form->putPage(newPage(kind, settings_));
    settings_.set(keys::kStaticForm, kind == FormKind::kFixed ? 1 : 0);
    FormOrigin origin;
    // Makes takeForm switch to form design, the only mode for a form of variable length.
    origin.designs = kind == FormKind::kVariable;
    takeForm(std::move(*form), origin);
    return true;
}

bool Document::openForm(const QString& path) {
    if (path.isEmpty() || !mayDiscard()) return false;
    // The old form is still untouched here, and still modified if the user chose not to save it,
    // so a file that fails to open costs nothing.
    auto opened = openFormFile(path, mode_, handle(), settings_, questions_);
    if (!opened) return false;
    takeForm(std::move(opened->form), opened->origin);
    return true;
}

bool Document::mayDiscard() {
    // Committing comes first since it may itself modify the form, which the later questions have
    // to know. The first refusal stops the rest.
    return commitPending() && mayDiscardReportData() && offerToSave();
}

bool Document::offerToSave() {
    // Changes to a read-only form are not asked about.
    if (!modified_ || isReadOnly() || questions_.mayLoseWork) return true;
    switch (questions_.ask(QStringLiteral("変更分を保存しますか。"))) {
        case Questions::Answer::kYes:
            return save();
        case Questions::Answer::kNo:
            return true;
        default:
            return false;
    }
}

void Document::setReportDataModified(bool modified) {
    if (std::exchange(reportDataModified_, modified) != modified) Q_EMIT modifiedChanged();
}

// They count as modified until they are gone: the command may still fail or be given up.
bool Document::mayDiscardReportData() {
    return !reportDataModified_ || questions_.mayLoseWork ||
           questions_.confirmLoss(QStringLiteral(
               "帳票データをテキストファイルに保存しないで終了してもよろしいですか。"));
}

bool Document::save() {
    if (!commitPending()) return false;
    // A read-only form, or one without a file, goes on to ask for a name instead.
    if (!path_.isEmpty() && !isReadOnly()) return write(path_);
    const auto path = questions_.askSavePath(path_);
    return path && saveAs(*path);
}

bool Document::saveAs(const QString& path) {
    if (!commitPending()) return false;
    // The absolute path is what gets compared with path_ and kept there, so it must not depend on
    // the current folder.
    return write(QFileInfo(path).absoluteFilePath());
}

// Somebody else may have saved the form since it was opened or saved here. From the look at it to
// the end of writing nobody else saves it; while the user thinks, others may.
std::unique_ptr<ChangeLock> Document::lockToReplace(const QString& path) {
    // The mark of the content that the user agrees to replace. If the form was opened as A and the
    // file now holds B, the user is asked; after a yes this becomes B and the loop locks and looks
    // again. Still B gives the lock, a newer C asks once more.
    for (QByteArray before = fileContent_;;) {
        auto lock = std::make_unique<ChangeLock>(path);
        if (!*lock) {
            tell(QStringLiteral("他のユーザーが保存中のため、保存できません。"));
            return nullptr;
        }
        // Only the form's own file has a known earlier content to compare with.
        if (path != path_) return lock;
        const auto content = contentMark(path);
        if (!content) {
            tell(QStringLiteral("ファイルの読み込みに失敗したため、保存できません。"));
            return nullptr;
        }
        if (content->isEmpty() || *content == before) return lock;
        lock.reset();
        if (!questions_.confirmLoss(
                QStringLiteral("このフォームは、開いた後に他のユーザーが変更しています。"
                               "上書きしてもよろしいですか？")))
            return nullptr;
        before = *content;
    }
}

bool Document::write(const QString& path) {
    const BusyPointer busy(questions_);
    if (QFileInfo::exists(path) && !mayWrite(path)) {
        tell(QStringLiteral("読み取り専用のファイルには保存できません。"), Icon::kWarning);
        return false;
    }
    auto lock = lockToReplace(path);
    if (!lock) return false;
    // Saving under another name leaves the old file as it is, so no copy is needed.
    if (oldForm_ && path == path_) {
        if (!keepOldForm(QFileInfo(path))) {
            tell(QStringLiteral("旧バージョンのファイルを残せないため、保存できません。"));
            return false;
        }
        // Cleared before writing: if that fails, the next attempt does not make a second copy.
        oldForm_ = false;
    }
    unselect();
    Q_EMIT saving(path);
    std::int32_t result = 0;
    const bool pageEdited = pageEdited_;
    ox::keepingPage(handle(), [&] {
        storeFieldOrder();
        pushView();
        result = form_->write(path);
    });
    pageEdited_ = pageEdited;  // the page in memory has its old order again
    // On failure path_, the content mark and modified_ stay, so the changes still count as
    // unsaved. The lock goes with its pointer.
    if (result < 0) {
        tell(QStringLiteral("ファイルへの書き込みに失敗しました。 %1").arg(result));
        return false;
    }
    oldForm_ = false;
    path_ = path;
    // Read while the lock is still held, so it is the mark of what was written here and not of a
    // colleague's later save. If it cannot be read, the empty mark makes the next save ask.
    fileContent_ = contentMark(path).value_or(QByteArray());
    if (std::exchange(fileReadOnly_, false)) Q_EMIT editabilityChanged();
    // Let go before the signals, so that slow listeners do not keep others waiting.
    lock.reset();
    setModified(false);
    Q_EMIT fileInfoChanged();
    Q_EMIT saved(path);
    return true;
}

QString Document::folder() const {
    return path_.isEmpty() ? QString() : QFileInfo(path_).path();
}

QString Document::printedName() const {
    // A title of blanks only counts as none; "/forms/order.v2.oxf" then gives "order.v2".
    const QString title = trimBlanks(fileInfo_.title);
    return title.isEmpty() ? QFileInfo(path_).completeBaseName() : title;
}

bool Document::setFileInfo(const FileInfo& info) {
    if (isReadOnly()) return false;
    if (info == fileInfo_) return true;
    fileInfo_ = info;
    for (QString* text : {&fileInfo_.title, &fileInfo_.creator, &fileInfo_.comment,
                          &fileInfo_.lineHeadKinsoku, &fileInfo_.lineEndKinsoku})
        *text = trimBlanks(*text);
    keepForNewForms(info, settings_);
    // Hands the changed information to the library, which otherwise would go on with the old one.
    pushView();
    setModified(true);
    Q_EMIT fileInfoChanged();
    Q_EMIT objectsChanged({});
    return true;
}

bool Document::setPasswordNumber(std::int32_t number) {
    if (isReadOnly()) return false;
    passwordNumber_ = number;
    // The number reaches the form through the view options.
    pushView();
    setModified(true);
    return true;
}

void Document::setModified(bool modified) {
    if (std::exchange(modified_, modified) != modified) Q_EMIT modifiedChanged();
}

void Document::tell(const QString& message, Icon icon) {
    questions_.tell(icon, message);
}

// ---- Modes

bool Document::setMode(Mode mode) {
    if (mode == mode_) return true;
    // Pending input is committed before modified_ is looked at below, since it may change the
    // form.
    if (!commitPending() || (isVariable() && mode != Mode::kFormDesign)) return false;
    if (mode == Mode::kFormDesign) {
        if (printsOnly()) {
            questions_.tell(Icon::kWarning, kPrintsOnly);
            return false;
        }
        if (!mayDiscardReportData()) return false;
        if (!passwordGiven_) {
            // Giving up keeps the old mode. Choosing to read only enters form design, but
            // canEdit() stays false.
            const PasswordAnswer answer = askFormPassword(passwordNumber_, questions_);
            if (answer == PasswordAnswer::kCancelled) return false;
            passwordGiven_ = true;
            lockedByPassword_ = answer == PasswordAnswer::kReadOnly;
        }
    } else if (mode_ == Mode::kFormDesign && modified_) {
        tell(QStringLiteral("修正分が保存されていません。保存してから再度実行して下さい。"),
             Icon::kWarning);
        return false;
    }
    // Report printing needs memory for field contents; takeForm provides it when a form arrives in
    // that mode already.
    if (mode == Mode::kReportPrinting && mode_ == Mode::kFormDesign) blyAllocFieldMemory(handle());
    mode_ = mode;
    settings_.set(keys::kOxlibFlag, static_cast<std::int32_t>(mode));
    if (mode != Mode::kFormDesign) unselect();
    // The library has to know the new mode before the signals make anybody draw.
    pushView();
    Q_EMIT modeChanged();
    Q_EMIT editabilityChanged();
    Q_EMIT viewChanged();
    return true;
}

// ---- Editing

void Document::readSelection() {
    // Noted before the record is overwritten. When a selection ends, the next object inherits its
    // look but not its effects.
    const bool selected = record_.kind != ObjectKind::kNone;
    selection_ = form_->selection();
    designer::readSelection(handle(), record_);
    if (selected && record_.kind == ObjectKind::kNone) dropEffects(record_);
    fieldNames_.remember(record_);
}

std::int32_t Document::edit(
    const std::function<std::int32_t(std::int32_t form, bool recordUndo)>& work) {
    if (!canEdit()) return BLY_REFUSED;
    std::int32_t result = work(handle(), true);
    if (result == BLY_NO_UNDO) {
        if (!questions_.confirm(
                QStringLiteral("この操作はアンドゥを行なうことができません。よろしいですか？")))
            return BLY_REFUSED;
        // Some calls have no switch of their own.
        form_->recordUndo(false);
        // The same work runs a second time, now without undo steps, and its result replaces the
        // first. Recording is switched on again whether it succeeds or not.
        result = work(handle(), false);
        form_->recordUndo(true);
    }
    // Also after a failure, since the work may have changed the selection. Only a result of 0 or
    // more marks the form as modified.
    readSelection();
    if (result >= 0) objectsEdited();
    Q_EMIT selectionChanged();
    return result;
}

bool Document::mayChangeAlone() {
    // True says only that no group is the reason for the refusal, so a form that cannot be edited
    // gives true as well.
    if (!canEdit() || !form_->isInGroup()) return true;
    tell(QStringLiteral(
             "ｸﾞﾙｰﾌﾟ内のﾌｨｰﾙﾄﾞには実行できません。ｸﾞﾙｰﾋﾟﾝｸﾞを解除してから実行して下さい。"),
         Icon::kWarning);
    return false;
}

void Document::objectsEdited() {
    pageEdited_ = true;
    setModified(true);
    Q_EMIT objectsChanged({});
    Q_EMIT fieldsChanged();
}

bool Document::takeStep(std::int32_t (*step)(std::int32_t, std::int32_t*)) {
    if (!canEdit()) return false;
    // The selection goes even if there turns out to be no step to take, so the record is read and
    // the signal sent in both cases.
    blyObjectsUnselect(handle());
    std::int32_t kind = 0;
    const bool taken = step(handle(), &kind) >= 0;
    readSelection();
    if (taken) objectsEdited();
    Q_EMIT selectionChanged();
    return taken;
}

bool Document::undo() {
    return takeStep(blySousaUndo);
}

bool Document::redo() {
    return takeStep(blySousaRedo);
}

std::int32_t Document::select(const std::function<std::int32_t(std::int32_t form)>& work) {
    const std::int32_t result = work(handle());
    readSelection();
    Q_EMIT selectionChanged();
    return result;
}

void Document::unselect() {
    // Without a selection nothing is called, which spares listeners a needless signal.
    if (form_->selection().count > 0) select(blyObjectsUnselect);
}

void Document::setNextObject(const ObjectRecord& record) {
    if (record_.kind != ObjectKind::kNone) return;
    record_ = record;
    // The given record may come from shownRecord(), which carries the kind of the tool. Left in,
    // it would make the document believe that an object is selected.
    record_.kind = ObjectKind::kNone;
    Q_EMIT selectionChanged();
}

ObjectRecord Document::shownRecord() const {
    ObjectRecord record = record_;
    record.kind = shownKind();
    if (record_.kind == ObjectKind::kNone) {  // the next object has contents of its own
        record.words.clear();
        record.field = {};
    }
    // Fills in the copy only; record_ keeps the look for the next object.
    if (isSeveral(record.kind)) readSharedLook(handle(), record);
    return record;
}

void Document::setTool(ObjectKind tool) {
    if (std::exchange(tool_, tool) != tool) Q_EMIT toolChanged();
}

// ---- The view

void Document::setZoom(std::int32_t percent) {
    if (percent == zoom_) return;
    zoom_ = percent;
    pushView();
    Q_EMIT viewChanged();
}

void Document::setView(const CanvasView& view) {
    view_ = view;
    pushView();
}

void Document::setVisiblePart(const QRect& frame) {
    view_.frame = frame;
    // Passes on the frame alone instead of all options. view_ keeps it too, so the next pushView
    // does not bring the old one back.
    blyPutFramePoint(handle(), frame.x(), frame.y(), frame.width(), frame.height());
}

void Document::pushView() {
    // Settings and view may arrive before the first form; takeForm pushes them later.
    if (!form_) return;
    const std::int32_t dpi = settings_.get(keys::kPrinterDpi);
    ViewOptions options;
    options.mode = mode_;
    options.zoom = zoom_;
    options.snapMode = settings_.get(keys::kGridAttachMode);
    options.canvasGridColour = settings_.get(keys::kColorGrid);
    options.paperColour = settings_.get(keys::kColorPaper);
    options.fieldNames = settings_.get(keys::kFieldNameDraw);
    options.keyFields = settings_.get(keys::kKeyFieldDraw);
    options.printer = printer_.dc();
    // A setting of 600 is used as it is; 0 or less means the resolution of the printer.
    options.printerDpi = dpi > 0 ? dpi : printer_.dpi();
    options.fillNumbers = settings_.get(keys::kOverFlowNumField);
    options.cutTexts = settings_.get(keys::kOverFlowCharField);
    options.era = settings_.get(keys::kEraName);
    options.imageFolder = settings_.pictureFolder();
    options.passwordNumber = passwordNumber_;
    form_->show(view_, options, fileInfo_);
}

void Document::refreshView() {
    const std::int32_t undoSize = settings_.get(keys::kUndoBufferSize);
    if (std::exchange(undoSize_, undoSize) != undoSize)  // which drops all steps
        blyPutUndoBufferSize(handle(), undoSize);
    pushView();
    Q_EMIT settingsChanged();
    Q_EMIT viewChanged();
    Q_EMIT objectsChanged({});
}

PageSettings Document::visitedPage() const {
    PageSettings page;
    // Read from the library, because pageSettings_ still describes the current page during a
    // visit.
    form_->readPage(page);
    return page;
}

void Document::visitPages(
    std::int32_t first, std::int32_t last,
    const std::function<bool(std::int32_t page, std::int32_t result)>& visit) {
    const std::int32_t current = page_;
    const auto turn = [this](std::int32_t page) {
        // The page that is already there is not turned to, which would cost the undo steps.
        // Visiting only the current page therefore keeps them.
        const std::int32_t result = form_->page() == page ? 0 : form_->turn(page);
        form_->placePage();
        return result;
    };
    visiting_ = true;
    std::int32_t result = 0;
    ox::keepingPage(handle(), [&] {
        for (std::int32_t page = first; page <= last; ++page)
            if (!visit(page, turn(page))) break;
        // Only the result of the way back counts below; failures on the way were given to visit,
        // which decides whether to go on. page_ does not change meanwhile.
        result = turn(current);
    });
    visiting_ = false;
    if (result < 0) {
        // Another page is current now, and everybody has to know.
        tellNotTurned(result);
        pageTurned();
    } else if (selection_.count > 0 && (first != current || last != current)) {
        // Turning away and back leaves the record out of date. With page 3 current, a visit from 3
        // to 3 turns nothing and skips this.
        readSelection();
        Q_EMIT selectionChanged();
    }
    // Sent after a failure too, since windows hold back their drawing until it comes.
    Q_EMIT visited();
}

void Document::showOnPrinter(std::int32_t scale, QPoint offset) {
    // Whether field names are printed has a setting of its own, apart from the one for the screen
    // in pushView.
    form_->showOnPrinter(printer_.dc(), scale, offset, fileInfo_,
                         settings_.get(keys::kFieldNamePrint));
}

}  // namespace designer
