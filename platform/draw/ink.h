// Puts colour onto pixels: what a pen or brush leaves through a raster operation, within a clip.
#pragma once

#include "platform/draw/canvas.h"
#include "platform/rect.h"

namespace platform::inline oxlayer {

// to = rop2(to, from) for `count` pixels.
void combinePixels(std::uint32_t* to, const std::uint32_t* from, int count, int rop2);

// Black or white, whichever is nearer.
std::uint32_t toMonochrome(std::uint32_t pixel);

// A colour or a tile together with a raster operation.
class Ink {
  public:
    Ink(const PixelView& target, COLORREF colour, int rop2);
    Ink(const PixelView& target, const DcState& state, const Brush& brush, int rop2);

    bool leavesNothing() const { return kind_ == Kind::none; }
    // One colour that covers what was there.
    bool isPlain() const { return kind_ == Kind::solid && keep_ == 0; }
    std::uint32_t plainColour() const { return flip_; }

    // Pixels [x, end) of row y, whose first pixel is row[0].
    void paint(std::uint32_t* row, int x, int end, int y) const;
    // One pixel.
    void dot(std::uint32_t* row, int x, int y) const {
        if (kind_ == Kind::solid)
            row[x] = (row[x] & keep_) ^ flip_;
        else
            paint(row, x, x + 1, y);
    }

  private:
    enum class Kind { none, solid, cells, tile, rows };
    void setColour(std::uint32_t colour, int rop2);
    void paintRows(std::uint32_t* to, int count, int tileX, int tileY) const;

    Kind kind_ = Kind::none;
    // Any raster operation with a fixed colour is pixel = (pixel & keep) ^ flip.
    std::uint32_t keep_ = 0;
    std::uint32_t flip_ = 0;
    // Small tiles: the same pair for each pixel, keep first, rows widened to spare turns of the
    // loop.
    std::vector<std::uint32_t> cells_;
    int width_ = 0;
    int height_ = 0;
    // Large coloured tiles are read as they are.
    std::shared_ptr<const PixelBuffer> tile_;
    std::shared_ptr<const PatternRows> rows_;
    int rop2_ = R2_COPYPEN;
    POINT origin_;
};

// The pixels of a canvas that the clip of a state leaves open.
class Clip {
  public:
    Clip(const PixelView& target, const DcState& state);
    Clip(const PixelView& target, const DcState& state, const RECT& within);

    const RECT& box() const { return box_; }
    bool isEmpty() const { return platform::isEmpty(box_); }

    // Calls with each part of `rect` that is open.
    template <typename Call>
    void each(const RECT& rect, Call&& call) const {
        const RECT seen = intersection(rect, box_);
        if (platform::isEmpty(seen)) return;
        if (!rects_) return call(seen);
        for (auto r = firstBelow(seen.top); r != rects_->end() && r->top < seen.bottom; ++r)
            if (const RECT part = intersection(seen, *r); !platform::isEmpty(part)) call(part);
    }

  private:
    std::vector<RECT>::const_iterator firstBelow(int y) const;

    RECT box_;
    const std::vector<RECT>* rects_ = nullptr;
};

// An ink on a canvas within a clip.
class Painter {
  public:
    Painter(const PixelView& target, const Clip& clip, const Ink& ink)
        : target(target), clip(clip), ink(ink) {}

    void rect(const RECT& rect) const;
    void span(int x, int end, int y) const { rect({x, y, end, y + 1}); }

    const PixelView target;
    const Clip& clip;
    const Ink& ink;
};

}  // namespace platform::inline oxlayer
