/*
 * Answers a caller's questions about a job by key, numbers through getLong and texts through
 * getString. Lengths of the form are kept in twips and handed out in 0.1 mm; those of the device
 * come in pixels and are converted by its resolution. For a form of labels some keys describe the
 * sheet or the single label instead of the page. Nothing is changed in the job's form or settings,
 * and an unknown key gives kBadArgument.
 */
#include "engine/form/units.h"
#include "engine/job/job_context.h"
#include "engine/job/page_cycle.h"
#include "engine/job/settings.h"
#include "engine/output/text_state.h"
#include "platform/gdi.h"
#include "platform/print.h"

namespace ox {

namespace {

// The printers' code of a form's paper kind, 3 to 12.
std::int32_t paperCode(std::int32_t paperKind) {
    // Indexed by kind less 3: kind 5 has index 2 and gives 9. Kinds outside 3 to 12 give 0, so a
    // new kind needs an entry at its place in the row.
    constexpr std::int32_t kCodes[] = {8, 12, 9, 13, 11, 43, 46, 45, 256, 256};
    constexpr std::int32_t kFirstKind = 3;
    const std::int32_t index = paperKind - kFirstKind;
    return index >= 0 && index < std::int32_t{std::size(kCodes)} ? kCodes[index] : 0;
}

// One side of a sheet of labels.
std::int32_t sheetSide(std::int32_t label, std::int32_t gap, std::int32_t count,
                       std::int32_t margin) {
    // There is one gap less than there are labels, and the margin counts on both sides. Three
    // labels of 1000 with gaps of 100 and a margin of 200 give 3000 + 200 + 400 = 3600.
    return label * count + gap * (count - 1) + 2 * margin;
}

// A printing job is measured on its target, other kinds on the reference context. The way through
// 0.01 mm ends in an integer division that cuts off: 4960 pixels at 600 dpi are 20997, hence 2099.
std::int32_t physicalTenthMm(const Job& job, int lengthIndex, int resolutionIndex) {
    const platform::HDC dc =
        job.outputKind == OutputKind::kPrinter ? job.view.targetDc : job.referenceDc;
    return pixelsToHundredthMm(platform::GetDeviceCaps(dc, lengthIndex),
                               platform::GetDeviceCaps(dc, resolutionIndex)) /
           10;
}

}  // namespace

std::int32_t getLong(Job& job, std::int32_t key) {
    // Section and page are fetched for whichever key is asked, so both references must be valid
    // even for keys that do not use them.
    const SectionHeader& section = job.form.section().header;
    const PageParameters& page = job.form.page();
    const bool isLabels = section.labelMode != 0;
    switch (key) {
        case kFormOrientation:
            return page.orientation;
        case kFormPaper:
            return paperCode(page.paperKind);
        case kFormWidth:
            // A sheet of labels has its size worked out from the labels, with the left margin
            // standing for the right one too; the height does the same with the top margin.
            return twipsToTenthMm(isLabels ? sheetSide(section.labelWidth, section.labelGapX,
                                                       section.labelsAcross, page.marginLeft)
                                           : page.paperWidth);
        case kFormHeight:
            return twipsToTenthMm(isLabels ? sheetSide(section.labelHeight, section.labelGapY,
                                                       section.labelsDown, page.marginTop)
                                           : page.paperHeight);
        case kPrintJobId:
            return job.document.jobId;
        case kPageCount:
            // Counts the sections of the form, not the pages drawn so far.
            return job.form.header.sectionCount;
        case kTargetDc:
            // While a page is recorded as a metafile this is the context of the recording, since
            // beginPageMetafile swaps it in.
            return job.view.targetDc;
        case kMarginLeft:
            return twipsToTenthMm(page.marginLeft);
        case kMarginTop:
            return twipsToTenthMm(page.marginTop);
        case kPhysicalOffsetX:
            return physicalTenthMm(job, platform::PHYSICALOFFSETX, platform::LOGPIXELSX);
        case kPhysicalOffsetY:
            return physicalTenthMm(job, platform::PHYSICALOFFSETY, platform::LOGPIXELSY);
        case kIsLabelForm:
            return isLabels ? 1 : 0;
        case kLabelWidth:
            return twipsToTenthMm(section.labelWidth);
        case kLabelHeight:
            return twipsToTenthMm(section.labelHeight);
        case kLabelColumns:
            return section.labelsAcross;
        case kLabelRows:
            return section.labelsDown;
        case kLabelGapX:
            return twipsToTenthMm(section.labelGapX);
        case kLabelGapY:
            return twipsToTenthMm(section.labelGapY);
        case kPhysicalWidth:
            return physicalTenthMm(job, platform::PHYSICALWIDTH, platform::LOGPIXELSX);
        case kPhysicalHeight:
            return physicalTenthMm(job, platform::PHYSICALHEIGHT, platform::LOGPIXELSY);
        case kSystemError:
            return static_cast<std::int32_t>(job.document.lastSystemError);
        case kDocumentSize:
            return documentSize(job);
        case kRefusedCharacter:
            return job.text->pdfTextErrorChar;
        case kSectionHeight:
            // The label height serves as the height of a section too, whether or not the form is
            // one of labels.
            return twipsToTenthMm(section.labelHeight);
        case kCurrentTop:
            // Not converted, as setCurrentTop stores it in 0.1 mm already.
            return job.currentTop;
        case kAreaWidth:
            return twipsToTenthMm(isLabels ? section.labelWidth : page.areaWidth);
        case kAreaHeight:
            return twipsToTenthMm(isLabels ? section.labelHeight : page.areaHeight);
        default:
            return kBadArgument;
    }
}

// Takes the context and not a Job, so a designer document can be asked as well. With kBadArgument
// the caller's text is untouched.
std::int32_t getString(OutputContext& context, std::int32_t key, std::string& text) {
    const FormHeader& header = context.form.header;
    switch (key) {
        case kFormTitle:
            text = header.title;
            return kOk;
        case kFormCreator:
            text = header.creator;
            return kOk;
        case kFormComment:
            text = header.comment;
            return kOk;
        case kJobPrinter:
            text = context.printerName;
            return kOk;
        case kDefaultPrinter:
            text = platform::defaultPrinterName();
            // Here the text is overwritten even on failure, with an empty one.
            return text.empty() ? kNoPrinter : kOk;
        case kRefusedFace:
            text = context.text->refusedFace;
            return kOk;
        default:
            return kBadArgument;
    }
}

}  // namespace ox
