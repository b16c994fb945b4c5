// Text of a page: every character is placed on its own, as the layout found its place.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "engine/pdf/pdf_fonts.h"
#include "engine/pdf/pdf_pages.h"
#include "engine/pdf/pdf_writer.h"
#include "platform/codepage.h"
#include "platform/font.h"
#include "platform/pdf/put.h"

namespace ox {

using platform::put;
using platform::Real;

namespace {

constexpr double radians(int degrees) {
    return degrees * std::numbers::pi / 180;
}

// What a device shows for a character.
std::u16string_view shownFor(std::u16string_view character, bool japaneseFace) {
    const char16_t unit = character[0];
    if (unit < 0x20 || (unit >= 0x7F && unit < 0xA0)) return u" ";
    return japaneseFace && unit == u'\\' ? u"¥" : character;
}

// Nothing is lost when a face has no glyph for these.
bool isBlank(char16_t unit) {
    return unit == u'\u00A0' || unit == u'\u3000' || unit == u'\uFEFF' ||
           (unit >= 0x2000 && unit <= 0x200F);
}

}  // namespace

int PdfWriter::selectFont(platform::HDC dc, std::string_view face, const PdfFontStyle& style) {
    if (font_ != nullptr && face == face_ && dc == faceDc_ && style == style_) return 0;
    PdfFont* const wanted = fonts_->select(dc, face);
    // Texts must not go on in the font of others before them.
    PdfFont* const selected = wanted != nullptr ? wanted : fonts_->selectPlain(dc, face);
    if (selected != font_ || style != style_) placements_ = {};
    font_ = selected;
    face_ = wanted != nullptr ? face : "";
    faceDc_ = dc;
    style_ = style;
    return wanted != nullptr ? 0 : -1;
}

// Tenths of a point. By the older font mode the height is that of the cell, else that of the em.
int PdfWriter::fontSize() const {
    const int cell = font_->metrics.ascent + font_->metrics.descent;
    if (!fontMode_ || cell == 0) return style_.height;
    return style_.height * (cell - font_->metrics.internalLeading) / cell;
}

int PdfWriter::textOut(double x, double y, std::string_view character, char16_t& failed) {
    if (font_ == nullptr || character.empty() || character.size() > 2) return -1;
    const auto glyph = fonts_->glyphOf(*font_, character);
    if (!glyph) {
        failed = static_cast<char16_t>(static_cast<signed char>(character[0]));
        return -1;
    }
    writeCharacter(x, y, *glyph);
    return 0;
}

int PdfWriter::textOutW(double x, double y, std::u16string_view character, char16_t& failed) {
    if (font_ == nullptr || character.empty()) return -1;
    const std::u16string_view shown = shownFor(character, font_->japanese);
    const auto glyph = fonts_->glyphOf(*font_, shown);
    if (!glyph) {
        if (isBlank(shown[0])) return 0;
        failed = shown[0];
        return -1;
    }
    writeCharacter(x, y, *glyph);
    return 0;
}

void PdfWriter::textOutByChars(const platform::FontRuler& font, double x, double y,
                               std::u16string_view text, int dots) {
    fill_ = 1;
    hollowText_ = false;
    char16_t failed = 0;
    while (!text.empty()) {
        std::size_t length = platform::firstCharLength(text);
        std::u16string character(text.substr(0, length));
        if (const auto rest = text.substr(length); !rest.empty()) {
            const char32_t next = platform::firstCodePoint(rest);
            if (platform::isVariationSelector(next)) {
                character += platform::textOf(next);
                length = character.size();
            } else if (const char32_t whole =
                           platform::composedChar(platform::firstCodePoint(text), next)) {
                character = platform::textOf(whole);
                length += platform::firstCharLength(rest);
            }
        }
        // Readers draw half-width letters best from the code page's own encoding.
        const std::string bytes = platform::cp932FromUtf16(character);
        if (platform::utf16From932(bytes) == character)
            textOut(x, y, bytes, failed);
        else if (!platform::isInvisible(platform::firstCodePoint(text)))
            textOutW(x, y, character, failed);
        x += static_cast<double>(font.extent(character).cx) / dots;
        text.remove_prefix(length);
    }
}

// Puts a glyph where a device context has it: the line turns about the corner of the cell, and the
// full-width characters of a vertical face lie on their left side along it.
const PdfWriter::Placement& PdfWriter::placementOf(const PdfGlyph& glyph) {
    constexpr double kSlant = 0.33;  // of a face without italic letters, however wide
    const double factor = style_.widthPercent / 100.0;
    const double slant = !style_.italic ? 0 : glyph.slant > 0 ? glyph.slant * factor : kSlant;
    const bool upright = glyph.upright;
    Placement& placement = placements_[upright ? 1 : 0];
    if (!placement.turn.empty() && placement.slant == slant) return placement;
    placement = {};
    placement.slant = slant;

    const CellMetrics& metrics = font_->metrics;
    const double em = fontSize() / 10.0;
    const double emUnits = metrics.ascent + metrics.descent - metrics.internalLeading;
    const double unit = emUnits > 0 ? em / emUnits : 0;
    const double ascent = metrics.ascent * unit;
    const double cell = (metrics.ascent + metrics.descent) * unit;

    // Of length 1, y upwards: along the line and up from it.
    const double alongX = style_.angle == 0 ? 1 : std::cos(radians(style_.angle));
    const double alongY = style_.angle == 0 ? 0 : std::sin(radians(style_.angle));
    const double upX = -alongY;
    const double upY = alongX;

    // What the glyph's own axes become.
    double rightX = alongX * factor, rightY = alongY * factor;
    double topX = upX, topY = upY;
    double along = 0;
    double down = ascent;
    if (upright) {
        rightX = upX;
        rightY = upY;
        topX = -alongX * factor;
        topY = -alongY * factor;
        along = metrics.ascent * em * factor / (metrics.ascent + metrics.descent);
        down = (cell + em) / 2;
    }
    placement.right = {rightX * em / 1000, rightY * em / 1000};
    placement.up = {topX * em / 1000, topY * em / 1000};
    // It is the line that slants: a character that lies in it slants along it too.
    (upright ? rightX : topX) += slant * alongX;
    (upright ? rightY : topY) += slant * alongY;
    for (const double part : {rightX, rightY, topX, topY}) put(placement.turn, Real{part}, ' ');
    placement.x = alongX * along - upX * down;
    placement.y = alongY * along - upY * down;
    return placement;
}

void PdfWriter::putCharacter(std::string& out, double x, double y, const PdfGlyph& glyph,
                             bool isWhole) {
    const Placement& placement = placementOf(glyph);
    x = x / 2 + placement.x;
    y = pageTop_ - y / 2 + placement.y;
    x += glyph.right * placement.right.x + glyph.up * placement.up.x;
    y += glyph.right * placement.right.y + glyph.up * placement.up.y;
    // That of a line's characters is nearly always the same.
    if (y != lastY_.value || lastY_.text.empty()) {
        lastY_ = {y, {}};
        put(lastY_.text, ' ', Real{y}, " Tm\r\n");
    }
    if (isWhole)
        put(out, "BT\r\n", placement.turn, Real{x}, lastY_.text, glyph.text(), "Tj\r\nET\r\n");
    else
        put(out, placement.turn, Real{x}, lastY_.text, glyph.text(), "Tj\r\n");
}

void PdfWriter::writeCharacter(double x, double y, const PdfGlyph& glyph) {
    if (!contentOpen_) return;
    const int size = fontSize();
    if (glyph.font != written_.font || size != written_.fontSize) {
        pages_->useFont(glyph.font);
        written_.font = glyph.font;
        written_.fontSize = size;
        put(content_, "/F", glyph.font, ' ', Real{size / 10.0, 1}, " Tf ");
    }

    const bool solid = fill_ == 1;
    if (solid && !hollowText_ && !style_.bold) {  // nearly every character
        if (textColour_ == written_.fill) {
            putCharacter(content_, x, y, glyph, true);
        } else {
            put(content_, "BT\r\n");
            useFillColour(textColour_);
            putCharacter(content_, x, y, glyph);
            put(content_, "ET\r\n");
        }
        return;
    }
    std::string operation;
    putCharacter(operation, x, y, glyph);
    if (!hollowText_) {
        // Bold characters are filled and stroked in one go: readers may set a filled glyph beside
        // its outline.
        if (!(style_.bold && solid)) fillCharacter(operation);
        if (style_.bold) strokeCharacter(operation, boldStroke(), textColour_, solid);
        return;
    }
    usePen();
    const double line = pen_.width100 / 300.0;
    if (!style_.bold) {
        fillCharacter(operation);
        strokeCharacter(operation, line, pen_.colour);
        return;
    }
    // The line runs along the edge of the bold character, which lies outside the glyph's own.
    const double bold = boldStroke();
    strokeCharacter(operation, line + bold, pen_.colour);
    if (solid && bold > line) {
        strokeCharacter(operation, bold - line, textColour_, true);
    } else if (fill_ > 0) {
        fillCharacter(operation);
        strokeCharacter(operation, std::abs(line - bold), pen_.colour);
    }
}

void PdfWriter::fillCharacter(std::string_view operation) {
    if (fill_ <= 0) return;
    if (fill_ >= kFirstHatch && opaque_) {
        useFillColour(bkColour_);
        put(content_, "BT\r\n", operation, "ET\r\n");
    }
    put(content_, "BT\r\n");
    if (fill_ >= kFirstHatch) {
        putHatch(textColour_);
        written_.fill.reset();
    } else {
        useFillColour(fill_ >= 2 ? greyOf(fill_) : textColour_);
    }
    put(content_, operation, "ET\r\n");
}

// The width that makes a glyph bold, in points.
double PdfWriter::boldStroke() const {
    return wideBoldStrokes_ ? (style_.height + 1) / 200.0 : style_.height / 750.0;
}

// The settings of the line end with it.
void PdfWriter::strokeCharacter(std::string_view operation, double width, platform::COLORREF colour,
                                bool alsoFilled) {
    if (alsoFilled) useFillColour(colour);
    put(content_, "q\r\nBT\r\n");
    if (!hollowText_) put(content_, "[] 0 d\r\n");
    put(content_, Real{width}, " w\r\n", alsoFilled ? 2 : 1, " Tr\r\n");
    putColour(content_, colour);
    put(content_, "RG\r\n", operation, "ET\r\nQ\r\n");
}

}  // namespace ox
