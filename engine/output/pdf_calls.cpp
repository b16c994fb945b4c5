/*
 * Passes the PDF calls of the drawers and the job on to the PdfWriter that the context owns,
 * turning integer flags, kind numbers and counted point lists into the writer's types. pdfCreate
 * has to run first, since the other calls all reach the writer through the context. Some functions
 * hand on the writer's own result, which callers must look at; the rest return a fixed value that
 * tells nothing about success.
 */
#include "engine/output/pdf_calls.h"

#include "engine/output/context.h"
#include "engine/pdf/pdf_writer.h"
#include "platform/codepage.h"
#include "platform/font.h"

namespace ox {
namespace {

// Requires that pdfCreate has run: the pointer is followed without a test.
PdfWriter& writerOf(OutputContext& context) {
    return *context.pdfWriter;
}

// A count of zero or less gives an empty list. Cast directly, -1 would become an enormous length.
std::span<const platform::POINT> listOf(const platform::POINT* points, int count) {
    return {points, count > 0 ? static_cast<std::size_t>(count) : 0};
}

}  // namespace

int pdfCreate(OutputContext& context) {
    // Replaces a writer that is already there, along with all it has collected. Its presence also
    // makes keepsFormColours true, so from here on a job without colours keeps those of its form.
    context.pdfWriter = std::make_unique<PdfWriter>();
    return 0;
}

int pdfSetFontMode(OutputContext& context, int mode) {
    writerOf(context).setFontMode(mode);
    return 0;
}

int pdfSetPageSize(OutputContext& context, int width, int height) {
    // Points here, but half points in the drawing calls: a page 595 points wide is 1190 device
    // units across.
    writerOf(context).setPageSize(width, height);
    return 0;
}

int pdfSetInfoString(OutputContext& context, int id, std::string_view text) {
    writerOf(context).setInfoString(id, text);
    return 0;
}

int pdfEmbedFont(OutputContext& context, std::string_view face) {
    // The writer gets the target's device context along with the face, so that context must be set
    // by now.
    return writerOf(context).embedFont(context.view.targetDc, face);
}

int pdfStartDoc(OutputContext& context, std::string_view documentName) {
    writerOf(context).startDoc(documentName);
    return 0;
}

int pdfStartPage(OutputContext& context) {
    writerOf(context).startPage();
    return 0;
}

int pdfBeginPageContent(OutputContext& context) {
    writerOf(context).beginPageContent();
    return 0;
}

int pdfSetPageTitle(OutputContext& context, std::u16string_view title) {
    writerOf(context).setPageTitle(title);
    return 0;
}

int pdfEndPageContent(OutputContext& context) {
    writerOf(context).endPageContent();
    return 0;
}

int pdfEndPage(OutputContext& context) {
    writerOf(context).endPage();
    return 0;
}

// Has to come before pdfBuildDocument, which gives 0 until then.
int pdfEndDoc(OutputContext& context) {
    writerOf(context).endDoc();
    return 0;
}

std::int64_t pdfBuildDocument(OutputContext& context, char* buffer) {
    // No buffer length is passed on, so the buffer must hold the whole document. A first call with
    // null tells the size to allocate, the final zero byte included.
    return static_cast<std::int64_t>(writerOf(context).buildDocument(buffer));
}

int pdfSetLineWidth(OutputContext& context, int width100) {
    // A width of 150 means 1.5 device units, which is 0.75 points.
    writerOf(context).setLineWidth(width100);
    return 0;
}

int pdfSetDash(OutputContext& context, int penStyle) {
    writerOf(context).setDash(penStyle);
    return 0;
}

int pdfSetLineCap(OutputContext& context, int cap) {
    writerOf(context).setLineCap(cap);
    return 0;
}

int pdfSetLineJoin(OutputContext& context, int join) {
    writerOf(context).setLineJoin(join);
    return 0;
}

int pdfSetPenColor(OutputContext& context, platform::COLORREF colour) {
    writerOf(context).setPenColor(colour);
    return 0;
}

int pdfSetBrushColor(OutputContext& context, platform::COLORREF colour) {
    writerOf(context).setBrushColor(colour);
    return 0;
}

int pdfSetTextColor(OutputContext& context, platform::COLORREF colour) {
    writerOf(context).setTextColor(colour);
    return 0;
}

int pdfSetBkColor(OutputContext& context, platform::COLORREF colour) {
    writerOf(context).setBkColor(colour);
    return 0;
}

int pdfSetBkMode(OutputContext& context, int mode) {
    // Unlike the other settings, this one reports a mode it does not know.
    return writerOf(context).setBkMode(mode);
}

int pdfSetFillStyle(OutputContext& context, int fillStyle) {
    writerOf(context).setFillStyle(fillStyle);
    return 0;
}

int pdfSetArcDirection(OutputContext& context, int direction) {
    writerOf(context).setArcDirection(direction);
    return 0;
}

int pdfSetTextOutline(OutputContext& context, int hollow) {
    writerOf(context).setTextOutline(hollow != 0);
    return 0;
}

int pdfBeginClip(OutputContext& context, const platform::RECT& rect) {
    writerOf(context).beginClip(rect.left, rect.top, rect.right, rect.bottom);
    return 0;
}

int pdfEndClip(OutputContext& context) {
    // PDF can lift a clip only by going back to an earlier graphics state, and that takes later
    // colours and line settings with it.
    writerOf(context).endClip();
    return 0;
}

int pdfBeginPath(OutputContext& context) {
    writerOf(context).beginPath();
    return 0;
}

int pdfMoveTo(OutputContext& context, int x, int y) {
    writerOf(context).moveTo(x, y);
    return 0;
}

int pdfLineTo(OutputContext& context, int x, int y) {
    writerOf(context).lineTo(x, y);
    return 0;
}

int pdfStrokePath(OutputContext& context) {
    writerOf(context).strokePath();
    return 0;
}

int pdfStrokeAndFillPath(OutputContext& context) {
    writerOf(context).fillPath();
    return 0;
}

int pdfRectangle(OutputContext& context, int left, int top, int right, int bottom) {
    writerOf(context).rectangle(left, top, right, bottom);
    return 0;
}

int pdfRectangle100(OutputContext& context, int left, int top, int right, int bottom) {
    writerOf(context).rectangle100(left, top, right, bottom);
    return 0;
}

int pdfRectangle1000(OutputContext& context, int left, int top, int right, int bottom) {
    writerOf(context).rectangle1000(left, top, right, bottom);
    return 0;
}

int pdfEllipse(OutputContext& context, int left, int top, int right, int bottom) {
    writerOf(context).ellipse(left, top, right, bottom);
    return 0;
}

int pdfArc(OutputContext& context, int kind, int continuing, int left, int top, int right,
           int bottom, int startX, int startY, int endX, int endY) {
    // The number is cast without a check, so the caller must keep to the three listed kinds. The
    // box and the two points are grouped in the order of the parameters.
    writerOf(context).arc(static_cast<PdfWriter::ArcKind>(kind), continuing != 0,
                          {left, top, right, bottom}, {startX, startY}, {endX, endY});
    return 0;
}

int pdfPolygon(OutputContext& context, const platform::POINT* points, int count) {
    writerOf(context).polygon(listOf(points, count));
    // The calls with point lists return 1, where most others here return 0. Both are fixed, so a
    // caller must not compare them as one kind of status.
    return 1;
}

int pdfPolyline(OutputContext& context, const platform::POINT* points, int count) {
    writerOf(context).polyline(listOf(points, count));
    return 1;
}

int pdfPolyBezier(OutputContext& context, const platform::POINT* points, int count) {
    writerOf(context).polyBezier(listOf(points, count));
    return 1;
}

int pdfPolyBezierTo(OutputContext& context, const platform::POINT* points, int count) {
    writerOf(context).polyBezierTo(listOf(points, count));
    return 1;
}

int pdfSelectFont(OutputContext& context, platform::HDC dc, std::string_view face, int height,
                  int italic, int bold, int widthPercent, int angle) {
    // The braces fill the font description by position, so this order must match its fields. Any
    // nonzero italic or bold counts as set; a height of 120 is 12 points.
    return writerOf(context).selectFont(dc, face,
                                        {height, italic != 0, bold != 0, widthPercent, angle});
}

int pdfTextOutW(OutputContext& context, double x, double y, std::u16string_view character,
                char16_t& failed) {
    return writerOf(context).textOutW(x, y, character, failed);
}

// The device context must have the same font selected as the writer, at matching size, or the
// characters will be spaced by the wrong widths.
int pdfTextOutByChars(OutputContext& context, platform::HDC dc, int x, int y,
                      std::string_view text) {
    PdfWriter& writer = writerOf(context);
    writer.usePlainText();
    char16_t failed = 0;
    while (!text.empty()) {
        // Cutting at whole characters keeps the bytes of a multibyte one together. The loop ends
        // only because firstCharLength must give at least 1 for a text that is not empty.
        const std::string_view character = text.substr(0, platform::firstCharLength(text));
        platform::SIZE extent;
        platform::GetTextExtentPoint32A(dc, character.data(),
                                        static_cast<std::int32_t>(character.size()), &extent);
        writer.textOut(x, y, character, failed);
        // With x at 100 and widths of 10 and 12, the characters start at 100, 110 and 122. Whole
        // units are added, so there is no fraction to carry along.
        x += extent.cx;
        text.remove_prefix(character.size());
    }
    return 0;
}

int pdfDrawDib(OutputContext& context, std::string_view name, int x, int y, int width, int height,
               const Dib& dib, std::uint32_t rasterOperation) {
    // The result goes back unchanged, so that the caller can tell a picture that was placed from
    // one that is not supported.
    return writerOf(context).drawDib(name, x, y, width, height, dib, rasterOperation);
}

}  // namespace ox
