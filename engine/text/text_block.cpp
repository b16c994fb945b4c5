// One text in the frame of a record, from its characters to the page.
#include <algorithm>
#include <optional>
#include <vector>

#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/output/text_state.h"
#include "engine/paint/object_clip.h"
#include "engine/pdf/pdf_writer.h"
#include "engine/text/char_writer.h"
#include "engine/text/decoration.h"
#include "engine/text/deformed_text.h"
#include "engine/text/fonts.h"
#include "engine/text/line_layout.h"
#include "engine/text/measure.h"
#include "engine/text/object_text.h"
#include "engine/text/outline_pen.h"
#include "engine/text/text.h"
#include "engine/text/text_chars.h"
#include "engine/text/text_effects.h"
#include "engine/text/text_room.h"
#include "platform/codepage.h"
#include "platform/fork_safe.h"
#include "platform/rect.h"

namespace ox {
namespace {

// Also decides how fillsCharacters chooses between paths and plain text. Deformed text and text
// effects are looked at for kSecond alone.
enum class Generation {
    kFirst,   // TEXT and DATA objects: every line is drawn, wherever it lies
    kSecond,  // lines outside the frame are left out
};

// Compared with the align and direction fields of the record; fitLine also writes the first two
// into the rules, so the alignment used for layout can differ from that of the record.
constexpr std::int16_t kAlignEnd = 1;
constexpr std::int16_t kJustified = 3;
constexpr std::int16_t kDownwards = 1;

class TargetFont {
  public:
    // Selects the target font that the context holds at this moment. Fonts must therefore be final
    // before an object of this class is made.
    explicit TargetFont(OutputContext& context)
        : context_(context), saved_(devSelectObjectSave(context, context.text->targetFont.get())) {}
    ~TargetFont() { devRestoreObject(context_, saved_); }
    // A copy would put the former font back a second time.
    TargetFont(const TargetFont&) = delete;
    TargetFont& operator=(const TargetFont&) = delete;

