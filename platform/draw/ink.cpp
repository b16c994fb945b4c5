/*
 * Lays solid colours and brush patterns on rows of pixels under any of the sixteen ROP2 codes. An
 * Ink is prepared once for a target and then paints spans: solid colours and small tiles become
 * pairs of masks, with new = (old & keep) ^ flip, while large tiles and brushes that make their
 * own rows are combined pixel by pixel. Clip narrows the drawing to the target and the region of
 * the DC state. Painter::rect joins the two, letting the clip split a rectangle and the ink fill
 * each part row by row.
 */
#include "platform/draw/ink.h"

#include <algorithm>

namespace platform::inline oxlayer {
namespace {

// Tiles up to this many pixels are prepared whole.
constexpr std::size_t kSmallTile = 4096;
// Narrow tiles are repeated to at least this width, so that paint works in longer runs: a tile of
// 10 pixels gets 7 copies and becomes 70 wide.
constexpr int kCellRow = 64;

// The code less one is a truth table of four bits: neither set, pixel only, colour only, both.
// R2_COPYPEN is 13, so 12 = 4 + 8 yields the colour whatever the pixel was.
constexpr std::uint32_t combine(int rop2, std::uint32_t pixel, std::uint32_t colour) {
    const int table = rop2 - 1;
    return (table & 1 ? ~(pixel | colour) : 0) | (table & 2 ? pixel & ~colour : 0) |
           (table & 4 ? ~pixel & colour : 0) | (table & 8 ? pixel & colour : 0);
}

// The remainder of a negative value is negative in C++, so -1 in a tile of 8 becomes 7.
int modulo(std::int64_t value, int size) {
    const auto rest = static_cast<int>(value % size);
    return rest < 0 ? rest + size : rest;
}

}  // namespace

std::uint32_t toMonochrome(std::uint32_t pixel) {
    // The weights add up to 1000, so the limit is half of 255 times 1000. Pure red gives 76245 and
    // turns black, pure green 149685 and turns white.
    const std::uint32_t light =
        (pixel >> 16 & 0xFF) * 299 + (pixel >> 8 & 0xFF) * 587 + (pixel & 0xFF) * 114;
    return light >= 127500 ? 0xFFFFFF : 0;
}

void combinePixels(std::uint32_t* to, const std::uint32_t* from, int count, int rop2) {
    switch (rop2) {
        case R2_COPYPEN:
            std::copy_n(from, count, to);
            return;
        case R2_MASKPEN:
            for (int i = 0; i < count; ++i) to[i] &= from[i];
            return;
        case R2_MERGEPEN:
            for (int i = 0; i < count; ++i) to[i] |= from[i];
            return;
        default:
            break;
    }
    const auto part = [&](int bit) { return (rop2 - 1) & bit ? ~0u : 0u; };
    const std::uint32_t neither = part(1), old = part(2), fresh = part(4), both = part(8);
    for (int i = 0; i < count; ++i) {
        const std::uint32_t d = to[i], s = from[i];
        to[i] = (~(d | s) & neither) | (d & ~s & old) | (~d & s & fresh) | (d & s & both);
    }
}

void Ink::setColour(std::uint32_t colour, int rop2) {
    kind_ = Kind::solid;
    // With the colour fixed, trying the code on all zeros and all ones tells what it does to each
    // bit. R2_XORPEN gives flip = colour and keep = all ones; R2_COPYPEN gives keep = 0.
    flip_ = combine(rop2, 0, colour);
    keep_ = combine(rop2, ~0u, colour) ^ flip_;
}

Ink::Ink(const PixelView& target, COLORREF colour, int rop2) {
    const std::uint32_t pixel = swapRedBlue(colour);
    setColour(target.monochrome ? toMonochrome(pixel) : pixel, rop2);
}

Ink::Ink(const PixelView& target, const DcState& state, const Brush& brush, int rop2)
    : rop2_(rop2), origin_(state.brushOrigin) {
    if (brush.fill == Brush::Fill::none) return;
    if (brush.fill == Brush::Fill::solid) {
        *this = Ink(target, brush.colour, rop2);
        return;
    }
    if (brush.rows && !target.monochrome) {
        kind_ = Kind::rows;
        rows_ = brush.rows;
        width_ = rows_->width;
        height_ = rows_->height;
        return;
    }
    tile_ = brush.wholeTile();
    const PixelView& tile = tile_->view;
    const std::size_t area = std::size_t{1} * tile.width * tile.height;
    const bool sameColours = !tile.monochrome && !target.monochrome;
    // A large tile in the target's own kind of pixels is read in place. One of 64 by 64 is still
    // small enough for cells, and one of 32 by 200 goes there too, being too narrow for long runs.
    if (sameColours && area > kSmallTile && tile.width >= kCellRow) {
        kind_ = Kind::tile;
        width_ = tile.width;
        height_ = tile.height;
        return;
    }

    kind_ = Kind::cells;
    const int copies = (kCellRow + tile.width - 1) / tile.width;
    width_ = tile.width * copies;
    height_ = tile.height;
    // Each row holds all its keep masks and then all its flip masks, hence twice the width.
    cells_.resize(std::size_t{2} * width_ * height_);
    const bool hatch = brush.fill == Brush::Fill::hatch;
    const bool open = hatch && state.bkMode == TRANSPARENT;
    const Ink zero(target, hatch ? brush.colour : state.textColour, rop2);
    const Ink one(target, state.bkColour, rop2);
    for (int y = 0; y < height_; ++y) {
        std::uint32_t* keep = cells_.data() + std::size_t{2} * width_ * y;
        std::uint32_t* flip = keep + width_;
        for (int x = 0; x < tile.width; ++x) {
            const std::uint32_t pixel = tile.row(y)[x];
            if (!tile.monochrome) {
                // The constructor swaps red and blue of a COLORREF, so the pixel is swapped here
                // first to come out unchanged.
                const Ink colour(target, swapRedBlue(pixel), rop2);
                keep[x] = colour.keep_;
                flip[x] = colour.flip_;
            } else if ((pixel & 1) == 0) {
                keep[x] = zero.keep_;
                flip[x] = zero.flip_;
            } else {
                keep[x] = open ? ~0u : one.keep_;
                flip[x] = open ? 0 : one.flip_;
            }
        }
        for (int x = tile.width; x < width_; ++x) {
            keep[x] = keep[x - tile.width];
            flip[x] = flip[x - tile.width];
        }
    }
}

void Ink::paint(std::uint32_t* row, int x, int end, int y) const {
    if (kind_ == Kind::solid) {
        if (keep_ == 0) {
            std::fill(row + x, row + end, flip_);
        } else {
            for (; x < end; ++x) row[x] = (row[x] & keep_) ^ flip_;
        }
        return;
    }
    if (kind_ == Kind::none) return;
    // Counting from the brush origin, not from the span, lets separately painted spans join
    // without a seam.
    const int tileY = modulo(std::int64_t{y} - origin_.y, height_);
    int tileX = modulo(std::int64_t{x} - origin_.x, width_);
    if (kind_ == Kind::rows) return paintRows(row + x, end - x, tileX, tileY);
    while (x < end) {
        const int count = std::min(end - x, width_ - tileX);
        std::uint32_t* to = row + x;
        if (kind_ == Kind::tile) {
            combinePixels(to, tile_->view.row(tileY) + tileX, count, rop2_);
        } else {
            const std::uint32_t* keep = cells_.data() + std::size_t{2} * width_ * tileY + tileX;
            const std::uint32_t* flip = keep + width_;
            for (int i = 0; i < count; ++i) to[i] = (to[i] & keep[i]) ^ flip[i];
        }
        x += count;
        tileX = 0;
    }
}

void Ink::paintRows(std::uint32_t* to, int count, int tileX, int tileY) const {
    std::vector<std::uint32_t> room(rop2_ == R2_COPYPEN ? 0 : count);
    std::uint32_t* const pixels = room.empty() ? to : room.data();
    // Makes one tile width, starting in mid-tile, and then doubles it. With width 10, tileX 7 and
    // count 25, it paints 3 pixels, then 7 from column 0, then copies 10 and 5. The length done is
    // a whole number of tiles before each copy, which keeps the pattern in step.
    const int once = std::min(count, width_), first = std::min(once, width_ - tileX);
    rows_->paint(tileX, tileY, {pixels, pixels + first});
    rows_->paint(0, tileY, {pixels + first, pixels + once});
    for (int done = once; done < count; done *= 2)
        std::copy_n(pixels, std::min(done, count - done), pixels + done);
    if (pixels != to) combinePixels(to, pixels, count, rop2_);
}

Clip::Clip(const PixelView& target, const DcState& state) : Clip(target, state, target.box()) {}

Clip::Clip(const PixelView& target, const DcState& state, const RECT& within)
    : box_(intersection(within, target.box())) {
    if (!state.clip) return;
    const auto& rects = state.clip->rects();
    if (rects.empty()) {
        box_ = {};
        return;
    }
    box_ = intersection(box_, state.clip->box());
    // A single rectangle is already covered by the box. The pointer leads into the state's region,
    // which must therefore outlive this clip.
    if (rects.size() > 1) rects_ = &rects;
}

std::vector<RECT>::const_iterator Clip::firstBelow(int y) const {
    // Needs rectangles in order of their bottoms, and rects_ set. A bottom is exclusive, so one
    // that ends at 10 is passed over for y = 10.
    return std::partition_point(rects_->begin(), rects_->end(),
                                [y](const RECT& r) { return r.bottom <= y; });
}

void Painter::rect(const RECT& rect) const {
    clip.each(rect, [&](const RECT& part) {
        std::uint32_t* row = target.row(part.top);
        for (int y = part.top; y < part.bottom; ++y, row += target.stride)
            ink.paint(row, part.left, part.right, y);
    });
}

}  // namespace platform::inline oxlayer
