/*
 * Puts pictures from files or memory on the current page. The two drawing functions share place,
 * which checks the arguments, opens the page, turns the box into pixels and leaves just the
 * drawing to its caller; drawPictureOn instead gets a finished request and may draw on another
 * device context.
 */
#include "engine/api/free_pictures.h"

#include "engine/job/job_context.h"
#include "engine/job/page_cycle.h"
#include "engine/output/device.h"
#include "engine/output/restored.h"
#include "engine/text/fonts.h"

namespace ox {
namespace {

template <typename Draw>
std::int32_t place(Job& job, const FreeBox& box, std::int32_t dpi, std::int32_t mode, Draw draw) {
    // Has to come first: it opens the page whose transform devicePixels uses.
    if (const std::int32_t error = checkFreeImage(job, box, dpi, mode)) return error;
    // With a dpi the box only tells where the picture starts, so its corners must not be
    // exchanged.
    const platform::RECT pixels = devicePixels(job, dpi == 0 ? orderedCorners(box) : box);
    forgetLacks(*job.text);
    const std::int32_t drawn = errorCodeOf(
        draw(pictureRequest(job, pixels, dpi, mode == 1 ? platform::SRCAND : platform::SRCCOPY)));
    return drawn ? drawn : lackOfFonts(job);
}

}  // namespace

std::int32_t checkFreeImage(Job& job, const FreeBox& box, std::int32_t dpi, std::int32_t mode) {
    constexpr std::int32_t kHighestDpi = 10000;
    // An empty box matters only for dpi 0, where the box gives the size.
    const bool isEmpty = box.sx == box.ex || box.sy == box.ey;
    if (dpi < 0 || dpi > kHighestDpi || (dpi == 0 && isEmpty) || mode < 1 || mode > 2)
        return kBadArgument;
    return openPageToDraw(job);
}

std::int32_t checkFreeImageData(std::string_view name, std::span<const std::uint8_t> data) {
    return errorCodeOf(checkPicture(name, data));
}

std::int32_t drawFreeImage(Job& job, const FreeBox& box, std::int32_t dpi, std::int32_t mode,
                           std::string_view path) {
    return place(job, box, dpi, mode, [&](const PictureRequest& request) {
        return drawPictureByName(job, path, request);
    });
}

std::int32_t drawFreeImageData(Job& job, const FreeBox& box, std::int32_t dpi, std::int32_t mode,
                               std::span<const std::uint8_t> data) {
    return place(job, box, dpi, mode,
                 [&](const PictureRequest& request) { return drawDibData(job, data, request); });
}

PictureResult drawPictureOn(Job& job, platform::HDC dc, std::string_view path,
                            const PictureRequest& request) {
    const bool pageTakesAll = job.outputKind == OutputKind::kPrinter
                                  ? !hasShadowPage(job)
                                  : job.outputKind == OutputKind::kPdf;
    if (!dc || dc == job.view.targetDc || pageTakesAll) return drawDib(job, path, request);
    // A device context of the caller's has no shadow page.
    const Restored kind(job.outputKind, OutputKind::kBitmap);
    const Restored target(job.view.targetDc, dc);
    return drawDib(job, path, request);
}

}  // namespace ox
