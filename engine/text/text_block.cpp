// One text in the frame of a record, from its characters to the page: what does not fit goes on in
// the next line or is cut. Only a date, an amount or another code is written narrower then.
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
#include "platform/codepage.h"
#include "platform/fork_safe.h"
#include "platform/rect.h"

namespace ox {
namespace {

enum class Generation {
    kFirst,   // TEXT and DATA objects: every line is drawn, wherever it lies
    kSecond,  // lines outside the frame are left out
};

constexpr std::int16_t kAlignEnd = 1;
constexpr std::int16_t kJustified = 3;
constexpr std::int16_t kDownwards = 1;

class TargetFont {
  public:
    explicit TargetFont(OutputContext& context)
        : context_(context), saved_(devSelectObjectSave(context, context.text->targetFont.get())) {}
    ~TargetFont() { devRestoreObject(context_, saved_); }
    TargetFont(const TargetFont&) = delete;
    TargetFont& operator=(const TargetFont&) = delete;

  private:
    OutputContext& context_;
    ObjectPair saved_;
};

// Only in these two faces do the settings for mixed vertical text take effect.
bool isSpecialVerticalFace(const TextFont& font) {
    const auto& faces = platform::madeOnce([] {
        return std::array{platform::cp932FromUtf16(u"@ＭＳ 明朝"),
                          platform::cp932FromUtf16(u"@ＭＳ ゴシック")};
    });
    return font.face == faces[0] || font.face == faces[1];
}

LineRules lineRules(const OutputContext& context, const Text2Record& record, const TextFrame& frame,
                    const TextMeasure& measure) {
    const TextFont& font = context.text->font;
    LineRules rules;
    rules.align = record.align;
    rules.direction = record.direction;

    const bool vertical = isVerticalDirection(record.direction);
    rules.breaking = frame.breakRules();
    rules.breaking.measureHeights = isSideways(record.angle) != vertical;
    if (isSpecialVerticalFace(font) && record.direction == kDownwards &&
        record.align != kJustified) {
        rules.breaking.pitchPerSlot = context.text->pitchPerSlot;
        rules.breaking.scriptGap = context.text->scriptGap && !rules.breaking.measureHeights;
    }
    rules.breaking.lineHeadChars = context.text->lineHeadChars;
    rules.breaking.lineEndChars = context.text->lineEndChars;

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
    if (generation == Generation::kFirst)
        return font.trueType && record.fpat != 1 && context.form.header.characterFill != 0;
    return drawsAsPaths(record, font);
}

std::vector<PlacedLine> placeLines(const OutputContext& context, std::span<const TextChar> chars,
                                   std::span<const TextLine> lines, TextFrame& frame,
                                   const LineRules& rules, Generation generation) {
    const PixelScale scale(context.view);
    std::vector<PlacedLine> placed;
    for (const TextLine& line : lines) {
        const LinePlace place = frame.nextLine(line);
        if (generation == Generation::kSecond && frame.isOutside(place)) continue;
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
            if (isPrivateUseW(c.unit) || c.unit == u' ' || c.unit == u'\u3000') continue;
            const platform::POINT origin = placed.origin.whole();
            glyphs.push_back({c.of(text), static_cast<double>(origin.x),
                              static_cast<double>(origin.y), inkBox(placed, scale), record.angle});
        }
    return glyphs;
}

std::int32_t drawLines(OutputContext& context, const Text2Record& record, std::u16string_view text,
                       std::span<const PlacedLine> lines, Generation generation, bool effectsOnly) {
    const bool asPaths = fillsCharacters(context, record, generation);
    {
        std::optional<SelectedObject> outline;
        if (asPaths) {
            const platform::HPEN pen =
                createTextLinePen(record, context.view.targetDpi, context.view.zoom);
            if (!pen) return kNoPen;
            outline.emplace(context, pen);
        }
        CharWriter writer(context, record, text, asPaths);
        for (const PlacedLine& line : lines)
            for (const PlacedChar& c : line.characters)
                if (!effectsOnly || isPrivateUseW(c.character->unit)) writer.write(c);
        writer.flush();
    }
    return drawDecorations(context, record, lines);
}

// A barcode font's characters must touch: they are written in one piece at the frame's corner.
std::int32_t drawBarcodeFont(OutputContext& context, const Text2Record& record,
                             std::u16string_view text, std::span<const TextChar> chars) {
    const auto [x, y] = pageTransform(context).point(record.sx, record.sy);
    devTextOutW(context, x, y, text);
    PdfWriter* const pdf = pdfOf(context);
    if (!pdf) return kOk;
    const PixelScale scale(context.view);
    std::int64_t along = 0;
    for (const TextChar& c : chars) {
        char16_t failed = 0;
        pdf->textOutW(x + static_cast<double>(scale.fromMeasureExact(along)) / 1000, y, c.of(text),
                      failed);
        along += std::int64_t{c.width} * 1000;
    }
    return kOk;
}

// A frame that is drawn as wide as its text is narrower in measuring units, by up to this.
constexpr std::int64_t kHair = 2 * 23040;

constexpr auto isOneOf(std::u16string_view units) {
    return [=](const TextChar& c) { return units.find(c.unit) != units.npos; };
}
constexpr auto isBlank = isOneOf(u" \u3000");

// The blanks that a mask puts in front of a value. A text of blanks has none, and paragraphs are
// indented by a wide one.
std::size_t paddingOf(std::span<const TextChar> chars) {
    const auto ink = std::ranges::find_if_not(chars, isOneOf(u" "));
    return ink == chars.end() ? 0 : static_cast<std::size_t>(ink - chars.begin());
}

// Those that lie inside the frame, at least one.
std::span<const TextLine> linesInside(std::span<const TextLine> lines, TextFrame frame) {
    std::size_t count = 0;
    while (count < lines.size() && (frame.holds(frame.nextLine(lines[count])) || count == 0))
        ++count;
    return lines.first(count);
}

// A date, time, amount or code, without blanks around it: without its end it would be another one
// and look right.
bool isCode(std::span<const TextChar> chars) {
    const auto digits = std::ranges::count_if(chars, isOneOf(u"0123456789０１２３４５６７８９"));
    const auto blanks = std::ranges::count_if(chars, isBlank);
    return digits > 0 && 3 * digits >= std::ssize(chars) - blanks;
}

// Whether a text has to stand in one line: it is as wide as its frame, but for its padding, or a
// code that would not be inside whole.
bool needsOneLine(std::span<const TextChar> chars, std::span<const TextLine> inside,
                  const LineRules& rules, std::int64_t extent) {
    if (extent <= 0 || inside.empty() || std::ranges::any_of(chars, &TextChar::lineEnd))
        return false;
    const auto isLongerThan = [&](std::int64_t room, std::span<const TextChar> text) {
        return lineLength(text, rules) > room + kHair;
    };
    const std::size_t padding = paddingOf(chars);
    std::span<const TextChar> ink = chars.subspan(padding);
    while (!ink.empty() && isBlank(ink.back())) ink = ink.first(ink.size() - 1);
    // Blanks on both sides are those of a mask, and keep decimal points below each other.
    if (padding == 0) chars = ink;
    if (!isLongerThan(extent, chars)) return inside.front().last < chars.size();
    if (!isLongerThan(extent, ink)) return true;

    // A single line may run over the end of its frame, where the next cell of a grid covers it.
    if (inside.size() > 1 && inside.back().last >= padding + ink.size()) return false;
    // Long ones are lists, which break.
    if (ink.size() > 24 && isLongerThan(2 * extent, ink)) return false;
    return ink.size() > 1 && isCode(ink);
}

// A font in which a text has room in one line, until the end of its scope.
class NarrowFont {
  public:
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
    TextFont font_;
};

// Up to the end of its frame, without the blanks that have no room there.
TextLine onlyLine(OutputContext& context, std::u16string_view text, std::span<TextChar> chars,
                  LineRules& rules, std::int64_t extent, std::optional<NarrowFont>& font) {
    TextLine line{0, chars.size(), true, true};
    std::int64_t length = lineLength(chars, rules);
    const auto isSpare = [&](const TextChar& c) {
        if (length <= extent + kHair || !isBlank(c)) return false;
        length -= lineLength({&c, 1}, rules) + rules.breaking.pitch;
        return true;
    };
    while (isSpare(chars[line.first])) ++line.first;
    while (isSpare(chars[line.last - 1])) --line.last;
    rules.align = length > extent ? kJustified : kAlignEnd;
    // What is hardly too long has room when its letters stand closer.
    if (length - length / 32 > extent) {
        font.emplace(context, length, extent, rules.breaking.measureHeights);
        measureCharacters(*context.text, TextMeasure(context), text, chars);
    }
    return line;
}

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
    while (!chars.empty() && chars.back().lineEnd) chars.pop_back();

