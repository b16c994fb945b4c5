// The content stream of a page and the graphics state in it.
#include <algorithm>
#include <utility>

#include "engine/pdf/pdf_objects.h"
#include "engine/pdf/pdf_pages.h"
#include "engine/pdf/pdf_writer.h"
#include "engine/pdf/put.h"

namespace ox {
namespace {

constexpr int kLastHatch = 11;

// The lengths of such a line depend on its width and cap.
constexpr bool isDashed(int penStyle) {
    return penStyle > 0 && penStyle < PdfPen::kNone;
}

}  // namespace

void PdfWriter::startPage() {
    pages->start(pageWidth, pageHeight);
    pen = {.width100 = 100, .cap = 1, .join = 1};
    fillColour = 0;
    bkColour = 0xFFFFFF;
    written = {.fill = fillColour, .pen = pen};
}

void PdfWriter::beginPageContent() {
    contentObject = pages->addContent();
    content = "q\r\n0 Tr\r\n0 0 0 RG\r\n0 0 0 rg\r\n0 Ts 0 j 2 J\r\n0.5 w\r\n[] 0 d\r\n";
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

platform::COLORREF PdfWriter::greyOf(int fillKind) {
    constexpr int kGreys[] = {64, 128, 192, 255};
    const int grey = kGreys[fillKind - 2];
    return platform::RGB(grey, grey, grey);
}

void PdfWriter::putColour(std::string& out, platform::COLORREF colour) {
    for (const int part :
         {platform::GetRValue(colour), platform::GetGValue(colour), platform::GetBValue(colour)}) {
        // Halves and quarters of white are round numbers.
        if (part == 64 || part == 128 || part == 192)
            put(out, Real{part / 256.0}, ' ');
        else
            put(out, Real{part / 255.0}, ' ');
    }
}

void PdfWriter::useFillColour(platform::COLORREF colour) {
    if (colour == written.fill) return;
    written.fill = colour;
    putColour(content, colour);
    put(content, "rg\r\n");
}

void PdfWriter::setPen(const PdfPen& newPen) {
    const PdfPen before = std::exchange(pen, newPen);
    if (pen.cap == kAsBefore) pen.cap = before.cap;
    if (pen.join == kAsBefore) pen.join = before.join;
    pen.width100 = std::max(pen.width100, 0);
    if (pen.style < 0 || pen.style > PdfPen::kNone) pen.style = 0;
}

void PdfWriter::usePen() {
    if (pen == written.pen) return;
    const auto changes = [this](auto PdfPen::*part) {
        return !written.pen || (*written.pen).*part != pen.*part;
    };
    if (changes(&PdfPen::colour)) {
        putColour(content, pen.colour);
        put(content, "RG\r\n");
    }
    if (changes(&PdfPen::width100)) put(content, Real{pen.width100 / 200.0}, " w\r\n");
    if (changes(&PdfPen::cap))
        put(content, pen.cap == 1 ? '2' : pen.cap == 2 ? '0' : '1', " J\r\n");
    if (changes(&PdfPen::join))
        put(content, pen.join == 1 ? '0' : pen.join == 2 ? '2' : '1', " j\r\n");
    if (isDashed(pen.style)) {
        if (changes(&PdfPen::style) || changes(&PdfPen::width100) || changes(&PdfPen::cap))
            putDash();
    } else if (pen.style == 0 && changes(&PdfPen::style)) {
        put(content, "[] 0 d\r\n");
    }
    written.pen = pen;
}

void PdfWriter::setTextColor(platform::COLORREF colour) {
    textColour = colour;
}

void PdfWriter::setBkColor(platform::COLORREF colour) {
    bkColour = colour;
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

void PdfWriter::putDash() {
    struct Lengths {
        double dash;
        double dot;
        double gap;
    };
    // In points, by pen style, for lines of less than one device unit. Wider ones have lengths that
    // grow with their width; those of thinner ones would all be zero, which no reader accepts.
    constexpr Lengths kThin[] = {{12, 0, 6}, {0, 2.8, 2.8}, {6, 1.6, 4}, {6, 1.6, 3.6}};
    Lengths lengths = kThin[pen.style - 1];
    if (pen.width100 >= 100) {
        const double unit = (pen.width100 / 100 * 5 - 1) * 15 / 48.0 / 3;
        lengths = pen.cap == 2 ? Lengths{3 * unit, unit, unit} : Lengths{2 * unit, 0.1, 2 * unit};
    }

    const Real dash{lengths.dash}, dot{lengths.dot}, gap{lengths.gap};
    switch (pen.style) {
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

void PdfWriter::setFill(const PdfFill& newFill) {
    fillColour = newFill.colour;
    setTextFill(newFill.kind);
}

void PdfWriter::setTextFill(int kind) {
    fill = std::min(kind, kLastHatch);
    if (fill >= kFirstHatch) pages->usePattern(fill);
}

void PdfWriter::putHatch() {
    put(content, "/Cs5 cs\r\n");
    putColour(content, fillColour);
    put(content, "/P", fill, " scn\r\n");
}

void PdfWriter::beginPath() {
    path.clear();
}

void PdfWriter::strokePath() {
    if (contentObject != 0) {
        if (!pen.isNone()) usePen();
        put(content, path, pen.isNone() ? " n\r\n" : " S\r\n");
    }
    path.clear();
}

// Colours inside "q" and "Q" are gone after it: they do not count as written.
void PdfWriter::fillPath() {
    const std::string_view fillAndStroke = pen.isNone() ? "f\r\n" : "B\r\n";
    if (contentObject != 0 && fill >= 0) {
        if (!pen.isNone()) usePen();
        if (fill == 1) useFillColour(fillColour);
        put(content, "q\r\n");
        if (fill >= kFirstHatch) {
            if (opaque) {
                putColour(content, bkColour);
                put(content, "rg\r\n", path, "f\r\n");
            }
            putHatch();
            put(content, path, fillAndStroke);
        } else if (fill == 0) {
            put(content, path, pen.isNone() ? "n\r\n" : "S\r\n");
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
