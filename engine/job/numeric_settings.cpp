#include <string>

#include "engine/form/units.h"
#include "engine/job/device_info.h"
#include "engine/job/free_attributes.h"
#include "engine/job/page_cycle.h"
#include "engine/job/settings.h"
#include "engine/output/device.h"
#include "engine/output/shadow_page.h"
#include "engine/pdf/pdf_writer.h"

namespace ox {

namespace {

// Settings that are only kept; whoever needs them reads them there.
struct KeptSetting {
    std::int32_t key;
    std::int32_t low;
    std::int32_t high;
    std::int32_t& (*place)(OutputContext&);
};
constexpr KeptSetting kKeptSettings[] = {
    {4, 0, 1, [](OutputContext& c) -> std::int32_t& { return c.attributes.outline; }},
    {9, 0, 1, [](OutputContext& c) -> std::int32_t& { return c.cutOverflowText; }},
    {11, 0, 1, [](OutputContext& c) -> std::int32_t& { return c.storePrinterDefaults; }},
    {12, 0, 1, [](OutputContext& c) -> std::int32_t& { return c.imageOption; }},
    {15, 0, 2, [](OutputContext& c) -> std::int32_t& { return c.attributes.lineEnd; }},
    {16, 0, 2, [](OutputContext& c) -> std::int32_t& { return c.attributes.lineJoin; }},
    {35, 1, 100, [](OutputContext& c) -> std::int32_t& { return c.jpegQuality; }},
    {36, 0, 1, [](OutputContext& c) -> std::int32_t& { return c.jpegProgressive; }},
    {37, 0, 1, [](OutputContext& c) -> std::int32_t& { return c.tiffUncompressed; }},
    {38, 0, 9, [](OutputContext& c) -> std::int32_t& { return c.originMode; }},
    {46, 0, 2, [](OutputContext& c) -> std::int32_t& { return c.stringMode; }},
    {52, -100, 100, [](OutputContext& c) -> std::int32_t& { return c.qrCorrection; }},
    {53, -100, 100, [](OutputContext& c) -> std::int32_t& { return c.microQrCorrection; }},
    {90, 0, 1, [](OutputContext& c) -> std::int32_t& { return c.textSwitch90; }},
    {91, 0, 1, [](OutputContext& c) -> std::int32_t& { return c.textSwitch91; }},
};

constexpr bool isWithin(std::int32_t value, std::int32_t low, std::int32_t high) {
    return value >= low && value <= high;
}

// Changes attributes and selects what they give; on failure they are as before.
template <typename Change>
std::int32_t changeAttributes(OutputContext& context, std::int32_t (*select)(OutputContext&),
                              Change change) {
    const FreeAttributes before = context.attributes;
    change(context.attributes);
    const std::int32_t result = context.pageOpen ? select(context) : kOk;
    if (result != kOk) context.attributes = before;
    return result;
}

std::int32_t setLineWidth(OutputContext& context, std::int32_t width) {
    if (width < 0) return kBadArgument;
    return changeAttributes(context, selectFreePen, [&](FreeAttributes& attributes) {
        attributes.lineWidth = width;
        // The system draws wide pens of its own styles solid.
        if (freePenWidth(context) > 1) attributes.lineStyle = 0;
    });
}

std::int32_t setLineStyle(OutputContext& context, std::int32_t style) {
    if (!isWithin(style, 0, 4) && !isWithin(style, 11, 14)) return kBadArgument;
    return changeAttributes(context, selectFreePen, [&](FreeAttributes& attributes) {
        attributes.lineStyle = style;
        if (isWithin(style, 1, 4)) attributes.lineWidth = 1;
    });
}

std::int32_t setFillPattern(OutputContext& context, std::int32_t pattern) {
    if (!isWithin(pattern, 0, 40) && !isWithin(pattern, kFirstTexture, 248) &&
        pattern != kSolidInBackColour)
        return kBadArgument;
    return changeAttributes(context, selectFreeBrush,
                            [&](FreeAttributes& attributes) { attributes.fillPattern = pattern; });
}

std::int32_t setBackgroundMode(OutputContext& context, std::int32_t mode) {
    if (!isWithin(mode, 1, 2)) return kBadArgument;
    context.attributes.bkMode = mode;
    if (context.pageOpen) devSetBkMode(context, mode);
    return kOk;
}

std::int32_t setColourMode(OutputContext& context, std::int32_t mode) {
    if (!isWithin(mode, 0, 1)) return kBadArgument;
    context.colourMode = mode;
    context.colourModeSet = true;
    return kOk;
}

std::int32_t setTextColour(OutputContext& context, std::int32_t colour) {
    context.attributes.textColour =
        context.colourMode ? static_cast<platform::COLORREF>(colour) : platform::RGB(0, 0, 0);
    if (context.pageOpen) devSetTextColor(context, context.attributes.textColour);
    return kOk;
}

std::int32_t setBackgroundColour(OutputContext& context, std::int32_t colour) {
    context.attributes.bkColour =
        context.colourMode ? static_cast<platform::COLORREF>(colour) : platform::RGB(255, 255, 255);
    if (context.pageOpen) devSetBkColor(context, context.attributes.bkColour);
    return kOk;
}

std::int32_t setLabel(OutputContext& context, std::int32_t label) {
    const SectionHeader& section = context.form.section().header;
    if (section.labelMode == 0) return kOk;
    const std::int64_t labels = std::int64_t{section.labelsAcross} * section.labelsDown;
    if (label < 1 || label > labels) return kBadArgument;
    context.view.printOffsetX =
        (section.labelWidth + section.labelGapX) * ((label - 1) % section.labelsAcross);
    context.view.printOffsetY =
        (section.labelHeight + section.labelGapY) * ((label - 1) / section.labelsAcross);
    context.fieldValues.clearAttributes();
    return kOk;
}

std::int32_t setRasterHandling(OutputContext& context, std::int32_t mode) {
    if (!isWithin(mode, 1, 2)) return kBadArgument;
    setHighSpeedPrint(context, mode == 2);
    return kOk;
}

std::int32_t setCurrentTop(OutputContext& context, std::int32_t top) {
    context.currentTop = top;
    context.currentTopTwips = hundredthMmToTwips(std::int64_t{top} * 10);
    moveToCurrentTop(context);
    return kOk;
}

std::int32_t setPdfOption(OutputContext& context, std::int32_t key, std::int32_t value) {
    const bool isRevision = key == 41;
    const bool isWidthFormula = key == 70;
    if (!isWidthFormula && !isWithin(value, isRevision ? 2 : 0, isRevision ? 3 : 1))
        return kBadArgument;
    if (context.outputKind != OutputKind::kPdf) return kOk;
    if (!isWidthFormula && context.documentStarted) return kAlreadyStarted;
    context.pdfWriter->setInfoString(key, std::to_string(value));
    return kOk;
}

std::int32_t applySetting(OutputContext& context, std::int32_t key, std::int32_t value) {
    for (const KeptSetting& setting : kKeptSettings) {
        if (setting.key != key) continue;
        if (!isWithin(value, setting.low, setting.high)) return kBadArgument;
        setting.place(context) = value;
        return kOk;
    }
    switch (key) {
        case 1:
            return setLineWidth(context, value);
        case 2:
            return setLineStyle(context, value);
        case 3:
            return setFillPattern(context, value);
        case 5:
            return setBackgroundMode(context, value);
        case 6:
            return setColourMode(context, value);
        case 7:
            return setTextColour(context, value);
        case 8:
            return setBackgroundColour(context, value);
        case 13:
            return setLabel(context, value);
        case 14:
            return setRasterHandling(context, value);
        case 25:
            return setCurrentTop(context, value);
        case 41:
        case 42:
        case 43:
        case 44:
        case 45:
        case 70:
            return setPdfOption(context, key, value);
        default:
            return kBadArgument;
    }
}

}  // namespace

std::int32_t setLong(OutputContext& context, std::int32_t key, std::int32_t value) {
    ensurePageOpen(context);
    return applySetting(context, key, value);
}

}  // namespace ox
