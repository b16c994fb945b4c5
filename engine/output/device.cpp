/*
 * Sends the engine's drawing and state calls to up to two device contexts, and many of them to the
 * PDF writer as well. destinationOf() decides from the output kind and the context's flags, anew
 * on every call, and drawnDcs() turns that into the devices to draw on. Calls that leave marks go
 * by draw(); colours, modes and selected objects go by stateDcs(), which also reaches a printer
 * while an object is drawn on the shadow page alone. Selections come back as pairs, one handle per
 * device, and have to be undone in reverse order.
 */
#include "engine/output/device.h"

#include <cstdio>
#include <string>
#include <utility>

#include "engine/output/context.h"
#include "engine/pdf/pdf_writer.h"
#include "platform/font.h"

namespace ox {

namespace {

using platform::HDC;
using platform::HGDIOBJ;

// A printer keeps its state like the shadow page, even while an object is drawn there alone.
DcPair stateDcs(const OutputContext& context) {
    // Both printer destinations give the printer first and the shadow page second, and both PDF
    // ones the shadow page alone. A pair that was saved before rasterObject or pdfCapture changed
    // therefore still fits the devices when it is restored.
    return destinationOf(context) == Destination::kPrinterPicture
               ? DcPair{context.view.targetDc, context.shadow.dc}
               : drawnDcs(context);
}

// Gives the first result.
template <typename Call>
auto onEach(DcPair dcs, Call call) {
    // Without a first device the result is a zero of the call's type; decltype names that type and
    // makes no call. The second device's result is dropped.
    const auto result = dcs.first ? call(dcs.first) : decltype(call(dcs.first)){};
    if (dcs.second) call(dcs.second);
    return result;
}

template <typename Call>
auto draw(const OutputContext& context, Call call) {
    return onEach(drawnDcs(context), call);
}

template <typename Call>
auto setState(const OutputContext& context, Call call) {
    return onEach(stateDcs(context), call);
}

platform::HBITMAP createColourBitmap(const OutputContext& context, HDC like, std::int32_t width,
                                     std::int32_t height) {
    // A PDF page has colours, whatever the printer that it is measured with can do.
    return context.outputKind == OutputKind::kPdf
               ? platform::CreateBitmap(width, height, 1, 32, nullptr)
               : platform::CreateCompatibleBitmap(like, width, height);
}

void drawPdfPicture(OutputContext& context, std::int32_t x, std::int32_t y, std::int32_t width,
                    std::int32_t height, std::span<const std::uint8_t> bits,
                    const platform::BITMAPINFO& info, std::uint32_t rop) {
    const platform::BITMAPINFOHEADER& header = info.bmiHeader;
    Dib dib;
    dib.width = header.biWidth;
    dib.height = header.biHeight;
    dib.bitCount = header.biBitCount;
    dib.compression = header.biCompression;
    if (header.biBitCount <= 8) {
        // A count of 0 stands for the full table, and one beyond it is cut: 8 bits with biClrUsed
        // 0 or 300 give 256 colours, 1024 bytes, and with 10 they give 40 bytes.
        const std::uint32_t all = 1U << header.biBitCount;
        const std::uint32_t colours =
            header.biClrUsed > 0 && header.biClrUsed < all ? header.biClrUsed : all;
        // The table begins after biSize bytes, the header's own length, so longer header versions
        // are skipped correctly too.
        dib.palette = {reinterpret_cast<const std::uint8_t*>(&info) + header.biSize,
                       colours * sizeof(platform::RGBQUAD)};
    }
    dib.bits = bits;
    context.pdfWriter->drawDib({}, x, y, width, height, dib, rop);
}

}  // namespace

// rasterObject counts only on a printer outside high-speed mode, and pdfCapture only on a PDF;
// other kinds go to the target whatever the flags say.
Destination destinationOf(const OutputContext& context) {
    switch (context.outputKind) {
        case OutputKind::kPrinter:
            return context.rasterObject && !context.highSpeedPrint ? Destination::kPrinterPicture
                                                                   : Destination::kPrinter;
        case OutputKind::kPdf:
            return context.pdfCapture ? Destination::kPdfPicture : Destination::kPdf;
        default:
            return Destination::kTarget;
    }
}

bool hasShadowPage(const OutputContext& context) {
    return isPagedKind(context.outputKind) && !context.highSpeedPrint;
}

// Null during pdfCapture: the object comes as a picture then, and calls to the writer would put it
// into the PDF a second time.
PdfWriter* pdfOf(const OutputContext& context) {
    return destinationOf(context) == Destination::kPdf ? context.pdfWriter.get() : nullptr;
}

// shadow.dc is null outside a page. The shadow page's share of a call is then left out, and for a
// PDF no device is left.
DcPair drawnDcs(const OutputContext& context) {
    switch (destinationOf(context)) {
        case Destination::kTarget:
            return {context.view.targetDc, 0};
        case Destination::kPrinter:
            return {context.view.targetDc, context.shadow.dc};
        default:
            return {context.shadow.dc, 0};
    }
}

// The previous mode of the first device comes back, for the caller to set again later. The PDF
// writer is not told of this mode.
std::int32_t devSetROP2(OutputContext& context, std::int32_t mode) {
    return setState(context, [=](HDC to) { return platform::SetROP2(to, mode); });
}

// The writer keeps its own copy of this state. What is set during pdfCapture reaches the shadow
// page alone, and the writer goes on with the value it had; the same holds for the colours and the
// arc direction.
std::int32_t devSetBkMode(OutputContext& context, std::int32_t mode) {
    if (PdfWriter* pdf = pdfOf(context)) pdf->setBkMode(mode);
    return setState(context, [=](HDC to) { return platform::SetBkMode(to, mode); });
}

platform::COLORREF devSetBkColor(OutputContext& context, platform::COLORREF colour) {
    if (PdfWriter* pdf = pdfOf(context)) pdf->setBkColor(colour);
    return setState(context, [=](HDC to) { return platform::SetBkColor(to, colour); });
}

platform::COLORREF devSetTextColor(OutputContext& context, platform::COLORREF colour) {
    if (PdfWriter* pdf = pdfOf(context)) pdf->setTextColor(colour);
    return setState(context, [=](HDC to) { return platform::SetTextColor(to, colour); });
}

std::int32_t devSetMapMode(OutputContext& context, std::int32_t mode) {
    return setState(context, [=](HDC to) { return platform::SetMapMode(to, mode); });
}

std::int32_t devSetArcDirection(OutputContext& context, std::int32_t direction) {
    if (PdfWriter* pdf = pdfOf(context)) pdf->setArcDirection(direction);
    return setState(context, [=](HDC to) { return platform::SetArcDirection(to, direction); });
}

std::int32_t devSetStretchBltMode(OutputContext& context, std::int32_t mode) {
    return draw(context, [=](HDC to) { return platform::SetStretchBltMode(to, mode); });
}

// A printer keeps its clip region while an object goes to the shadow page alone, so a region has
// to be set and taken off under the same destination. GDI copies the region: one handle serves
// both devices and stays the caller's.
std::int32_t devSelectClipRgn(OutputContext& context, platform::HRGN region) {
    return draw(context, [=](HDC to) { return platform::SelectClipRgn(to, region); });
}

std::int32_t devSetBrushOrgEx(OutputContext& context, std::int32_t x, std::int32_t y) {
    return draw(context, [=](HDC to) { return platform::SetBrushOrgEx(to, x, y, nullptr); });
}

// Each device and the writer have a current position of their own. A line that follows under
// another destination would start from wherever that one was left.
std::int32_t devMoveToEx(OutputContext& context, std::int32_t x, std::int32_t y) {
    if (PdfWriter* pdf = pdfOf(context)) pdf->moveTo(x, y);
    return draw(context, [=](HDC to) { return platform::MoveToEx(to, x, y, nullptr); });
}

std::int32_t devLineTo(OutputContext& context, std::int32_t x, std::int32_t y) {
    if (PdfWriter* pdf = pdfOf(context)) pdf->lineTo(x, y);
    return draw(context, [=](HDC to) { return platform::LineTo(to, x, y); });
}

std::int32_t devRectangle(OutputContext& context, std::int32_t left, std::int32_t top,
                          std::int32_t right, std::int32_t bottom) {
    if (PdfWriter* pdf = pdfOf(context)) pdf->rectangle(left, top, right, bottom);
    return draw(context, [=](HDC to) { return platform::Rectangle(to, left, top, right, bottom); });
}

std::int32_t devFillBlack(OutputContext& context, std::int32_t unit, const platform::RECT& rect) {
    if (PdfWriter* pdf = pdfOf(context)) {
        // The writer gets the fractions undivided; a unit other than 1 and 100 is taken as 1000.
        const auto draw = unit == 1     ? &PdfWriter::rectangle
                          : unit == 100 ? &PdfWriter::rectangle100
                                        : &PdfWriter::rectangle1000;
        (pdf->*draw)(rect.left, rect.top, rect.right, rect.bottom);
    }
    // Devices get whole pixels, cut off towards zero. With unit 100, 250 to 480 fills pixels 2 and
    // 3, and 250 to 299 fills nothing, though the writer still gets it.
    const platform::RECT pixels{rect.left / unit, rect.top / unit, rect.right / unit,
                                rect.bottom / unit};
    return draw(context, [&](HDC to) {
        return platform::FillRect(to, &pixels, platform::GetStockObject(platform::BLACK_BRUSH));
    });
}

std::int32_t devEllipse(OutputContext& context, std::int32_t left, std::int32_t top,
                        std::int32_t right, std::int32_t bottom) {
    if (PdfWriter* pdf = pdfOf(context)) pdf->ellipse(left, top, right, bottom);
    return draw(context, [=](HDC to) { return platform::Ellipse(to, left, top, right, bottom); });
}

namespace {

using ArcCall = int (*)(HDC, int, int, int, int, int, int, int, int);

// Only devArcTo() passes continuing as true: GDI's ArcTo first draws a line from the current
// position to the start of the arc and leaves the position at its end, which the other three calls
// do not.
std::int32_t drawArc(OutputContext& context, ArcCall call, PdfWriter::ArcKind pdfKind,
                     bool continuing, const platform::RECT& box, platform::POINT start,
                     platform::POINT end) {
    if (PdfWriter* pdf = pdfOf(context)) pdf->arc(pdfKind, continuing, box, start, end);
    return draw(context, [&](HDC to) {
        return call(to, box.left, box.top, box.right, box.bottom, start.x, start.y, end.x, end.y);
    });
}

}  // namespace

std::int32_t devArc(OutputContext& context, const platform::RECT& box, platform::POINT start,
                    platform::POINT end) {
    return drawArc(context, platform::Arc, PdfWriter::ArcKind::Arc, false, box, start, end);
}

std::int32_t devArcTo(OutputContext& context, const platform::RECT& box, platform::POINT start,
                      platform::POINT end) {
    return drawArc(context, platform::ArcTo, PdfWriter::ArcKind::Arc, true, box, start, end);
}

std::int32_t devPie(OutputContext& context, const platform::RECT& box, platform::POINT start,
                    platform::POINT end) {
    return drawArc(context, platform::Pie, PdfWriter::ArcKind::Pie, false, box, start, end);
}

std::int32_t devChord(OutputContext& context, const platform::RECT& box, platform::POINT start,
                      platform::POINT end) {
    return drawArc(context, platform::Chord, PdfWriter::ArcKind::Chord, false, box, start, end);
}

std::int32_t devPolygon(OutputContext& context, std::span<const platform::POINT> points) {
    const int count = static_cast<int>(points.size());
    if (PdfWriter* pdf = pdfOf(context)) pdf->polygon(points);
    return draw(context, [&](HDC to) { return platform::Polygon(to, points.data(), count); });
}

std::int32_t devPolyline(OutputContext& context, std::span<const platform::POINT> points) {
    const int count = static_cast<int>(points.size());
    if (PdfWriter* pdf = pdfOf(context)) pdf->polyline(points);
    return draw(context, [&](HDC to) { return platform::Polyline(to, points.data(), count); });
}

// The first point is the start and each curve takes three more, so two curves need seven points.
// The current position is neither used nor moved.
std::int32_t devPolyBezier(OutputContext& context, std::span<const platform::POINT> points) {
    const int count = static_cast<int>(points.size());
    if (PdfWriter* pdf = pdfOf(context)) pdf->polyBezier(points);
    return draw(context, [&](HDC to) {
        return platform::PolyBezier(to, points.data(), static_cast<std::uint32_t>(count));
    });
}

// The curves start at the current position and move it to their end, so two curves need six points
// and a devMoveToEx() or the like before them.
std::int32_t devPolyBezierTo(OutputContext& context, std::span<const platform::POINT> points) {
    const int count = static_cast<int>(points.size());
    if (PdfWriter* pdf = pdfOf(context)) pdf->polyBezierTo(points);
    return draw(context, [&](HDC to) {
        return platform::PolyBezierTo(to, points.data(), static_cast<std::uint32_t>(count));
    });
}

// Until devEndPath(), shapes are collected on the devices and not drawn. The destination must stay
// the same up to devStrokeAndFillPath(), or a device misses part of the path.
std::int32_t devBeginPath(OutputContext& context) {
    if (PdfWriter* pdf = pdfOf(context)) pdf->beginPath();
    return draw(context, platform::BeginPath);
}

// The writer needs no call here; its path is finished by fillPath() in devStrokeAndFillPath(). The
// devices do need it, as GDI fills only a path that has been ended.
std::int32_t devEndPath(OutputContext& context) {
    return draw(context, platform::EndPath);
}

std::int32_t devStrokeAndFillPath(OutputContext& context) {
    if (PdfWriter* pdf = pdfOf(context)) pdf->fillPath();
    return draw(context, platform::StrokeAndFillPath);
}

std::int32_t devTextOutA(OutputContext& context, std::int32_t x, std::int32_t y,
                         std::string_view text) {
    // The length is passed along, so the text needs no zero at its end. It counts bytes here, not
    // characters: a Shift-JIS kanji is two.
    return draw(context, [=](HDC to) {
        return platform::TextOutA(to, x, y, text.data(), static_cast<std::int32_t>(text.size()));
    });
}

std::int32_t devTextOutW(OutputContext& context, std::int32_t x, std::int32_t y,
                         std::u16string_view text) {
    return draw(context, [=](HDC to) {
        return platform::TextOutW(to, x, y, text.data(), static_cast<std::int32_t>(text.size()));
    });
}

std::int32_t devDrawTexts(OutputContext& context, std::span<const platform::PlacedText> texts) {
    return draw(context, [=](HDC to) { return platform::drawTexts(to, texts); });
}

std::int32_t devPlgBlt(OutputContext& context, const platform::POINT (&corners)[3], HDC source,
                       std::int32_t x, std::int32_t y, std::int32_t width, std::int32_t height) {
    // The corners are the upper left, upper right and lower left one; GDI works out the fourth.
    // The last three zeros mean that no mask is used. The writer gets nothing from this call, nor
    // from devPlayEnhMetaFile().
    return draw(context, [&](HDC to) {
        return platform::PlgBlt(to, corners, source, x, y, width, height, 0, 0, 0);
    });
}

std::int32_t devStretchDIBits(OutputContext& context, std::int32_t x, std::int32_t y,
                              std::int32_t width, std::int32_t height, std::int32_t xSource,
                              std::int32_t ySource, std::int32_t widthSource,
                              std::int32_t heightSource, std::span<const std::uint8_t> bits,
                              const platform::BITMAPINFO* info, std::uint32_t rop) {
    // The writer's copy reads the header through info, which therefore must not be null on a PDF
    // job.
    if (pdfOf(context)) drawPdfPicture(context, x, y, width, height, bits, *info, rop);
    return draw(context, [&](HDC to) {
        return platform::StretchDIBits(to, x, y, width, height, xSource, ySource, widthSource,
                                       heightSource, bits.data(), info, platform::DIB_RGB_COLORS,
                                       rop);
    });
}

std::int32_t devPlayEnhMetaFile(OutputContext& context, platform::HENHMETAFILE metafile,
                                const platform::RECT& rectangle,
                                const platform::PlayedText& playedText) {
    return draw(context, [&](HDC to) -> std::int32_t {
        return platform::PlayEnhMetaFile(to, metafile, &rectangle, playedText);
    });
}

void devSelectObject(OutputContext& context, HGDIOBJ object) {
    // Takes over the object and deletes what it replaced. Both selections come before the first
    // deletion, because the two devices often hold the same old object and GDI does not delete one
    // that is still selected. The comparisons keep an object that was selected already, and delete
    // a shared one only once.
    const DcPair dcs = stateDcs(context);
    const HGDIOBJ first = dcs.first ? platform::SelectObject(dcs.first, object) : 0;
    const HGDIOBJ second = dcs.second ? platform::SelectObject(dcs.second, object) : 0;
    if (first && first != object) platform::DeleteObject(first);
    if (second && second != object && second != first) platform::DeleteObject(second);
}

void devSelectObjectKeep(OutputContext& context, HGDIOBJ object) {
    // The replaced handles are dropped without being deleted, so whoever holds them elsewhere
    // still owns them.
    devSelectObjectSave(context, object);
}

ObjectPair devSelectObjectSave(OutputContext& context, HGDIOBJ object) {
    const DcPair dcs = stateDcs(context);
    // A device that is missing leaves 0 in its half of the pair.
    return {dcs.first ? platform::SelectObject(dcs.first, object) : 0,
            dcs.second ? platform::SelectObject(dcs.second, object) : 0};
}

namespace {

// Gives what the restored objects replaced.
ObjectPair restoreObject(const OutputContext& context, ObjectPair saved) {
    // A second device for which nothing was saved, as when the page had no shadow then, keeps its
    // present object and reports none as replaced.
    const DcPair dcs = stateDcs(context);
    return {dcs.first ? platform::SelectObject(dcs.first, saved.first) : 0,
            dcs.second && saved.second ? platform::SelectObject(dcs.second, saved.second) : 0};
}

}  // namespace

void devRestoreObjectDelete(OutputContext& context, ObjectPair saved) {
    // What is replaced is taken to be the temporary object, so nested selections of one kind must
    // end in reverse order, or an object that is still needed is deleted. Both devices usually
    // give the same handle, which is deleted once.
    const ObjectPair replaced = restoreObject(context, saved);
    if (replaced.first) platform::DeleteObject(replaced.first);
    if (replaced.second && replaced.second != replaced.first)
        platform::DeleteObject(replaced.second);
}

void devRestoreObject(OutputContext& context, ObjectPair saved) {
    // The object that was taken out stays alive and is the caller's to delete or select again.
    restoreObject(context, saved);
}

HDC drawingDc(const OutputContext& context) {
    return hasShadowPage(context) ? context.shadow.dc : context.view.targetDc;
}

std::int32_t effectResolution(const OutputContext& context) {
    constexpr std::int32_t kPrinterEffectDpi = 144;
    // A 600 dpi printer gives 144 here, but its own 600 in high-speed mode.
    return context.outputKind == OutputKind::kPrinter && !context.highSpeedPrint
               ? kPrinterEffectDpi
               : context.view.targetDpi;
}

std::int32_t effectiveZoom(const OutputContext& context) {
    constexpr std::int32_t kLargestEffectZoom = 150;
    // Zoom 200 becomes 150 and 100 stays as it is; a PDF keeps 200.
    return context.outputKind == OutputKind::kPdf ? context.view.zoom
                                                  : std::min(context.view.zoom, kLargestEffectZoom);
}

MemoryDc createMemoryDc(OutputContext& context, std::int32_t width, std::int32_t height) {
    const bool useTarget = context.outputKind == OutputKind::kPdf;
    // A PDF is measured with the target; other kinds prefer the window and fall back on the target
    // when there is none.
    const HDC base = useTarget || !context.windowDc ? context.view.targetDc : context.windowDc;
    if (!base) return {};
    // The bitmap is made like base and not like the new memory device, which starts with a
    // monochrome bitmap and would pass that format on.
    return {platform::CreateCompatibleDC(base), createColourBitmap(context, base, width, height)};
}

void fillBitmapWhite(HDC dc, std::int32_t width, std::int32_t height) {
    // FillRect() leaves out the right and bottom edge, so a width of 10 fills columns 0 to 10.
    const platform::RECT all{0, 0, width + 1, height + 1};
    platform::FillRect(dc, &all, platform::GetStockObject(platform::WHITE_BRUSH));
}

std::int64_t packedDib24Size(std::int32_t width, std::int32_t height) {
    // Five by two pixels take rows of 16 bytes, 15 padded to four, which makes 32 + 40 = 72. The
    // stride is 64 bits wide, so the product of a large picture does not overflow 32 bits.
    return dib24Stride(width) * height +
           static_cast<std::int64_t>(sizeof(platform::BITMAPINFOHEADER));
}

}  // namespace ox
