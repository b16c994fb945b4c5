// The device layer: every drawing call of the engine passes here and is led to the target device,
// to the shadow page and, on PDF jobs, to the PDF writer. Each dev... call takes the context and
// the arguments of the platform call that it wraps; it returns that call's result. To draw
// elsewhere, replace context.view.targetDc for that time (Restored).
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "engine/output/memory_dc.h"
#include "engine/output/selected_tools.h"
#include "platform/emf.h"
#include "platform/font.h"
#include "platform/gdi.h"

namespace ox {

class PdfWriter;
struct OutputContext;

constexpr std::int32_t kLastBrushFill = 100;  // above are gradients and textures of many colours
constexpr std::int32_t kLastPdfFill = 11;     // the PDF writer has no patterns beyond the hatches

// Where an object goes that is drawn now.
enum class Destination {
    kTarget,          // the page itself: a window, a picture, a metafile
    kPrinter,         // and the shadow page, for what will lie over the object
    kPrinterPicture,  // the shadow page alone, from where flushDirtyRect() copies it to the printer
    kPdf,             // the PDF writer, and the shadow page likewise
    kPdfPicture,  // the shadow page alone, of which flushDirtyRect() puts a picture into the PDF
};
Destination destinationOf(const OutputContext&);

// Whether objects use the shadow page. In high-speed mode it only takes part, for a form without
// that mode that may follow on the same page.
bool hasShadowPage(const OutputContext&);

// The PDF writer, for as long as drawing goes to it; else null.
PdfWriter* pdfOf(const OutputContext&);

// The target and the shadow page, or the one of them that is drawn on. 0 is none.
struct DcPair {
    platform::HDC first = 0;
    platform::HDC second = 0;
};
DcPair drawnDcs(const OutputContext&);

// State
std::int32_t devSetROP2(OutputContext&, std::int32_t mode);
std::int32_t devSetBkMode(OutputContext&, std::int32_t mode);
platform::COLORREF devSetBkColor(OutputContext&, platform::COLORREF);
platform::COLORREF devSetTextColor(OutputContext&, platform::COLORREF);
std::int32_t devSetMapMode(OutputContext&, std::int32_t mode);
std::int32_t devSetArcDirection(OutputContext&, std::int32_t direction);
std::int32_t devSetStretchBltMode(OutputContext&, std::int32_t mode);
std::int32_t devSelectClipRgn(OutputContext&, platform::HRGN);
std::int32_t devSetBrushOrgEx(OutputContext&, std::int32_t x, std::int32_t y);

// Shapes, in device pixels of the target. devFillBlack takes 1/unit of a pixel, unit 1, 100
// or 1000, which only a PDF shows.
std::int32_t devMoveToEx(OutputContext&, std::int32_t x, std::int32_t y);
std::int32_t devLineTo(OutputContext&, std::int32_t x, std::int32_t y);
std::int32_t devRectangle(OutputContext&, std::int32_t left, std::int32_t top, std::int32_t right,
                          std::int32_t bottom);
// Without an outline, which on paper would reach into the pixels beside it. Right and bottom are
// excluded. A PDF writer fills with its own colour.
std::int32_t devFillBlack(OutputContext&, std::int32_t unit, const platform::RECT&);
std::int32_t devEllipse(OutputContext&, std::int32_t left, std::int32_t top, std::int32_t right,
                        std::int32_t bottom);
// Bounding box, then a point on the ray where the arc starts and one on the ray where it ends.
std::int32_t devArc(OutputContext&, const platform::RECT& box, platform::POINT start,
                    platform::POINT end);
std::int32_t devArcTo(OutputContext&, const platform::RECT& box, platform::POINT start,
                      platform::POINT end);
std::int32_t devPie(OutputContext&, const platform::RECT& box, platform::POINT start,
                    platform::POINT end);
std::int32_t devChord(OutputContext&, const platform::RECT& box, platform::POINT start,
                      platform::POINT end);
std::int32_t devPolygon(OutputContext&, std::span<const platform::POINT>);
std::int32_t devPolyline(OutputContext&, std::span<const platform::POINT>);
std::int32_t devPolyBezier(OutputContext&, std::span<const platform::POINT>);
std::int32_t devPolyBezierTo(OutputContext&, std::span<const platform::POINT>);
std::int32_t devBeginPath(OutputContext&);
std::int32_t devEndPath(OutputContext&);
std::int32_t devStrokeAndFillPath(OutputContext&);

// Text reaches the PDF writer through the text drawers' own calls, not here.
std::int32_t devTextOutA(OutputContext&, std::int32_t x, std::int32_t y, std::string_view text);
std::int32_t devTextOutW(OutputContext&, std::int32_t x, std::int32_t y, std::u16string_view text);
std::int32_t devDrawTexts(OutputContext&, std::span<const platform::PlacedText> texts);

// Pictures
std::int32_t devPlgBlt(OutputContext&, const platform::POINT (&corners)[3], platform::HDC source,
                       std::int32_t x, std::int32_t y, std::int32_t width, std::int32_t height);
// info is followed by its colour table.
std::int32_t devStretchDIBits(OutputContext&, std::int32_t x, std::int32_t y, std::int32_t width,
                              std::int32_t height, std::int32_t xSource, std::int32_t ySource,
                              std::int32_t widthSource, std::int32_t heightSource,
                              std::span<const std::uint8_t> bits, const platform::BITMAPINFO* info,
                              std::uint32_t rop);
std::int32_t devPlayEnhMetaFile(OutputContext&, platform::HENHMETAFILE, const platform::RECT&,
                                const platform::PlayedText&);

// Selection. The first two replace the current object for good, one deleting what it replaced; a
// temporary object is put in with ...Save and taken out with devRestoreObjectDelete.
void devSelectObject(OutputContext&, platform::HGDIOBJ);
void devSelectObjectKeep(OutputContext&, platform::HGDIOBJ);
ObjectPair devSelectObjectSave(OutputContext&, platform::HGDIOBJ);
void devRestoreObjectDelete(OutputContext&, ObjectPair saved);
void devRestoreObject(OutputContext&, ObjectPair saved);

// Selects a temporary pen, brush or font and gives it up when the scope ends.
class SelectedObject {
  public:
    SelectedObject(OutputContext& context, platform::HGDIOBJ object)
        : context_(context), saved_(devSelectObjectSave(context, object)) {}
    ~SelectedObject() { devRestoreObjectDelete(context_, saved_); }
    SelectedObject(const SelectedObject&) = delete;
    SelectedObject& operator=(const SelectedObject&) = delete;

  private:
    OutputContext& context_;
    ObjectPair saved_;
};

// Where drawers read colours and modes back from.
platform::HDC drawingDc(const OutputContext&);

std::int32_t effectResolution(const OutputContext&);
std::int32_t effectiveZoom(const OutputContext&);

// In the colours of the page; empty on failure.
MemoryDc createMemoryDc(OutputContext&, std::int32_t width, std::int32_t height);
// One pixel beyond the size in each direction.
void fillBitmapWhite(platform::HDC, std::int32_t width, std::int32_t height);
// Bytes of a 24-bit row, padded to four.
constexpr std::int64_t dib24Stride(std::int32_t width) {
    return (std::int64_t{width} * 3 + 3) / 4 * 4;
}
// The rows of such a bitmap, and 40 for an info header.
std::int64_t packedDib24Size(std::int32_t width, std::int32_t height);

}  // namespace ox