  private:
    OutputContext& context_;
    ObjectPair saved_;
};

// Only in these two faces do the settings for mixed vertical text take effect.
bool isSpecialVerticalFace(const TextFont& font) {
    // The names are converted once and kept as code page 932 bytes, the form in which font.face is
    // compared.
    const auto& faces = platform::madeOnce([] {
        return std::array{platform::cp932FromUtf16(u"@ＭＳ 明朝"),
                          platform::cp932FromUtf16(u"@ＭＳ ゴシック")};
    });
    return font.face == faces[0] || font.face == faces[1];
}

// Gathers what splitLines, layoutLine and TextRoom need to know. The sizes come from the measure
// passed in, so they belong to the font that was selected when it was made.
LineRules lineRules(const OutputContext& context, const Text2Record& record, const TextFrame& frame,
                    const TextMeasure& measure) {
    const TextFont& font = context.text->font;
    LineRules rules;
    rules.align = record.align;
    rules.direction = record.direction;

    const bool vertical = isVerticalDirection(record.direction);
    rules.breaking = frame.breakRules();
    // True when exactly one of the two holds, a sideways angle or a vertical direction; both
    // together cancel out. fitLine hands the same flag to NarrowFont, where it decides which
    // dimension shrinks.
    rules.breaking.measureHeights = isSideways(record.angle) != vertical;
    if (isSpecialVerticalFace(font) && record.direction == kDownwards &&
        record.align != kJustified) {
        rules.breaking.pitchPerSlot = context.text->pitchPerSlot;
        // Reads measureHeights, so it has to come after that has been set. The gap counts only
        // while characters are measured by their widths.
        rules.breaking.scriptGap = context.text->scriptGap && !rules.breaking.measureHeights;
    }
    rules.breaking.lineHeadChars = context.text->lineHeadChars;
    rules.breaking.lineEndChars = context.text->lineEndChars;

    // One full-width ideograph stands for the character cell. Its height also sizes the clip box
    // in drawText.
    const platform::SIZE cell = measure.extent(u"漢");
    rules.placement.angle = record.angle;
    rules.placement.verticalDirection = vertical;
    rules.placement.verticalFace = font.isVertical();
    rules.placement.sizeBasedFontWidth = context.text->sizeBasedFontWidth;
    rules.placement.cellWidth = cell.cx;
    rules.placement.cellHeight = cell.cy;
    rules.placement.internalLeading = measure.internalLeading();
    return rules;
}

// Filled with the selected brush, and outlined where the record says so.
bool fillsCharacters(const OutputContext& context, const Text2Record& record,
                     Generation generation) {
    const TextFont& font = context.text->font;
    // TEXT and DATA objects need three things at once: a TrueType font, a pattern other than 1 and
    // the switch in the form header. One missing means plain text output.
    if (generation == Generation::kFirst)
        return font.trueType && record.fpat != 1 && context.form.header.characterFill != 0;
    return drawsAsPaths(record, font);
}

// Gives the lines that are to be drawn, in their order. Lines outside the frame and lines without
// characters are missing from the result, so its indexes need not match those of `lines`.
std::vector<PlacedLine> placeLines(const OutputContext& context, std::span<const TextChar> chars,
                                   std::span<const TextLine> lines, TextFrame& frame,
                                   const LineRules& rules) {
    const PixelScale scale(context.view);
    std::vector<PlacedLine> placed;
    for (const TextLine& line : lines) {
        // The frame is asked for a place for each line in turn, also for one that is then dropped;
        // it is passed as changeable for this reason.
        const LinePlace place = frame.nextLine(line);
        if (frame.isOutside(place)) continue;
        placed.push_back(layoutLine(chars, line, place, rules, scale));
        if (placed.back().characters.empty()) placed.pop_back();
    }
    return placed;
}

// The characters as the effects draw them. External characters have none.
std::vector<EffectGlyph> effectGlyphs(const OutputContext& context, const Text2Record& record,
                                      std::u16string_view text, std::span<const PlacedLine> lines) {
    const PixelScale scale(context.view);
    std::vector<EffectGlyph> glyphs;
    for (const PlacedLine& line : lines)
        for (const PlacedChar& placed : line.characters) {
            const TextChar& c = *placed.character;
            // Blanks, narrow or full-width, leave no ink to work on. The private use characters
            // skipped here are those that drawLines still writes when effects have drawn the rest.
            if (isPrivateUseW(c.unit) || c.unit == u' ' || c.unit == u'\u3000') continue;
            const platform::POINT origin = placed.origin.whole();
            // c.of(text) cuts the character out of the text, so this must be the same text from
            // which the characters were split.
            glyphs.push_back({c.of(text), static_cast<double>(origin.x),
                              static_cast<double>(origin.y), inkBox(placed, scale), record.angle});
        }
    return glyphs;
}

// Writes the characters, then the decorations over or beside them. With effectsOnly the effects
// have already drawn the ordinary characters: just the private use ones are written, but the
// decorations are drawn in full.
std::int32_t drawLines(OutputContext& context, const Text2Record& record, std::u16string_view text,
                       std::span<const PlacedLine> lines, Generation generation, bool effectsOnly) {
    const bool asPaths = fillsCharacters(context, record, generation);
    {
        // The inner block ends the life of the writer and then of the outline pen, so the
        // decorations are drawn without that pen selected.
        std::optional<SelectedObject> outline;
        if (asPaths) {
            const platform::HPEN pen =
                createTextLinePen(record, context.view.targetDpi, context.view.zoom);
            // Leaves before a character or a decoration has been written.
            if (!pen) return kNoPen;
            outline.emplace(context, pen);
        }
        CharWriter writer(context, record, text, asPaths);
        for (const PlacedLine& line : lines)
            for (const PlacedChar& c : line.characters)
                if (!effectsOnly || isPrivateUseW(c.character->unit)) writer.write(c);
        // Must happen while the outline pen is still selected.
        writer.flush();
    }
    return drawDecorations(context, record, lines);
}

// A barcode font's characters must touch: they are written in one piece at the frame's corner.
std::int32_t drawBarcodeFont(OutputContext& context, const Text2Record& record,
                             std::u16string_view text, std::span<const TextChar> chars) {
    // Frame width, alignment and line breaking play no part here; drawText comes here before it
    // trims trailing blanks.
    const auto [x, y] = pageTransform(context).point(record.sx, record.sy);
    devTextOutW(context, x, y, text);
    PdfWriter* const pdf = pdfOf(context);
    if (!pdf) return kOk;
    const PixelScale scale(context.view);
    // Distance from the start in thousandths of a measuring unit, so that fractions survive the
    // scaling. If a unit were half a pixel, a first character 5 units wide would give 5000, scaled
    // 2500, and the second would start 2.5 pixels on.
    std::int64_t along = 0;
    for (const TextChar& c : chars) {
        char16_t failed = 0;
        pdf->textOutW(x + static_cast<double>(scale.fromMeasureExact(along)) / 1000, y, c.of(text),
                      failed);
        along += std::int64_t{c.width} * 1000;
    }
    return kOk;
}

// A font in which a text has room in one line, until the end of its scope.
class NarrowFont {
  public:
    // Shrinks by extent / length. With length 1200 and extent 900, a width of 100 percent becomes
    // 75. Upright, a size of 40 becomes 30 instead, and the width percentage rises to 100 * 40 /
    // 30 = 133, which keeps the letters about as wide as before. The size does not fall below 1,
    // which also keeps it valid as a divisor. `size` refers into `narrow`, so that division
    // already uses the new value.
    NarrowFont(OutputContext& context, std::int64_t length, std::int64_t extent, bool upright)
        : context_(context), font_(context.text->font) {
        TextFont narrow = font_;
        std::int32_t& size = upright ? narrow.size : narrow.widthPercent;
        size = static_cast<std::int32_t>(std::max<std::int64_t>(size * extent / length, 1));
        // Letters that stand one below another become lower, not narrower.
        if (upright) narrow.widthPercent = font_.widthPercent * font_.size / size;
        selectTextFonts(context, narrow);
    }
    ~NarrowFont() { selectTextFonts(context_, font_); }
    NarrowFont(const NarrowFont&) = delete;
    NarrowFont& operator=(const NarrowFont&) = delete;

