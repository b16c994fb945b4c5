/*
 * Draws a text as a single line with effects, either squeezed into a shape or set along a path.
 * For a shape, the characters are spread over a picture as large as the box, and each pixel column
 * is then shortened and shifted. For a path, the placed characters go to the text effects, or are
 * drawn here when those decline. The character views point into one cleaned copy of the text that
 * lives until drawing ends.
 */
#include "engine/text/deformed_text.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/output/shadow_page.h"
#include "engine/paint/object_effects.h"
#include "engine/text/geometry.h"
#include "engine/text/measure.h"
#include "engine/text/text_bevel.h"
#include "engine/text/text_chars.h"

namespace ox {

using platform::RECT;

namespace {

constexpr std::int32_t kFirstPath = 19;

// The characters side by side over the whole width of a picture.
std::vector<EffectGlyph> spreadOver(OutputContext& context, const Text2Record& record,
                                    std::u16string_view text, const EffectView& box) {
    const TextMeasure measure(context);
    const auto pixels = [&](std::int32_t units) {
        // Measuring units are 320 to a point, thus 23040 to an inch, and zoom is in percent: 23040
        // units at 96 dpi and zoom 100 give 96 pixels.
        return static_cast<double>(units) * box.dpi * box.zoom / 2304000;
    };
    const platform::SIZE all = measure.extent(text);
    const double width = pixels(all.cx), height = pixels(all.cy);
    // An eighth of the text height stays free at either end; x starts at the same eighth below.
    const double room = box.width - height / 4;
    const double below = box.height - height / 4 - height;
    // Kinds repeat in threes, in the same order as the edges in evenColumn: 1, 4 and 7 stand at
    // the bottom, 2, 5 and 8 at the top.
    const std::int32_t place = (record.attributes.textTransform - 1) % 3;  // bottom, top, middle
    const double top = place == 0 ? below : place == 1 ? 0 : below / 2;

    std::vector<TextChar> chars = splitCharacters(text, TextSource::kUnits);
    std::vector<EffectGlyph> glyphs;
    const auto count = static_cast<double>(chars.size());
    // The spare width is shared between neighbours: a room of 100 and a text of 40 with four
    // characters give 20 each. A text wider than the room gets a negative gap and its characters
    // overlap. A single character has no neighbour and is centred instead.
    const double gap = count > 1 ? (room - width) / (count - 1) : 0;
    double x = height / 8 + (count > 1 ? 0 : (room - width) / 2);
    for (const TextChar& c : chars) {
        const platform::SIZE size = measure.extent(c.of(text));
        const double w = pixels(size.cx), h = pixels(size.cy);
        const platform::POINT turn = rotateOffset(w / 2, h / 2, record.angle);
        glyphs.push_back(
            {c.of(text), x - turn.x, top - turn.y, {0, 0, box.width, box.height}, record.angle});
        x += w + gap;
    }
    return glyphs;
}

// A line of text in a picture as large as its box, and then deformed.
class DeformedText : public EffectObject {
  public:
    // Keeps references and a view, no copies, so record, font and text must outlive the object.
    DeformedText(const Text2Record& record, const TextFont& font, std::u16string_view text)
        : record_(record), font_(font), text_(text) {}

    RECT extent(const OutputContext& context) const override {
        return pageTransform(context).box(record_);
    }

    void draw(OutputContext& context, const EffectView& view, EffectInk ink) const override {
        const RECT box = view.toPicture.box(record_);
        // The line gets a view of its own that starts at 0, 0, because the deformation counts
        // columns and rows from the corner of the box. A box without extent still gets one pixel.
        EffectView line;
        line.width = std::max(box.right - box.left, 1);
        line.height = std::max(box.bottom - box.top, 1);
        line.page = {0, 0, line.width, line.height};
        line.dpi = view.dpi;
        line.zoom = view.zoom;
        const auto glyphs = spreadOver(context, record_, text_, line);
        // The glyphs are rendered undeformed first, in the ink that was asked for, so shadows and
        // the text itself take the same shape.
        const Raster text = deformTextBitmap(
            renderObject(context, GlyphObject(record_, font_, glyphs, line.page), line, ink),
            record_.attributes.textTransform, record_.attributes.transformDegree);
        if (text.empty()) return;
        const platform::BITMAPINFO info = text.info();
        devStretchDIBits(context, box.left, box.top, line.width, line.height, 0, 0, line.width,
                         line.height, text.bits(), &info, platform::SRCCOPY);
    }

