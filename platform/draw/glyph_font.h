// What canvases know of a font: its glyphs at one size, width, slant and turn.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>

#include "platform/content_key.h"
#include "platform/types.h"

namespace platform::inline oxlayer {

class FontFace;
class Outline;
struct PointF;

// Of an em square, y downwards, to device pixels; the fields of cairo_matrix_t in its order.
struct GlyphMatrix {
    double xx = 1, yx = 0, xy = 0, yy = 1;
    bool operator==(const GlyphMatrix&) const = default;

    double determinant() const { return xx * yy - xy * yx; }
    // Nothing where all lies on one line.
    std::optional<GlyphMatrix> inverse() const {
        const double d = determinant();
        if (d == 0 || !std::isfinite(d)) return {};
        return GlyphMatrix{yy / d, -yx / d, -xy / d, xx / d};
    }
    // What bold letters have more where a face has none: at least a pixel, so that it shows.
    double boldStroke() const { return std::max(std::sqrt(std::abs(determinant())) / 24, 1.0); }
};

// The ink of a glyph: coverage 0 to 255 in rows from the top, its first pixel at (left, top) from
// the pixel that holds the glyph's origin. Without smoothing it is 0 or 255.
struct GlyphImage {
    int left = 0;
    int top = 0;
    int width = 0;
    int height = 0;
    std::unique_ptr<const std::uint8_t[]> coverage;  // null for a glyph without ink
};

// Shared by all fonts of equal measures, by any number of threads.
class GlyphFont {
  public:
    static std::shared_ptr<const GlyphFont> get(const FontFace& face, const GlyphMatrix& matrix,
                                                bool emboldened);
    virtual ~GlyphFont() = default;

    virtual const FontFace& face() const = 0;
    virtual const GlyphMatrix& matrix() const = 0;
    virtual bool isEmboldened() const = 0;
    // Equal only for fonts with the same glyphs.
    virtual const ContentKey& key() const = 0;

    // Lives as long as this object. Null for a glyph too large to keep: paint its spans.
    virtual const GlyphImage* image(std::uint32_t glyph, bool smooth) const = 0;

    // Calls paint(x, y, length, coverage) for the ink inside clip, its origin at pixel `origin`.
    using PaintSpan = std::function<void(int x, int y, int length, std::uint8_t coverage)>;
    virtual void spans(std::uint32_t glyph, POINT origin, const RECT& clip, bool smooth,
                       const PaintSpan& paint) const = 0;

    virtual void addOutline(std::uint32_t glyph, PointF origin, Outline& outline) const = 0;
};

}  // namespace platform::inline oxlayer
