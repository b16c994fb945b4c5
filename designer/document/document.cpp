#include "designer/document/document.h"

#include <QFile>
#include <QFileInfo>
#include <algorithm>

#include "designer/document/form_opening.h"
#include "designer/document/selection_reader.h"
#include "designer/document/setting_keys.h"
#include "designer/document/text_bytes.h"
#include "include/oxedit101.h"
#include "platform/files.h"

namespace designer {
namespace {

using Icon = Questions::Icon;
using PasswordAnswer = Questions::PasswordAnswer;

constexpr std::int32_t kFirstSectionHeight = 2880;
constexpr std::int32_t kLowestSection = 300;

// The page that a new form begins with.
PageSettings newPage(FormKind kind, const Settings& settings) {
    PageSettings page;
    const bool landscape = settings.get(keys::kPaperOrient) != 1;
    if (!setStandardPaper(page, settings.get(keys::kPaperSize), landscape, settings)) {
        page.paperCode = settings.get(keys::kPaperSize);
        page.landscape = landscape;
        page.paper = {settings.get(keys::kPaperWidth), settings.get(keys::kPaperHeight)};
        page.area = {settings.get(keys::kDrawWidth), settings.get(keys::kDrawHeight)};
        page.margin = {settings.get(keys::kDrawMarginX), settings.get(keys::kDrawMarginY)};
    }
    if (!isFreePaper(page.paperCode) || page.paper.isEmpty() || page.area.isEmpty())
        if (!setStandardPaper(page, page.paperCode, landscape, settings))
            setStandardPaper(page, 5, landscape, settings);
    page.gridIndexX = settings.get(keys::kGridWidthIndex);
    page.gridIndexY = settings.get(keys::kGridHeightIndex);
    page.gridPitch = {gridPitch(page.gridIndexX), gridPitch(page.gridIndexY)};
    if (kind == FormKind::kVariable) {
        page.key = QStringLiteral("ｾｸｼｮﾝ1");
        page.sectionHeight = std::min(kFirstSectionHeight, page.area.height());
    } else if (settings.get(keys::kLabelPrint)) {
        page.labels = {true,
                       settings.get(keys::kLabelNo0),
                       settings.get(keys::kLabelNo1),
                       {settings.get(keys::kLabelSize0), settings.get(keys::kLabelSize1)},
                       {settings.get(keys::kLabelGap0), settings.get(keys::kLabelGap1)}};
    }
    return page;
}

// What the user chose for this page is what the next new form begins with.
void keepForNewForms(const PageSettings& page, FormKind kind, Settings& settings) {
    settings.set(keys::kPaperSize, page.paperCode);
    settings.set(keys::kPaperOrient, page.landscape ? 2 : 1);
    settings.set(keys::kPaperWidth, page.paper.width());
    settings.set(keys::kPaperHeight, page.paper.height());
    settings.set(keys::kDrawWidth, page.area.width());
    settings.set(keys::kDrawHeight, page.area.height());
    settings.set(keys::kDrawMarginX, page.margin.x());
    settings.set(keys::kDrawMarginY, page.margin.y());
    settings.set(keys::kGridWidthIndex, page.gridIndexX);
    settings.set(keys::kGridHeightIndex, page.gridIndexY);
    if (kind == FormKind::kVariable) return;
    settings.set(keys::kLabelPrint, page.labels.on);
    settings.set(keys::kLabelNo0, page.labels.across);
    settings.set(keys::kLabelNo1, page.labels.down);
    settings.set(keys::kLabelSize0, page.labels.size.width());
    settings.set(keys::kLabelSize1, page.labels.size.height());
    settings.set(keys::kLabelGap0, page.labels.gap.width());
    settings.set(keys::kLabelGap1, page.labels.gap.height());
}

FileInfo newFileInfo(const Settings& settings) {
    FileInfo info;
    info.lineHeadKinsoku = settings.get(keys::kKinsokuCharHead);
    info.lineEndKinsoku = settings.get(keys::kKinsokuCharTail);
    info.highSpeedPrint = settings.get(keys::kPrintMode);
    info.patternText = settings.get(keys::kFontPath);
    return info;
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
    const std::int32_t mode =
        settings_.get(keys::kPrintSenyouMode) == 1 ? 1 : settings_.get(keys::kOxlibFlag);
    mode_ = mode >= 0 && mode <= 2 ? static_cast<Mode>(mode) : Mode::kFormDesign;
    const FormKind kind =
        settings_.get(keys::kStaticForm) == 0 ? FormKind::kVariable : FormKind::kFixed;
    return newForm(kind);
}

// ---- The form

void Document::replaceForm(EngineForm form) {
    form_ = std::move(form);
    kind_ = form_->kind();
    fileInfo_ = form_->readFileInfo();
    page_ = form_->page();
    selection_ = {};
    record_.kind = ObjectKind::kNone;
    pageEdited_ = false;
    zoom_ = 100;
}

void Document::announceForm() {
    readPage();
    if (printer_.dc() == 0) printer_.openDefault(handle(), pageSettings_.landscape);
    printer_.fit(handle(), pageSettings_);
    pushView();
    if (!fonts_.read(handle())) tell(QStringLiteral("フォントの取得に失敗しました。"));
    if (mode_ == Mode::kReportPrinting) blyAllocFieldMemory(handle());
    Q_EMIT formReplaced();
    Q_EMIT editabilityChanged();
    setModified(false);
}

bool Document::newForm(FormKind kind) {
    if (form_ && !mayDiscard()) return false;
    auto form = makeForm(kind, handle(), settings_, questions_);
    if (!form) return false;
    const PageSettings page = newPage(kind, settings_);
    form->putSettings({}, newFileInfo(settings_));
    form->putPage(page);
    replaceForm(std::move(*form));
    fileInfo_ = newFileInfo(settings_);
    path_.clear();
    fileReadOnly_ = lockedByPassword_ = oldForm_ = false;
    passwordGiven_ = true;
    passwordNumber_ = 0;
    settings_.set(keys::kStaticForm, kind == FormKind::kFixed ? 1 : 0);
    announceForm();
    return true;
}

bool Document::closeForm() {
    return newForm(kind_);
}

bool Document::openForm(const QString& path) {
    if (path.isEmpty() || !mayDiscard()) return false;
    auto opened = openFormFile(path, mode_, handle(), settings_, questions_);
    if (!opened) return false;
    replaceForm(std::move(opened->form));
    path_ = QFileInfo(path).absoluteFilePath();
    fileReadOnly_ = opened->fileReadOnly;
    oldForm_ = opened->oldForm;
    passwordNumber_ = opened->passwordNumber;
    passwordGiven_ = opened->password != PasswordAnswer::kCancelled;
    lockedByPassword_ = opened->password == PasswordAnswer::kReadOnly;
    announceForm();
    return true;
}

bool Document::mayDiscard() {
    if (!commitPending() || !mayDiscardReportData()) return false;
    if (!modified_ || isReadOnly()) return true;
    switch (questions_.ask(QStringLiteral("変更分を保存しますか。"))) {
        case Questions::Answer::kYes:
            return save();
        case Questions::Answer::kNo:
            return true;
        default:
            return false;
    }
}

bool Document::mayDiscardReportData() {
    if (!reportDataModified_) return true;
    if (!questions_.confirm(
            QStringLiteral("帳票データをテキストファイルに保存しないで終了してもよろしいですか。")))
        return false;
    reportDataModified_ = false;
    return true;
}

bool Document::save() {
    if (!commitPending()) return false;
    if (!path_.isEmpty() && !isReadOnly()) return write(path_);
    const auto path = questions_.askSavePath(path_);
    return path && saveAs(*path);
}

bool Document::saveAs(const QString& path) {
    if (!commitPending()) return false;
    return write(QFileInfo(path).absoluteFilePath());
}

bool Document::write(const QString& path) {
    const BusyPointer busy(questions_);
    const QFileInfo target(path);
    if (target.exists() && !target.permission(QFile::WriteOwner)) {
        tell(QStringLiteral("読み取り専用のファイルには保存できません。"), Icon::kWarning);
        return false;
    }
    if (oldForm_ && path == path_) {
        const QString kept = target.path() + "/" + target.completeBaseName() + ".old.oxf";
        if (!platform::copyFile(path.toStdString(), kept.toStdString())) {
            tell(QStringLiteral("旧バージョンのファイルを残せないため、保存できません。"));
            return false;
        }
    }
    unselect();
    storeFieldOrder();
    pushView();
    const std::int32_t result = form_->write(path);
    if (result < 0) {
        tell(QStringLiteral("ファイルへの書き込みに失敗しました。 %1").arg(result));
        return false;
    }
    oldForm_ = false;
    path_ = path;
    if (std::exchange(fileReadOnly_, false)) Q_EMIT editabilityChanged();
    setModified(false);
    Q_EMIT fileInfoChanged();
    return true;
}

bool Document::setFileInfo(const FileInfo& info) {
    if (isReadOnly()) return false;
    if (info == fileInfo_) return true;
    fileInfo_ = info;
    settings_.set(keys::kColorMode, info.colour);
    settings_.set(keys::kPrintMode, info.highSpeedPrint);
    settings_.set(keys::kFontPath, info.patternText);
    settings_.set(keys::kKinsokuCharHead, info.lineHeadKinsoku);
    settings_.set(keys::kKinsokuCharTail, info.lineEndKinsoku);
    pushView();
    setModified(true);
    Q_EMIT fileInfoChanged();
    Q_EMIT objectsChanged({});
    return true;
}

bool Document::setPasswordNumber(std::int32_t number) {
    if (isReadOnly()) return false;
    passwordNumber_ = number;
    pushView();
    setModified(true);
    return true;
}

void Document::setModified(bool modified) {
    if (std::exchange(modified_, modified) != modified) Q_EMIT modifiedChanged(modified);
}

void Document::tell(const QString& message, Icon icon) {
    questions_.tell(icon, message);
}

// ---- Modes

bool Document::setMode(Mode mode) {
    if (mode == mode_) return true;
    if (!commitPending()) return false;
    if (mode == Mode::kFormDesign) {
        if (settings_.get(keys::kPrintSenyouMode) == 1) {
            tell(QStringLiteral(
                     "帳票印刷モード専用のため、フォーム設計モードには切り替えられません。"),
                 Icon::kWarning);
            return false;
        }
        if (!mayDiscardReportData()) return false;
        if (!passwordGiven_) {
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
    if (mode == Mode::kReportPrinting && mode_ == Mode::kFormDesign) blyAllocFieldMemory(handle());
    mode_ = mode;
    settings_.set(keys::kOxlibFlag, static_cast<std::int32_t>(mode));
    if (mode != Mode::kFormDesign) unselect();
    pushView();
    Q_EMIT modeChanged();
    Q_EMIT editabilityChanged();
    Q_EMIT viewChanged();
    return true;
}

// ---- Pages

QString Document::pageKey(std::int32_t page) const {
    return form_ ? form_->pageKey(page) : QString();
}

QStringList Document::pageKeys() const {
    QStringList keys;
    for (std::int32_t page = 1; page <= pageCount(); ++page) keys += pageKey(page);
    return keys;
}

bool Document::readPage() {
    page_ = form_->page();
    pageEdited_ = false;
    if (!form_->readPage(pageSettings_)) {
        tell(QStringLiteral("フォーム情報の読み込みに失敗しました。"));
        return false;
    }
    const auto pitch = [](std::int32_t index, int stored) {
        if (const std::int32_t listed = gridPitch(index)) return listed;
        return stored > 0 ? stored : gridPitch(2);
    };
    const QSize pitches(pitch(pageSettings_.gridIndexX, pageSettings_.gridPitch.width()),
                        pitch(pageSettings_.gridIndexY, pageSettings_.gridPitch.height()));
    if (pitches != pageSettings_.gridPitch) {
        pageSettings_.gridPitch = pitches;
        form_->putPage(pageSettings_);  // the library snaps to the grid too
    }
    return true;
}

bool Document::turnPage(std::int32_t page) {
    if (page == page_) return true;
    if (!commitPending()) return false;
    const BusyPointer busy(questions_);
    unselect();
    storeFieldOrder();
    const std::int32_t result = form_->turn(page);
    if (result < 0) {
        tell(QStringLiteral("改ページに失敗しました。 %1").arg(result));
        return false;
    }
    pageTurned();
    return true;
}

void Document::pageTurned() {
    readPage();
    readSelection();
    if (mode_ == Mode::kReportPrinting) blyAllocFieldMemory(handle());
    printer_.fit(handle(), pageSettings_);
    pushView();
    Q_EMIT pageChanged(page_);
    Q_EMIT selectionChanged();
    Q_EMIT viewChanged();
    Q_EMIT fieldsChanged();
    Q_EMIT objectsChanged({});
}

bool Document::pageCommand(const std::function<std::int32_t(std::int32_t form)>& work) {
    if (!canEdit() || !commitPending()) return false;
    const BusyPointer busy(questions_);
    unselect();
    storeFieldOrder();
    const std::int32_t result = work(handle());
    if (result < 0) tell(QStringLiteral("ページの編集に失敗しました。 %1").arg(result));
    if (result >= 0) setModified(true);
    Q_EMIT pagesChanged();
    pageTurned();
    return result >= 0;
}

bool Document::roomForPage() {
    if (!isVariable() || pageCount() < kMaxSections) return true;
    tell(QStringLiteral("これ以上セクションを追加できません。"), Icon::kWarning);
    return false;
}

bool Document::insertPage() {
    if (!canEdit() || !roomForPage()) return false;
    return pageCommand([&](std::int32_t form) { return blyPageInsert(form, page_ + 1); });
}

bool Document::copyPage() {
    if (!canEdit() || !roomForPage()) return false;
    return pageCommand([&](std::int32_t form) { return blyPageCopy(form, page_); });
}

bool Document::deletePage() {
    if (!canEdit()) return false;
    if (pageCount() < 2) {
        if (isVariable())
            tell(QStringLiteral("セクションが２つ以上の場合のみ削除可能です。 "), Icon::kWarning);
        return false;
    }
    if (form_->hasObjects() &&
        !questions_.confirm(isVariable()
                                ? QStringLiteral("セクションを削除します。よろしいですか？")
                                : QStringLiteral("ページを削除します。よろしいですか？")))
        return false;
    return pageCommand([&](std::int32_t form) { return blyPageDelete(form, page_); });
}

bool Document::movePage(std::int32_t by) {
    const std::int32_t target = page_ + by;
    if (target < 1 || target > pageCount()) return false;
    return pageCommand([&](std::int32_t form) { return blyPageMove(form, page_, target); });
}

bool Document::setPageSettings(const PageSettings& settings) {
    if (!canEdit()) return false;
    if (settings == pageSettings_) return true;
    if (!form_->putPage(settings)) return false;
    const PageSettings old = pageSettings_;
    readPage();
    keepForNewForms(pageSettings_, kind_, settings_);
    if (old.paper != pageSettings_.paper) printer_.fit(handle(), pageSettings_);
    pushView();
    setModified(true);
    if (old.key != pageSettings_.key) Q_EMIT pagesChanged();
    Q_EMIT viewChanged();
    Q_EMIT objectsChanged({});
    return true;
}

bool Document::setPaper(std::int32_t code, bool landscape) {
    PageSettings settings = pageSettings_;
    return setStandardPaper(settings, code, landscape, settings_) && setPageSettings(settings);
}

bool Document::setSectionHeight(std::int32_t twips) {
    if (!isVariable()) return false;
    const std::int32_t highest = std::max(kLowestSection, pageSettings_.area.height());
    return changePage(&PageSettings::sectionHeight, std::clamp(twips, kLowestSection, highest));
}

void Document::storeFieldOrder() {
    if (!pageEdited_) return;
    pageEdited_ = false;
    constexpr int kLength = 31;  // the kind, then up to 30 bytes of the name
    const std::int32_t count = blyFieldNameGetLength(handle()) / 30;
    if (count <= 0) return;
    QByteArray names(count * kLength + 1, '\0');
    if (blyFieldNameGetSorted(handle(), names.data(), 1) < 0) return;
    QByteArray order;
    for (std::int32_t i = 0; i < count; ++i) {
        if (i > 0) order += '\t';
        const char* name = names.constData() + i * kLength + 1;
        order.append(name, qstrnlen(name, kLength - 1));
    }
    blyFieldNameSetSorted(handle(), order.constData());
}

// ---- Editing

void Document::readSelection() {
    selection_ = form_->selection();
    designer::readSelection(handle(), record_);
}

std::int32_t Document::edit(
    const std::function<std::int32_t(std::int32_t form, bool recordUndo)>& work) {
    if (!canEdit()) return BLY_REFUSED;
    std::int32_t result = work(handle(), true);
    if (result == BLY_NO_UNDO) {
        if (!questions_.confirm(
                QStringLiteral("この操作はアンドゥを行なうことができません。よろしいですか？")))
            return BLY_REFUSED;
        result = work(handle(), false);
        if (result >= 0) blyClearUndoBuffer(handle());
    }
    readSelection();
    if (result >= 0) objectsEdited();
    Q_EMIT selectionChanged();
    return result;
}

void Document::objectsEdited() {
    pageEdited_ = true;
    setModified(true);
    Q_EMIT objectsChanged({});
    Q_EMIT fieldsChanged();
}

bool Document::takeStep(std::int32_t (*step)(std::int32_t, std::int32_t*)) {
    if (!canEdit()) return false;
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
    if (form_->selection().count > 0) select(blyObjectsUnselect);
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

void Document::pushView() {
    if (!form_) return;
    constexpr std::int32_t kWindow = 1;
    const QPoint origin = isVariable() ? QPoint() : view_.origin;
    const FileInfo& info = fileInfo_;
    blyPutVbInfo(handle(), kWindow, view_.window, view_.dc, printer_.dc(), view_.dpi, zoom_, page_,
                 view_.canvas.width(), view_.canvas.height(), origin.x(), origin.y(), 0, 0, 0, 0,
                 info.colour, settings_.get(keys::kColorGrid), settings_.get(keys::kColorPaper),
                 info.patternText, info.clipTextToFrame, settings_.get(keys::kFieldNameDraw),
                 settings_.get(keys::kKeyFieldDraw), info.highSpeedPrint, info.oldBarcodePrecision,
                 info.oldTextDrawing);
    blyPutVbInfo2(handle(), 0, toBytes(settings_.get(keys::kEraName)).constData());
    const std::int32_t dpi = settings_.get(keys::kPrinterDpi);
    form_->putSettings(
        {mode_, view_.horizontalRuler, view_.verticalRuler, settings_.get(keys::kGridAttachMode),
         dpi > 0 ? dpi : printer_.dpi(), passwordNumber_, settings_.get(keys::kImageDir)},
        info);
    blyPutFramePoint(handle(), view_.frame.x(), view_.frame.y(), view_.frame.width(),
                     view_.frame.height());
    form_->placePage();
}

void Document::refreshView() {
    pushView();
    Q_EMIT viewChanged();
    Q_EMIT objectsChanged({});
}

void Document::visitPages(const std::function<void(std::int32_t page)>& draw) {
    const std::int32_t current = page_;
    for (std::int32_t page = 1; page <= pageCount(); ++page)
        if (form_->turn(page) >= 0) {
            form_->placePage();
            draw(page);
        }
    form_->turn(current);
    form_->placePage();
}

}  // namespace designer