    // The whole line is drawn, whatever part of it is asked for.
    EffectView view(const OutputContext& context, const RECT& page) const override {
        return fineView(context, page, extent(context));
    }

  private:
    const Text2Record& record_;
    const TextFont& font_;
    std::u16string_view text_;
};

void drawDeformed(OutputContext& context, const Text2Record& record, const TextFont& font,
                  std::u16string_view text) {
    const ExtendedDrawAttributes& a = record.attributes;
    const DeformedText object(record, font, text);
    EffectPage page(context);
    drawShapeShadow(page, object, a, 1);
    draw3dEffect(page, object, a, record.fc, 1);
    // The text comes after its shadow and 3D effect so that it lies over them. With an inner
    // shadow or a soft edge this plain picture is left out.
    if (!hasInnerShadow(a) && !hasSoftEdge(a))
        page.draw(EffectKind::kDeformedText, 1, [&] {
            if (!hasFrame(a)) return coveringPicture(context, object);
            return bevelledText(context, object, a, measureStrokeWidth(context, font));
        });
    page.finish();
}

void drawOnPath(OutputContext& context, const Text2Record& record, const TextFont& font,
                std::u16string_view text) {
    const std::vector<EffectGlyph> glyphs = placeOnPath(context, record, text);
    const GlyphObject all(record, font, glyphs, pageTransform(context).box(record));
    // A false result leaves the drawing to this function: as a covering picture on a PDF job,
    // directly on the device otherwise.
    if (!drawTextEffects(context, record, font, glyphs)) {
        if (context.outputKind == OutputKind::kPdf) {
            EffectPage page(context);
            page.draw(EffectKind::kDeformedText, 0, [&] { return coveringPicture(context, all); });
            page.finish();
        } else {
            all.draw(context, pixelView(context, {0, 0, 1, 1}), EffectInk::kOwn);
        }
    }
    // Needed after either way of drawing, so it stands outside the branches.
    growDirtyRect(context, all.extent(context));
}

}  // namespace

// To be asked before drawEffectText, which does not check the range of the kind itself.
bool isDeformed(const OutputContext& context, const Text2Record& record) {
    return record.attributes.textTransform >= 1 && record.attributes.textTransform <= 26 &&
           drawsEffects(context);
}

std::int32_t drawEffectText(OutputContext& context, const Text2Record& record,
                            std::u16string_view text) {
    // The text ends at its first null character, and line breaks vanish without a space: "AB", CR,
    // LF, "CD" becomes "ABCD".
    std::u16string line(text.substr(0, text.find(u'\0')));
    std::erase_if(line, [](char16_t unit) { return unit == u'\r' || unit == u'\n'; });
    if (line.empty()) return kOk;
    const TextFont font = context.text->font;
    if (record.attributes.textTransform >= kFirstPath)
        drawOnPath(context, record, font, line);
    else
        drawDeformed(context, record, font, line);
    return kOk;
}

namespace {

// Where a pixel goes within its column, which is cut to a height and moved.
struct Column {
    double top;
    double height;
};

// Kinds 1 to 12: the height changes evenly across the picture.
Column evenColumn(std::int32_t kind, std::int32_t x, std::int32_t width, std::int32_t height,
                  std::int32_t degree) {
    const std::int32_t shortest = height * (100 - degree) / 100;
    // At least 1, as it divides below and a picture may be one pixel wide.
    const std::int32_t middle = std::max(width / 2, 1);
    double part = 0;  // 0 where the column is shortest, 1 where it keeps its height
    // Kinds 1 to 3 keep their height at the right, 4 to 6 at the left, 7 to 9 at both sides and 10
    // to 12 in the middle.
    switch ((kind - 1) / 3) {
        case 0:
            part = double(x) / width;
            break;
        case 1:
            part = double(width - x) / width;
            break;
        case 2:
            part = double(std::abs(x - middle)) / middle;
            break;
        default:
            part = x < middle ? double(x) / middle : double(width - x) / middle;
    }
    // Kind 1 with height 200 and degree 30 has a shortest column of 140; halfway across it keeps
    // 140 + 60 * 0.5 = 170 and starts at row 30. The cap matters for odd widths: with width 5,
    // kind 10 has a part of 3 / 2 at x = 2.
    const double left = shortest + (height - shortest) * std::min(part, 1.0);
    const std::int32_t edge = (kind - 1) % 3;  // the bottom, the top or the middle
    return {edge == 0 ? height - left : edge == 1 ? 0 : (height - left) / 2, left};
}

// Kinds 13 to 18: along a parabola.
Column archColumn(std::int32_t kind, std::int32_t x, std::int32_t width, std::int32_t height,
                  std::int32_t degree) {
    const std::int32_t middle = std::max(width / 2, 1);
    const double depth = height * degree / 100;
    const double kept = height * (100 - degree) / 100.0;
    // Runs from -1 at the left edge through 0 in the middle, and its square makes both sides
    // alike.
    const double distance = double(x - middle) / middle;
    const double rise = depth * distance * distance;  // 0 in the middle, the whole depth outside
    switch (kind) {
        case 13:
            // The upper edge sags and the lower stays straight: with height 200 and degree 50, the
            // middle column fills rows 100 to 200 and the leftmost all 200.
            return {depth - rise, height - (depth - rise)};
        case 14:
            return {0, kept + rise * degree / 100};
        case 15:
            return {(depth - rise) / 2, height - (depth - rise)};
        case 16:
            // An arch standing on the bottom edge, as high as the depth in the middle and without
            // height at the left edge.
            return {height - (depth - rise), depth - rise};
        case 17:
            return {0, kept + (height - rise) * degree / 100};
        default:
            // The middle column keeps its full height; towards the sides it is cut equally above
            // and below.
            return {rise / 2, height - rise};
    }
}

}  // namespace

Raster deformTextBitmap(const Raster& text, std::int32_t kind, std::int32_t degree) {
    const std::int32_t width = text.width(), height = text.height();
    // More than 100 would give columns a negative height.
    degree = std::clamp(degree, 0, 100);
    std::vector<Column> columns(width);
    for (std::int32_t x = 0; x < width; ++x)
        columns[x] = kind <= 12 ? evenColumn(kind, x, width, height, degree)
                                : archColumn(kind, x, width, height, degree);
    // Where a row comes to lie between two, these kinds take the nearer one, the others the upper.
    const double half = kind >= 4 && kind <= 12 && kind != 7 && kind != 10 ? 0.5 : 0;
    Raster result(width, height);
    for (std::int32_t y = 0; y < height; ++y)
        for (std::int32_t x = 0; x < width; ++x) {
            // Ink stays where several pixels meet.
            if (isWhite(text.at(x, y))) continue;
            // For a column with top 30 and height 170 out of 200, row 100 moves to 30 + 100 * 170
            // / 200 = 115.
            const auto row =
                static_cast<std::int32_t>(columns[x].top + y * columns[x].height / height + half);
            // Rounding can pass the last row: a column 40 high at the bottom of 200 takes row 199
            // to 160 + 39.8 + 0.5 = 200.3, which is held at 199.
            std::copy_n(text.at(x, y), 3, result.at(x, std::clamp(row, 0, height - 1)));
        }
    return result;
}

}  // namespace ox
