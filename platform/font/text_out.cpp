/*
 * Draws strings on a device context, or adds their outlines to its open path. The output calls
 * check handle and count and end in drawText, which lays out at once for a path and otherwise
 * gives the canvas a call that carries the function to lay it out with. layOut first places the
 * glyphs from a baseline at the origin, grouped by face and turning, and so learns the width; only
 * then can it align the text and shift the glyphs. The lists it works in belong to the thread and
 * are emptied at the start of a layout.
 */
#include "platform/font/text_out.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

#include "platform/font/font_object.h"

namespace platform::inline oxlayer {

namespace {

// The lists of one text; a thread keeps them, since most texts are a single character.
struct Layout {
    struct List {
        StyledFace from;
        bool turned;
        std::vector<GlyphGroup::Glyph> glyphs;
    };
    std::vector<List> lists;
    std::size_t used = 0;  // how many of them, from the first
    std::vector<GlyphGroup> groups;
    std::vector<int> advances;

    // Lists from `used` on are empty but keep their memory, so those in use are the only ones to
    // clear.
    void clear() {
        for (; used > 0; --used) lists[used - 1].glyphs.clear();
        groups.clear();
        advances.clear();
    }
    // The reference holds until the next call, which may add a list and move the others.
    std::vector<GlyphGroup::Glyph>& listOf(const Font::Piece& piece) {
        for (std::size_t i = 0; i < used; ++i)
            if (lists[i].from == piece.from && lists[i].turned == piece.turned)
                return lists[i].glyphs;
        if (++used > lists.size()) lists.emplace_back();
        lists[used - 1].from = piece.from;
        lists[used - 1].turned = piece.turned;
        return lists[used - 1].glyphs;
    }
};

// The distance is in pixels as long as the direction has length 1. From (3, 9) along (0, -1) by 5
// it gives (3, 4).
PointF moved(PointF p, PointF direction, double distance) {
    return {p.x + direction.x * distance, p.y + direction.y * distance};
}

// The corners go round the box, so they form a polygon as they stand.
std::array<PointF, 4> boxOf(const Font& font, PointF corner, double width, double height) {
    const PointF right = moved(corner, font.along, width);
    return {corner, right, moved(right, font.across, height), moved(corner, font.across, height)};
}

// Where the parts of a text go: a path, else a canvas.
struct Target {
    const DcState& state;
    Outline* path;
    Canvas* canvas;
};

// Gives the width. Origins count from the left end of the baseline: the alignment needs the whole
// width first.
std::int64_t placeGlyphs(const Font& font, const TextCall& call, Layout& layout) {
    // Too few advances are ignored as a whole, and the font's own are used.
    const bool hasAdvances = call.advances.size() >= call.text.size();
    std::int64_t pen = 0;
    std::int64_t cell = 0;  // of the last character that is no mark
    for (std::size_t i = 0; i < call.text.size();) {
        const Font::Piece piece = font.piece(call.text.substr(i), i > 0);
        // A mark goes to the cell of the character before it; the pen still moves by the mark's
        // advance.
        if (!piece.onPrevious) cell = pen;
        PointF origin = moved({0, 0}, font.along, static_cast<double>(cell));
        if (font.isVertical()) {
            const PointF shift = font.verticalOrigin(piece);
            origin = {origin.x + shift.x, origin.y + shift.y};
        }
        layout.listOf(piece).push_back({piece.glyph, origin, call.text.substr(i, piece.units)});
        // One advance for each unit, as callers count them. A piece of two units with the font's
        // advance 16 adds 16 and 0; given advances of 9 and 7 add both and move the pen as far.
        for (std::size_t unit = 0; unit < piece.units; ++unit) {
            const int advance = hasAdvances ? call.advances[i + unit]
                                : unit == 0 ? piece.advance
                                            : 0;
            layout.advances.push_back(advance);
            pen += advance;
        }
        // A piece must have at least one unit, or this loop would not end.
        i += piece.units;
    }
    return pen;
}

// The upper left one of the text's cells.
PointF cornerOf(const Font& font, const TextCall& call, std::int64_t width) {
    // TA_CENTER contains the bit of TA_RIGHT, and TA_BASELINE that of TA_BOTTOM, so the whole
    // field is taken out and compared. An align of 14 gives side 6 and level 8: centred, with the
    // reference point at the bottom.
    const std::uint32_t side = call.align & TA_CENTER;
    const std::uint32_t level = call.align & TA_BASELINE;
    const PointF reference{static_cast<double>(call.reference.x),
                           static_cast<double>(call.reference.y)};
    // Half of an odd width is cut to whole pixels: 15 goes back by 7.
    const PointF start = moved(reference, font.along,
                               side == TA_CENTER  ? -static_cast<double>(width / 2)
                               : side == TA_RIGHT ? -static_cast<double>(width)
                                                  : 0);
    return moved(start, font.across,
                 level == TA_BASELINE ? -font.ascent
                 : level == TA_BOTTOM ? -font.height
                                      : 0);
}

// Underline and strike-out.
std::vector<std::array<PointF, 4>> linesOf(const Font& font, PointF baseline, double width) {
    std::vector<std::array<PointF, 4>> lines;
    // At 40 pixels per em the lines are 2 thick; the underline starts 3 below the baseline, the
    // strike-out 12 above it.
    const double thickness = std::max(1.0, std::round(font.pixelsPerEm() / 20));
    const auto add = [&](double belowBaseline) {
        lines.push_back(
            boxOf(font, moved(baseline, font.across, std::round(belowBaseline)), width, thickness));
    };
    if (font.asked.lfUnderline) add(std::max(1.0, font.pixelsPerEm() / 12));
    if (font.asked.lfStrikeOut) add(-font.pixelsPerEm() * 0.3);
    return lines;
}

bool layOut(const Target& target, const TextCall& call) {
    const Font& font = Font::of(target.state.font());
    // Another layout on this thread overwrites the lists, so none may begin while these are still
    // in use.
    static thread_local Layout layout;
    layout.clear();
    const std::int64_t pen = placeGlyphs(font, call, layout);
    const auto width = static_cast<double>(pen);
    const PointF corner = cornerOf(font, call, pen);
    const PointF baseline = moved(corner, font.across, font.ascent);
    for (auto& [from, turned, glyphs] : std::span(layout.lists).first(layout.used)) {
        const GlyphFont* source = font.glyphFont(from, turned);
        // These glyphs are left out, but their advances already count in the width.
        if (!source) continue;
        for (auto& glyph : glyphs)
            glyph.origin = {glyph.origin.x + baseline.x, glyph.origin.y + baseline.y};
        layout.groups.push_back({source, glyphs});
    }
    const auto box = boxOf(font, corner, width, font.height);
    const auto lines = linesOf(font, baseline, width);

    if (target.path) {
        if (target.state.bkMode == OPAQUE) target.path->addPolygon(box);
        for (const GlyphGroup& group : layout.groups) group.addOutlines(*target.path);
        for (const auto& line : lines) target.path->addPolygon(line);
        return true;
    }

    TextRun run;
    run.groups = layout.groups;
    run.box = box;
    run.text = call.text;
    // The corner after alignment, not the caller's reference point.
    run.reference = {static_cast<std::int32_t>(std::lround(corner.x)),
                     static_cast<std::int32_t>(std::lround(corner.y))};
    run.advances = layout.advances;
    run.lines = lines;
    run.isAgain = call.isAgain;
    return target.canvas->text(target.state, run);
}

}  // namespace

const LOGFONT& logFontOf(const FontObject& font) {
    return Font::of(font).asked;
}

bool drawText(DeviceContext& dc, POINT reference, std::u16string_view text, std::uint32_t align,
              std::span<const int> advances) {
    if (text.empty()) return true;
    // Takes all it needs as arguments, so a canvas that holds the call can run it with a state and
    // a canvas of its choice.
    const auto draw = [](Canvas& canvas, const DcState& state, const TextCall& call) {
        return layOut({state, nullptr, &canvas}, call);
    };
    const TextCall call{reference, text, align, advances, false, draw};
    if (dc.pathOpen) return layOut({dc.state, &dc.path, nullptr}, call);
    return dc.canvas->textCall(dc.state, call);
}

std::int32_t TextOutW(HDC dc, std::int32_t x, std::int32_t y, const char16_t* text,
                      std::int32_t count) {
    const auto context = findDc(dc);
    // A null text passes with a count of 0: drawText has nothing to do then, and the result is 1.
    if (!context || count < 0 || (count > 0 && !text)) return 0;
    return drawText(*context, {x, y}, {text, static_cast<std::size_t>(count)});
}

std::int32_t drawTexts(HDC dc, std::span<const PlacedText> texts) {
    const auto context = findDc(dc);
    if (!context) return 0;
    bool drawn = true;
    // drawText stands before the &&, so one failure does not keep the later texts from being
    // drawn. An empty list gives 1.
    for (const auto& [at, text] : texts) drawn = drawText(*context, at, text) && drawn;
    return drawn;
}

std::int32_t TextOutA(HDC dc, std::int32_t x, std::int32_t y, const char* text,
                      std::int32_t count) {
    const auto context = findDc(dc);
    if (!context || count < 0 || (count > 0 && !text)) return 0;
    // The count is in bytes here, not in units of the text that is drawn.
    return drawText(*context, {x, y}, drawableText({text, static_cast<std::size_t>(count)}));
}

}  // namespace platform::inline oxlayer
