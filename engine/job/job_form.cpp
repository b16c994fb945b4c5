/*
 * Loads forms and their sections into a job and places them on the page. setForm opens the source,
 * reads the header and then the chosen page into a model of its own, moves that into the job and
 * sets switches, zoom, origin and paper from it. For a variable-length form the source stays in
 * the job, and setSection later reads further sections from it at the current top. placePage and
 * leaveForm share the placing, the latter with an empty form.
 */
#include "engine/job/job_form.h"

#include <algorithm>
#include <memory>

#include "engine/form/file_lookup.h"
#include "engine/form/form_file_source.h"
#include "engine/form/form_reader.h"
#include "engine/form/units.h"
#include "engine/job/creation_error.h"
#include "engine/job/device_info.h"
#include "engine/job/job_context.h"
#include "engine/job/job_printer.h"
#include "engine/job/page_cycle.h"
#include "engine/output/device.h"
#include "engine/output/document_parts.h"
#include "engine/output/shadow_page.h"
#include "engine/output/text_state.h"
#include "engine/pdf/pdf_writer.h"
#include "engine/text/object_text.h"
#include "platform/codepage.h"

namespace ox {

namespace {

constexpr std::int16_t kFirstWithSwitches = 701;

// A job with document parts looks nowhere else. Otherwise the form folder comes first and the path
// as given is the fallback; nullptr means that neither opened.
std::unique_ptr<FormSource> openForm(const Job& job, std::string_view path) {
    if (job.parts) return job.parts->form(path);
    if (!job.formFolder.empty())
        if (FormFileSource source{fileInFolder(job.formFolder, path)})
            return std::make_unique<FormFileSource>(std::move(source));
    FormFileSource source{path};
    return source ? std::make_unique<FormFileSource>(std::move(source)) : nullptr;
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
        case SectionError::kLostRecords:
            break;
    }
    return kFileTooShort;
}

// The number of the page to load from 1, or a negative code.
std::int32_t choosePage(const FormModel& form, const FormRequest& request) {
    // A variable-length form starts with its first section unless one is asked for by key.
    // Otherwise a number from 1 must lie within the section count, so page 4 of 3 is kNoSection,
    // and a number below 1 leads to the search by key.
    if (form.isVariableLength() && request.page != kSectionByKey) return 1;
    if (request.page >= 1)
        return request.page <= form.header.sectionCount ? request.page : std::int32_t{kNoSection};
    const std::int32_t page = findSectionByKey(form.directory, request.pageKey);
    return page > 0 ? page : std::int32_t{kNoPageKey};
}

std::int32_t readHeader(FormSource& source, const FormRequest& request, FormHeader& header) {
    constexpr std::size_t kLongestKey = 32;
    if (const auto error = codeOf(readRuntimeFormHeader(source, header))) return error;
    // Checks the key's length, 1 to 32 bytes, before the directory is read, so a bad key costs no
    // further reading. Variable-length forms are exempt.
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
    // Directory and font table have to be in the model before the section is read: choosePage
    // searches the directory, and readRuntimeSection receives the model with both.
    form.fontTable = indexFontsById(fonts);
    const std::int32_t page = choosePage(form, request);
    return page < 0 ? page : codeOf(readRuntimeSection(source, page, form));
}

// PDF jobs keep the zoom they already have, and XPS and recording jobs get 100 whatever the caller
// asked for.
void setZoom(Job& job, std::int32_t zoom) {
    const bool keepsSize =
        job.outputKind == OutputKind::kPdf || job.xps.xpsOutput || isRecordingKind(job.outputKind);
    if (keepsSize) zoom = 100;
    if (isImageKind(job.outputKind)) {
        constexpr std::int32_t kImageDpi = 96;
        const std::int32_t dpi = std::max(job.view.targetDpi, 1);
        // Scales the caller's percentage to 96 dpi with rounding: zoom 100 at 360 dpi gives (9600
        // + 180) / 360 = 27. The lower bound keeps a small zoom on a fine device from becoming 0.
        job.view.zoom = std::max((zoom * kImageDpi + dpi / 2) / dpi, 1);
    } else if (job.outputKind != OutputKind::kPdf) {
        job.view.zoom = zoom;
    }
}

void setSwitches(Job& job) {
    const FormHeader& header = job.form.header;
    // Forms before version 701 get the barcode switch and high-speed printing turned on; from 701
    // the form's own values decide.
    const bool hasSwitches = header.version >= kFirstWithSwitches;
    if (!job.colourModeSet) job.colourMode = header.colourMode != 0;
    job.barcodes.barcodeSwitch = !hasSwitches || job.form.barcodeSwitch();
    job.text->sizeBasedFontWidth = job.form.sizeBasedFontWidth();
    setHighSpeedPrint(job, !hasSwitches || header.highSpeedPrint == 1);
}

}  // namespace

// Offsets and zoom are stored first because placeForm gets nothing but the job.
void placePage(Job& job, std::int32_t zoom, std::int32_t offsetX, std::int32_t offsetY) {
    job.formOffsetX = offsetX;
    job.formOffsetY = offsetY;
    setZoom(job, zoom);
    placeForm(job);
}

