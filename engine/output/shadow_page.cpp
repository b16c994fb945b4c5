/*
 * Keeps an off-screen sheet for the page of a printer or PDF job and carries rectangles of it to
 * the printer or into the PDF. A page start measures and opens the sheet; from then on a nonzero
 * shadow.dc means that a page is open, while shadow.sheet stays for the next page. For an object
 * the changed area is reset, widened by the drawing steps, then cut to the page and copied. So an
 * object is begun before its areas are reported, and flushed before the next one begins.
 */
#include "engine/output/shadow_page.h"

#include <algorithm>
#include <new>
#include <vector>

#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/page_size.h"
#include "engine/pdf/pdf_writer.h"
#include "platform/page_sheet.h"
#include "platform/print.h"
#include "platform/rect.h"

namespace ox {

using platform::RECT;

namespace {

void measurePage(OutputContext& context) {
    const PaperSize paper = paperSize(context);
    const bool isSheet = context.outputKind == OutputKind::kPrinter;
    // Of an enlarged page only what the sheet has room for is ever copied to the printer, and the
    // whole of it could take gigabytes. Without a form the page is the sheet.
    const bool hasForm = context.form.page().paperWidth > 0;
    const auto pixels = [&](std::int32_t twips, int resolutionIndex, int sheetIndex) {
        const std::int64_t dpi = platform::GetDeviceCaps(context.view.targetDc, resolutionIndex);
        // The 64-bit dpi keeps the product from overflowing. At 600 dpi and zoom 200 a paper of
        // 11906 twips gives 11906 * 600 / 1440 = 4960, then 9920 pixels.
        const std::int64_t side = twips * dpi / 1440 * context.view.zoom / 100;
        const std::int64_t sheet =
            isSheet ? platform::GetDeviceCaps(context.view.targetDc, sheetIndex) : 0;
        // With a form the smaller of paper and sheet wins: 9920 against a sheet of 4961 gives
        // 4961. Off the printer the sheet is 0 and the paper counts as it is.
        return static_cast<std::int32_t>(sheet > 0 && (!hasForm || sheet < side) ? sheet : side);
    };
    context.shadow.width = pixels(paper.width, platform::LOGPIXELSX, platform::PHYSICALWIDTH);
    context.shadow.height = pixels(paper.height, platform::LOGPIXELSY, platform::PHYSICALHEIGHT);
}

bool openShadowPage(OutputContext& context) {
    measurePage(context);
    if (context.shadow.sheet) {
        // Undoes what the last page did to the state, back to the SaveDC below, and empties the
        // stack of saved states, so that level 1 is right again for the page after.
        platform::RestoreDC(context.shadow.sheet, 1);
        platform::renewPageSheet(context.shadow.sheet, context.shadow.width, context.shadow.height);
    } else {
        context.shadow.sheet = platform::createPageSheet(
            context.view.targetDc, context.shadow.width, context.shadow.height);
    }
    // What a PDF shows of it are pictures with the texts under an object.
    if (context.outputKind == OutputKind::kPdf)
        platform::setTextSmoothing(context.shadow.sheet, true);
    platform::SaveDC(context.shadow.sheet);
    context.shadow.dc = context.shadow.sheet;
    return context.shadow.dc != 0;
}

bool needsRaster(std::int32_t kind, std::int32_t fillStyle, bool closed,
                 const ExtendedDrawAttributes* attributes) {
    if (kind == kRasterImage) return true;
    if (kind < LINE2 || kind > DATA2) return false;
    const bool isText = kind == TEXT2 || kind == DATA2;
    const bool hasFrame = isText || kind == BOX2 || kind == CIRCLE2;
    const bool hasFill = hasFrame || kind == ARC2 || (kind == POLYGON2 && closed);
    if (hasFill && fillStyle > kLastBrushFill) return true;
    if (!attributes) return false;
    const ExtendedDrawAttributes& a = *attributes;
    // An effect counts when both its switch and its kind are set, a frame when it has a style and
    // a size.
    return (isText && a.textTransform) || (hasFrame && a.frameStyle && a.frameSize) ||
           (a.effectOn && a.effectKind) || (a.shadowOn && a.shadowType);
}

// False without memory, as captureToPdf().
bool copyShadowToPrinter(OutputContext& context, const RECT& part) {
    // Source and target share coordinates, because the shadow page is measured in pixels of
    // targetDc.
    return platform::BitBlt(context.view.targetDc, part.left, part.top, widthOf(part),
                            heightOf(part), context.shadow.dc, part.left, part.top,
                            platform::SRCCOPY) != 0;
}

bool captureToPdf(OutputContext& context, const RECT& part) {
    const std::int32_t width = widthOf(part), height = heightOf(part);
    MemoryDc memory = createMemoryDc(context, width, height);
    if (!memory || !platform::BitBlt(memory.dc(), 0, 0, width, height, context.shadow.dc, part.left,
                                     part.top, platform::SRCCOPY))
        return false;

    std::vector<std::uint8_t> bits(static_cast<std::size_t>(dib24Stride(width) * height));
    platform::BITMAPINFO info{};
    info.bmiHeader.biWidth = width;
    info.bmiHeader.biHeight = -height;
    info.bmiHeader.biBitCount = 24;
    // GetDIBits needs a bitmap that is selected into no device context, so it is released first.
    // The result is the number of rows read; another number than height is a failure.
    if (platform::GetDIBits(memory.dc(), memory.releaseFromDc(), 0,
                            static_cast<std::uint32_t>(height), bits.data(), &info,
                            platform::DIB_RGB_COLORS) != height)
        return false;

    Dib dib;
    dib.width = width;
    dib.height = -height;
    dib.bitCount = 24;
    dib.bits = bits;
    // The writer makes white transparent for SRCAND. This picture shows what lies under the object
    // too, so it covers.
    context.pdfWriter->drawDib({}, part.left, part.top, width, height, dib, platform::SRCPAINT);
    return true;
}

}  // namespace

std::int32_t blyStartPage(OutputContext& context, std::int32_t (*startPage)(platform::HDC)) {
    if (!openShadowPage(context)) return -1;
    const bool prints = context.outputKind == OutputKind::kPrinter;
    // The sheet comes first, so that without one no page is started on the printer.
    const std::int32_t result = prints ? startPage(context.view.targetDc) : 1;
    if (result < 0) context.shadow.dc = 0;
    return result;
}

std::int32_t blyEndPage(OutputContext& context) {
    const bool prints = context.outputKind == OutputKind::kPrinter;
    context.shadow.dc = 0;
    return prints ? platform::EndPage(context.view.targetDc) : 0;
}

std::int32_t abortShadowPage(OutputContext& context) {
    context.shadow.dc = 0;
    return 1;
}

void setHighSpeedPrint(OutputContext& context, bool on) {
    context.highSpeedPrint = on && context.outputKind != OutputKind::kPdf;
}

void resizeShadowPage(OutputContext& context) {
    if (!context.shadow.dc) return;
    // measurePage overwrites the size, so the old one is kept to see whether the sheet has to
    // change.
    const std::int32_t width = context.shadow.width;
    const std::int32_t height = context.shadow.height;
    measurePage(context);
    if (width != context.shadow.width || height != context.shadow.height)
        platform::resizePageSheet(context.shadow.dc, context.shadow.width, context.shadow.height);
}

Restored<bool> beginObjectRaster(OutputContext& context, std::int32_t objectKind,
                                 std::int32_t fillStyle, bool closed,
                                 const ExtendedDrawAttributes* attributes) {
    // Areas of the object before must not be copied again with this one.
    context.shadow.changed = {};
    // The flag gets its previous value back when the result is destroyed, so the caller holds it
    // until after flushDirtyRect.
    return {context.rasterObject, needsRaster(objectKind, fillStyle, closed, attributes)};
}

void growDirtyRect(OutputContext& context, const RECT& box, std::int32_t margin) {
    if (!hasShadowPage(context)) return;
    const RECT changed = grown(box, margin);
    std::optional<RECT>& all = context.shadow.changed;
    // One rectangle holds all steps: spans 10 to 20 and 30 to 40 become 10 to 40, gap included.
    all = all ? united(*all, changed) : changed;
}

void flushDirtyRect(OutputContext& context) {
    const Destination destination = destinationOf(context);
    const auto bring = destination == Destination::kPrinterPicture ? copyShadowToPrinter
                       : destination == Destination::kPdfPicture   ? captureToPdf
                                                                   : nullptr;
    if (!bring || !context.shadow.dc || !context.shadow.changed) return;
    // A margin may reach past the edge: -5 to 100 becomes 0 to 100. An object wholly off the page
    // leaves an empty part, which is no failure.
    const RECT part =
        intersection(*context.shadow.changed, {0, 0, context.shadow.width, context.shadow.height});
    if (isEmpty(part) || bring(context, part)) return;
    throw std::bad_alloc();  // or the object would be missing unnoticed
}

platform::HDC readablePage(const OutputContext& context) {
    if (isPagedKind(context.outputKind)) return context.shadow.dc;
    return context.outputKind == OutputKind::kMetafiles ? 0 : context.view.targetDc;
}

platform::RECT visiblePage(const OutputContext& context) {
    platform::RECT visible;
    // GetClipBox fails for a device context of 0, so a metafile or a closed page gives an empty
    // rectangle.
    return platform::GetClipBox(readablePage(context), &visible) == platform::ERROR
               ? platform::RECT{}
               : visible;
}

}  // namespace ox
