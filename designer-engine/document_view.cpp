#include "designer-engine/document_view.h"

#include <algorithm>
#include <cstddef>

#include "engine/form/cut_text.h"
#include "engine/form/field_values.h"
#include "engine/output/device.h"
#include "platform/gdi.h"
#include "platform/message_box.h"

namespace ox {
namespace {

constexpr std::int32_t kScreenDpi = 96;

void clearEffects(Document& context) {
    context.effectCache.reset();
}

// The last good resolution stays when a device reports none.
std::int32_t resolutionOf(platform::HDC dc, std::int32_t last) {
    const std::int32_t dpi = dc ? platform::GetDeviceCaps(dc, platform::LOGPIXELSX) : 0;
    if (dpi > 0) return dpi;
    return last > 0 ? last : kScreenDpi;
}

std::int32_t zoomed(const Document& context, std::int32_t twips) {
    return static_cast<std::int32_t>(std::int64_t{twips} * context.view.zoom / 100);
}

// The drawing area of a page begins at the scroll position; sections have no top margin.
void placePage(Document& context) {
    const FormModel& form = context.form;
    const PageParameters& page = form.page();
    context.view.scrollX = context.designer.canvasScrollX - zoomed(context, page.marginLeft);
    context.view.scrollY = context.designer.canvasScrollY;
    if (!form.isVariableLength()) context.view.scrollY -= zoomed(context, page.marginTop);
}

void placeNewPage(Document& context) {
    clearEffects(context);
    placePage(context);
    context.view.originX = 0;
    context.view.originY = 0;
}

}  // namespace

void pageTurned(Document& document) {
    document.fieldValues->clear();
    placeNewPage(document);
}

void setDesignerSettings(Document& context, const DesignerSettings& settings) {
    DesignerState& designer = context.designer;
    FormHeader& header = context.form.header;
    context.pageEnded = settings.mode != 1;
    context.printMode = settings.mode;
    designer.horizontalRulerDc = settings.horizontalRulerDc;
    designer.verticalRulerDc = settings.verticalRulerDc;
    designer.rulerSize = settings.rulerSize;
    designer.snapMode = settings.snapMode;
    context.designDpi = settings.designDpi;
    context.pages.workFilePath = settings.workFilePath;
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

void setDesignerView(Document& context, const DesignerView& view) {
    FormModel& form = context.form;
    DesignerState& designer = context.designer;
    const bool printing = view.kind == OutputKind::kPrinter;
    context.outputKind = view.kind;
    context.windowHandle = view.window;
    context.windowDc = view.windowDc;
    context.view.targetDc = printing ? view.secondDc : view.windowDc;
    context.referenceDc = printing ? 0 : view.secondDc;

    designer.referenceDpi = resolutionOf(context.view.targetDc, designer.referenceDpi);
    context.view.targetDpi = view.dpi > 0 && !printing ? view.dpi : designer.referenceDpi;
    if (printing) context.designDpi = designer.referenceDpi;

    context.view.zoom = view.zoom;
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
    context.colourMode = view.colourMode;
    form.header.colourMode = view.colourMode;
    form.header.characterFill = view.characterFill;
    form.header.clipTextToFrame = view.clipTextToFrame;
    context.showFieldNames = view.showFieldNames;
    context.highlightKeywordFields = view.highlightKeywordFields;
    context.highSpeedPrint = view.highSpeedPrint;
    form.header.highSpeedPrint = view.highSpeedPrint;
    context.barcodeSwitch = view.barcodeSwitch;
    form.setBarcodeSwitch(view.barcodeSwitch);
    context.sizeBasedFontWidth = view.sizeBasedFontWidth;
    form.setSizeBasedFontWidth(view.sizeBasedFontWidth);

    placeNewPage(context);
    if (context.view.targetDc) platform::SetMapMode(context.view.targetDc, platform::MM_TEXT);
}

std::int32_t setDesignerMarks(Document& context, bool markFields, std::string_view era) {
    context.markFields = markFields;
    if (era.empty()) return 0;
    if (era.size() != kEraLength) return -1;
    context.eras.assign(1, std::string(era));
    return 0;
}

std::int32_t setDesignerPage(Document& context, const PageParameters& page,
                             std::string_view pageKey, std::string_view sectionName,
                             const LabelLayout& labels, std::string_view formQuery) {
    FormModel& form = context.form;
    if (form.directory.empty()) {
        platform::MessageBox(context.windowHandle, "FormInfo Error", "OxelReport", platform::MB_OK);
        context.addFirstPage();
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

LabelLayout designerPageLabels(const Document& context) {
    const SectionHeader& section = context.form.section().header;
    return {section.labelMode,   section.labelsAcross, section.labelsDown, section.labelWidth,
            section.labelHeight, section.labelGapX,    section.labelGapY};
}

}  // namespace ox
