/*
 * Draws runs of text into pixels with cairo, clipped part by part. An opaque background is filled
 * first, then the glyphs go on top. Colour targets let cairo draw straight into their rows;
 * monochrome ones get a mask of coverage that is cut at half. inkBox() limits the work to the
 * pixels that the glyphs can touch.
 */
#include <cairo.h>

#include <cmath>

#include "platform/coverage.h"
#include "platform/raster_canvas.h"

namespace platform {
namespace {

// The surface borrows the memory at first, which is the pixel at the area's top left corner, and
// is only as large as the area. Glyphs are shifted by that corner, and cairo cuts off what lies
// outside.
void drawGlyphs(unsigned char* first, cairo_format_t format, int stride, const RECT& area,
                const TextRun& run, std::uint32_t pixel) {
    cairo_surface_t* surface = cairo_image_surface_create_for_data(
        first, format, area.right - area.left, area.bottom - area.top, stride);
    cairo_t* cr = cairo_create(surface);
    cairo_set_source_rgb(cr, (pixel >> 16 & 0xFF) / 255.0, (pixel >> 8 & 0xFF) / 255.0,
                         (pixel & 0xFF) / 255.0);
    std::vector<cairo_glyph_t> glyphs;
    for (const GlyphGroup& group : run.groups) {
        glyphs.clear();
        for (const auto& glyph : group.glyphs)
            glyphs.push_back({glyph.index, glyph.origin.x - area.left, glyph.origin.y - area.top});
        cairo_set_scaled_font(cr, group.font->cairoFont());
        cairo_show_glyphs(cr, glyphs.data(), static_cast<int>(glyphs.size()));
    }
    cairo_surface_flush(surface);
    cairo_destroy(cr);
    cairo_surface_destroy(surface);
}

// Rounds outwards with a pixel or more to spare for smoothed edges. A left bearing of 3.4 and a
// width of 5.2 end at 8.6; the box goes from 2 to 11.
RECT inkBox(const TextRun& run) {
    RECT box{};
    for (const GlyphGroup& group : run.groups) {
        std::vector<cairo_glyph_t> glyphs;
        for (const auto& glyph : group.glyphs)
            glyphs.push_back({glyph.index, glyph.origin.x, glyph.origin.y});
        cairo_text_extents_t extents;
        cairo_scaled_font_glyph_extents(group.font->cairoFont(), glyphs.data(),
                                        static_cast<int>(glyphs.size()), &extents);
        const auto left = static_cast<int>(std::floor(extents.x_bearing));
        const auto top = static_cast<int>(std::floor(extents.y_bearing));
        const RECT ink{left - 1, top - 1, left + static_cast<int>(std::ceil(extents.width)) + 2,
                       top + static_cast<int>(std::ceil(extents.height)) + 2};
        if (isEmpty(ink)) continue;
        // The first box replaces the empty one; uniting them would draw in the point 0, 0.
        box = isEmpty(box) ? ink
                           : RECT{std::min(box.left, ink.left), std::min(box.top, ink.top),
                                  std::max(box.right, ink.right), std::max(box.bottom, ink.bottom)};
    }
    return box;
}

}  // namespace

// The scaled font tells whether the edges are smoothed. The raster operation does not apply to
// text.
bool RasterCanvas::text(const DcState& state, const TextRun& run) {
    const Clip clip(target_, state);
    if (clip.isEmpty()) return true;
    if (state.bkMode == OPAQUE) {
        const Ink paper(target_, state.bkColor, R2_COPYPEN);
        // Built from four corners instead of a RECT, so the background can be slanted along with
        // the text.
        Outline box;
        box.moveTo(run.box[0]);
        for (int i = 1; i < 4; ++i) box.lineTo(run.box[i]);
        box.close();
        fillOutline({target_, clip, paper}, box, ALTERNATE);
    }
    const Ink ink(target_, state.textColor, R2_COPYPEN);
    clip.each(inkBox(run), [&](const RECT& part) {
        if (!target_.monochrome) {
            drawGlyphs(reinterpret_cast<unsigned char*>(target_.row(part.top) + part.left),
                       CAIRO_FORMAT_RGB24, static_cast<int>(target_.stride * 4), part, run,
                       ink.plainColor());
            return;
        }
        const int stride = cairo_format_stride_for_width(CAIRO_FORMAT_A8, part.right - part.left);
        // Starts out as zeros, which is no coverage. The factor of type size_t keeps the product
        // from overflowing an int.
        std::vector<std::uint8_t> mask(std::size_t{1} * stride * (part.bottom - part.top));
        // The colour does not matter here, as an A8 surface holds only alpha.
        drawGlyphs(mask.data(), CAIRO_FORMAT_A8, stride, part, run, 0);
        for (int y = part.top; y < part.bottom; ++y)
            for (int x = part.left; x < part.right; ++x)
                if (mask[std::size_t{1} * stride * (y - part.top) + x - part.left] >= 128)
                    ink.dot(target_.row(y), x, y);
    });
    return true;
}

}  // namespace platform
