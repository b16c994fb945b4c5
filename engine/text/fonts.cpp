/*
 * Builds the fonts of a text and measures its characters. selectTextFonts comes first: it keeps
 * two fonts in the text state, an upright one for device-independent measuring and one for the
 * current resolution and zoom, and on a PDF job selects the face there as well. TextMeasure,
 * measureCharacters and selectPdfFont rely on what it left behind. Characters the font cannot
 * supply are noted during measuring and reported by lackOfFonts.
 */
#include "engine/text/fonts.h"

#include <cmath>
#include <cstring>

#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/text_state.h"
#include "engine/pdf/pdf_writer.h"
#include "engine/text/measure.h"
#include "engine/text/text_chars.h"
#include "platform/codepage.h"

namespace ox {
namespace {

// The measuring font has 32 units for a tenth of a point; large sizes are measured with a half or a
// quarter of that. Its size does not depend on any device.
constexpr std::int32_t kMeasureUnitsPerPixel = 1500;
// Passed as a zoom: size * 200 / 1500 * 24000 / 100 is size * 32, so 10.5 points, stored as 105,
// are measured 3360 units high.
constexpr std::int32_t kMeasureScale = 24000;

// A size of 1001 is created at a quarter, 8008 units high instead of 32032, and TextMeasure
// multiplies its results by 4 again.
std::int32_t measureFactor(std::int32_t size) {
    return size > 1000 ? 4 : size > 500 ? 2 : 1;
}

constexpr std::string_view kBarcodeFace = "CN-EAN128S";

// Of the fonts that are made by the older way of drawing.
bool isNaturallyWide(const TextFont& font) {
    return font.charSet != platform::SHIFTJIS_CHARSET && font.widthPercent == 100;
}

std::int32_t probeWidth(const std::string& face, std::int32_t width) {
    platform::LOGFONT probe;
    probe.lfHeight = -3000;
    probe.lfWidth = width;
    probe.lfWeight = platform::FW_NORMAL;
    probe.lfCharSet = platform::DEFAULT_CHARSET;
    face.copy(probe.lfFaceName, sizeof probe.lfFaceName - 1);
    const OwnedFont font(platform::CreateFontIndirectA(&probe));
    const platform::FontRuler ruler(font.get());
    // The character set is that of the font actually selected, not the one requested; Japanese
    // fonts are probed with a full-width letter.
    return ruler.extent(ruler.metrics().tmCharSet == platform::SHIFTJIS_CHARSET ? u"Ｗ" : u"W").cx;
}

}  // namespace

TextFont textFontOf(const OutputContext& context, const TextRecord& record) {
    TextFont font;
    if (const FontEntry* entry = context.form.fontOfText(record.fontNo)) {
        // A name may fill its array without a terminator, so the search is bounded. The stored
        // length can only shorten the name; negative or larger values are ignored.
        font.face.assign(entry->faceName, strnlen(entry->faceName, sizeof entry->faceName));
        if (entry->faceLength >= 0 && entry->faceLength < std::int32_t(font.face.size()))
            font.face.resize(entry->faceLength);
        font.trueType = entry->trueType != 0;
        font.pitchAndFamily = entry->pitchAndFamily;
        font.charSet = entry->charSet;
    }
    font.size = record.fontSize;
    font.widthPercent = record.widthRatio;
    font.angle = record.angle;
    font.bold = record.bold == 1;
    font.italic = record.italic == 1;
    return font;
}

std::int32_t fontWidthFactor(OutputContext& context, const std::string& face) {
    auto& factors = context.text->widthFactors;
    if (const auto found = factors.find(face); found != factors.end()) return found->second;
    const std::int64_t forced = probeWidth(face, 1500);
    const std::int64_t natural = probeWidth(face, 0);
    // In thousandths: a natural width of 1200 against a forced 1500 gives 800. A probe without
    // width counts as 1000, which changes nothing. The result is kept for each face, as probing
    // creates two fonts.
    const std::int64_t factor = forced > 0 ? natural * 1000 / forced : 1000;
    return factors[face] = static_cast<std::int32_t>(factor);
}

platform::HFONT createTextFont(OutputContext& context, const TextFont& font,
                               std::int32_t unitsPerPixel, std::int32_t sizeScale) {
    if (unitsPerPixel <= 0) return 0;
    // Size is in tenths of a point: 105 * 200 / 1500 gives 14 pixels at zoom 100. The basic
    // character width is half of that, times the width percentage.
    const double height = font.size * 200.0 / unitsPerPixel * sizeScale / 100;
    double width = height / 2 * font.widthPercent / 100;

    platform::LOGFONT description;
    // A positive height means the whole cell, a negative one the character without its internal
    // leading. In the first mode a width of 0 lets the system choose the natural one; in the
    // second the width is corrected by the factor of the face.
    if (context.text->sizeBasedFontWidth) {
        if (isNaturallyWide(font)) width = 0;
        description.lfHeight = static_cast<std::int32_t>(height);
    } else {
        width = fontWidthFactor(context, font.face) * width / 1000;
        description.lfHeight = -static_cast<std::int32_t>(height);
    }
    description.lfWidth = static_cast<std::int32_t>(width);
    // Tenths of a degree within one turn: 370 degrees become 3700 % 3600 = 100.
    description.lfEscapement = font.angle * 10 % 3600;
    description.lfWeight = font.bold ? platform::FW_BOLD : platform::FW_NORMAL;
    description.lfItalic = font.italic;
    description.lfCharSet = platform::DEFAULT_CHARSET;
    description.lfPitchAndFamily =
        font.pitchAndFamily | (font.trueType ? platform::TMPF_TRUETYPE : 0);
    font.face.copy(description.lfFaceName, sizeof description.lfFaceName - 1);
    if (font.face == kBarcodeFace) {
        // The barcode face uses the opposite height convention from the one chosen above, with
        // fixed values for the rest.
        description.lfHeight = -description.lfHeight;
        description.lfWeight = 0;
        description.lfCharSet = platform::ANSI_CHARSET;
        description.lfPitchAndFamily = 7;
    }
    return platform::CreateFontIndirectA(&description);
}

std::int32_t selectTextFonts(OutputContext& context, const TextFont& font) {
    TextState& text = *context.text;
    // The way of drawing belongs to the comparison, because the same description gives different
    // fonts in each mode.
    const bool sameFont =
        text.font == font && text.measureFont && text.fontsAreSizeBased == text.sizeBasedFontWidth;
    if (!sameFont) {
        TextFont upright = font;
        // Measured without rotation, so a change of angle cannot alter the extents.
        upright.angle = 0;
        text.measureFont = OwnedFont(createTextFont(context, upright, kMeasureUnitsPerPixel,
                                                    kMeasureScale / measureFactor(font.size)));
        text.barcodeFont = font.face == kBarcodeFace;
        // Both values depend on the old font: 0 makes selectPdfFont compute the letter width
        // again, and the sizes start empty.
        text.lettersWidth = 0;
        text.sizes = {};
    }
    if (!sameFont || !text.targetFont || text.targetUnitsPerPixel != context.view.unitsPerPixel() ||
        text.targetZoom != context.view.zoom) {
        text.targetFont = OwnedFont(
            createTextFont(context, font, context.view.unitsPerPixel(), context.view.zoom));
        text.targetUnitsPerPixel = context.view.unitsPerPixel();
        text.targetZoom = context.view.zoom;
    }
    // Must be set before selectPdfFont, which takes size, style and angle from the state rather
    // than from an argument.
    text.font = font;
    text.fontsAreSizeBased = text.sizeBasedFontWidth;
    if (!text.measureFont || !text.targetFont) return kNoFont;

    if (pdfOf(context) && selectPdfFont(context, font.face) != 0) {
        // Only the first refused face is remembered.
        if (text.refusedFace.empty()) text.refusedFace = font.face;
        return kFontNotEmbeddable;
    }
    return kOk;
}

void forgetFonts(TextState& state) {
    // Without a measuring font the next selectTextFonts finds no match, creates both fonts again
    // and clears the character sizes.
    state.measureFont = {};
    state.widthFactors.clear();
}

void forgetLacks(TextState& state) {
    // Characters with a cached size are not examined again, so after a lack the fonts are dropped
    // too; otherwise the same lack would go unnoticed next time. The test must come before the
    // fields are reset.
    if (state.lacksFont || state.pdfTextError != 0) forgetFonts(state);
    state.lacksFont = false;
    state.pdfTextError = 0;
    state.pdfTextErrorChar = 0;
}

void noteLacks(TextState& state, const platform::FontRuler& font, std::u16string_view text) {
    if (!font.canShow(text)) {
        state.lacksFont = true;
    } else if (state.pdfTextError != 0) {
        return;  // the first one is told
    } else if (const char32_t missing = font.missingIn(text)) {
        state.pdfTextError = -1;
        // Only the first UTF-16 unit is kept, which is the leading surrogate for a character
        // outside the basic plane.
        state.pdfTextErrorChar = platform::textOf(missing)[0];
    }
}

std::int32_t lackOfFonts(const OutputContext& context) {
    // A missing character takes precedence over a missing font.
    if (context.text->pdfTextError == -1) return kCharacterNotEmbeddable;
    if (!context.text->lacksFont) return kOk;
    return context.pdfWriter ? kFontNotEmbeddable : kNoFont;
}

namespace {

// How wide the letters of the current font are, in percent of their natural width. By the older way
// of drawing an average one is half as wide as its cell is high, whatever the face.
double widthOfLetters(OutputContext& context) {
    const TextFont& font = context.text->font;
    if (!context.text->sizeBasedFontWidth || isNaturallyWide(font)) return font.widthPercent;
    const TextMeasure measure(context);
    const double cell = measure.extent(u"W").cy;
    const double em = cell - measure.internalLeading();
    const std::int32_t natural = fontWidthFactor(context, font.face);
    // Compares the width createTextFont gives, half the cell, with the natural one, half the em
    // times the factor. With 100 percent, cell 1200, em 1000 and factor 800 the letters are 100 *
    // 1.2 * 1000 / 800 = 150 percent wide.
    return em > 0 && natural > 0 ? font.widthPercent * cell / em * 1000 / natural
                                 : font.widthPercent;
}

}  // namespace

std::int32_t selectPdfFont(OutputContext& context, const std::string& face) {
    TextState& text = *context.text;
    const TextFont& font = text.font;
    // Computed once for each selected font, since it may need measuring. A substitute face gets
    // the same width, as only the name differs in the call.
    if (text.lettersWidth == 0) text.lettersWidth = widthOfLetters(context);
    return context.pdfWriter->selectFont(
        context.view.targetDc, face,
        {font.size, font.italic, font.bold, text.lettersWidth, font.angle});
}

// Takes the font and factor of the current selection, so it is to be made after selectTextFonts.
TextMeasure::TextMeasure(const OutputContext& context)
    : font_(context.text->measureFont.get()), factor_(measureFactor(context.text->font.size)) {}

platform::SIZE TextMeasure::extent(std::u16string_view text) const {
    const platform::SIZE size = font_.extent(text);
    return {size.cx * factor_, size.cy * factor_};
}

std::int32_t TextMeasure::internalLeading() const {
    return font_.metrics().tmInternalLeading * factor_;
}

void measureCharacters(TextState& state, const TextMeasure& measure, std::u16string_view text,
                       std::span<TextChar> chars) {
    for (TextChar& c : chars) {
        // Line ends keep the width and height they came with.
        if (c.lineEnd) continue;
        // Each unit has one slot, chosen by remainder; units that share a slot replace each other
        // and are measured again.
        auto& [unit, size] = state.sizes[c.unit % state.sizes.size()];
        if (c.length > 1 || unit != c.unit) {
            // The user's own characters are as wide as kana, whatever the face.
            size = measure.extent(isPrivateUseW(c.unit) ? u"あ" : c.of(text));
            noteLacks(state, measure.ruler(), c.of(text));
            // Characters of several units are measured each time, and their slot is marked 0 so
            // that their size is not taken for that of a single unit.
            unit = c.length == 1 ? c.unit : u'\0';
        }
        c.width = size.cx;
        c.height = size.cy;
    }
}

}  // namespace ox
