/*
 * Writes placed characters to a device, a PDF or both. CharWriter::write tries private-use
 * characters as external ones first and sends the others to the PDF writer, the device queue or
 * both. flush draws the queue and has to be called after the last character, since the destructor
 * only puts the PDF font back. In a PDF, characters of two code units switch to a substitute face
 * until the next one that needs a single unit.
 */
#include "engine/text/char_writer.h"

#include <cmath>
#include <vector>

#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/document_parts.h"
#include "engine/output/restored.h"
#include "engine/output/shadow_page.h"
#include "engine/output/text_state.h"
#include "engine/paint/pens.h"
#include "engine/pdf/pdf_writer.h"
#include "engine/text/external_chars.h"
#include "engine/text/geometry.h"
#include "engine/text/measure.h"
#include "engine/text/text_chars.h"
#include "platform/codepage.h"

namespace ox {

// Reads the list as pairs of face and substitute, where quotes protect a comma inside a name. An
// exact match wins over the first * entry, wherever that stands: with A,"B,C",*,D face A gives B,C
// and any other gives D. No match gives an empty string, and a last item without a partner is
// ignored.
std::string substituteFace(std::string_view list, std::string_view face) {
    std::vector<std::string> items(1);
    bool quoted = false;
    while (!list.empty()) {
        const std::string_view c = list.substr(0, platform::firstCharLength(list));
        list.remove_prefix(c.size());
        if (c == "\"")
            quoted = !quoted;
        else if (c == "," && !quoted)
            items.emplace_back();
        else
            items.back() += c;
    }
    std::string any;
    for (std::size_t i = 0; i + 1 < items.size(); i += 2) {
        if (items[i] == face) return items[i + 1];
        if (items[i] == "*" && any.empty()) any = items[i + 1];
    }
    return any;
}

CharWriter::CharWriter(OutputContext& context, const Text2Record& record, std::u16string_view text,
                       bool asPaths)
    : context_(context),
      record_(record),
      text_(text),
      scale_(context.view),
      asPaths_(asPaths),
      pdf_(pdfOf(context)),
      isPictured_(destinationOf(context) == Destination::kPrinterPicture ||
                  destinationOf(context) == Destination::kPdfPicture) {}

CharWriter::~CharWriter() {
    if (substituteSelected_) selectPdfFace(false);
}

void CharWriter::write(const PlacedChar& placed) {
    if (isPictured_)
        growDirtyRect(context_, inkBox(placed, scale_),
                      penReach(scale_.fromHundredthMm(record_.outlineWidth), record_.outlineJoin));
    if (isPrivateUseW(placed.character->unit)) {
        // Queued text goes out first, so that the external character is drawn after those before
        // it.
        flush();
        if (writeExternal(placed)) return;
    } else if (pdf_) {
        writeToPdf(placed);
    }
    // A PDF job queues the character as well when it has a shadow page.
    if (!pdf_ || context_.shadow.dc) writeToDevice(placed);
}

// False when the character is to be written as text, with the system's glyph. One that nobody has
// defined is left out.
bool CharWriter::writeExternal(const PlacedChar& placed) {
    const TextChar& c = *placed.character;
    std::optional<GlyphInk> glyph;
    if (context_.parts)
        if (const auto recorded = context_.parts->externalChar(context_.form, context_.text->font,
                                                               record_.fc, c.unit)) {
            // A recorded character that is no glyph is drawn by a routine of its own; a recorded
            // glyph takes precedence over the lookups below.
            if (!recorded->isGlyph)
                return drawRecordedChar(context_, *recorded, placed.origin.whole());
            glyph = glyphOf(*recorded);
        }
    if (!glyph) glyph = findExternalGlyph(context_, c.unit);
    // A PDF has no font of user characters, so the system's glyph becomes a picture there.
    if (!glyph && !pdf_) return !platform::hasGlyph(context_.view.targetDc, c.unit);
    if (!glyph) glyph = renderSystemExternalChar(context_, c.unit);
    if (!glyph) return true;
    const platform::SIZE cell = cellInPixels(c, scale_);
    // In a vertical face the characters lie on their side along the line.
    const bool vertical = context_.text->font.isVertical();
    drawGlyphImage(context_, *glyph, record_.fc, placed.middle.whole(),
                   vertical ? platform::SIZE{cell.cy, cell.cx} : cell,
                   record_.angle + (vertical ? 90 : 0));
    return true;
}

void CharWriter::writeToDevice(const PlacedChar& placed) {
    if (plain_.empty()) plain_.reserve(text_.size());
    plain_.push_back({placed.origin.whole(), placed.character->of(text_)});
}

void CharWriter::flush() {
    if (plain_.empty()) return;
    // Keeps pdfCapture on for a PDF while the queue is drawn, as writeToPdf has already written
    // the ordinary characters to the document.
    const Restored shadowPageOnly(context_.pdfCapture, context_.pdfCapture || pdf_);
    if (asPaths_) {
        for (const auto& [at, character] : plain_) {
            devBeginPath(context_);
            // Opaque text in a GDI path would add its background box to the outline, so the text
            // is recorded transparent. An opaque record gets its background mode only for stroking
            // and filling.
            devSetBkMode(context_, platform::TRANSPARENT);
            devTextOutW(context_, at.x, at.y, character);
            devEndPath(context_);
            if (record_.bmode == platform::OPAQUE) devSetBkMode(context_, platform::OPAQUE);
            devStrokeAndFillPath(context_);
            devSetBkMode(context_, platform::TRANSPARENT);
        }
    } else {
        devDrawTexts(context_, plain_);
    }
    plain_.clear();
}

void CharWriter::writeToPdf(const PlacedChar& placed) {
    const std::u16string_view character = placed.character->of(text_);
    const std::size_t base = platform::firstCharLength(character);
    // Two units mean a surrogate pair, which is written in the substitute face.
    selectPdfFace(base == 2);

    // The writer takes one character at a time, composed with its first mark where that is
    // possible. Other marks follow where the base ends, but for those with a width, which have the
    // place of the base.
    std::size_t first = base + variationSelectorLength(character.substr(base));
    std::u16string composed;
    // か with U+3099 becomes が, and first moves from 1 to 2 so that the mark is not written again.
    // A variation selector after the base rules composition out.
    if (first == base && first < character.size())
        if (const char32_t whole =
                platform::composedChar(platform::firstCodePoint(character), character[first])) {
            composed = platform::textOf(whole);
            ++first;
        }
    auto x = static_cast<double>(placed.origin.x), y = static_cast<double>(placed.origin.y);
    for (std::size_t start = 0, length = first; start < character.size(); length = 1) {
        const std::u16string_view part =
            start == 0 && !composed.empty() ? composed : character.substr(start, length);
        if (start > 0) {
            const TextMeasure measure(context_);
            const std::int64_t before =
                measure.extent(part).cx > 0 ? 0 : measure.extent(character.substr(0, start)).cx;
            const auto along = static_cast<double>(scale_.fromMeasureExact(before * 1000));
            // Page y grows downwards, hence the minus below: at 90 degrees the mark moves up by
            // the whole distance and x stays.
            const double t = toRadians(record_.angle);
            x = placed.origin.x + along * std::cos(t);
            y = placed.origin.y - along * std::sin(t);
        }
        char16_t failed = 0;
        // A failure is noted and the remaining parts are still written; a later one replaces the
        // character noted.
        if (pdf_->textOutW(x / 1000, y / 1000, part, failed) == -1) {
            context_.text->pdfTextError = -1;
            context_.text->pdfTextErrorChar = failed;
        }
        start += length;
    }
}

void CharWriter::selectPdfFace(bool substitute) {
    if (substitute == substituteSelected_) return;
    const TextFont& font = context_.text->font;
    std::string face = font.face;
    if (substitute) {
        face = substituteFace(context_.text->substituteFontList, font.face);
        // Without a substitute the current face stays and the flag is unchanged, so the next such
        // character looks again.
        if (face.empty()) return;
        pdf_->embedFont(context_.view.targetDc, face);
        if (font.isVertical() && !face.starts_with('@')) face = std::string("@").append(face);
    }
    selectPdfFont(context_, face);
    substituteSelected_ = substitute;
}

}  // namespace ox