  private:
    OutputContext& context_;
    // A copy, because selecting the narrow fonts replaces the font in the context.
    TextFont font_;
};

// Up to the end of the frame, in letters that are narrower where closer ones are not enough.
TextLine fitLine(OutputContext& context, std::u16string_view text, std::span<TextChar> chars,
                 const TextRoom& room, LineRules& rules, std::optional<NarrowFont>& font) {
    const TextLine line = room.onlyLine(chars);
    const std::int64_t length =
        lineLength(chars.subspan(line.first, line.last - line.first), rules);
    // A line that is too long is justified, which draws its characters closer together; one that
    // fits is aligned to the end.
    rules.align = length > room.extent() ? kJustified : kAlignEnd;
    // An excess of up to about 1/32 is left to closer spacing. With an extent of 3100, a length of
    // 3200 gives 3200 - 100 = 3100 and keeps the font, while 3201 gives 3101 and narrows it.
    if (length - length / 32 > room.extent()) {
        font.emplace(context, length, room.extent(), rules.breaking.measureHeights);
        // The widths in `chars` came from the former font. A new TextMeasure is made after the
        // narrow fonts have been selected, and the caller's characters are overwritten with the
        // new sizes.
        measureCharacters(*context.text, TextMeasure(context), text, chars);
    }
    return line;
}

// The common path of both draw functions: split and measure the characters, break them into lines,
// make them fit if lines would be lost, place them, then draw effects, characters and decorations.
// Deformed texts and barcode fonts branch off early.
std::int32_t drawText(OutputContext& context, const Text2Record& record, std::u16string_view text,
                      TextSource source, Generation generation) {
    if (!context.text->measureFont || !context.text->targetFont) return kNoFont;
    const TextMeasure measure(context);
    if (generation == Generation::kSecond && isDeformed(context, record)) {
        noteLacks(*context.text, measure.ruler(), text);
        return drawEffectText(context, record, text);
    }

    std::vector<TextChar> chars = splitCharacters(text, source);
    measureCharacters(*context.text, measure, text, chars);
    if (context.text->barcodeFont && source == TextSource::kBytes) {
        const TargetFont font(context);
        return drawBarcodeFont(context, record, text, chars);
    }
    // Wrapped lines end with a letter, and the last one keeps its alignment.
    const auto isSpare = [&](const TextChar& c) {
        return c.lineEnd || (record.wordWrap == 1 && c.unit == u' ');
    };
    while (!chars.empty() && isSpare(chars.back())) chars.pop_back();

    TextFrame frame(context.view, record, generation == Generation::kFirst);
    LineRules rules = lineRules(context, record, frame, measure);
    std::span<TextChar> shown = chars;
    // Reads `shown` and `rules` at the time of the call, so calling it again after `shown` has
    // changed breaks the new range. A lineFeed of 2 or more keeps just the first line.
    const auto breakText = [&] {
        std::vector<TextLine> lines = splitLines(shown, rules.breaking);
        if (record.lineFeed >= 2 && lines.size() > 1) lines.resize(1);
        return lines;
    };
    std::vector<TextLine> lines = breakText();
    const TextRoom room(frame, rules, context.form.header.clipTextToFrame);
    std::optional<NarrowFont> narrow;
    // Goes from the mildest remedy to the strongest: first without blanks, then, if that is not
    // enough, all characters again in one line.
    if (!room.shows(shown, lines)) {
        shown = room.withoutBlanks(shown);
        lines = breakText();
        if (room.needsOneLine(shown, lines)) {
            shown = chars;
            lines = {fitLine(context, text, shown, room, rules, narrow)};
        }
    }

    // Comes after fitLine, which may have replaced the fonts. Being declared after `narrow`, it is
    // also destroyed first, so the target font is deselected before NarrowFont selects the former
    // fonts again.
    const TargetFont font(context);
    const auto placed = placeLines(context, shown, lines, frame, rules);
    // Effects may reach out of a frame that clips its text.
    const bool isDrawn = generation == Generation::kSecond && needsTextEffects(context, record) &&
                         drawTextEffects(context, record, context.text->font,
                                         effectGlyphs(context, record, text, placed));
    std::optional<InnerClip> clip;
    if (context.form.header.clipTextToFrame)
        clip.emplace(context, frame.clipBox(rules.placement.cellHeight));
    return drawLines(context, record, text, placed, generation, isDrawn);
}

}  // namespace

// The record is turned into the layout of the newer kind, so both kinds share drawText and differ
// there by the generation alone.
std::int32_t drawTextString(OutputContext& context, const TextRecord& record,
                            std::u16string_view text, TextSource source) {
    return drawText(context, textLayoutOf(record), text, source, Generation::kFirst);
}
std::int32_t drawTextBlock(OutputContext& context, const Text2Record& record,
                           std::u16string_view text, TextSource source) {
    return drawText(context, record, text, source, Generation::kSecond);
}

}  // namespace ox
