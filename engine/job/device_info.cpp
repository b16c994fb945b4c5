#include "engine/job/device_info.h"

#include <algorithm>

#include "engine/form/units.h"
#include "engine/job/job_context.h"
#include "engine/output/device.h"

namespace ox {

namespace {

// How far the page is scrolled, in twips at the zoom: below 0 moves it away from the corner.
std::int32_t plainOffset(const Job& job, std::int32_t offset, std::int32_t margin) {
    const std::int64_t zoomed =
        job.outputKind == OutputKind::kPdf ? std::int64_t{offset} * job.view.zoom / 100 : offset;
    return static_cast<std::int32_t>(
        -std::int64_t{hundredthMmToTwips(static_cast<std::int32_t>(zoomed))} -
        std::int64_t{margin} * job.view.zoom / 100);
}

// A page picture is the page at its zoom, margins and offsets included.
std::int32_t zoomedOffset(const Job& job, std::int32_t offset, std::int32_t margin) {
    const std::int64_t whole = std::int64_t{hundredthMmToTwips(offset)} + margin;
    return static_cast<std::int32_t>(-(whole * job.view.zoom / 100));
}

// Of the sheet's edge, where a printer's device has no pixels.
std::int32_t unreachableTwips(const Job& job, int physicalIndex) {
    if (job.view.targetDpi <= 0) return 0;
    const std::int64_t pixels = platform::GetDeviceCaps(job.view.targetDc, physicalIndex);
    return static_cast<std::int32_t>(pixels * 1440 / job.view.targetDpi);
}

std::int32_t printedOffset(const Job& job, std::int32_t offset, std::int32_t margin,
                           int physicalIndex) {
    constexpr std::int32_t kWholeOffset = 10;
    const std::int64_t unreachable = unreachableTwips(job, physicalIndex);
    const std::int64_t twips = hundredthMmToTwips(offset);
    if (job.originMode < kWholeOffset) {
        const std::int64_t zoomed = std::int64_t{margin} * job.view.zoom / 100;
        return static_cast<std::int32_t>(-twips - std::max<std::int64_t>(zoomed - unreachable, 0));
    }
    return static_cast<std::int32_t>(std::min<std::int64_t>(unreachable - twips - margin, 0));
}

std::int32_t resolutionOf(platform::HDC dc) {
    return dc ? platform::GetDeviceCaps(dc, platform::LOGPIXELSX) : 0;
}

}  // namespace

bool setupDevice(Job& job) {
    if (job.outputKind == OutputKind::kPdf || !job.view.targetDc) return true;
    const platform::HDC dc = job.view.targetDc;
    if (platform::GetDeviceCaps(dc, platform::PLANES) == 0) return false;
    platform::SetMapMode(dc, platform::MM_TEXT);
    return true;
}

std::int32_t setDevices(Job& job, platform::HDC target, platform::HDC reference) {
    job.view.targetDc = target;
    job.referenceDc = reference;
    job.view.targetDpi = resolutionOf(target);
    job.designDpi = reference ? resolutionOf(reference) : job.view.targetDpi;
    if (job.view.targetDpi < 1) return kOpenWindowResolution;
    return job.designDpi < 1 ? std::int32_t{kOpenPrinterResolution} : kOk;
}

bool setPrinterTarget(Job& job, platform::HDC dc, bool owned) {
    if (job.targetDcOwned && job.view.targetDc != dc) platform::DeleteDC(job.view.targetDc);
    job.targetDcOwned = owned;
    if (setDevices(job, dc, 0) != kOk || !setupDevice(job)) return false;
    placeForm(job);
    return true;
}

void placeForm(Job& job) {
    constexpr std::int32_t kFirstPlacedByPrinter = 801;
    const PageParameters& page = job.form.page();
    const std::int32_t x = job.formOffsetX;
    const std::int32_t y = job.formOffsetY;
    const bool prints = job.outputKind == OutputKind::kPrinter && job.view.targetDc;
    const bool byPrinter = prints && job.form.header.version >= kFirstPlacedByPrinter;
    if (isImageKind(job.outputKind)) {
        job.view.scrollX = zoomedOffset(job, x, page.marginLeft);
        job.view.scrollY = zoomedOffset(job, y, page.marginTop);
    } else if (byPrinter) {
        job.view.scrollX = printedOffset(job, x, page.marginLeft, platform::PHYSICALOFFSETX);
        job.view.scrollY = printedOffset(job, y, page.marginTop, platform::PHYSICALOFFSETY);
    } else {
        // Without a form places are those of the sheet, of which a printer's device begins inside.
        const bool isSheet = prints && page.paperWidth <= 0;
        const auto edge = [&](int physicalIndex) {
            return isSheet ? unreachableTwips(job, physicalIndex) : 0;
        };
        job.view.scrollX = plainOffset(job, x, page.marginLeft) + edge(platform::PHYSICALOFFSETX);
        job.view.scrollY = plainOffset(job, y, page.marginTop) + edge(platform::PHYSICALOFFSETY);
    }
}

void moveToCurrentTop(Job& job) {
    job.view.originY =
        static_cast<std::int32_t>(std::int64_t{job.currentTopTwips} * job.view.zoom / 100);
}

}  // namespace ox