    TextFrame frame(context.view, record, generation == Generation::kFirst);
    LineRules rules = lineRules(context, record, frame, measure);
    const auto breakText = [&] {
        std::vector<TextLine> lines = splitLines(chars, rules.breaking);
        if (record.lineFeed >= 2 && lines.size() > 1) lines.resize(1);
        return lines;
    };
    std::vector<TextLine> lines = breakText();
    const auto inside = linesInside(lines, frame);
    const std::int64_t extent = TextFrame(frame).nextLine({.startsParagraph = true}).extent;
    std::optional<NarrowFont> narrow;
    if (needsOneLine(chars, inside, rules, extent)) {
        lines = {onlyLine(context, text, chars, rules, extent, narrow)};
    } else if (inside.size() == 1 && !inside.front().endsParagraph && paddingOf(chars) > 0) {
        // What is cut begins at the frame's beginning.
        chars.erase(chars.begin(), chars.begin() + static_cast<std::ptrdiff_t>(paddingOf(chars)));
        lines = breakText();
    }

    const TargetFont font(context);
    const auto placed = placeLines(context, chars, lines, frame, rules, generation);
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

std::int32_t drawTextString(OutputContext& context, const TextRecord& record,
                            std::u16string_view text, TextSource source) {
    return drawText(context, textLayoutOf(record), text, source, Generation::kFirst);
}
std::int32_t drawTextBlock(OutputContext& context, const Text2Record& record,
                           std::u16string_view text, TextSource source) {
    return drawText(context, record, text, source, Generation::kSecond);
}

}  // namespace ox
