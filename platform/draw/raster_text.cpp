/*
 * Paints a run of text into the pixels of a raster canvas: the background box if the mode is
 * opaque, then the glyphs, then the lines of the run. This order matters because smooth glyphs are
 * mixed with what already lies beneath them. A glyph is painted from the coverage image its font
 * has for it, or else from spans that the font reports. Both ways are cut to the clip, and the
 * boxes go through the same Painter as other figures.
 */
#include <algorithm>
#include <cmath>
#include <cstring>

#include "platform/draw/coverage.h"
#include "platform/draw/ink.h"
#include "platform/draw/raster_canvas.h"

namespace platform::inline oxlayer {

namespace {

// (to * (255 - coverage) + colour * coverage) / 255 for each channel, rounded; two of them go
// through one multiplication.
std::uint32_t blend(std::uint32_t to, std::uint32_t colour, std::uint32_t coverage) {
    const std::uint32_t rest = 255 - coverage;
    const auto share = [](std::uint32_t sum) {
        // Divides by 255 without a division. For to = 0, colour = 255 and coverage = 128 the sum
        // is 32640; adding 128 gives 32768, adding its high byte gives 32896, and the shift leaves
        // 128. A channel reaches 65407 at most, so nothing carries into its neighbour.
        sum += 0x00800080;
        return ((sum + (sum >> 8 & 0x00FF00FF)) >> 8) & 0x00FF00FF;
    };
    const std::uint32_t redBlue = share((to & 0xFF00FF) * rest + (colour & 0xFF00FF) * coverage);
    const std::uint32_t green = share((to >> 8 & 0xFF) * rest + (colour >> 8 & 0xFF) * coverage);
    return redBlue | green << 8;
}

constexpr int kBlock = 8;

void paintImage(const PixelView& pixels, const Clip& clip, const GlyphImage& image, POINT origin,
                std::uint32_t colour, bool smooth) {
    // An image without coverage paints nothing, and the glyph does not fall back to spans.
    if (!image.coverage) return;
    const POINT corner{origin.x + image.left, origin.y + image.top};
    const RECT box{corner.x, corner.y, corner.x + image.width, corner.y + image.height};
    clip.each(box, [&](const RECT& part) {
        const int count = widthOf(part);
        for (int y = part.top; y < part.bottom; ++y) {
            std::uint32_t* to = pixels.row(y) + part.left;
            // Coverage is one byte a pixel, with rows of image.width bytes and no padding between
            // them.
            const std::uint8_t* ink = image.coverage.get() +
                                      std::ptrdiff_t{y - corner.y} * image.width + part.left -
                                      corner.x;
            if (!smooth) {
                for (int i = 0; i < count; ++i) to[i] = ink[i] ? colour : to[i];
                continue;
            }
            int i = 0;
            for (; i + kBlock <= count; i += kBlock) {
                std::uint64_t block;
                std::memcpy(&block, ink + i, sizeof block);
                // Eight empty bytes are skipped with one comparison. A piece of 20 pixels makes
                // two blocks and leaves four to the last loop.
                if (block == 0) continue;
                // Without a branch: the edges of a glyph follow no rule that a processor foresees.
                for (int k = i; k < i + kBlock; ++k) to[k] = blend(to[k], colour, ink[k]);
            }
            for (; i < count; ++i) to[i] = blend(to[i], colour, ink[i]);
        }
    });
}

void paintSpans(const PixelView& pixels, const Clip& clip, const GlyphFont& font,
                std::uint32_t glyph, POINT origin, std::uint32_t colour, bool smooth) {
    font.spans(glyph, origin, clip.box(), smooth,
               [&](int x, int y, int length, std::uint8_t coverage) {
                   // The font is given only the box of the clip, so a span may still cross parts
                   // that the clip leaves out.
                   clip.each({x, y, x + length, y + 1}, [&](const RECT& part) {
                       std::uint32_t* row = pixels.row(y);
                       for (int i = part.left; i < part.right; ++i)
                           row[i] = coverage == 255 ? colour : blend(row[i], colour, coverage);
                   });
               });
}

void fillBox(const Painter& painter, const std::array<PointF, 4>& corners) {
    // The corners go round the box, so 0 and 2 lie opposite each other and give its full extent.
    const PointF& a = corners[0];
    const PointF& b = corners[2];
    // Sides along the axes, whatever the quarter turn.
    if ((a.y == corners[1].y && b.y == corners[3].y) ||
        (a.x == corners[1].x && b.x == corners[3].x)) {
        // Whole pixels keep the edges of an upright box sharp. The clamp keeps the rounded value
        // within 32 bits.
        const auto pixel = [](double v) {
            return static_cast<std::int32_t>(std::lround(std::clamp(v, -1e9, 1e9)));
        };
        painter.rect({pixel(std::min(a.x, b.x)), pixel(std::min(a.y, b.y)),
                      pixel(std::max(a.x, b.x)), pixel(std::max(a.y, b.y))});
        return;
    }
    Outline outline;
    outline.addPolygon(corners);
    fillOutline(painter, outline, WINDING);
}

}  // namespace

bool RasterCanvas::text(const DcState& state, const TextRun& run) {
    const PixelView& pixels = target_;
    if (!pixels.data) return true;
    const Clip clip(pixels, state, part_);
    if (clip.isEmpty()) return true;
    if (state.bkMode == OPAQUE)
        fillBox({pixels, clip, Ink(pixels, state.bkColour, R2_COPYPEN)}, run.box);

    // Text covers whatever the raster operation of figures is.
    const Ink ink(pixels, state.textColour, R2_COPYPEN);
    const std::uint32_t colour = ink.plainColour();
    // Two colours cannot hold a mixture, so a monochrome canvas gets unsmoothed glyphs.
    const bool smooth = state.smoothText && !pixels.monochrome;
    for (const GlyphGroup& group : run.groups) {
        for (const GlyphGroup::Glyph& glyph : group.glyphs) {
            // Put as a negation so that a NaN, which fails both comparisons, is skipped too. The
            // limit keeps the conversions below within range.
            if (!(std::abs(glyph.origin.x) < 1e8 && std::abs(glyph.origin.y) < 1e8)) continue;
            // Halves go up on both sides of zero: 2.5 becomes 3 and -2.5 becomes -2, so glyphs
            // keep their spacing across the origin.
            const POINT origin{static_cast<std::int32_t>(std::floor(glyph.origin.x + 0.5)),
                               static_cast<std::int32_t>(std::floor(glyph.origin.y + 0.5))};
            if (const GlyphImage* image = group.font->image(glyph.index, smooth))
                paintImage(pixels, clip, *image, origin, colour, smooth);
            else
                paintSpans(pixels, clip, *group.font, glyph.index, origin, colour, smooth);
        }
    }
    for (const auto& line : run.lines) fillBox({pixels, clip, ink}, line);
    return true;
}

}  // namespace platform::inline oxlayer
