#include "engine/job/job_form.h"

#include <algorithm>
#include <optional>

#include "engine/form/file_lookup.h"
#include "engine/form/form_file_source.h"
#include "engine/form/form_reader.h"
#include "engine/form/units.h"
#include "engine/job/device_info.h"
#include "engine/job/open_error.h"
#include "engine/job/page_cycle.h"
#include "engine/output/device.h"
#include "engine/output/shadow_page.h"
#include "engine/pdf/pdf_writer.h"
#include "platform/codepage.h"

#include "engine/text/text.h"

namespace ox {

namespace {

constexpr std::int16_t kFirstWithSwitches = 701;
constexpr std::int32_t kTwipsPerPoint = 20;

std::optional<FormFileSource> openForm(const OutputContext& context, std::string_view path) {
    if (!context.formFolder.empty())
        if (FormFileSource source{fileInFolder(context.formFolder, path)})
            return std::optional<FormFileSource>{std::move(source)};
    FormFileSource source{path};
    return source ? std::optional<FormFileSource>{std::move(source)} : std::nullopt;
}

std::int32_t codeOf(HeaderError error) {
    switch (error) {
        case HeaderError::kNone:
            return kOk;
        case HeaderError::kTooShort:
            return kFileTooShort;
        case HeaderError::kNotAForm:
            return kNotAForm;
        case HeaderError::kUnknownVersion:
            return kUnknownVersion;
        case HeaderError::kBadCheckValue:
            break;
    }
    return kNoMemory;
}

std::int32_t codeOf(SectionError error) {
    switch (error) {
        case SectionError::kNone:
            return kOk;
        case SectionError::kShortHeader:
            return kBadArgument;
        case SectionError::kShortRecords:
            break;
    }
    return kFileTooShort;
}

// The number of the page to load from 1, or a negative code.
std::int32_t choosePage(const FormModel& form, const FormRequest& request) {
    if (form.isVariableLength() && request.page != kSectionByKey) return 1;
    if (request.page >= 1)
        return request.page <= form.header.sectionCount ? request.page : std::int32_t{kNoSection};
    const std::int32_t page = findSectionByKey(form.directory, request.pageKey);
    return page > 0 ? page : std::int32_t{kNoPageKey};
}

std::int32_t readHeader(FormSource& source, const FormRequest& request, FormHeader& header) {
    constexpr std::size_t kLongestKey = 32;
    if (const auto error = codeOf(readRuntimeFormHeader(source, header))) return error;
    const bool usesKey = request.page < 1 && header.version != kVariableFormVersion;
    if (usesKey && (request.pageKey.empty() || request.pageKey.size() > kLongestKey))
        return kNoPageKey;
    return kOk;
}

std::int32_t readPage(FormSource& source, const FormRequest& request, FormModel& form) {
    std::vector<FontEntry> fonts;
    if (!readSectionDirectory(source, form.header, form.directory) ||
        !readFontTable(source, form.header, fonts))
        return kFileTooShort;
    form.fontTable = indexFontsById(fonts);
    const std::int32_t page = choosePage(form, request);
    return page < 0 ? page : codeOf(readRuntimeSection(source, page, form));
}

void setZoom(OutputContext& context, std::int32_t zoom) {
    const bool keepsSize = context.outputKind == OutputKind::kPdf || context.xpsOutput ||
                           isRecordingKind(context.outputKind);
    if (keepsSize) zoom = 100;
    if (isImageKind(context.outputKind)) {
        constexpr std::int32_t kImageDpi = 96;
        const std::int32_t dpi = std::max(context.view.targetDpi, 1);
        context.view.zoom = std::max((zoom * kImageDpi + dpi / 2) / dpi, 1);
    } else if (context.outputKind != OutputKind::kPdf) {
        context.view.zoom = zoom;
    }
}

void setSwitches(OutputContext& context) {
    const FormHeader& header = context.form.header;
    const bool hasSwitches = header.version >= kFirstWithSwitches;
    if (!context.colourModeSet) context.colourMode = header.colourMode;
    context.barcodeSwitch = !hasSwitches || context.form.barcodeSwitch();
    context.sizeBasedFontWidth = context.form.sizeBasedFontWidth();
    setHighSpeedPrint(context, !hasSwitches || header.highSpeedPrint == 1);
}

void tellPdfPageSize(OutputContext& context) {
    context.pdfWriter->setFontMode(context.sizeBasedFontWidth);
    const PageParameters& page = context.form.page();
    context.pdfWriter->setPageSize(page.paperWidth / kTwipsPerPoint,
                                   page.paperHeight / kTwipsPerPoint);
}

// A document that runs gets the new form's page.
std::int32_t changeRunningPage(OutputContext& context) {
    if (!context.documentStarted) return kOk;
    const bool isFixed = !context.form.isVariableLength();
    if (isImageKind(context.outputKind)) return isFixed ? restartPageImage(context) : kOk;
    if (isFixed && !context.pageOpen && context.pagesEnded > 0 && !applyFormPaper(context))
        return kDeviceSetupFailed;
    resizeShadowPage(context);
    return kOk;
}

}  // namespace

std::int32_t setForm(OutputContext& context, const FormRequest& request) {
    if (request.zoom < 1 || request.zoom > 1000 || request.path.empty()) return kBadArgument;
    std::optional<FormFileSource> source = openForm(context, request.path);
    if (!source) {
        publishSystemError();
        return kCannotOpenFile;
    }
    const auto failed = [](std::int32_t error) {
        publishSystemError();
        return error;
    };
    FormModel form;
    if (const std::int32_t error = readHeader(*source, request, form.header)) return failed(error);
    context.fieldValues.clear();
    context.imageOutput.clear();
    context.form = {};
    if (const std::int32_t error = readPage(*source, request, form)) return failed(error);
    context.form = std::move(form);

    if (context.form.isVariableLength() && request.page != kSectionByKey) {
        context.currentTop = 0;
        context.currentTopTwips = 0;
    }
    context.formPath = request.path;
    context.formOffsetX = request.offsetX;
    context.formOffsetY = request.offsetY;
    context.view.printOffsetX = 0;
    context.view.printOffsetY = 0;
    setSwitches(context);
    setZoom(context, request.zoom);
    setLineBreakLists(context);
    placeForm(context);
    context.view.originX = 0;
    context.view.originY = 0;
    if (context.form.isVariableLength()) moveToCurrentTop(context);
    if (context.outputKind == OutputKind::kPdf) tellPdfPageSize(context);
    return changeRunningPage(context);
}

bool sectionFits(const OutputContext& context, std::int32_t height) {
    return twipsToTenthMm(context.form.header.page.areaHeight) >=
           std::int64_t{height} + context.currentTop;
}

std::int32_t setSection(OutputContext& context, std::string_view name) {
    constexpr std::size_t kLongestName = 260;
    if (name.empty() || name.size() > kLongestName) return kNoSectionName;
    const std::int32_t page = findSectionByKey(context.form.directory, name);
    if (page == 0 || !context.form.isVariableLength()) return kNoSection;
    std::optional<FormFileSource> source = openForm(context, context.formPath);
    if (!source) return kCannotOpenFile;
    const std::int32_t twips = readSectionHeight(
        *source, context.form.header, context.form.directory[static_cast<std::size_t>(page) - 1]);
    if (twips < 0) return kNoSection;
    const std::int32_t height = twipsToTenthMm(twips);
    if (height <= 0) return height;
    if (!sectionFits(context, height)) return kSectionDoesNotFit;

    context.fieldValues.clear();
    if (const auto error = codeOf(readRuntimeSection(*source, page, context.form))) return error;
    placeForm(context);
    moveToCurrentTop(context);
    return kOk;
}

}  // namespace ox
