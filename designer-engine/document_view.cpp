#include "designer-engine/document_view.h"

#include <algorithm>
#include <cstddef>

#include "engine/form/cut_text.h"
#include "engine/form/era.h"
#include "engine/form/field_values.h"
#include "engine/form/section_check.h"
#include "engine/form/units.h"
#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/text_state.h"
#include "platform/gdi.h"
#include "platform/message_box.h"

namespace ox {
namespace {

constexpr std::int32_t kScreenDpi = 96;
constexpr std::int32_t kLargestZoom = 10000;  // percent

// The last good resolution stays when a device reports none.
std::int32_t resolutionOf(platform::HDC dc, std::int32_t last) {
    const std::int32_t dpi = dc ? platform::GetDeviceCaps(dc, platform::LOGPIXELSX) : 0;
    if (dpi > 0) return dpi;
    return last > 0 ? last : kScreenDpi;
}

std::int32_t zoomed(const FormDocument& document, std::int32_t twips) {
    return static_cast<std::int32_t>(std::int64_t{twips} * document.view.zoom / 100);
}

// The drawing area of a page begins at the scroll position; sections have no top margin.
// On the canvas a section lies at its corner. On paper it has the margins of its form.
bool isSectionOnCanvas(const FormDocument& document) {
    return document.form.isVariableLength() && document.context.outputKind != OutputKind::kPrinter;
}

void placePage(FormDocument& document) {
    const FormModel& form = document.form;
    const PageParameters& page = form.page();
    document.view.scrollX = document.designer.canvasScrollX - zoomed(document, page.marginLeft);
    document.view.scrollY = document.designer.canvasScrollY;
    if (!isSectionOnCanvas(document)) document.view.scrollY -= zoomed(document, page.marginTop);
}

bool hasCurrentPage(const FormModel& form) {
    return form.currentPage >= 1 && std::size_t(form.currentPage) <= form.directory.size();
}

void placeNewPage(FormDocument& document) {
    document.dropEffects();
    placePage(document);
    document.view.originX = 0;
    document.view.originY = 0;
}

}  // namespace

void pageTurned(FormDocument& document) {
    document.values.clear();
    placeNewPage(document);
}

void formOpened(FormDocument& document) {
    OutputContext& context = document.context;
    const FormModel& form = document.form;
    context.colourMode = form.header.colourMode != 0;
    context.highSpeedPrint = form.header.highSpeedPrint == 1;
    context.barcodes.barcodeSwitch = form.barcodeSwitch();
    context.text->sizeBasedFontWidth = form.sizeBasedFontWidth();
    pageTurned(document);
}

void setDesignerSettings(FormDocument& document, const DesignerSettings& settings) {
    OutputContext& context = document.context;
    DesignerState& designer = document.designer;
    FormHeader& header = document.form.header;
    context.printMode = settings.mode;
    designer.horizontalRulerDc = settings.horizontalRulerDc;
    designer.verticalRulerDc = settings.verticalRulerDc;
    designer.rulerSize = nearForm(settings.rulerSize);
    designer.snapMode = settings.snapMode;
    context.designDpi = std::min(settings.designDpi, kFinestDpi);
    if (document.pages.workFilePath != settings.workFilePath) {
        document.pages.workFilePath = settings.workFilePath;
        document.pages.workFile.reset();
    }
    designer.tempFilePath = settings.tempFilePath;
    context.imageFolder = settings.imageFolder;
    storeText(header.title, settings.title);
    storeText(header.creator, settings.creator);
    storeText(header.comment, settings.comment);
    storeText(header.lineHeadKinsoku, settings.lineHeadKinsoku);
    storeText(header.lineEndKinsoku, settings.lineEndKinsoku);
    header.passwordCheck = settings.passwordCheck;
    document.dropEffects();
}

void setDesignerView(FormDocument& document, const DesignerView& view) {
    OutputContext& context = document.context;
    FormModel& form = document.form;
    DesignerState& designer = document.designer;
    const bool printing = view.kind == OutputKind::kPrinter;
    context.outputKind = view.kind;
    designer.window = view.window;
    context.windowDc = view.windowDc;
    document.view.targetDc = printing ? view.secondDc : view.windowDc;
    designer.referenceDc = printing ? 0 : view.secondDc;

    designer.referenceDpi = resolutionOf(document.view.targetDc, designer.referenceDpi);
    document.view.targetDpi =
        view.dpi > 0 && !printing ? std::min(view.dpi, kFinestDpi) : designer.referenceDpi;
    if (printing) context.designDpi = designer.referenceDpi;

    document.view.zoom = std::clamp(view.zoom, 0, kLargestZoom);
    designer.canvasWidth = nearForm(view.canvasWidth);
    designer.canvasHeight = nearForm(view.canvasHeight);
    designer.canvasScrollX = nearForm(view.canvasScrollX);
    designer.canvasScrollY = nearForm(view.canvasScrollY);
    designer.canvasGridColour = view.canvasGridColour;
    designer.paperColour = view.paperColour;
    context.clipX = nearForm(view.clipX);
    context.clipY = nearForm(view.clipY);
    context.clipWidth = nearForm(view.clipWidth);
    context.clipHeight = nearForm(view.clipHeight);
    context.colourMode = view.colourMode;
    form.header.colourMode = view.colourMode;
    form.header.characterFill = view.characterFill;
    form.header.clipTextToFrame = view.clipTextToFrame;
    context.aids.showFieldNames = view.showFieldNames;
    context.aids.highlightKeywordFields = view.highlightKeywordFields;
    context.highSpeedPrint = view.highSpeedPrint;
    form.header.highSpeedPrint = view.highSpeedPrint;
    context.barcodes.barcodeSwitch = view.barcodeSwitch;
    form.setBarcodeSwitch(view.barcodeSwitch);
    context.text->sizeBasedFontWidth = view.sizeBasedFontWidth;
    form.setSizeBasedFontWidth(view.sizeBasedFontWidth);

    placeNewPage(document);
    if (document.view.targetDc) platform::SetMapMode(document.view.targetDc, platform::MM_TEXT);
}

std::int32_t setDesignerMarks(FormDocument& document, bool markFields, std::string_view era) {
    OutputContext& context = document.context;
    context.aids.markFields = markFields;
    if (era.empty()) return 0;
    if (era.size() != kEraLength) return -1;
    context.masks.eras.assign(1, std::string(era));
    return 0;
}

void takeUtf8Values(FormDocument& document) {
    constexpr std::int32_t kUtf8 = 2;
    document.context.stringMode = kUtf8;
    document.context.gridCellSeparator = '\t';
}

std::int32_t setDesignerPage(FormDocument& document, const DesignerPage& page) {
    FormModel& form = document.form;
    if (form.directory.empty()) {
        platform::MessageBox(document.designer.window, "FormInfo Error", "OxelReport",
                             platform::MB_OK);
        document.addFirstPage();
    }
    if (!hasCurrentPage(form)) return -1;
    storeText(form.directory[form.currentPage - 1].pageKey, page.key);

    form.page() = page.paper;
    const LabelLayout& labels = page.labels;
    SectionHeader& section = form.section().header;
    const bool sheet = !form.isVariableLength();  // a section has a height and nothing else
    section.labelMode = sheet ? labels.mode : 0;
    section.labelsAcross = sheet ? labels.across : 0;
    section.labelsDown = sheet ? labels.down : 0;
    section.labelWidth = sheet ? labels.width : 0;
    section.labelHeight = labels.height;
    section.labelGapX = sheet ? labels.gapX : 0;
    section.labelGapY = sheet ? labels.gapY : 0;
    storeWholeText(section.sectionName, sheet ? page.sectionName : "");
    storeWholeText(section.formQuery, sheet ? page.formQuery : "");

    limitPage(form.page());
    limitLabels(section);

    placePage(document);
    if (isSectionOnCanvas(document)) {
        document.view.originX = document.view.scrollX;
        document.view.originY = document.view.scrollY;
    }
    document.dropEffects();
    return 0;
}

std::optional<DesignerPage> designerPage(const FormDocument& document) {
    const FormModel& form = document.form;
    if (!hasCurrentPage(form)) return std::nullopt;
    const SectionHeader& section = form.section().header;
    DesignerPage page;
    page.paper = form.page();
    page.key = storedText(form.directory[form.currentPage - 1].pageKey);
    page.labels.height = section.labelHeight;
    if (form.isVariableLength()) return page;
    page.labels = {section.labelMode,  section.labelsAcross, section.labelsDown,
                   section.labelWidth, section.labelHeight,  section.labelGapX,
                   section.labelGapY};
    page.sectionName = storedText(section.sectionName);
    page.formQuery = storedText(section.formQuery);
    return page;
}

}  // namespace ox
