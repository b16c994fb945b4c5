#include "engine/job/device_info.h"

#include <algorithm>

#include "engine/form/units.h"
#include "engine/output/device.h"

namespace ox {

namespace {

// How far the page is scrolled, in twips at the zoom: below 0 moves it away from the corner.
std::int32_t plainOffset(const OutputContext& context, std::int32_t offset, std::int32_t margin) {
    const std::int64_t zoomed = context.outputKind == OutputKind::kPdf
                                    ? std::int64_t{offset} * context.view.zoom / 100
                                    : offset;
    return static_cast<std::int32_t>(
        -std::int64_t{hundredthMmToTwips(static_cast<std::int32_t>(zoomed))} -
        std::int64_t{margin} * context.view.zoom / 100);
}

// A page picture is the page at its zoom, margins and offsets included.
std::int32_t zoomedOffset(const OutputContext& context, std::int32_t offset, std::int32_t margin) {
    const std::int64_t whole = std::int64_t{hundredthMmToTwips(offset)} + margin;
    return static_cast<std::int32_t>(-(whole * context.view.zoom / 100));
}

std::int32_t printedOffset(const OutputContext& context, std::int32_t offset, std::int32_t margin,
                           int physicalIndex) {
    constexpr std::int32_t kWholeOffset = 10;
    const std::int64_t unreachable =
        context.view.targetDpi > 0
            ? std::int64_t{platform::GetDeviceCaps(context.view.targetDc, physicalIndex)} * 1440 /
                  context.view.targetDpi
            : 0;
    const std::int64_t twips = hundredthMmToTwips(offset);
    if (context.originMode < kWholeOffset) {
        const std::int64_t zoomed = std::int64_t{margin} * context.view.zoom / 100;
        return static_cast<std::int32_t>(-twips - std::max<std::int64_t>(zoomed - unreachable, 0));
    }
    return static_cast<std::int32_t>(std::min<std::int64_t>(unreachable - twips - margin, 0));
}

}  // namespace

bool setupDevice(OutputContext& context) {
    if (context.outputKind == OutputKind::kPdf || !context.view.targetDc) return true;
    const platform::HDC dc = context.view.targetDc;
    const int planes = platform::GetDeviceCaps(dc, platform::PLANES);
    if (planes == 0) return false;
    const bool monochrome = planes == 1 && platform::GetDeviceCaps(dc, platform::NUMCOLORS) == 2;
    if (monochrome) context.colourMode = 0;
    platform::SetMapMode(dc, platform::MM_TEXT);
    return true;
}

bool setPrinterTarget(OutputContext& context, platform::HDC dc, bool owned) {
    if (context.targetDcOwned && context.view.targetDc != dc)
        platform::DeleteDC(context.view.targetDc);
    context.view.targetDc = dc;
    context.targetDcOwned = owned;
    const std::int32_t dpi = platform::GetDeviceCaps(dc, platform::LOGPIXELSX);
    if (dpi < 1) return false;
    context.view.targetDpi = context.referenceDpi = context.designDpi = dpi;
    if (!setupDevice(context)) return false;
    placeForm(context);
    return true;
}

void placeForm(OutputContext& context) {
    constexpr std::int32_t kFirstPlacedByPrinter = 801;
    const PageParameters& page = context.form.page();
    const std::int32_t x = context.formOffsetX;
    const std::int32_t y = context.formOffsetY;
    const bool isImage = isImageKind(context.outputKind);
    const bool byDevice =
        context.view.targetDc && context.form.header.version >= kFirstPlacedByPrinter;
    if (byDevice && isImage) {
        context.view.scrollX = zoomedOffset(context, x, page.marginLeft);
        context.view.scrollY = zoomedOffset(context, y, page.marginTop);
    } else if (byDevice && context.outputKind == OutputKind::kPrinter) {
        context.view.scrollX =
            printedOffset(context, x, page.marginLeft, platform::PHYSICALOFFSETX);
        context.view.scrollY = printedOffset(context, y, page.marginTop, platform::PHYSICALOFFSETY);
    } else {
        context.view.scrollX = plainOffset(context, x, page.marginLeft);
        context.view.scrollY = plainOffset(context, y, page.marginTop);
    }
}

void moveToCurrentTop(OutputContext& context) {
    context.view.originY =
        static_cast<std::int32_t>(std::int64_t{context.currentTopTwips} * context.view.zoom / 100);
}

}  // namespace ox
