// Text of a page: every character is placed on its own, as the layout found its place.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "engine/pdf/pdf_fonts.h"
#include "engine/pdf/pdf_pages.h"
#include "engine/pdf/pdf_writer.h"
#include "engine/pdf/put.h"
#include "platform/codepage.h"

namespace ox {
namespace {

constexpr double radians(int degrees) {
    return degrees * std::numbers::pi / 180;
}

// Points are rows (x, y, 1) multiplied from the left, as the operator "Tm" has it.
struct Matrix {
    double a = 1, b = 0, c = 0, d = 1, e = 0, f = 0;

    // This one first, then `next`.
    Matrix then(const Matrix& next) const {
        return {a * next.a + b * next.c,          a * next.b + b * next.d,
                c * next.a + d * next.c,          c * next.b + d * next.d,
                e * next.a + f * next.c + next.e, e * next.b + f * next.d + next.f};
    }
};

platform::POINT rotated(int degrees, int x, int y) {
    const double cosine = std::cos(radians(degrees));
    const double sine = std::sin(radians(degrees));
    return {static_cast<int>(x * cosine + y * sine), static_cast<int>(-x * sine + y * cosine)};
}

constexpr bool isHalfWidth(char16_t character) {
    return (character >= 0x01 && character <= 0x7E) || (character >= 0xFF61 && character <= 0xFF9F);
}
constexpr bool isPrivateUse(char16_t character) {
    return character >= 0xE000 && character <= 0xF8FF;
}
// Full-width characters that lie along a vertical line like half-width ones.
constexpr bool turnsWithLine(char16_t character) {
    return std::u16string_view(u"（）：［］＿｛｜｝～｟｠").find(character) !=
           std::u16string_view::npos;
}
// Punctuation whose ink does not fill its cell: it is placed by the font's metrics in any case.
constexpr bool isPlacedByMetrics(char16_t character) {
    return std::u16string_view(u"。、，．―（）［］「」｛｝｜～＿：").find(character) !=
           std::u16string_view::npos;
}

}  // namespace

struct PdfWriter::Placement {
    int x = 0;  // of the baseline's start, in device units
    int y = 0;
    bool simple = false;  // the width factor needs no shift
};

int PdfWriter::selectFont(platform::HDC dc, std::string_view face, const PdfFontStyle& newStyle) {
    PdfFont* const selected = fonts->select(dc, face, fontMode == 0);
    if (selected == nullptr) return -1;
    font = selected;
    style = newStyle;
    verticalText = selected->vertical;
    return 0;
}

bool PdfWriter::isEmbeddedFont() const {
    return font != nullptr && font->embedded != nullptr;
}

PdfFontMetrics PdfWriter::fontMetrics() const {
    return font != nullptr ? font->metrics : PdfFontMetrics{};
}

void PdfWriter::usePlainText() {
    fill = 1;
    hollowText = false;
    verticalText = false;
    style.bold = false;
    style.italic = false;
    style.angle = 0;
}

int PdfWriter::fontSize() const {
    const auto& [ascent, descent, internalLeading, ascender] = font->metrics;
    if (fontMode == 0 || ascent == 0) return style.height;
    return style.height * (ascent - internalLeading) / ascent;
}

int PdfWriter::textOut(int x, int y, std::string_view character, char16_t& failed) {
    if (font == nullptr || character.empty() || character.size() > 2) return -1;
    const auto glyph = fonts->glyphOf(*font, character);
    if (!glyph) {
        failed = static_cast<char16_t>(static_cast<signed char>(character[0]));
        return -1;
    }
    const std::u16string utf16 = platform::utf16From932(character);
    writeCharacter(x, y, *glyph, character.size() == 2, utf16.empty() ? u'?' : utf16[0]);
    return 0;
}

int PdfWriter::textOutW(int x, int y, std::u16string_view character, char16_t& failed) {
    if (font == nullptr || character.empty() ||
        character.size() != platform::firstCharLength(character))
        return -1;
    // A Japanese reader expects the yen sign where a path has a backslash.
    const std::u16string_view shown = character == u"\\" ? u"\u00A5" : character;
    const auto glyph = fonts->glyphOf(*font, shown);
    if (!glyph) {
        failed = shown[0];
        return -1;
    }
    writeCharacter(x, y, *glyph, !isHalfWidth(shown[0]), shown[0]);
    return 0;
}

// The arithmetic is in whole numbers and truncates at every step; heights are in tenths of a point,
// of which a device unit has five.
PdfWriter::Placement PdfWriter::placementOf(int x, int y, bool wide, char16_t character) const {
    const int height = style.height;
    const int angle = style.angle;
    const int width = style.widthPercent;
    const bool level = !verticalText && angle == 0;
    const bool userCharacter = wide && isPrivateUse(character);

    if (!userCharacter &&
        (fontMode != 0 || isPlacedByMetrics(character) || (level && width >= 90 && width <= 110))) {
        const PdfFontMetrics& metrics = font->metrics;
        const int cell = metrics.ascent + metrics.descent;
        const int above = cell == 0 ? height : height * metrics.ascent / cell;
        return {x, (y * 5 + above * metrics.ascender / 1000) / 5,
                fontMode != 0 || (level && width >= 95 && width <= 105)};
    }

    if (wide && verticalText) {
        const int across = height * 120 / 100;
        const int along = height * width / 100 * 100 / 120;
        const platform::POINT upright = rotated(270, across, -along);
        const platform::POINT turned = rotated((angle + 90) % 360, across, -along);
        return {x + (upright.x - turned.x) * 1000 / 2 / 5 / 1000,
                y - (turned.y - upright.y) * 1000 / 2 / 5 / 1000, false};
    }
    if (wide) {
        const platform::POINT offset = rotated(angle, 0, -(height * 80 / 90));
        return {x - offset.x / 5, y - offset.y / 5, false};
    }
    const int depth = height * 90 / 100;
    const double turn = radians(angle);
    return {x + static_cast<int>(depth * std::sin(turn) * 1000) / 5 / 1000,
            y + static_cast<int>(depth * std::cos(turn) * 1000) / 5 / 1000, false};
}

std::string PdfWriter::matrixOf(const Placement& placement, bool wide, char16_t character) const {
    const double factor = style.widthPercent / 100.0;
    Matrix matrix{1, 0, 0, 1, placement.x / 2.0, pageHeight - placement.y / 2.0};
    if (placement.simple) matrix.a = factor;
    if (style.italic) matrix = Matrix{1, 0, 0.33, 1, 0, 0}.then(matrix);

    int angle = style.angle;
    if (verticalText && wide) angle = (angle + 90) % 360;
    if (verticalText && turnsWithLine(character)) angle = (angle + 270) % 360;
    if (angle != 0) {
        const double cosine = std::cos(radians(angle));
        const double sine = std::sin(radians(angle));
        matrix = Matrix{cosine, sine, -sine, cosine, 0, 0}.then(matrix);
    }
    // A scaled glyph is moved by one point both ways; in vertical text its height is the length.
    if (!placement.simple && style.widthPercent != 100)
        matrix =
            (verticalText && wide ? Matrix{1, 0, 0, factor, 1, 1} : Matrix{factor, 0, 0, 1, 1, 1})
                .then(matrix);

    std::string text;
    for (const double part : {matrix.a, matrix.b, matrix.c, matrix.d, matrix.e, matrix.f})
        put(text, Real{part}, ' ');
    return text;
}

void PdfWriter::writeCharacter(int x, int y, const PdfGlyph& glyph, bool wide, char16_t character) {
    if (contentObject == 0) return;
    const int size = fontSize();
    if (glyph.font != writtenFont || size != writtenFontSize) {
        pages->useFont(glyph.font);
        writtenFont = glyph.font;
        writtenFontSize = size;
        put(content, "/F", glyph.font, ' ', Real{size / 10.0, 1}, " Tf ");
    }

    std::string operation = matrixOf(placementOf(x, y, wide, character), wide, character);
    put(operation, "Tm\r\n", glyph.text, "Tj\r\n");
    if (fill > 0) {
        constexpr int kGreys[] = {64, 128, 192, 255};
        put(content, "BT\r\n");
        if (fill >= 6) {
            putHatch();
            writtenFill = {};
        } else if (fill >= 2) {
            const int grey = kGreys[fill - 2];
            useFillColour({grey, grey, grey});
        } else {
            useFillColour(textColour);
        }
        put(content, operation, "ET\r\n");
    }
    if (hollowText || style.bold) strokeCharacter(operation);
}

// Bold and hollow characters get an outline, whose settings end with it.
void PdfWriter::strokeCharacter(std::string_view operation) {
    const double boldness = style.height / 1.5;
    const int pen = std::max(lineWidth100, 0);
    double width = pen / 300.0;
    if (hollowText && style.bold)
        width = (pen + boldness) / 400;
    else if (style.bold)
        width = wideBoldStrokes ? (style.height + 1) / 200.0 : boldness / 500;

    put(content, "q\r\nBT\r\n");
    if (!hollowText) put(content, "[] 0 d\r\n");
    put(content, Real{width}, " w\r\n1 Tr\r\n");
    putColour(content, hollowText ? penColour : textColour);
    put(content, "RG\r\n", operation, "ET\r\nQ\r\n");
}

}  // namespace ox