// Leaves the job with an empty form and no field values, yet placed and with its paper taken anew.
// setForm falls back to this when a page cannot be read.
std::int32_t leaveForm(Job& job, std::int32_t zoom, std::int32_t offsetX, std::int32_t offsetY) {
    *job.fieldValues = {};
    job.form = {};
    job.view.printOffsetX = job.view.printOffsetY = 0;
    job.view.originX = job.view.originY = 0;
    placePage(job, zoom, offsetX, offsetY);
    return takePaper(job);
}

std::int32_t readFormPage(FormSource& source, const FormRequest& request, FormModel& form) {
    const std::int32_t error = readHeader(source, request, form.header);
    return error ? error : readPage(source, request, form);
}

std::int32_t setForm(Job& job, const FormRequest& request) {
    if (request.zoom < 1 || request.zoom > 1000 || request.path.empty()) return kBadArgument;
    std::unique_ptr<FormSource> source = openForm(job, request.path);
    if (!source) {
        publishSystemError();
        return kCannotOpenFile;
    }
    const auto failed = [](std::int32_t error) {
        publishSystemError();
        return error;
    };
    // Reading goes into a local model, so an error in the header leaves the job's present form as
    // it was. An error in the page, below, takes that form away.
    FormModel form;
    if (const std::int32_t error = readHeader(*source, request, form.header)) return failed(error);
    // Its sections are read as they are drawn, and a recorded document gets the form itself.
    const bool isReadAgain = form.isVariableLength() || isRecordingKind(job.outputKind);
    if (isReadAgain && !job.parts) {
        // The copy replaces the source, so the header is read again from it before readPage
        // continues there.
        source = FormCopy::of(*source);
        if (!source) return failed(kFileTooShort);
        if (const std::int32_t error = readHeader(*source, request, form.header))
            return failed(error);
    }
    job.image.imageOutput.clear();
    if (const std::int32_t error = readPage(*source, request, form)) {
        leaveForm(job, request.zoom, request.offsetX, request.offsetY);
        return failed(error);
    }
    *job.fieldValues = {};
    job.form = std::move(form);

    // Only a section chosen by key in a variable-length form continues below what is already on
    // the page; any other form starts at the top.
    if (!job.form.isVariableLength() || request.page != kSectionByKey) {
        job.currentTop = 0;
        job.currentTopTwips = 0;
    }
    job.formPath = request.path;
    // Must be kept for variable-length forms, since setSection dereferences it without a check.
    job.formSource = isReadAgain ? std::move(source) : nullptr;
    job.view.printOffsetX = 0;
    job.view.printOffsetY = 0;
    setSwitches(job);
    setLineBreakLists(job);
    placePage(job, request.zoom, request.offsetX, request.offsetY);
    job.view.originX = 0;
    job.view.originY = 0;
    // Comes after the origin is reset, because it moves the form to the current top and the reset
    // would undo that.
    if (job.form.isVariableLength()) moveToCurrentTop(job);
    if (job.outputKind == OutputKind::kPdf)
        job.pdfWriter->setFontMode(job.text->sizeBasedFontWidth);
    return takePaper(job);
}

bool sectionFits(const Job& job, std::int32_t height) {
    if (job.parts) return true;  // asked when the document was made
    // Compares in 0.1 mm, and a section that fills the rest exactly still fits: with an area of
    // 2700 and a top at 2500, height 200 fits and 201 does not. The sum is made in 64 bits so that
    // it cannot overflow.
    return twipsToTenthMm(job.form.header.page.areaHeight) >= std::int64_t{height} + job.currentTop;
}

std::int32_t setSection(Job& job, std::string_view name) {
    constexpr std::size_t kLongestName = 260;
    if (name.empty() || name.size() > kLongestName) return kNoSectionName;
    const std::int32_t page = findSectionByKey(job.form.directory, name);
    // Sections count from 1, so 0 means not found, and the directory index below is one less. The
    // test for variable length also ensures that setForm kept a formSource.
    if (page == 0 || !job.form.isVariableLength()) return kNoSection;
    const std::int32_t twips = readSectionHeight(
        *job.formSource, job.form.header, job.form.directory[static_cast<std::size_t>(page) - 1]);
    if (twips < 0) return kNoSection;
    const std::int32_t height = twipsToTenthMm(twips);
    // A section without height returns here, before anything is loaded, so the previous section
    // and its field values remain.
    if (height <= 0) return height;
    // Asked before the field values are cleared and the section is read, so that after
    // kSectionDoesNotFit the job is unchanged and the caller can begin a new page.
    if (!sectionFits(job, height)) return kSectionDoesNotFit;

    *job.fieldValues = {};
    if (const auto error = codeOf(readRuntimeSection(*job.formSource, page, job.form)))
        return error;
    placeForm(job);
    moveToCurrentTop(job);
    return kOk;
}

}  // namespace ox
