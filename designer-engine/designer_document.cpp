#include "designer-engine/designer_document.h"

#include <algorithm>
#include <cstddef>
#include <cstring>

#include "designer-engine/page_store.h"
#include "engine/form/cut_text.h"
#include "engine/form/form_file.h"
#include "engine/form/section_compact.h"
#include "engine/output/device.h"
#include "engine/paint/fill.h"
#include "platform/files.h"
#include "platform/gdi.h"
#include "platform/message_box.h"

namespace ox {
namespace {

constexpr std::int32_t kScreenDpi = 96;

void addFirstPage(FormModel& form) {
    form.directory.assign(1, SectionEntry{});
    form.header.sectionCount = 1;
    form.markUsed(0);
}

void clearEffects(OutputContext& context) {
    context.effectCache.reset();
}

// The last good resolution stays when a device reports none.
std::int32_t resolutionOf(platform::HDC dc, std::int32_t last) {
    const std::int32_t dpi = dc ? platform::GetDeviceCaps(dc, platform::LOGPIXELSX) : 0;
    if (dpi > 0) return dpi;
    return last > 0 ? last : kScreenDpi;
}

std::int32_t zoomed(const OutputContext& context, std::int32_t twips) {
    return static_cast<std::int32_t>(std::int64_t{twips} * context.view.zoom / 100);
}

// The drawing area of a page begins at the scroll position; sections have no top margin.
void placePage(OutputContext& context) {
    const FormModel& form = context.form;
    const PageParameters& page = form.page();
    context.view.scrollX = form.designer.canvasScrollX - zoomed(context, page.marginLeft);
    context.view.scrollY = form.designer.canvasScrollY;
    if (!form.isVariableLength()) context.view.scrollY -= zoomed(context, page.marginTop);
}

void placeNewPage(OutputContext& context) {
    clearEffects(context);
    placePage(context);
    context.view.originX = 0;
    context.view.originY = 0;
}

// Values belong to the records of the page that was current. -1 refuses and turns nothing.
std::int32_t afterTurning(OutputContext& context, std::int32_t result) {
    if (result == -1) return result;
    context.fieldValues.clear();
    placeNewPage(context);
    return result;
}

}  // namespace

std::unique_ptr<OutputContext> createDesignerDocument() {
    auto context = std::make_unique<OutputContext>();
    addFirstPage(context->form);
    context->form.header.magic = kFormMagic;
    context->form.header.version = kFixedFormVersion;
    context->restoreDcState = 1;
    context->pageEnded = 1;
    createPatternBitmaps(*context);
    return context;
}

void clearDesignerDocument(OutputContext& context) {
    FormModel& form = context.form;
    if (!form.designer.workFilePath.empty()) platform::deleteFile(form.designer.workFilePath);
    form.designer.workFilePath.clear();
    form.clearPages();
    form.usedFonts.clear();
    context.fieldValues.clear();
    clearEffects(context);
    std::memset(static_cast<void*>(&form.header), 0, offsetof(FormHeader, optionFlags));
    form.header.magic = kFormMagic;
    form.header.version = kFixedFormVersion;
    addFirstPage(form);
}

void setDesignerSettings(OutputContext& context, const DesignerSettings& settings) {
    DesignerState& designer = context.form.designer;
    FormHeader& header = context.form.header;
    context.pageEnded = settings.mode != 1;
    context.printMode = settings.mode;
    designer.horizontalRulerDc = settings.horizontalRulerDc;
    designer.verticalRulerDc = settings.verticalRulerDc;
    designer.rulerSize = settings.rulerSize;
    designer.snapMode = settings.snapMode;
    context.designDpi = settings.designDpi;
    designer.workFilePath = settings.workFilePath;
    designer.tempFilePath = settings.tempFilePath;
    context.imageFolder = settings.imageFolder;
    storeText(header.title, settings.title);
    storeText(header.creator, settings.creator);
    storeText(header.comment, settings.comment);
    storeText(header.lineHeadKinsoku, settings.lineHeadKinsoku);
    storeText(header.lineEndKinsoku, settings.lineEndKinsoku);
    header.passwordCheck = settings.passwordCheck;
    clearEffects(context);
}

void setDesignerView(OutputContext& context, const DesignerView& view) {
    FormModel& form = context.form;
    DesignerState& designer = form.designer;
    const bool printing = view.kind == OutputKind::kPrinter;
    context.outputKind = view.kind;
    context.windowHandle = view.window;
    context.windowDc = view.windowDc;
    context.view.targetDc = printing ? view.secondDc : view.windowDc;
    context.referenceDc = printing ? 0 : view.secondDc;

    context.referenceDpi = resolutionOf(context.view.targetDc, context.referenceDpi);
    context.view.targetDpi = view.dpi > 0 && !printing ? view.dpi : context.referenceDpi;
    if (printing) context.designDpi = context.referenceDpi;

    context.view.zoom = view.zoom;
    form.currentPage = view.currentPage;
    designer.canvasWidth = view.canvasWidth;
    designer.canvasHeight = view.canvasHeight;
    designer.canvasScrollX = view.canvasScrollX;
    designer.canvasScrollY = view.canvasScrollY;
    designer.gridColour = view.gridColour;
    designer.paperColour = view.paperColour;
    context.clipX = view.clipX;
    context.clipY = view.clipY;
    context.clipWidth = view.clipWidth;
    context.clipHeight = view.clipHeight;
    context.colourMode = form.header.colourMode = view.colourMode;
    form.header.characterFill = view.characterFill;
    form.header.clipTextToFrame = view.clipTextToFrame;
    context.showFieldNames = view.showFieldNames;
    context.highlightKeywordFields = view.highlightKeywordFields;
    context.highSpeedPrint = view.highSpeedPrint;
    form.header.highSpeedPrint = static_cast<std::int16_t>(view.highSpeedPrint);
    context.barcodeSwitch = view.barcodeSwitch;
    form.setBarcodeSwitch(view.barcodeSwitch != 0);
    context.sizeBasedFontWidth = view.sizeBasedFontWidth;
    form.setSizeBasedFontWidth(view.sizeBasedFontWidth != 0);

    placeNewPage(context);
    if (context.view.targetDc) platform::SetMapMode(context.view.targetDc, platform::MM_TEXT);
}

std::int32_t setDesignerMarks(OutputContext& context, std::int32_t markFields,
                              std::string_view era) {
    context.markFields = markFields;
    if (era.empty()) return 0;
    if (era.size() != kEraLength) return -1;
    context.eras.assign(1, std::string(era));
    return 0;
}

std::int32_t setDesignerPage(OutputContext& context, const PageParameters& page,
                             std::string_view pageKey, std::string_view sectionName,
                             const LabelLayout& labels, std::string_view formQuery) {
    FormModel& form = context.form;
    if (form.directory.empty()) {
        platform::MessageBox(context.windowHandle, "FormInfo Error", "OxelReport", platform::MB_OK);
        addFirstPage(form);
    }
    if (form.currentPage < 1 || std::size_t(form.currentPage) > form.directory.size()) return -1;
    storeText(form.directory[form.currentPage - 1].pageKey, pageKey);

    form.page() = page;
    SectionHeader& section = form.section().header;
    const bool sheet = !form.isVariableLength();  // a section has a height and nothing else
    section.labelMode = sheet ? labels.mode : 0;
    section.labelsAcross = sheet ? labels.across : 0;
    section.labelsDown = sheet ? labels.down : 0;
    section.labelWidth = sheet ? labels.width : 0;
    section.labelHeight = labels.height;
    section.labelGapX = sheet ? labels.gapX : 0;
    section.labelGapY = sheet ? labels.gapY : 0;
    storeWholeText(section.sectionName, sheet ? sectionName : "");
    storeWholeText(section.formQuery, sheet ? formQuery : "");

    placePage(context);
    if (form.isVariableLength()) {
        context.view.originX = context.view.scrollX;
        context.view.originY = context.view.scrollY;
    }
    clearEffects(context);
    return 0;
}

LabelLayout designerPageLabels(const OutputContext& context) {
    const SectionHeader& section = context.form.section().header;
    return {section.labelMode,   section.labelsAcross, section.labelsDown, section.labelWidth,
            section.labelHeight, section.labelGapX,    section.labelGapY};
}

std::int32_t openDocument(OutputContext& context, std::string_view path, bool& readOnly) {
    const std::int32_t result = readFormFile(context.form, path, readOnly);
    if (result < 0) return result;
    const FormModel& form = context.form;
    context.colourMode = form.header.colourMode;
    context.highSpeedPrint = form.header.highSpeedPrint;
    context.barcodeSwitch = form.barcodeSwitch();
    context.sizeBasedFontWidth = form.sizeBasedFontWidth();
    return afterTurning(context, result);
}

std::int32_t saveDocument(OutputContext& context, std::string_view path) {
    clearEffects(context);
    return writeFormFile(context.form, path);
}

std::int32_t changeDocumentPage(OutputContext& context, std::int32_t page) {
    const bool turns = page != context.form.currentPage;
    const std::int32_t result = changePage(context.form, page);
    return turns ? afterTurning(context, result) : result;
}

std::int32_t deleteDocumentPage(OutputContext& context, std::int32_t page) {
    return afterTurning(context, deletePage(context.form, page));
}

std::int32_t insertDocumentPage(OutputContext& context, std::int32_t page) {
    return afterTurning(context, insertPage(context.form, page));
}

std::int32_t copyDocumentPage(OutputContext& context, std::int32_t page) {
    return afterTurning(context, copyPage(context.form, page));
}

std::int32_t moveDocumentPage(OutputContext& context, std::int32_t from, std::int32_t to) {
    return afterTurning(context, movePage(context.form, from, to));
}

std::int32_t compactDocumentPage(OutputContext& context) {
    if (compactCurrentSection(context.form, Orphans::kRefuse)) return 0;
    platform::MessageBox(context.windowHandle, "Array Error", "", platform::MB_OK);
    return -1;
}

}  // namespace ox
