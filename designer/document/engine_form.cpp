#include "designer/document/engine_form.h"

#include <string>
#include <string_view>
#include <utility>

#include "designer-engine/call.h"
#include "designer-engine/document_view.h"
#include "designer-engine/paste.h"
#include "designer/document/text_bytes.h"
#include "include/oxedit101.h"

namespace designer {
namespace {

constexpr std::int32_t kRulerSize = 276;  // twips
constexpr platform::COLORREF kWhite = 0xFFFFFF;

QString trimmedTextOf(std::string_view stored) {
    return trimBlanks(fromBytes(stored));
}

// What the user did not change stays byte for byte.
void change(std::string& stored, const QString& text) {
    if (text != trimmedTextOf(stored)) stored = toBytes(trimBlanks(text)).constData();
}

// What the form itself says about how it is drawn.
ox::DesignerView viewOf(const FileInfo& info) {
    ox::DesignerView view;
    view.colourMode = info.colour;
    view.characterFill = info.patternText;
    view.clipTextToFrame = info.clipTextToFrame;
    view.highSpeedPrint = info.highSpeedPrint;
    view.barcodeSwitch = info.oldBarcodePrecision;
    view.sizeBasedFontWidth = info.oldTextDrawing;
    return view;
}

}  // namespace

std::optional<EngineForm> EngineForm::create(FormKind kind, const QString& workFolder,
                                             const QString& workFileName) {
    auto pages = WorkFile::create(workFolder, workFileName);
    auto other = WorkFile::create(workFolder, workFileName);
    if (!pages || !other) return std::nullopt;
    const std::int32_t handle = blyInitMemAlloc();
    if (handle == 0) return std::nullopt;
    EngineForm form(handle, std::move(*pages), std::move(*other));
    blySetVersion(handle, kind == FormKind::kFixed ? BLY_FIXED_FORM : BLY_VARIABLE_FORM);
    form.show({}, {}, {});
    ox::takeUtf8Values(*ox::findDocument(handle));
    ox::findDocument(handle)->designer.namesFieldsLater = true;
    return form;
}

EngineForm::EngineForm(std::int32_t handle, WorkFile pages, WorkFile other)
    : handle_(handle), pages_(std::move(pages)), other_(std::move(other)) {}

EngineForm::EngineForm(EngineForm&& other) noexcept
    : handle_(std::exchange(other.handle_, 0)),
      pages_(std::move(other.pages_)),
      other_(std::move(other.other_)) {}

EngineForm& EngineForm::operator=(EngineForm&& other) noexcept {
    std::swap(handle_, other.handle_);
    std::swap(pages_, other.pages_);
    std::swap(other_, other.other_);
    return *this;
}

EngineForm::~EngineForm() {
    if (handle_) blyTermMemFree(handle_);
}

std::int32_t EngineForm::read(const QString& path, bool& readOnly) {
    std::int32_t locked = 0;
    const std::int32_t result = blyFormFileRead(handle_, path.toUtf8().constData(), &locked);
    readOnly = locked != 0;
    return result;
}

std::int32_t EngineForm::write(const QString& path) {
    return blyFormFileWrite(handle_, path.toUtf8().constData());
}

FormKind EngineForm::kind() const {
    return blyGetVersion(handle_) == BLY_VARIABLE_FORM ? FormKind::kVariable : FormKind::kFixed;
}

std::int32_t EngineForm::pageCount() const {
    const auto document = ox::findDocument(handle_);
    return static_cast<std::int32_t>(document->form.directory.size());
}

std::int32_t EngineForm::page() const {
    return ox::findDocument(handle_)->form.currentPage;
}

QString EngineForm::pageKey(std::int32_t page) const {
    const auto document = ox::findDocument(handle_);
    const auto& directory = document->form.directory;
    if (page < 1 || static_cast<std::size_t>(page) > directory.size()) return {};
    return trimmedTextOf(directory[static_cast<std::size_t>(page - 1)].pageKey);
}

std::int32_t EngineForm::turn(std::int32_t page) {
    return blyPageChange(handle_, page);
}

bool EngineForm::readPage(PageSettings& page) const {
    const auto document = ox::findDocument(handle_);
    const auto stored = ox::designerPage(*document);
    if (!stored) return false;
    const auto& [paper, key, sectionName, labels, query] = *stored;
    const bool sections = document->form.isVariableLength();
    page.paperCode = paper.paperKind;
    page.landscape = paper.orientation != 1;
    page.paper = {paper.paperWidth, paper.paperHeight};
    page.area = {paper.areaWidth, paper.areaHeight};
    page.margin = {paper.marginLeft, paper.marginTop};
    page.canvasGridIndexX = paper.gridPitchIndexX;
    page.canvasGridIndexY = paper.gridPitchIndexY;
    page.canvasGridPitch = {paper.gridPitchX, paper.gridPitchY};
    page.key = trimmedTextOf(key);
    page.setName = fromBytes(sectionName);
    page.labels = {};
    if (!sections)
        page.labels = {labels.mode != 0,
                       labels.across,
                       labels.down,
                       {labels.width, labels.height},
                       {labels.gapX, labels.gapY}};
    page.sectionHeight = sections ? labels.height : 0;
    page.query = trimmedTextOf(query);
    return true;
}

bool EngineForm::putPage(const PageSettings& page) {
    const auto put = [&](ox::FormDocument& document) {
        auto stored = ox::designerPage(document);
        if (!stored) return ox::kRefused;
        stored->paper = {.paperKind = page.paperCode,
                         .orientation = page.landscape ? 2 : 1,
                         .paperWidth = page.paper.width(),
                         .paperHeight = page.paper.height(),
                         .areaWidth = page.area.width(),
                         .areaHeight = page.area.height(),
                         .marginLeft = page.margin.x(),
                         .marginTop = page.margin.y(),
                         .gridPitchX = page.canvasGridPitch.width(),
                         .gridPitchY = page.canvasGridPitch.height(),
                         .gridPitchIndexX = page.canvasGridIndexX,
                         .gridPitchIndexY = page.canvasGridIndexY};
        const LabelSheet& labels = page.labels;
        stored->labels = {
            .mode = labels.on,
            .across = labels.across,
            .down = labels.down,
            .width = labels.size.width(),
            .height = document.form.isVariableLength() ? page.sectionHeight : labels.size.height(),
            .gapX = labels.gap.width(),
            .gapY = labels.gap.height()};
        change(stored->key, page.key);
        change(stored->formQuery, page.query);
        return ox::setDesignerPage(document, *stored);
    };
    return ox::withDocument(handle_, put) >= 0;
}

FileInfo EngineForm::readFileInfo() const {
    const auto document = ox::findDocument(handle_);
    const ox::FormModel& form = document->form;
    const ox::FormHeader& header = form.header;
    return {.title = fromBytes(header.title),
            .creator = fromBytes(header.creator),
            .comment = fromBytes(header.comment),
            .lineHeadKinsoku = fromBytes(header.lineHeadKinsoku),
            .lineEndKinsoku = fromBytes(header.lineEndKinsoku),
            .colour = header.colourMode != 0,
            .highSpeedPrint = header.highSpeedPrint != 0,
            .patternText = header.characterFill != 0,
            .clipTextToFrame = header.clipTextToFrame,
            .oldBarcodePrecision = form.barcodeSwitch(),
            .oldTextDrawing = form.sizeBasedFontWidth()};
}

void EngineForm::show(const CanvasView& view, const ViewOptions& options, const FileInfo& info) {
    ox::DesignerView shown = viewOf(info);
    shown.window = view.window;
    shown.windowDc = view.dc;
    // Texts on a window are measured without the printer, whose fonts are listed all the same.
    shown.secondDc = options.printer;
    shown.dpi = view.dpi;
    shown.zoom = options.zoom;
    shown.canvasWidth = view.canvas.width();
    shown.canvasHeight = view.canvas.height();
    if (kind() == FormKind::kFixed) {
        shown.canvasScrollX = view.origin.x();
        shown.canvasScrollY = view.origin.y();
    }
    shown.canvasGridColour = static_cast<platform::COLORREF>(options.canvasGridColour);
    shown.paperColour = static_cast<platform::COLORREF>(options.paperColour);
    shown.showFieldNames = options.fieldNames;
    shown.highlightKeywordFields = options.keyFields;

    ox::DesignerSettings settings;
    settings.mode = static_cast<std::int32_t>(options.mode);
    settings.horizontalRulerDc = view.horizontalRuler;
    settings.verticalRulerDc = view.verticalRuler;
    settings.rulerSize = kRulerSize;
    settings.snapMode = options.snapMode;
    settings.designDpi = options.printerDpi;
    settings.passwordCheck = options.passwordNumber;
    settings.workFilePath = pages_.path().toStdString();
    settings.tempFilePath = other_.path().toStdString();
    settings.title = toBytes(info.title).constData();
    settings.creator = toBytes(info.creator).constData();
    settings.comment = toBytes(info.comment).constData();
    settings.lineHeadKinsoku = toBytes(info.lineHeadKinsoku).constData();
    settings.lineEndKinsoku = toBytes(info.lineEndKinsoku).constData();
    settings.imageFolder = options.imageFolder.toStdString();

    ox::withDocument(handle_, [&](ox::FormDocument& document) {
        ox::setDesignerView(document, shown);
        ox::setDesignerMarks(document, false, toBytes(options.era).constData());
        ox::setDesignerSettings(document, settings);
        return ox::kDone;
    });
    blyPutFramePoint(handle_, view.frame.x(), view.frame.y(), view.frame.width(),
                     view.frame.height());
    blyPutOverFlowMode(handle_, options.fillNumbers, options.cutTexts);
    placePage();
}

void EngineForm::showOnPrinter(std::int32_t printer, std::int32_t scale, QPoint offset,
                               const FileInfo& info, bool fieldNames) {
    ox::DesignerView shown = viewOf(info);
    shown.kind = ox::OutputKind::kPrinter;
    shown.secondDc = printer;
    shown.zoom = scale;
    shown.canvasScrollX = offset.x();
    shown.canvasScrollY = offset.y();
    shown.paperColour = kWhite;
    shown.showFieldNames = fieldNames;
    ox::withDocument(handle_, [&](ox::FormDocument& document) {
        shown.canvasWidth = document.form.page().areaWidth;
        shown.canvasHeight = document.form.page().areaHeight;
        ox::setDesignerView(document, shown);
        return ox::kDone;
    });
    placePage();
}

// Sections lie where setDesignerPage puts them, so they are handed their own values again.
void EngineForm::placePage() {
    ox::withDocument(handle_, [](ox::FormDocument& document) {
        const auto page = ox::designerPage(document);
        if (!page || !document.form.isVariableLength()) return ox::kDone;
        return ox::setDesignerPage(document, *page);
    });
}

void EngineForm::recordUndo(bool on) {
    ox::withDocument(handle_, [on](ox::FormDocument& document) {
        document.designer.recordsUndo = on;
        return ox::kDone;
    });
}

EngineForm::Steps EngineForm::steps() const {
    const ox::UndoHistory& history = ox::findDocument(handle_)->designer.undo;
    return {history.last() != nullptr, history.next() != nullptr};
}

Selection EngineForm::selection() const {
    const auto document = ox::findDocument(handle_);
    return {document->designer.selectionCount, document->designer.selectedKind};
}

bool EngineForm::isInGroup() const {
    const auto document = ox::findDocument(handle_);
    const ox::DesignerState& designer = document->designer;
    const auto* const record = document->form.section().record<ox::RecordHead>(
        designer.selectedKind, designer.selectedIndex);
    return designer.selectionCount == 1 && record && record->group == 1;
}

bool EngineForm::hasObjects() const {
    return ox::findDocument(handle_)->form.section().drawListUsed > 0;
}

std::int32_t pasteInPlace(std::int32_t form, const QByteArray& objects) {
    const std::string_view text(objects.constData(), static_cast<std::size_t>(objects.size()));
    return ox::withDocument(form, [&](ox::FormDocument& document) {
        constexpr std::int32_t kNoView = 0;
        return ox::pasteText(document, text, kNoView, false, true);
    });
}

std::int32_t filePasswordNumber(const QString& path) {
    return blyReadFilePassword(path.toUtf8().constData());
}

std::int32_t passwordNumber(const QString& password) {
    return blyGetPassword(toBytes(password).constData());
}

}  // namespace designer
