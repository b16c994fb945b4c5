#include "engine/output/shadow_page.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/pdf/pdf_writer.h"
#include "platform/page_sheet.h"
#include "platform/print.h"

namespace ox {

namespace {

// Device pixels of a side of the page: by the form's paper, else by the paper given at creation,
// else ten inches.
std::int32_t pageSide(const OutputContext& context, std::int32_t paperTwips,
                      std::int32_t createSize, std::int32_t dpi) {
    const std::int64_t zoom = context.view.zoom;
    std::int64_t pixels = std::int64_t{paperTwips} * dpi / 1440 * zoom / 100;
    if (pixels <= 0 && createSize > 0 && context.view.targetDpi > 0)
        pixels = std::int64_t{createSize} * 1000 / (2540000 / context.view.targetDpi) * zoom / 100;
    if (pixels <= 0) pixels = std::int64_t{context.view.targetDpi} * 10;
    return static_cast<std::int32_t>(pixels);
}

void measurePage(OutputContext& context) {
    const PageParameters& page = context.form.page();
    context.shadowWidth =
        pageSide(context, page.paperWidth, context.createWidth,
                 platform::GetDeviceCaps(context.view.targetDc, platform::LOGPIXELSX));
    context.shadowHeight =
        pageSide(context, page.paperHeight, context.createHeight,
                 platform::GetDeviceCaps(context.view.targetDc, platform::LOGPIXELSY));
    if (context.outputKind != OutputKind::kPrinter) return;
    // Of an enlarged page only what the sheet has room for is ever copied to the printer, and the
    // whole of it could take gigabytes.
    const auto cut = [&](std::int32_t& side, int sheetIndex) {
        const std::int32_t sheet = platform::GetDeviceCaps(context.view.targetDc, sheetIndex);
        if (sheet > 0) side = std::min(side, sheet);
    };
    cut(context.shadowWidth, platform::PHYSICALWIDTH);
    cut(context.shadowHeight, platform::PHYSICALHEIGHT);
}

bool isMonochrome(const OutputContext& context) {
    // A PDF page has colours, whatever the printer that it is measured with can do.
    return context.outputKind == OutputKind::kPrinter &&
           platform::GetDeviceCaps(context.view.targetDc, platform::PLANES) == 1 &&
           platform::GetDeviceCaps(context.view.targetDc, platform::NUMCOLORS) == 2;
}

bool openShadowPage(OutputContext& context) {
    measurePage(context);
    if (context.shadowSheet) {
        platform::RestoreDC(context.shadowSheet, 1);
        platform::renewPageSheet(context.shadowSheet, context.shadowWidth, context.shadowHeight);
    } else {
        context.shadowSheet =
            platform::createPageSheet(context.view.targetDc, context.shadowWidth,
                                      context.shadowHeight, isMonochrome(context));
    }
    // What a PDF shows of it are pictures with the texts under an object.
    if (context.outputKind == OutputKind::kPdf)
        platform::setTextSmoothing(context.shadowSheet, true);
    platform::SaveDC(context.shadowSheet);
    context.shadowDc = context.shadowSheet;
    return context.shadowDc != 0;
}

bool needsRaster(std::int32_t kind, std::int32_t fillStyle, bool closed,
                 const ExtendedDrawAttributes* attributes) {
    if (kind == kRasterImage || kind == kRasterGraph) return true;
    if (kind < LINE2 || kind > DATA2) return false;
    const bool isText = kind == TEXT2 || kind == DATA2;
    const bool hasFrame = isText || kind == BOX2 || kind == CIRCLE2;
    const bool hasFill = hasFrame || kind == ARC2 || (kind == POLYGON2 && closed);
    if (hasFill && fillStyle > kLastBrushFill) return true;
    if (!attributes) return false;
    const ExtendedDrawAttributes& a = *attributes;
    return (isText && a.textTransform) || (hasFrame && a.frameStyle && a.frameWidth) ||
           (a.effectOn && a.effectKind) || (a.shadowOn && a.shadowType);
}

// The part of the dirty rectangle that lies on the page.
DirtyRect dirtyPart(const OutputContext& context) {
    const DirtyRect& dirty = context.dirtyRect;
    const std::int32_t left = std::max(dirty.x, 0);
    const std::int32_t top = std::max(dirty.y, 0);
    const std::int32_t right = std::min(dirty.x + dirty.width, context.shadowWidth);
    const std::int32_t bottom = std::min(dirty.y + dirty.height, context.shadowHeight);
    return {left, top, right - left, bottom - top};
}

std::int32_t copyShadowToPrinter(OutputContext& context, const DirtyRect& part) {
    return platform::BitBlt(context.view.targetDc, part.x, part.y, part.width, part.height,
                            context.shadowDc, part.x, part.y, platform::SRCCOPY)
               ? kOk
               : kNoMemory;
}

std::int32_t captureToPdf(OutputContext& context, const DirtyRect& part) {
    MemoryDc memory = createMemoryDc(context, part.width, part.height);
    if (!memory || !blitFromPage(context, memory.dc(), 0, 0, part.width, part.height, part.x,
                                 part.y, platform::SRCCOPY))
        return kNoMemory;

    std::vector<std::uint8_t> bits(static_cast<std::size_t>(dib24Stride(part.width) * part.height));
    platform::BITMAPINFO info{};
    info.bmiHeader.biWidth = part.width;
    info.bmiHeader.biHeight = -part.height;
    info.bmiHeader.biBitCount = 24;
    if (platform::GetDIBits(memory.dc(), memory.releaseFromDc(), 0,
                            static_cast<std::uint32_t>(part.height), bits.data(), &info,
                            platform::DIB_RGB_COLORS) != part.height)
        return kNoMemory;

    Dib dib;
    dib.width = part.width;
    dib.height = -part.height;
    dib.bitCount = 24;
    dib.bits = bits;
    // The writer makes white transparent for SRCAND. This picture shows what lies under the object
    // too, so it covers.
    context.pdfWriter->drawDib(nextPdfImageName(context), part.x, part.y, part.width, part.height,
                               dib, platform::SRCPAINT);
    return kOk;
}

}  // namespace

bool hasShadowPage(const OutputContext& context) {
    return isPagedKind(context.outputKind) && context.highSpeedPrint == 0;
}

std::int32_t blyStartPage(OutputContext& context) {
    const bool prints = context.outputKind == OutputKind::kPrinter;
    if (std::exchange(context.shadowPageWanted, false)) context.highSpeedPrint = 0;
    if (context.highSpeedPrint == 1) return prints ? platform::StartPage(context.view.targetDc) : 1;
    context.pageEnded = 0;
    context.vectorObject = 1;
    if (!openShadowPage(context)) return -1;
    const std::int32_t result = prints ? platform::StartPage(context.view.targetDc) : 1;
    if (result < 0) context.shadowDc = 0;
    return result;
}

std::int32_t blyEndPage(OutputContext& context) {
    const bool prints = context.outputKind == OutputKind::kPrinter;
    if (context.highSpeedPrint == 1) return prints ? platform::EndPage(context.view.targetDc) : 1;
    context.shadowDc = 0;
    const std::int32_t result = prints ? platform::EndPage(context.view.targetDc) : 0;
    context.pageEnded = 1;
    return result;
}

std::int32_t abortShadowPage(OutputContext& context) {
    if (context.highSpeedPrint == 1 || !context.shadowDc) return 1;
    context.shadowDc = 0;
    context.pageEnded = 0;
    return 1;
}

void setHighSpeedPrint(OutputContext& context, bool on) {
    if (context.outputKind == OutputKind::kPdf) on = false;
    context.shadowPageWanted = !on && context.pageOpen && context.highSpeedPrint == 1;
    if (context.shadowPageWanted) return;
    if (on) context.shadowDc = 0;
    context.highSpeedPrint = on ? 1 : 0;
}

void resizeShadowPage(OutputContext& context) {
    if (!context.shadowDc) return;
    const std::int32_t width = context.shadowWidth;
    const std::int32_t height = context.shadowHeight;
    measurePage(context);
    if (width != context.shadowWidth || height != context.shadowHeight)
        platform::renewPageSheet(context.shadowDc, context.shadowWidth, context.shadowHeight);
}

void beginObjectRaster(OutputContext& context, std::int32_t objectKind, std::int32_t fillStyle,
                       bool closed, const ExtendedDrawAttributes* attributes) {
    if (!hasShadowPage(context)) return;
    context.dirtyRect = {};
    context.vectorObject = needsRaster(objectKind, fillStyle, closed, attributes) ? 0 : 1;
}

void growDirtyRect(OutputContext& context, std::int32_t x, std::int32_t y, std::int32_t width,
                   std::int32_t height, std::int32_t margin) {
    if (!hasShadowPage(context)) return;
    DirtyRect& dirty = context.dirtyRect;
    const std::int32_t right = std::max(dirty.x + dirty.width, x + width + margin);
    const std::int32_t bottom = std::max(dirty.y + dirty.height, y + height + margin);
    dirty.x = std::min(dirty.x, x - margin);
    dirty.y = std::min(dirty.y, y - margin);
    dirty.width = right - dirty.x;
    dirty.height = bottom - dirty.y;
}

std::int32_t flushDirtyRect(OutputContext& context) {
    const bool captures = context.pdfCapture == 1;
    const bool copies = context.outputKind == OutputKind::kPrinter && context.vectorObject == 0 &&
                        context.highSpeedPrint == 0;
    if ((!captures && !copies) || !context.shadowDc || context.dirtyRect.empty()) return kOk;
    const DirtyRect part = dirtyPart(context);
    if (part.width <= 0 || part.height <= 0) return kOk;
    return captures ? captureToPdf(context, part) : copyShadowToPrinter(context, part);
}

}  // namespace ox
