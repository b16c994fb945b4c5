/*
 * Draws texts with shadows, fades, soft edges and bevels and, on a PDF, fills that need a picture.
 * Each effect is one pass over the glyphs, with every glyph wrapped in an object of its own that
 * reports its extent and key and draws its ink at a picture's scale. Passes run from the bottom
 * layer up, so their order is the stacking order. The result tells the caller whether the
 * characters still have to be written.
 */
#include "engine/text/text_effects.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/paint/fill.h"
#include "engine/paint/object_effects.h"
#include "engine/paint/pens.h"
#include "engine/paint/soft_edge.h"
#include "engine/text/fonts.h"
#include "engine/text/outline_pen.h"
#include "platform/rect.h"

namespace ox {

using platform::RECT;

namespace {

// The font of a text in the scale of a picture, in context.view.targetDc.
class PictureFont {
  public:
    // The stock font is selected only to learn which font was there before. The destructor puts
    // that one back before selected_ is destroyed, so the font being freed is no longer in use.
    PictureFont(OutputContext& context, const TextFont& font, const EffectView& view)
        : context_(context),
          font_(font),
          view_(view),
          previous_(devSelectObjectSave(context,
                                        platform::GetStockObject(platform::DEVICE_DEFAULT_FONT))) {}
    ~PictureFont() { devRestoreObject(context_, previous_); }
    PictureFont(const PictureFont&) = delete;
    PictureFont& operator=(const PictureFont&) = delete;

    void turn(std::int32_t angle) {
        if (selected_ && font_.angle == angle) return;
        font_.angle = angle;
        // The new font is selected before it replaces selected_, because a font must not be
        // deleted while a context still has it selected.
        OwnedFont font(createTextFont(context_, font_, kFineUnitsPerInch / view_.dpi, view_.zoom));
        devSelectObjectKeep(context_, font.get());
        selected_ = std::move(font);
    }

