/*
 * Plays a metafile on a device made for it and gives the bytes of the resulting one-page PDF, or
 * an empty string on failure. The page is a canvas under a device context, and the document goes
 * through a nameless file from which it is read back.
 */
#include "platform/printed_metafile.h"

#include <cmath>
#include <memory>
#include <utility>

#include "platform/emf.h"
#include "platform/gdi.h"
#include "platform/print/printed_pdf.h"

namespace platform::inline oxlayer {

std::string printMetafile(HENHMETAFILE metafile, double width, double height) {
    // Lines without a width are one dot wide, as those of a form on paper.
    constexpr int kDpi = 600;
    constexpr double kUnit = 72.0 / kDpi;
    constexpr int kMargin = kMetafileMargin * kDpi / 72;
    const auto pixels = [](double points) { return static_cast<int>(std::lround(points / kUnit)); };
    const SIZE size{pixels(width), pixels(height)};
    // A negative size mirrors the picture: 72 points give 600 dots, and -72 gives a box that runs
    // from kMargin + 600 back to kMargin, still on the page.
    const POINT corner{kMargin + std::max(0, -size.cx), kMargin + std::max(0, -size.cy)};

    File file = createNamelessFile();
    if (!file) return {};
    auto canvas = std::make_unique<PrintedPdf>(file, std::string());
    PrintedPdf& document = *canvas;
    DeviceInfo device;
    device.technology = 2;
    device.dpiX = device.dpiY = kDpi;
    device.width = device.physicalWidth = std::abs(size.cx) + 2 * kMargin;
    device.height = device.physicalHeight = std::abs(size.cy) + 2 * kMargin;
    device.widthMm = static_cast<int>(std::lround(device.width * 25.4 / kDpi));
    device.heightMm = static_cast<int>(std::lround(device.height * 25.4 / kDpi));

    PageFrame frame{device.width * kUnit, device.height * kUnit, kUnit, {}};
    frame.hasGround = false;
    // The context takes over the canvas, so the document is finished before DeleteDC().
    const HDC dc = openDc(std::move(canvas), device);
    const RECT box{corner.x, corner.y, corner.x + size.cx, corner.y + size.cy};
    const bool done = document.startPage(frame) > 0 && PlayEnhMetaFile(dc, metafile, &box) &&
                      document.endPage() > 0 && document.finish() > 0;
    DeleteDC(dc);

    // After a failure the length is 0, and reading no bytes leaves the result empty.
    const std::int64_t length = done && file.seek(0) ? file.size() : 0;
    std::string bytes(static_cast<std::size_t>(std::max<std::int64_t>(length, 0)), '\0');
    if (file.read(bytes.data(), bytes.size()) != bytes.size()) return {};
    return bytes;
}

}  // namespace platform::inline oxlayer
