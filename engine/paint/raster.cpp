/*
 * Holds the pixel work behind the effects: masks with a byte per pixel, 24-bit pictures, their
 * scaling, and the smoothing of edges. Pictures go through a memory device context where the
 * platform has to draw or scale them, and come back as a Raster to be worked on byte by byte. Mask
 * and Raster share the search for bounds. Smoothing reads the neighbourhood of each background
 * pixel as an 8-bit number, looks up a rule for it in a table made at compile time, and writes
 * colours only when all of them are known.
 */
#include "engine/paint/raster.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <new>

#include "engine/output/page_size.h"
#include "platform/page_sheet.h"
#include "platform/rect.h"

namespace ox {

using platform::RECT;

namespace {

// Around the pixels of `size` bytes that have another byte than `none`.
template <class Picture>
RECT boundsOf(const Picture& picture, std::int32_t size, std::uint8_t none) {
    // Begins inside out, left at the width and right at 0, so that the first row with something in
    // it is searched in full.
    RECT box{picture.width(), picture.height(), 0, 0};
    if (picture.empty()) return {};
    const std::vector<std::uint8_t> empty(std::size_t(size) * picture.width(), none);
    const auto isSome = [none](std::uint8_t byte) { return byte != none; };
    for (std::int32_t y = 0; y < picture.height(); ++y) {
        // Without the padding at the end of a row, which is no pixel.
        const std::span row(picture.row(y), empty.size());
        if (std::memcmp(row.data(), empty.data(), row.size()) == 0) continue;
        // Only what lies outside the box so far is searched; a row that adds nothing there yields
        // the old edges again.
        const auto left = row.first(std::size_t(size) * box.left);
        const auto right = row.subspan(std::size_t(size) * box.right);
        box.left =
            static_cast<std::int32_t>(std::ranges::find_if(left, isSome) - left.begin()) / size;
        // Division drops the bytes of a pixel that is only partly blank. With 10 pixels of 3 bytes
        // and the last hit at byte 18, 11 bytes lie behind it, 11 / 3 is 3, and right becomes 7,
        // just after pixel 6.
        const auto behind = std::find_if(right.rbegin(), right.rend(), isSome) - right.rbegin();
        box.right = picture.width() - static_cast<std::int32_t>(behind) / size;
        box.top = std::min(box.top, y);
        box.bottom = y + 1;
    }
    return box.right > box.left ? box : RECT{};
}

}  // namespace

RECT Mask::bounds() const {
    return boundsOf(*this, 1, 0);
}

std::int32_t Mask::next(std::int32_t x, std::int32_t y, bool isIn) const {
    // Relies on the bytes being exactly 0 or 1, as isIn becomes the byte looked for. x may equal
    // the width: nothing is searched then and the width comes back.
    const auto* found = static_cast<const std::uint8_t*>(std::memchr(row(y) + x, isIn, width_ - x));
    return found ? static_cast<std::int32_t>(found - row(y)) : width_;
}

// The box must lie inside the mask, since rows are copied without clipping.
Mask Mask::part(const RECT& box) const {
    Mask result(widthOf(box), heightOf(box));
    for (std::int32_t y = 0; y < result.height_; ++y)
        std::copy_n(row(box.top + y) + box.left, result.width_, result.row(y));
    return result;
}

// Rows are rounded up to four bytes: 5 pixels need 15 and take 16. The padding is 0xFF too, so
// that fresh rows compare equal over the whole stride.
Raster::Raster(std::int32_t width, std::int32_t height)
    : width_(width),
      height_(height),
      stride_((std::size_t(width) * 3 + 3) / 4 * 4),
      bits_(stride_ * height, 0xFF) {}

platform::BITMAPINFO Raster::info() const {
    platform::BITMAPINFO info{};
    info.bmiHeader.biWidth = width_;
    // A negative height tells the platform that the top row comes first.
    info.bmiHeader.biHeight = -height_;
    info.bmiHeader.biBitCount = 24;
    return info;
}

Mask Raster::ink() const {
    Mask mask(width_, height_);
    for (std::int32_t y = 0; y < height_; ++y) {
        const std::uint8_t* pixel = row(y);
        std::uint8_t* out = mask.row(y);
        // Equal rows are common in blank or ruled areas, and their mask can be copied from the row
        // above. Padding is compared as well; a difference there only costs the slower way.
        if (y > 0 && std::memcmp(pixel, row(y - 1), stride_) == 0) {
            std::copy_n(mask.row(y - 1), width_, out);
            continue;
        }
        for (std::int32_t x = 0; x < width_; ++x, pixel += 3) out[x] = !isWhite(pixel);
    }
    return mask;
}

RECT Raster::inkBounds() const {
    return boundsOf(*this, 3, 0xFF);
}

Raster Raster::part(const RECT& box) const {
    Raster result(widthOf(box), heightOf(box));
    for (std::int32_t y = 0; y < result.height_; ++y)
        std::memcpy(result.row(y), at(box.left, box.top + y), std::size_t{3} * result.width_);
    return result;
}

Raster ScaledPicture::part(const RECT& box) {
    if (picture_.empty()) return {};
    // In its own size nothing needs scaling, and the pixels stay exact.
    if (width_ == picture_.width() && height_ == picture_.height()) return picture_.part(box);
    const std::int32_t width = widthOf(box), height = heightOf(box);
    // Parts that follow each other have the same size.
    if (width != partWidth_ || height > partHeight_) {
        part_ = createPictureDc(width, height);
        partWidth_ = width;
        partHeight_ = height;
        if (part_) platform::SetStretchBltMode(part_.dc(), platform::HALFTONE);
    }
    if (!part_) return {};
    const platform::BITMAPINFO info = picture_.info();
    // The whole picture is drawn each time, moved so that the box falls on the origin, and the
    // bitmap cuts off the rest. Thus every part is scaled by the same ratio: with box.left at 200,
    // column 200 of the scaled picture lands in column 0.
    platform::StretchDIBits(part_.dc(), -box.left, -box.top, width_, height_, 0, 0,
                            picture_.width(), picture_.height(), picture_.bits().data(), &info,
                            platform::DIB_RGB_COLORS, platform::SRCCOPY);
    Raster result(width, height);
    platform::readPage(part_.dc(), {0, 0, width, height}, result.bits().data());
    return result;
}

MemoryDc createPictureDc(std::int32_t width, std::int32_t height) {
    if (!isPossiblePage(width, height)) return {};
    MemoryDc memory(platform::CreateCompatibleDC(0),
                    platform::CreateBitmap(width, height, 1, 32, nullptr));
    if (!memory) throw std::bad_alloc();  // or an effect would be missing unnoticed
    return memory;
}

MemoryDc createWhiteDc(std::int32_t width, std::int32_t height) {
    MemoryDc memory = createPictureDc(width, height);
    // A new bitmap has no defined content, while white has to mean "nothing" from the start.
    if (memory) platform::PatBlt(memory.dc(), 0, 0, width, height, platform::WHITENESS);
    return memory;
}

Raster readBitmap(MemoryDc& memory, std::int32_t width, std::int32_t height) {
    Raster picture(width, height);
    platform::BITMAPINFO info = picture.info();
    // GetDIBits requires that the bitmap is not selected in a device context.
    const platform::HBITMAP bitmap = memory.releaseFromDc();
    const int lines =
        platform::GetDIBits(memory.dc(), bitmap, 0, static_cast<std::uint32_t>(height),
                            picture.bits().data(), &info, platform::DIB_RGB_COLORS);
    // Before the check, so that the context has its bitmap again even when this throws.
    memory.selectAgain();
    if (lines != height) throw std::bad_alloc();
    return picture;
}

// The part is given in the scaled size and must lie within it, because its columns and rows are
// turned into positions in the mask.
Mask scaledMask(const Mask& mask, std::int32_t width, std::int32_t height, const RECT& part) {
    if (width == mask.width() && height == mask.height()) return mask.part(part);
    Mask result(widthOf(part), heightOf(part));
    if (mask.empty() || result.empty()) return result;
    // A pixel is set when any of those that it stands for is.
    const auto edge = [](std::int32_t i, std::int32_t from, std::int32_t to) {
        // The product is formed in 64 bits, as two large sizes would overflow 32.
        return static_cast<std::int32_t>(std::int64_t{i} * from / to);
    };
    std::vector<std::int32_t> lefts, rights;
    for (std::int32_t x = part.left; x < part.right; ++x) {
        lefts.push_back(edge(x, mask.width(), width));
        // When enlarging, both edges can fall on the same column; one column is then taken
        // nevertheless. From 10 columns to 4, lefts are 0, 2, 5, 7 and rights 2, 5, 7, 10.
        rights.push_back(std::max(edge(x + 1, mask.width(), width), lefts.back() + 1));
    }
    for (std::int32_t y = part.top; y < part.bottom; ++y) {
        const std::int32_t top = edge(y, mask.height(), height);
        const std::int32_t bottom = std::max(edge(y + 1, mask.height(), height), top + 1);
        std::uint8_t* const out = result.row(y - part.top);
        // Goes from run to run instead of pixel to pixel; both edge lists ascend, so the columns
        // that a run touches are found by bisection. With the edges above, a run over columns 4
        // and 5 ends at x = 6: the first right beyond 4 is at index 1, the first left from 6 on at
        // index 3, and columns 1 and 2 are filled.
        for (std::int32_t row = top; row < bottom; ++row)
            for (std::int32_t x = lefts.front(); (x = mask.next(x, row, true)) < rights.back();) {
                const auto first = std::ranges::upper_bound(rights, x) - rights.begin();
                x = mask.next(x, row, false);
                std::fill(out + first, out + (std::ranges::lower_bound(lefts, x) - lefts.begin()),
                          1);
            }
    }
    return result;
}

namespace {

using Colour = std::array<std::uint8_t, 3>;

// Neighbours outside the picture are left out of the weights too, so borders don't darken: a
// corner with weight 2 divides by 5, an inner pixel by 10. When nothing has weight, the pixel
// keeps its colour.
Colour meanOf3x3(const Raster& from, std::int32_t x, std::int32_t y, std::int32_t weight) {
    std::int32_t sums[3] = {}, weights = 0;
    for (std::int32_t row = std::max(y - 1, 0); row <= std::min(y + 1, from.height() - 1); ++row)
        for (std::int32_t column = std::max(x - 1, 0); column <= std::min(x + 1, from.width() - 1);
             ++column) {
            const std::int32_t share = row == y && column == x ? weight : 1;
            const std::uint8_t* pixel = from.at(column, row);
            for (int i = 0; i < 3; ++i) sums[i] += share * pixel[i];
            weights += share;
        }
    Colour mean;
    for (int i = 0; i < 3; ++i)
        mean[i] = weights ? static_cast<std::uint8_t>(sums[i] / weights) : from.at(x, y)[i];
    return mean;
}

// The eight neighbours of a pixel, clockwise from the upper left; their numbers are the bits of a
// surrounding.
constexpr platform::POINT kNeighbours[8] = {{-1, -1}, {0, -1}, {1, -1}, {1, 0},
                                            {1, 1},   {0, 1},  {-1, 1}, {-1, 0}};

// Whether the object's pixels around a background pixel form one run of `length`; the first three
// of it come back. Further runs are not looked at once a complete one has ended.
constexpr bool isRun(int surrounding, int length, std::array<int, 3>& run) {
    int count = 0;
    bool seen = false, first = false, gap = false, wrapped = false;
    for (int i = 0; i < 8; ++i) {
        if (surrounding >> i & 1) {
            if (count < 3) run[count] = i;
            ++count;
            seen = true;
            first = first || i == 0;
            wrapped = wrapped || (first && gap);
        } else if (seen && !first) {
            return count == length;
        } else if (wrapped) {
            return false;
        } else {
            gap = true;
        }
    }
    return count == length;
}

struct EdgeRule {
    bool straight = false;  // four in a row: the outline runs on here
    bool corner = false;    // three, beginning beside the pixel: an outer corner
    // Three that begin across a corner: smoothed when a neighbour at one end lies on a straight
    // piece.
    std::array<int, 2> flanks = {-1, -1};
};

// Indexed by the surrounding. A run cannot have both lengths, so no entry is straight and also has
// a corner or flanks.
constexpr std::array<EdgeRule, 256> kEdgeRules = [] {
    std::array<EdgeRule, 256> rules{};
    for (int surrounding = 0; surrounding < 256; ++surrounding) {
        EdgeRule& rule = rules[surrounding];
        std::array<int, 3> run{};
        rule.straight = isRun(surrounding, 4, run);
        if (!isRun(surrounding, 3, run)) continue;
        // Odd numbers lie beside the pixel, even ones across a corner. Bits 2, 3, 4 get the flanks
        // 1 and 5, the neighbours just before and after the run; bits 6, 7, 0 are stored as 0, 6,
        // 7 and need their flanks, 5 and 1, named outright.
        if (run[0] % 2 == 1)
            rule.corner = true;
        else if (run[0] == 0 && run[2] == 7)
            rule.flanks = run[1] == 6 ? std::array{5, 1} : std::array{6, 2};
        else
            rule.flanks = {(run[0] + 7) % 8, (run[2] + 1) % 8};
    }
    return rules;
}();

}  // namespace

void smoothPixel3x3(Raster& to, const Raster& from, std::int32_t x, std::int32_t y,
                    std::int32_t weight) {
    std::ranges::copy(meanOf3x3(from, x, y, weight), to.at(x, y));
}

// The mask must have the size of the picture: next() returns the width of the mask, which is
// compared with that of the picture. Only background pixels that touch the object change.
void smoothMaskEdges(Raster& picture, const Mask& object) {
    const std::int32_t width = picture.width(), height = picture.height();
    Mask straight(width, height);
    // Holds pointers into the picture, which must keep its storage until the colours are written.
    std::vector<std::pair<std::uint8_t*, Colour>> smoothed;  // of the pixels as they were before
    const auto smooth = [&](std::int32_t x, std::int32_t y, std::int32_t weight) {
        smoothed.emplace_back(picture.at(x, y), meanOf3x3(picture, x, y, weight));
    };
    const auto forEachEdge = [&](auto&& use) {
        for (std::int32_t y = 0; y < height; ++y) {
            const std::uint8_t* line = object.row(y);
            const std::uint8_t* above = y > 0 ? object.row(y - 1) : nullptr;
            const std::uint8_t* below = y + 1 < height ? object.row(y + 1) : nullptr;
            for (std::int32_t x = 0; x < width; ++x) {
                // Jumps over the object to the next background pixel; when there is none, the row
                // is done.
                if (line[x] && (x = object.next(x, y, false)) == width) break;
                int surrounding = 0;
                if (above)
                    surrounding |= (x > 0 && above[x - 1]) | above[x] << 1 |
                                   (x + 1 < width && above[x + 1]) << 2;
                if (x + 1 < width) surrounding |= line[x + 1] << 3;
                if (below)
                    surrounding |= (x + 1 < width && below[x + 1]) << 4 | below[x] << 5 |
                                   (x > 0 && below[x - 1]) << 6;
                if (x > 0) surrounding |= line[x - 1] << 7;
                if (surrounding) use(x, y, kEdgeRules[surrounding]);
            }
        }
    };
    // All straight pieces have to be marked before the second pass, whose flanks can lie to the
    // right or below. There the pixel itself weighs 4 of 12 instead of 2 of 10, so corners and
    // ends are softened less.
    forEachEdge([&](std::int32_t x, std::int32_t y, const EdgeRule& rule) {
        if (!rule.straight) return;
        straight.row(y)[x] = 1;
        smooth(x, y, 2);
    });
    forEachEdge([&](std::int32_t x, std::int32_t y, const EdgeRule& rule) {
        const auto touches = [&](int flank) {
            return flank >= 0 && straight.has(x + kNeighbours[flank].x, y + kNeighbours[flank].y);
        };
        if (rule.corner || touches(rule.flanks[0]) || touches(rule.flanks[1])) smooth(x, y, 4);
    });
    for (const auto& [pixel, colour] : smoothed) std::ranges::copy(colour, pixel);
}

}  // namespace ox