  private:
    OutputContext& context_;
    TextFont font_;
    const EffectView& view_;
    ObjectPair previous_;
    OwnedFont selected_;
};

// How far the effects that are on reach out of an object at most.
std::int32_t effectReach(const OutputContext& context, const ExtendedDrawAttributes& a,
                         const RECT& box) {
    std::int32_t reach = 4;
    const auto add = [&](bool on, std::initializer_list<std::int32_t> lengths) {
        if (!on) return;
        for (const std::int32_t length : lengths)
            reach += pagePixels(context, std::abs(length)) + 1;
    };
    add(hasFrame(a), {a.frameSize});
    add(hasSoftEdge(a), {a.softEdgeSize});
    constexpr std::int32_t kFadeShift = 100;  // more than a fade-out is moved by
    add(hasFade(a) && !hasSoftEdge(a), {a.extrudeDx, a.extrudeDy, kFadeShift});
    add(hasShadow(a), {a.shadowSoftEdge, a.shadowDx, a.shadowDy});
    if (!hasShadow(a)) return reach;
    // The shadow's growth is taken from the larger side with the reach at both ends: a side of 200
    // without lean at shadowSize 150 adds 200 * 50 / 100 = 100. Sizes up to 100 add nothing.
    const std::int32_t side = std::max(widthOf(box), heightOf(box)) + 2 * reach;
    const std::int32_t lean = hasLeaningShadow(a) ? slantWidth(a.shadowSlant, side) : 0;
    return reach + lean + (side + lean) * std::max(a.shadowSize - 100, 0) / 100;
}

}  // namespace

RECT GlyphObject::extent(const OutputContext& context) const {
    if (glyphs_.empty()) return {};
    // Glyph extents leave out the outline, so the pen's reach is added once around their union.
    const std::int32_t pen =
        drawsAsPaths(record_, font_)
            ? penReach(pagePixels(context, record_.outlineWidth), record_.outlineJoin)
            : 0;
    RECT all = glyphs_[0].extent;
    for (const EffectGlyph& glyph : glyphs_) all = united(all, glyph.extent);
    return grown(all, pen);
}

// Builds a key from the bytes of what the picture depends on. Whatever newly changes the drawing
// must be added here, or different pictures would share a key. Several glyphs together, patterns
// and glyphs near the page edge get no key.
std::string GlyphObject::look(const OutputContext& context) const {
    const ExtendedDrawAttributes& a = record_.attributes;
    // A pattern depends on the text's frame.
    if (glyphs_.size() != 1 || record_.fpat > 1) return {};
    const EffectGlyph& glyph = glyphs_[0];
    const RECT box = extent(context);

    // Near the edge of the page an effect is made for a part of the letter only.
    const RECT room = grown(box, effectReach(context, a, box));
    if (platform::intersection(effectArea(context), room) != room) return {};

    std::string look;
    const auto add = [&](const auto&... values) {
        (look.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
    };
    // Places go in relative to the box, so the same letter elsewhere on the page can match, while
    // another fraction of a pixel still tells two apart.
    add(glyph.angle, glyph.x - box.left, glyph.y - box.top, widthOf(box), heightOf(box));
    add(record_.fpat, record_.bmode, record_.fc, record_.bc, a);
    add(record_.outline, record_.outlineWidth, record_.outlineColor, record_.outlineStyle,
        record_.outlineCap, record_.outlineJoin);
    add(font_.trueType, font_.pitchAndFamily, font_.charSet, font_.size, font_.widthPercent,
        font_.bold, font_.italic);
    // The zero parts the face from the text, so their characters cannot run together.
    look.append(font_.face) += '\0';
    return look.append(reinterpret_cast<const char*>(glyph.text.data()),
                       glyph.text.size() * sizeof(char16_t));
}

void GlyphObject::writeGlyphs(OutputContext& context, const EffectView& view) const {
    PictureFont font(context, font_, view);
    for (const EffectGlyph& glyph : glyphs_) {
        font.turn(glyph.angle);
        const auto pixel = [&](double place, std::int32_t corner) {
            // Rounds after scaling, so fractions of a page pixel count: x 10.4 with the corner at
            // 10 and scale 4 gives 1.6, thus 2.
            return static_cast<std::int32_t>(std::lround((place - corner) * view.scale));
        };
        devTextOutW(context, pixel(glyph.x, view.page.left), pixel(glyph.y, view.page.top),
                    glyph.text);
    }
}

// The box comes from the text's frame, not from the glyph, so a gradient runs on from one
// character to the next although each may be drawn alone.
RECT GlyphObject::fillBox(const EffectView& view) const {
    const auto pixel = [&](std::int32_t place, std::int32_t corner) {
        return static_cast<std::int32_t>((place - corner) * view.scale);
    };
    return {pixel(frame_.left, view.page.left), pixel(frame_.top, view.page.top),
            pixel(frame_.right, view.page.left), pixel(frame_.bottom, view.page.top)};
}

void GlyphObject::draw(OutputContext& context, const EffectView& view, EffectInk ink) const {
    const bool own = ink == EffectInk::kOwn;
    devSetBkMode(context, platform::TRANSPARENT);
    if (!drawsAsPaths(record_, font_)) {
        devSetTextColor(context, own ? record_.fc : 0);
        writeGlyphs(context, view);
        return;
    }
    // The copy blackens the pen only; the brush gets the record's own colours together with the
    // ink.
    Text2Record record = record_;
    if (!own) record.fc = record.outlineColor = 0;
    const SelectedObject pen(context, createTextLinePen(record, view.dpi, view.zoom));
    const SelectedObject brush(
        context, createInkBrush(context, ink, record_.attributes, record_.bmode,
                                {record_.fpat, record_.fc, record_.bc, fillBox(view)}));
    // Up to devEndPath the text is recorded, not painted. The background must be transparent here,
    // as GDI would otherwise take the character cells into the path.
    devBeginPath(context);
    writeGlyphs(context, view);
    devEndPath(context);
    // In opaque mode the background colour fills the gaps of a hatch or a dashed line, so it is on
    // for the painting alone.
    if (own && record.bmode == platform::OPAQUE) devSetBkMode(context, platform::OPAQUE);
    devStrokeAndFillPath(context);
    devSetBkMode(context, platform::TRANSPARENT);
}

StrokeWidth measureStrokeWidth(OutputContext& context, const TextFont& font) {
    EffectView letter = fineView(context, {0, 0, 1, 1});
    const auto emPixels = [&] {
        // The size is in tenths of a point: 720 to the inch, times 100 for the zoom in percent, is
        // 72000. A size of 120 at 600 dpi and zoom 100 gives 100 pixels.
        return static_cast<std::int32_t>(std::int64_t{font.size} * letter.dpi * letter.zoom /
                                         72000);
    };
    constexpr std::int32_t kLargest = 2000;
    // Holds the em to about 2000 pixels by lowering the dpi: 4000 pixels at 2400 dpi become 2000
    // at 1200. The dpi is returned too, since the width in pixels depends on it.
    if (emPixels() > kLargest) letter.dpi = std::max(letter.dpi * kLargest / emPixels(), 1);
    letter.width = letter.height = std::max(emPixels(), 1);
    const Mask ink = renderPicture(context, letter, [&] {
                         PictureFont selected(context, font, letter);
                         selected.turn(0);
                         devTextOutW(context, 0, 0, u"W");
                     }).ink();
    // Rows without ink are left out of the average: 300 pixels in 10 rows make 30 a row, and 30 *
    // 10 / 15 gives a stroke of 20.
    std::int32_t pixels = 0, rows = 0;
    for (std::int32_t y = 0; y < ink.height(); ++y) {
        const auto count = static_cast<std::int32_t>(
            std::count(ink.row(y), ink.row(y) + ink.width(), std::uint8_t{1}));
        pixels += count;
        rows += count > 0;
    }
    // A row of a W crosses two to four strokes, at a slant.
    return {rows > 0 ? pixels / rows * 10 / 15 : 0, letter.dpi};
}

bool needsTextEffects(const OutputContext& context, const Text2Record& record) {
    return drawsEffects(context) &&
           (hasEffects(record.attributes) ||
            (context.outputKind == OutputKind::kPdf && record.fpat > kLastPdfFill));
}

bool drawTextEffects(OutputContext& context, const Text2Record& record, const TextFont& font,
                     std::span<const EffectGlyph> glyphs) {
    const ExtendedDrawAttributes& a = record.attributes;
    if (!needsTextEffects(context, record) || glyphs.empty()) return false;
    const RECT frame = pageTransform(context).box(record);
    // One call is a full pass, so an effect is finished for the whole text before the next begins.
    // Parts count from 1; 0 stands for the whole text below.
    const auto forEach = [&](auto&& draw) {
        EffectPage page(context);
        for (std::size_t i = 0; i < glyphs.size(); ++i)
            draw(page, GlyphObject(record, font, glyphs.subspan(i, 1), frame),
                 static_cast<std::int32_t>(i + 1));
        page.finish();
    };
    if (hasShadow(a))
        forEach([&](EffectPage& page, const GlyphObject& glyph, std::int32_t part) {
            drawShapeShadow(page, glyph, a, part);
        });
    if (hasFade(a))
        forEach([&](EffectPage& page, const GlyphObject& glyph, std::int32_t part) {
            draw3dEffect(page, glyph, a, record.fc, part);
        });
    if (hasInnerShadow(a) || hasSoftEdge(a)) return true;
    if (!hasFrame(a)) {
        // False leaves the characters to the caller, on top of the shadows and fades drawn so far.
        if (context.outputKind != OutputKind::kPdf || record.fpat <= kLastPdfFill) return false;
        const GlyphObject text(record, font, glyphs, frame);
        EffectPage page(context);
        // Patterns are made of the page's own pixels.
        page.draw(EffectKind::kFill, 0, [&] {
            return record.fpat <= kLastBrushFill
                       ? coveringPicture(
                             context, text,
                             pixelView(context, shownPart(context, text.extent(context))))
                       : coveringPicture(context, text);
        });
        page.finish();
        return true;
    }

    const StrokeWidth stroke = measureStrokeWidth(context, font);
    forEach([&](EffectPage& page, const GlyphObject& glyph, std::int32_t part) {
        page.draw(
            EffectKind::kBevel, part, [&] { return bevelledText(context, glyph, a, stroke); },
            &glyph);
    });
    return true;
}

}  // namespace ox
