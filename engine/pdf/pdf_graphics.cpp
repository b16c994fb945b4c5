// The content stream of a page and the graphics state in it.
#include <algorithm>

#include "engine/pdf/pdf_objects.h"
#include "engine/pdf/pdf_pages.h"
#include "engine/pdf/pdf_writer.h"
#include "engine/pdf/put.h"

namespace ox {
namespace {

constexpr int kNoPen = 5;
constexpr int kLastHatch = 11;

// The lengths of such a line depend on its width and cap.
constexpr bool isDashed(int penStyle) {
    return penStyle > 0 && penStyle < kNoPen;
}

// What remains of the engine's patterns and textures: the nearest grey or hatch.
struct StyleRange {
    int first;
    int last;
    int kind;
};
constexpr StyleRange kStyles[] = {
    {12, 13, 9},    {14, 15, 8},   {16, 17, 10},  {20, 23, 10},  {30, 30, 7},   {31, 31, 6},
    {32, 32, 9},    {33, 33, 8},   {35, 35, 10},  {37, 37, 3},   {38, 39, 10},  {213, 213, 7},
    {214, 214, 6},  {215, 215, 7}, {216, 216, 6}, {217, 217, 7}, {218, 218, 6}, {219, 219, 9},
    {220, 220, 8},  {221, 221, 9}, {222, 222, 8}, {223, 223, 9}, {224, 224, 8}, {236, 236, 10},
    {238, 238, 10}, {243, 244, 10}};

}  // namespace

void PdfWriter::startPage() {
    pages->start(pageWidth, pageHeight);
    brushColour = penColour = {0, 0, 0};
    bkColour = {255, 255, 255};
    written = {};
}

void PdfWriter::beginPageContent() {
    contentObject = pages->addContent();
    content = "q\r\n0 Tr\r\n";
    useStrokeColour(brushColour);
    useFillColour(brushColour);
    put(content, "0 Ts 0 j 2 J\r\n");
    setLineWidth(100);
    setDash(0);
}

void PdfWriter::endPageContent() {
    if (contentObject == 0) return;
    endClip();
    objects->writeDeflated(contentObject, {}, content);
    contentObject = 0;
}

void PdfWriter::setPageTitle(std::u16string_view title) {
    pages->setTitle(title);
}

void PdfWriter::endPage() {
    pages->end();
}

PdfWriter::Colour PdfWriter::colourOf(platform::COLORREF colour) {
    return {platform::GetRValue(colour), platform::GetGValue(colour), platform::GetBValue(colour)};
}

PdfWriter::Colour PdfWriter::greyOf(int fillKind) {
    constexpr int kGreys[] = {64, 128, 192, 255};
    const int grey = kGreys[fillKind - 2];
    return {grey, grey, grey};
}

void PdfWriter::putColour(std::string& out, Colour colour) {
    for (const int part : {colour.red, colour.green, colour.blue}) {
        // Halves and quarters of white are round numbers.
        if (part == 64 || part == 128 || part == 192)
            put(out, Real{part / 256.0}, ' ');
        else
            put(out, Real{part / 255.0}, ' ');
    }
}

void PdfWriter::useFillColour(Colour colour) {
    if (contentObject == 0 || colour == written.fill) return;
    written.fill = colour;
    putColour(content, colour);
    put(content, "rg\r\n");
}

void PdfWriter::useStrokeColour(Colour colour) {
    if (contentObject == 0 || colour == written.stroke) return;
    written.stroke = colour;
    putColour(content, colour);
    put(content, "RG\r\n");
}

void PdfWriter::setPenColor(platform::COLORREF colour) {
    penColour = colourOf(colour);
    useStrokeColour(penColour);
}

void PdfWriter::setBrushColor(platform::COLORREF colour) {
    brushColour = colourOf(colour);
    useStrokeColour(brushColour);
    useFillColour(brushColour);
}

void PdfWriter::setTextColor(platform::COLORREF colour) {
    textColour = colourOf(colour);
    useFillColour(textColour);
}

void PdfWriter::setBkColor(platform::COLORREF colour) {
    bkColour = colourOf(colour);
}

int PdfWriter::setBkMode(int mode) {
    if (mode != 1 && mode != 2) return -1;
    opaque = mode == 2;
    return 0;
}

void PdfWriter::setArcDirection(int direction) {
    clockwise = direction != 1;
}

void PdfWriter::setTextOutline(bool hollow) {
    hollowText = hollow;
}

void PdfWriter::beginClip(const platform::RECT& box) {
    endClip();
    if (contentObject == 0) return;
    beforeClip = written;
    put(content, "q\r\n", Real{box.left / 2.0}, ' ', Real{pageHeight - box.bottom / 2.0}, ' ',
        Real{(box.right - box.left) / 2.0}, ' ', Real{(box.bottom - box.top) / 2.0}, " re W n\r\n");
}

void PdfWriter::endClip() {
    if (!beforeClip) return;
    if (contentObject != 0) put(content, "Q\r\n");
    written = *beforeClip;
    beforeClip.reset();
}

void PdfWriter::setLineWidth(int width100) {
    const int width = std::max(width100, 0);
    if (contentObject == 0 || width == written.lineWidth100) return;
    written.lineWidth100 = width;
    put(content, Real{width / 200.0}, " w\r\n");
    if (isDashed(written.dashStyle)) putDash();
}

void PdfWriter::setLineCap(int cap) {
    if (contentObject == 0 || cap == written.lineCap) return;
    written.lineCap = cap;
    if (cap >= 0 && cap <= 2) put(content, "120"[cap], " J\r\n");
    if (isDashed(written.dashStyle)) putDash();
}

void PdfWriter::setLineJoin(int join) {
    if (contentObject == 0 || join == written.lineJoin) return;
    written.lineJoin = join;
    if (join >= 0 && join <= 2) put(content, "102"[join], " j\r\n");
}

void PdfWriter::setDash(int penStyle) {
    const int wanted = penStyle < 0 || penStyle > kNoPen ? 0 : penStyle;
    if (contentObject == 0 || wanted == written.dashStyle) return;
    written.dashStyle = wanted;
    if (wanted == 0) put(content, "[] 0 d\r\n");
    if (isDashed(wanted)) putDash();
}

void PdfWriter::putDash() {
    struct Lengths {
        double dash;
        double dot;
        double gap;
    };
    // In points, by pen style, for lines of less than one device unit. Wider ones have lengths that
    // grow with their width; those of thinner ones would all be zero, which no reader accepts.
    constexpr Lengths kThin[] = {{12, 0, 6}, {0, 2.8, 2.8}, {6, 1.6, 4}, {6, 1.6, 3.6}};
    Lengths lengths = kThin[written.dashStyle - 1];
    if (written.lineWidth100 >= 100) {
        const double unit = (written.lineWidth100 / 100 * 5 - 1) * 15 / 48.0 / 3;
        lengths =
            written.lineCap == 2 ? Lengths{3 * unit, unit, unit} : Lengths{2 * unit, 0.1, 2 * unit};
    }

    const Real dash{lengths.dash}, dot{lengths.dot}, gap{lengths.gap};
    switch (written.dashStyle) {
        case 1:
            put(content, '[', dash, ' ', gap);
            break;
        case 2:
            put(content, '[', dot, ' ', gap);
            break;
        case 3:
            put(content, '[', dash, ' ', gap, ' ', dot, ' ', gap);
            break;
        default:
            put(content, '[', dash, ' ', gap, ' ', dot, ' ', gap, ' ', dot, ' ', gap);
    }
    put(content, "] 0 d\r\n");
}

void PdfWriter::setFillStyle(int engineStyle) {
    fill = engineStyle;
    if (engineStyle > kLastHatch) {
        const auto* const found = std::ranges::find_if(kStyles, [engineStyle](const StyleRange& r) {
            return engineStyle >= r.first && engineStyle <= r.last;
        });
        fill = found == std::end(kStyles) ? kLastHatch : found->kind;
    }
    if (fill >= kFirstHatch) pages->usePattern(fill);
}

void PdfWriter::putHatch() {
    put(content, "/Cs5 cs\r\n");
    putColour(content, brushColour);
    put(content, "/P", fill, " scn\r\n");
}

void PdfWriter::beginPath() {
    path.clear();
}

void PdfWriter::strokePath() {
    if (contentObject != 0) put(content, path, written.dashStyle == kNoPen ? " n\r\n" : " S\r\n");
    path.clear();
}

// Colours inside "q" and "Q" are gone after it: they do not count as written.
void PdfWriter::fillPath() {
    const std::string_view fillAndStroke = written.dashStyle == kNoPen ? "f\r\n" : "B\r\n";
    if (contentObject != 0 && fill >= 0) {
        put(content, "q\r\n");
        if (fill >= kFirstHatch) {
            if (opaque) {
                putColour(content, bkColour);
                put(content, "rg\r\n", path, "f\r\n");
            }
            putHatch();
            put(content, path, fillAndStroke);
        } else if (fill == 0) {
            put(content, path, written.dashStyle == kNoPen ? "n\r\n" : "S\r\n");
        } else {
            if (fill >= 2) {
                putColour(content, greyOf(fill));
                put(content, "rg\r\n");
            }
            put(content, path, fillAndStroke);
        }
        put(content, "Q\r\n");
    }
    path.clear();
}

}  // namespace ox
