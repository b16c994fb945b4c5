/*
 * Carries out the numeric settings that a caller makes by key. setLong opens a page first if the
 * job works that way, then applySetting looks the key up in two tables of plain fields and after
 * that in a switch of settings with consequences. Attributes for free drawing are stored in the
 * job and, with a page open, also go to the device; pens and brushes are rolled back when they
 * cannot be selected. Values out of range give kBadArgument and change no setting.
 */
#include <string>

#include "engine/form/field_values.h"
#include "engine/form/is_within.h"
#include "engine/form/units.h"
#include "engine/job/device_info.h"
#include "engine/job/free_attributes.h"
#include "engine/job/job_context.h"
#include "engine/job/page_cycle.h"
#include "engine/job/settings.h"
#include "engine/output/device.h"
#include "engine/output/shadow_page.h"
#include "engine/output/text_state.h"
#include "engine/pdf/pdf_settings.h"
#include "engine/pdf/pdf_writer.h"

namespace ox {

namespace {

// Settings that change nothing but the place where whoever needs them reads them.
struct PlainNumber {
    std::int32_t key;
    // Both bounds are allowed values.
    std::int32_t low;
    std::int32_t high;
    // Returns a reference to the field itself, so applySetting can assign through it. The lambdas
    // must spell out the reference type, or they would return a copy.
    std::int32_t& (*place)(Job&);
};
// A key belongs in one table or in the switch, not in several: the switches are searched first,
// then these, and the first match ends the search.
constexpr PlainNumber kPlainNumbers[] = {
    {SetLongKey::kLineEnd, 0, 2, [](Job& c) -> std::int32_t& { return c.attributes.lineEnd; }},
    {SetLongKey::kLineJoin, 0, 2, [](Job& c) -> std::int32_t& { return c.attributes.lineJoin; }},
    {SetLongKey::kJpegQuality, 1, 100, [](Job& c) -> std::int32_t& { return c.image.jpegQuality; }},
    {SetLongKey::kOriginMode, 0, 9, [](Job& c) -> std::int32_t& { return c.originMode; }},
    {SetLongKey::kStringMode, 0, 2, [](Job& c) -> std::int32_t& { return c.stringMode; }},
    {SetLongKey::kQrCorrection, -100, 100,
     [](Job& c) -> std::int32_t& { return c.barcodes.qrCorrection; }},
    {SetLongKey::kMicroQrCorrection, -100, 100,
     [](Job& c) -> std::int32_t& { return c.barcodes.microQrCorrection; }},
};

// Likewise, 0 or 1.
struct PlainSwitch {
    std::int32_t key;
    bool& (*place)(Job&);
};
constexpr PlainSwitch kPlainSwitches[] = {
    {SetLongKey::kOutline, [](Job& c) -> bool& { return c.attributes.outline; }},
    {SetLongKey::kOverflow, [](Job& c) -> bool& { return c.masks.cutOverflow; }},
    {SetLongKey::kStorePrinterSettings, [](Job& c) -> bool& { return c.storePrinterDefaults; }},
    {SetLongKey::kPictureFit, [](Job& c) -> bool& { return c.fillsPictureBox; }},
    {SetLongKey::kJpegProgressive, [](Job& c) -> bool& { return c.image.jpegProgressive; }},
    {SetLongKey::kTiffPlain, [](Job& c) -> bool& { return c.image.tiffUncompressed; }},
    {SetLongKey::kScriptGap, [](Job& c) -> bool& { return c.text->scriptGap; }},
    {SetLongKey::kPitchPerSlot, [](Job& c) -> bool& { return c.text->pitchPerSlot; }},
};

// Changes attributes and selects what they give; on failure they are as before. A job that records
// draws nothing with them.
template <typename Change>
std::int32_t changeAttributes(Job& job, std::int32_t (*select)(Job&), Change change) {
    // The whole set is saved, since one change may touch two attributes, as width and style do.
    // select reads them from the job, so the change has to come first. Without an open page the
    // new values are merely stored.
    const FreeAttributes before = job.attributes;
    change(job.attributes);
    const std::int32_t result = job.pageOpen && !job.report.recorder ? select(job) : kOk;
    if (result != kOk) job.attributes = before;
    return result;
}

// In pixels of the device, whatever the zoom: the same calls give the same lines on paper, in a PDF
// and on page pictures. A job that has no printer yet judges as most printers do.
bool isWideLine(const Job& job) {
    // At 600 dpi a width of 10, which is 0.1 mm, comes to about 2.4 pixels and is wide; a width of
    // 1 is about a quarter of a pixel and is not.
    constexpr std::int32_t kPrinterDpi = 600;
    const std::int32_t dpi = job.view.targetDpi > 0 ? job.view.targetDpi : kPrinterDpi;
    return hundredthMmToPixels(job.attributes.lineWidth, dpi) > 1;
}

std::int32_t setLineWidth(Job& job, std::int32_t width) {
    if (width < 0) return kBadArgument;
    return changeAttributes(job, selectFreePen, [&](FreeAttributes& attributes) {
        // Must precede the test below: attributes is the job's own set, and isWideLine reads the
        // width from there.
        attributes.lineWidth = width;
        // The system draws wide pens of its own styles solid.
        if (isWideLine(job)) attributes.lineStyle = 0;
    });
}

std::int32_t setLineStyle(Job& job, std::int32_t style) {
    if (!isWithin(style, 0, 4) && !isWithin(style, 11, 14)) return kBadArgument;
    return changeAttributes(job, selectFreePen, [&](FreeAttributes& attributes) {
        attributes.lineStyle = style;
        // The counterpart of the rule in setLineWidth: styles 1 to 4 need a thin pen, so the last
        // call wins. Setting a width of 50 and then style 2 leaves width 1. Style 0 and 11 to 14
        // keep the width.
        if (isWithin(style, 1, 4)) attributes.lineWidth = 1;
    });
}

std::int32_t setFillPattern(Job& job, std::int32_t pattern) {
    // Two ranges and one single value are valid; what lies between 40 and kFirstTexture is refused
    // unless it is that value.
    if (!isWithin(pattern, 0, 40) && !isWithin(pattern, kFirstTexture, 248) &&
        pattern != kSolidInBackColour)
        return kBadArgument;
    return changeAttributes(job, selectFreeBrush,
                            [&](FreeAttributes& attributes) { attributes.fillPattern = pattern; });
}

std::int32_t setBackgroundMode(Job& job, std::int32_t mode) {
    if (!isWithin(mode, 1, 2)) return kBadArgument;
    // Stored in any case, but told to the device only while a page is open.
    job.attributes.bkMode = mode;
    if (job.pageOpen) devSetBkMode(job, mode);
    return kOk;
}

std::int32_t setColourMode(Job& job, std::int32_t mode) {
    if (!isWithin(mode, 0, 1)) return kBadArgument;
    // Works on colours set from now on. Those already stored stay as they are, because the mode is
    // consulted when a colour is set.
    job.colourMode = mode == 1;
    job.colourModeSet = true;
    return kOk;
}

std::int32_t setTextColour(Job& job, std::int32_t colour) {
    // Without colour mode the text becomes black whatever was asked for, and the call still
    // succeeds.
    job.attributes.textColour =
        job.colourMode ? static_cast<platform::COLORREF>(colour) : platform::RGB(0, 0, 0);
    if (job.pageOpen) devSetTextColor(job, job.attributes.textColour);
    return kOk;
}

std::int32_t setBackgroundColour(Job& job, std::int32_t colour) {
    // Here the substitute is white, so that black text stays readable on it.
    job.attributes.bkColour =
        job.colourMode ? static_cast<platform::COLORREF>(colour) : platform::RGB(255, 255, 255);
    if (job.pageOpen) devSetBkColor(job, job.attributes.bkColour);
    return kOk;
}

std::int32_t setLabel(Job& job, std::int32_t label) {
    const SectionHeader& section = job.form.section().header;
    // A form without labels takes the call as done and keeps its offsets.
    if (section.labelMode == 0) return kOk;
    // Multiplied in 64 bits, so large counts in a form cannot overflow. With 3 across and 8 down,
    // labels 1 to 24 are valid.
    const std::int64_t labels = std::int64_t{section.labelsAcross} * section.labelsDown;
    if (label < 1 || label > labels) return kBadArgument;
    const platform::POINT offset = labelOffset(section, label);
    // The offsets replace the former ones and do not add up, so labels can be chosen in any order.
    job.view.printOffsetX = offset.x;
    job.view.printOffsetY = offset.y;
    job.fieldValues->clearAttributes();
    return kOk;
}

std::int32_t setRasterHandling(Job& job, std::int32_t mode) {
    if (!isWithin(mode, 1, 2)) return kBadArgument;
    // Mode 2 turns high-speed printing on, mode 1 turns it off.
    setHighSpeedPrint(job, mode == 2);
    return kOk;
}

std::int32_t setCurrentTop(Job& job, std::int32_t top) {
    job.currentTop = top;
    // The same position in both units, which must change together: getLong reports the first. A
    // top of 100 is 10 mm, or about 567 twips. The factor is applied in 64 bits to avoid overflow,
    // and no range is checked, so negative values pass too.
    job.currentTopTwips = hundredthMmToTwips(std::int64_t{top} * 10);
    moveToCurrentTop(job);
    return kOk;
}

std::int32_t setPdfOption(Job& job, std::int32_t key, std::int32_t value) {
    const bool isRevision = key == PdfSetting::kRevision;
    const bool isWidthFormula = key == PdfSetting::kBoldStrokes;
    // The revision may be 2 or 3 and the permissions 0 or 1, while kBoldStrokes takes any number.
    // This is tested before the kind of output, so a bad value is refused in jobs that make no PDF
    // as well.
    if (!isWidthFormula && !isWithin(value, isRevision ? 2 : 0, isRevision ? 3 : 1))
        return kBadArgument;
    if (job.outputKind != OutputKind::kPdf) return kOk;
    // Once the document has started, only kBoldStrokes can still be changed.
    if (!isWidthFormula && job.document.documentStarted) return kAlreadyStarted;
    job.pdfWriter->setInfoString(key, std::to_string(value));
    return kOk;
}

std::int32_t applySetting(Job& job, std::int32_t key, std::int32_t value) {
    for (const PlainSwitch& setting : kPlainSwitches) {
        if (setting.key != key) continue;
        if (!isWithin(value, 0, 1)) return kBadArgument;
        // The test above leaves just 0 and 1, so anything but 1 is off.
        setting.place(job) = value == 1;
        return kOk;
    }
    for (const PlainNumber& setting : kPlainNumbers) {
        if (setting.key != key) continue;
        if (!isWithin(value, setting.low, setting.high)) return kBadArgument;
        setting.place(job) = value;
        return kOk;
    }
    switch (key) {
        case SetLongKey::kLineWidth:
            return setLineWidth(job, value);
        case SetLongKey::kLineStyle:
            return setLineStyle(job, value);
        case SetLongKey::kFill:
            return setFillPattern(job, value);
        case SetLongKey::kBackMode:
            return setBackgroundMode(job, value);
        case SetLongKey::kColourMode:
            return setColourMode(job, value);
        case SetLongKey::kForeColour:
            return setTextColour(job, value);
        case SetLongKey::kBackColour:
            return setBackgroundColour(job, value);
        case SetLongKey::kLabel:
            return setLabel(job, value);
        case SetLongKey::kPrintMode:
            return setRasterHandling(job, value);
        case SetLongKey::kTop:
            return setCurrentTop(job, value);
        case PdfSetting::kRevision:
        case PdfSetting::kMayPrint:
        case PdfSetting::kMayChange:
        case PdfSetting::kMayCopy:
        case PdfSetting::kMayAnnotate:
        case PdfSetting::kBoldStrokes:
            return setPdfOption(job, key, value);
        default:
            return kBadArgument;
    }
}

}  // namespace

std::int32_t setLong(Job& job, std::int32_t key, std::int32_t value) {
    // Comes before the setting so that it reaches the device of the new page. The page is opened
    // even if the key or value is then refused.
    if (job.opensPagesOnPuts) ensurePageOpen(job);
    return applySetting(job, key, value);
}

}  // namespace ox
