#include "designer/document/engine_form.h"

#include <array>
#include <utility>

#include "designer-engine/call.h"
#include "designer-engine/document_view.h"
#include "designer-engine/paste.h"
#include "designer/document/text_bytes.h"
#include "include/oxedit101.h"

namespace designer {
namespace {

constexpr std::int32_t kRulerSize = 276;  // twips

QString textOf(const char* buffer) {
    return fromBytes(QByteArray(buffer));
}

QString trimmedTextOf(const char* buffer) {
    return trimBlanks(textOf(buffer));
}

// What the form gets for a text that was read from the buffer and may have been changed since.
QByteArray changed(const char* buffer, const QString& text) {
    return text == trimmedTextOf(buffer) ? QByteArray(buffer) : toBytes(trimBlanks(text));
}

// The values of blyGetFormInfo and blyPutFormInfo in their order. The texts hold what the form has,
// byte for byte.
struct RawPage {
    std::int32_t paperCode = 0, orientation = 0;
    std::int32_t paperWidth = 0, paperHeight = 0, areaWidth = 0, areaHeight = 0;
    std::int32_t marginX = 0, marginY = 0, pitchX = 0, pitchY = 0, indexX = 0, indexY = 0;
    std::array<char, 33> key{}, setName{};
    std::int32_t labels = 0, across = 1, down = 1;
    std::int32_t labelWidth = 0, labelHeight = 0, gapX = 0, gapY = 0;
    std::array<char, 1025> query{};
};

std::int32_t get(std::int32_t form, std::int32_t page, RawPage& raw) {
    std::int32_t slot = 0;
    const std::int32_t result = blyGetFormInfo(
        form, &raw.paperCode, &raw.orientation, &raw.paperWidth, &raw.paperHeight, &raw.areaWidth,
        &raw.areaHeight, &raw.marginX, &raw.marginY, &raw.pitchX, &raw.pitchY, &raw.indexX,
        &raw.indexY, raw.setName.data(), &raw.labels, &raw.across, &raw.down, &raw.labelWidth,
        &raw.labelHeight, &raw.gapX, &raw.gapY, raw.query.data(), &slot);
    return result < 0 ? result : blyGetPageKey(form, page, raw.key.data());
}

std::int32_t put(std::int32_t form, const RawPage& raw, const char* key, const char* query) {
    return blyPutFormInfo(form, raw.paperCode, raw.orientation, raw.paperWidth, raw.paperHeight,
                          raw.areaWidth, raw.areaHeight, raw.marginX, raw.marginY, raw.pitchX,
                          raw.pitchY, raw.indexX, raw.indexY, key, raw.setName.data(), raw.labels,
                          raw.across, raw.down, raw.labelWidth, raw.labelHeight, raw.gapX, raw.gapY,
                          query);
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
    std::array<char, 33> key{};
    return blyGetPageKey(handle_, page, key.data()) < 0 ? QString() : trimmedTextOf(key.data());
}

std::int32_t EngineForm::turn(std::int32_t page) {
    return blyPageChange(handle_, page);
}

bool EngineForm::readPage(PageSettings& page) const {
    RawPage raw;
    if (get(handle_, this->page(), raw) < 0) return false;
    page.paperCode = raw.paperCode;
    page.landscape = raw.orientation != 1;
    page.paper = {raw.paperWidth, raw.paperHeight};
    page.area = {raw.areaWidth, raw.areaHeight};
    page.margin = {raw.marginX, raw.marginY};
    page.gridIndexX = raw.indexX;
    page.gridIndexY = raw.indexY;
    page.gridPitch = {raw.pitchX, raw.pitchY};
    page.key = trimmedTextOf(raw.key.data());
    page.setName = textOf(raw.setName.data());
    if (kind() == FormKind::kVariable) {
        page.labels = {};
        page.sectionHeight = raw.labelHeight;
        page.query.clear();
        return true;
    }
    page.labels = {raw.labels != 0,
                   raw.across,
                   raw.down,
                   {raw.labelWidth, raw.labelHeight},
                   {raw.gapX, raw.gapY}};
    page.sectionHeight = 0;
    page.query = trimmedTextOf(raw.query.data());
    return true;
}

bool EngineForm::putPage(const PageSettings& page) {
    RawPage raw;
    if (get(handle_, this->page(), raw) < 0) return false;
    raw.paperCode = page.paperCode;
    raw.orientation = page.landscape ? 2 : 1;
    raw.paperWidth = page.paper.width();
    raw.paperHeight = page.paper.height();
    raw.areaWidth = page.area.width();
    raw.areaHeight = page.area.height();
    raw.marginX = page.margin.x();
    raw.marginY = page.margin.y();
    raw.pitchX = page.gridPitch.width();
    raw.pitchY = page.gridPitch.height();
    raw.indexX = page.gridIndexX;
    raw.indexY = page.gridIndexY;
    raw.labels = page.labels.on;
    raw.across = page.labels.across;
    raw.down = page.labels.down;
    raw.labelWidth = page.labels.size.width();
    raw.labelHeight =
        kind() == FormKind::kVariable ? page.sectionHeight : page.labels.size.height();
    raw.gapX = page.labels.gap.width();
    raw.gapY = page.labels.gap.height();
    return put(handle_, raw, changed(raw.key.data(), page.key).constData(),
               changed(raw.query.data(), page.query).constData()) >= 0;
}

FileInfo EngineForm::readFileInfo() const {
    std::int32_t pages = 0, fonts = 0, patternText = 0, clip = 0, colour = 0, highSpeed = 0;
    std::int32_t oldBarcodes = 0, oldTexts = 0;
    std::array<char, 33> title{}, creator{};
    std::array<char, 257> comment{};
    std::array<char, 193> head{};
    std::array<char, 65> tail{};
    blyGetFileInfo(handle_, &pages, &fonts, &patternText, &clip, &colour, &highSpeed, title.data(),
                   creator.data(), comment.data(), head.data(), tail.data(), &oldBarcodes,
                   &oldTexts);
    return {textOf(title.data()), textOf(creator.data()), textOf(comment.data()),
            textOf(head.data()),  textOf(tail.data()),    colour != 0,
            highSpeed != 0,       patternText != 0,       clip,
            oldBarcodes != 0,     oldTexts != 0};
}

void EngineForm::show(const CanvasView& view, const ViewOptions& options, const FileInfo& info) {
    constexpr std::int32_t kWindow = 1;
    const QPoint origin = kind() == FormKind::kVariable ? QPoint() : view.origin;
    // Texts on a window are measured without the printer, whose fonts are listed all the same.
    blyPutVbInfo(handle_, kWindow, view.window, view.dc, options.printer, view.dpi, options.zoom,
                 page(), view.canvas.width(), view.canvas.height(), origin.x(), origin.y(), 0, 0, 0,
                 0, info.colour, options.gridColour, options.paperColour, info.patternText,
                 info.clipTextToFrame, options.fieldNames, options.keyFields, info.highSpeedPrint,
                 info.oldBarcodePrecision, info.oldTextDrawing);
    blyPutVbInfo2(handle_, 0, toBytes(options.era).constData());
    blyPutGlbInfo(
        handle_, static_cast<std::int32_t>(options.mode), view.horizontalRuler, view.verticalRuler,
        kRulerSize, options.snapMode, options.printerDpi, options.passwordNumber,
        pages_.path().toUtf8().constData(), other_.path().toUtf8().constData(),
        toBytes(info.title).constData(), toBytes(info.creator).constData(),
        toBytes(info.comment).constData(), toBytes(info.lineHeadKinsoku).constData(),
        toBytes(info.lineEndKinsoku).constData(), options.imageFolder.toUtf8().constData());
    blyPutFramePoint(handle_, view.frame.x(), view.frame.y(), view.frame.width(),
                     view.frame.height());
    blyPutOverFlowMode(handle_, options.fillNumbers, options.cutTexts);
    placePage();
}

void EngineForm::showOnPrinter(std::int32_t printer, std::int32_t scale, QPoint offset,
                               const FileInfo& info, bool fieldNames) {
    constexpr std::int32_t kPrinter = 2, kBlack = 0, kWhite = 0xFFFFFF;
    PageSettings page;
    readPage(page);
    blyPutVbInfo(handle_, kPrinter, 0, 0, printer, 0, scale, this->page(), page.area.width(),
                 page.area.height(), offset.x(), offset.y(), 0, 0, 0, 0, info.colour, kBlack,
                 kWhite, info.patternText, info.clipTextToFrame, fieldNames, 0, info.highSpeedPrint,
                 info.oldBarcodePrecision, info.oldTextDrawing);
    placePage();
}

// Sections lie where blyPutFormInfo puts them, so they are handed their own values again.
void EngineForm::placePage() {
    RawPage raw;
    if (kind() == FormKind::kVariable && get(handle_, page(), raw) >= 0)
        put(handle_, raw, raw.key.data(), raw.query.data());
}

Selection EngineForm::selection() const {
    const auto document = ox::findDocument(handle_);
    return {document->designer.selectionCount, document->designer.selectedKind};
}

bool EngineForm::hasObjects() const {
    return ox::findDocument(handle_)->form.section().drawListUsed > 0;
}

std::int32_t pasteInPlace(std::int32_t form, const QByteArray& objects) {
    const std::string_view text(objects.constData(), static_cast<std::size_t>(objects.size()));
    return ox::withDocument(form, [&](ox::Document& document) {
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
