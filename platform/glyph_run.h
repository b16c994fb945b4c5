// One drawn text as a canvas receives it: placed glyphs for those who paint, and the text with its
// font for those who record.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "platform/font.h"

struct _cairo_font_face;

namespace platform {

class FontFace;  // one face of an installed font file; lives as long as the process

struct GlyphMatrix {  // of the em square, y downwards, to device pixels; as in cairo_matrix_t
    double xx = 1, yx = 0, xy = 0, yy = 1;
};

struct PlacedGlyph {
    const FontFace* face;  // mostly that of the run; another one where that has no such character
    std::uint32_t id;
    bool turned;  // a full-width glyph of an "@" face: drawn with GlyphRun::turned
    double x, y;  // the glyph's origin, in device pixels
};

struct GlyphRun {
    const LOGFONT* font;  // as the program asked for it
    std::u16string_view text;
    std::span<const std::int32_t> advances;  // along the line, one for each unit of text
    std::span<const PlacedGlyph> glyphs;

    POINT origin;      // top left of the first cell, about which the line is turned
    SIZE extent;       // of all cells, not rotated
    POINT corners[4];  // of the cells' box in device pixels, from origin clockwise
    bool opaque;       // that box is filled with the background colour first

    GlyphMatrix upright;
    GlyphMatrix turned;
    double embolden;  // pixels to thicken the outlines by, for faces without a bold style

    // Underline and strike-out as boxes of four corners each.
    std::span<const POINT> lines;
};

// For cairo canvases; cairo opens the file by itself. The caller destroys the reference.
_cairo_font_face* createCairoFontFace(const FontFace& face);

// Glyph outlines in device pixels, as they join an open path.
class OutlineSink {
  public:
    virtual void moveTo(double x, double y) = 0;
    virtual void lineTo(double x, double y) = 0;
    virtual void curveTo(double x1, double y1, double x2, double y2, double x, double y) = 0;
    virtual void closeFigure() = 0;

  protected:
    ~OutlineSink() = default;
};
void addOutlines(const GlyphRun& run, OutlineSink& sink);

}  // namespace platform
