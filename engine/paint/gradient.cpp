/*
 * Computes gradients pixel by pixel and turns them into brushes. The settings pass through rowsOf,
 * which picks a painter by style; the painter works out its colours per column, row or sum
 * beforehand, so that painting a row is little more than look-ups. partOfGradient wraps the
 * painter with a size and a key as PatternRows, and brushOf makes the brush. For a shape, only the
 * part inside the clip box is computed where that is smaller, and the brush origin is moved to
 * match.
 */
#include "engine/paint/gradient.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <new>
#include <vector>

#include "engine/form/error_codes.h"
#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/monochrome.h"
#include "engine/paint/colour.h"
#include "platform/rect.h"

namespace ox {

using platform::COLORREF;

namespace {

// Way from the start to the end colour in 300ths, by position in 300ths.
constexpr std::array<std::uint16_t, 301> kSteps = {
    0,   4,   8,   11,  14,  18,  21,  24,  27,  30,  33,  36,  38,  41,  43,  45,  47,  49,  51,
    53,  55,  57,  59,  61,  63,  65,  67,  68,  70,  71,  73,  75,  77,  78,  80,  82,  83,  85,
    87,  88,  90,  92,  93,  95,  97,  98,  100, 102, 103, 105, 107, 108, 110, 111, 112, 114, 115,
    116, 118, 119, 120, 122, 123, 124, 126, 127, 128, 130, 131, 132, 134, 135, 136, 138, 139, 140,
    142, 143, 144, 145, 146, 148, 150, 151, 152, 154, 155, 156, 158, 159, 160, 162, 163, 164, 165,
    166, 167, 168, 169, 170, 171, 172, 173, 174, 175, 176, 177, 178, 179, 180, 181, 182, 183, 184,
    185, 186, 187, 188, 189, 190, 191, 192, 193, 194, 195, 196, 197, 198, 199, 200, 201, 202, 203,
    204, 205, 206, 207, 208, 209, 210, 211, 212, 213, 214, 215, 216, 217, 218, 219, 220, 221, 222,
    223, 224, 225, 226, 227, 228, 229, 230, 231, 232, 233, 234, 235, 236, 237, 238, 239, 240, 241,
    242, 243, 244, 245, 246, 247, 248, 249, 250, 251, 252, 253, 254, 255, 256, 257, 258, 259, 260,
    261, 261, 262, 263, 263, 264, 265, 265, 266, 267, 267, 268, 269, 269, 270, 271, 271, 272, 273,
    273, 274, 275, 275, 276, 277, 277, 278, 278, 278, 279, 279, 279, 280, 280, 280, 281, 281, 281,
    282, 282, 282, 283, 283, 283, 284, 284, 284, 285, 285, 285, 286, 286, 286, 287, 287, 287, 288,
    288, 288, 289, 289, 289, 290, 290, 290, 291, 291, 291, 292, 292, 292, 293, 293, 293, 294, 294,
    294, 294, 294, 294, 295, 295, 295, 295, 295, 295, 296, 296, 296, 296, 296, 296, 297, 297, 297,
    297, 297, 297, 298, 298, 298, 298, 298, 298, 299, 299, 299, 299, 299, 299, 300};

}  // namespace

// One colour channel at place `index` of `count`, along the curve of kSteps. A falling channel
// reads the table from its far end, so a gradient from a to b is the mirror image of one from b to
// a, apart from rounding. An index past the last place gives the end value; callers rely on this
// for sides of odd length.
std::int32_t gradientStep(std::int32_t from, std::int32_t to, std::int32_t index,
                          std::int32_t count) {
    if (from == to) return from;
    // A single place shows the end colour. A count of 0, from half of a side of one pixel, divides
    // by 1 instead. The product is taken in 64 bits, as index * 300 may overflow an int.
    const int position = count == 1
                             ? 300
                             : static_cast<int>(std::clamp<std::int64_t>(
                                   std::int64_t{index} * 300 / std::max(count - 1, 1), 0, 300));
    // Place 50 of 101 is position 150, where the table has 221. From 0 to 255 that gives 221 * 255
    // / 300 = 187, and from 255 to 0 it gives 187 as well.
    const int value = from < to ? from + kSteps[position] * (to - from) / 300
                                : to + kSteps[300 - position] * (from - to) / 300;
    return std::clamp(value, 0, 255);
}

namespace {

using Pixel = std::uint32_t;  // blue in the low byte
using Pixels = std::span<Pixel>;
using PaintRow = decltype(platform::PatternRows::paint);

// Each channel goes its own way from start to end. A COLORREF has red in the low byte and a Pixel
// has blue there, so the channels change places here.
Pixel stepColour(COLORREF from, COLORREF to, std::int32_t index, std::int32_t count) {
    const auto step = [&](std::uint8_t a, std::uint8_t b) {
        return static_cast<Pixel>(gradientStep(a, b, index, count));
    };
    return step(platform::GetBValue(from), platform::GetBValue(to)) |
           step(platform::GetGValue(from), platform::GetGValue(to)) << 8 |
           step(platform::GetRValue(from), platform::GetRValue(to)) << 16;
}

// Outside mode 2 the end colour is made from the first one: lightness 50 leaves it as it is, 0
// gives black and 100 white. A channel of 200 becomes 100 at lightness 25 and 227 at 75.
COLORREF endColour(const GradientSettings& settings) {
    if (settings.colourMode == 2) return settings.colour2;
    const int lightness = std::clamp(settings.lightness, 0, 100);
    const auto shift = [&](std::uint8_t x) {
        if (lightness < 50) return x - (50 - lightness) * 2 * x / 100;
        return x + (lightness * 2 - 100) * (255 - x) / 100;
    };
    return platform::RGB(shift(platform::GetRValue(settings.colour1)),
                         shift(platform::GetGValue(settings.colour1)),
                         shift(platform::GetBValue(settings.colour1)));
}

// What is painted of one axis of the gradient: `count` places from `first`. A place beyond the size
// is that of the next tile.
struct Span {
    // Must be above 0, since map and thousandths divide by it; partOfGradient sees to that.
    std::int32_t size;
    std::int32_t first;
    std::int32_t count;

    // A value for each place, so that a pixel costs one look-up.
    template <class Value>
    auto map(Value value) const {
        std::vector<decltype(value(0))> values(count);
        for (std::int32_t i = 0; i < count; ++i) values[i] = value((first + i) % size);
        return values;
    }
    // Places in thousandths, counted from either side.
    std::vector<std::int32_t> thousandths(bool reversed) const {
        // Results run from 0 to 999, whatever the size, so places of a column and a row can be
        // compared or added even if the shape is not square.
        return map([&](std::int32_t i) {
            return static_cast<std::int32_t>(std::int64_t{reversed ? size - i - 1 : i} * 1000 /
                                             size);
        });
    }
};

// A line of colours.
std::vector<Pixel> bands(COLORREF start, COLORREF end, std::int32_t variant, const Span& line) {
    if (variant == 2 || variant == 4) std::swap(start, end);
    // Variants 3 and 4 go to the second colour in the middle and back. With an odd size the last
    // place has index `half`, one too many, which gradientStep clamps: for size 5 the second part
    // has the indices 0, 1 and 2 of a count of 2.
    const std::int32_t half = line.size / 2;
    return line.map([&](std::int32_t i) {
        if (variant <= 2) return stepColour(start, end, i, line.size);
        return i < half ? stepColour(start, end, i, half) : stepColour(end, start, i - half, half);
    });
}

// The colour of a pixel is that of the sum of a number of its column and one of its row.
PaintRow bySum(std::vector<Pixel> colours, std::vector<std::int32_t> across,
               std::vector<std::int32_t> down) {
    // The largest sum of `across` and `down` must be an index within `colours`; nothing is checked
    // here. The painter owns its tables, as it runs after the spans are gone.
    return [colours = std::move(colours), across = std::move(across), down = std::move(down)](
               int x, int y, Pixels row) {
        const Pixel* const ofRow = &colours[down[y]];
        const std::int32_t* column = across.data() + x;
#pragma GCC unroll 8
        for (Pixel& pixel : row) pixel = ofRow[*column++];
    };
}

PaintRow diagonal(const Span& width, const Span& height, COLORREF start, COLORREF end,
                  std::int32_t variant, bool falling) {
    if (variant == 2 || variant == 4) std::swap(start, end);
    // Two places in thousandths add up to 1998 at most, so 2001 entries suffice. In a box of 200 x
    // 100, pixel (100, 50) has 500 + 500 = 1000, the turning point of variants 3 and 4. Counting
    // the columns from the right makes the bands fall instead of rise.
    std::vector<Pixel> colours(2001);
    for (std::int32_t m = 0; m <= 2000; ++m)
        colours[m] = variant <= 2 ? stepColour(start, end, m, 2000)
                                  : stepColour(start, end, m <= 1000 ? m : 2000 - m, 1000);
    return bySum(std::move(colours), width.thousandths(falling), height.thousandths(false));
}

// Variants 1 to 4 start at the top left, top right, bottom left and bottom right corner. A pixel
// takes the colour of its row or its column, whichever is relatively further from that corner, so
// the bands form right angles. For variant 1 in a box of 100 x 100, pixel (20, 70) has 200 < 700
// and takes the colour of row 70.
PaintRow fromCorner(const Span& width, const Span& height, COLORREF start, COLORREF end,
                    std::int32_t variant) {
    const bool fromRight = variant == 2 || variant == 4;
    const bool fromBottom = variant >= 3;
    const auto colours = [&](const Span& side, bool reversed) {
        return side.map([&](std::int32_t i) {
            return stepColour(start, end, reversed ? side.size - i - 1 : i, side.size);
        });
    };
    // The lower corners compare with the side opposite to the one they count from.
    return [fromBottom, ofColumn = colours(width, fromRight), ofRow = colours(height, fromBottom),
            across = width.thousandths(variant == 2 || variant == 3),
            down = height.thousandths(false)](int x, int y, Pixels row) {
        const Pixel level = ofRow[y];
        const std::int32_t depth = down[y];
        const bool isLevelLeft = !fromBottom;
        for (std::size_t i = 0; i < row.size(); ++i) {
            const Pixel upright = ofColumn[x + i];
            row[i] = (across[x + i] < depth) == isLevelLeft ? level : upright;
        }
    };
}

// The two diagonals cut the box into four triangles. The upper and lower ones take the colour of
// the row, the left and right ones that of the column, which gives rectangles around the middle.
// Variant 1 has the first colour in the centre, the others the second.
PaintRow fromCentre(const Span& width, const Span& height, COLORREF start, COLORREF end,
                    std::int32_t variant) {
    if (variant != 1) std::swap(start, end);
    // Of the side before the middle, and of the one behind it.
    const auto colours = [&](const Span& side, bool before) {
        const std::int32_t half = side.size / 2;
        return side.map([&](std::int32_t i) {
            // Both tables cover the whole side, so places on the wrong side of the middle are held
            // at 0.
            return stepColour(start, end, std::max(before ? half - i - 1 : i - half, 0), half);
        });
    };
    return [above = colours(height, true), below = colours(height, false),
            before = colours(width, true), behind = colours(width, false),
            left = width.thousandths(false), right = width.thousandths(true),
            down = height.thousandths(false)](int x, int y, Pixels row) {
        const Pixel upper = above[y], lower = below[y];
        const std::int32_t depth = down[y];
        for (std::size_t i = 0; i < row.size(); ++i) {
            const Pixel first = before[x + i], second = behind[x + i];
            const Pixel ifLeft = right[x + i] < depth ? lower : first;
            const Pixel otherwise = right[x + i] < depth ? second : upper;
            row[i] = left[x + i] < depth ? ifLeft : otherwise;
        }
    };
}

// The index is the sum of the squared distances from the centre, each in percent of half a side.
// From 10000 on, a pixel lies outside the ellipse that touches the sides, and has the end colour.
// Halfway to the right edge at middle height it is 50 * 50 = 2500, a quarter of the way.
PaintRow ellipse(const Span& width, const Span& height, COLORREF start, COLORREF end,
                 std::int32_t variant) {
    if (variant != 1) std::swap(start, end);
    std::vector<Pixel> colours(20001, stepColour(start, end, 10000, 10000));  // of the corners
    for (std::int32_t i = 0; i < 10000; ++i) colours[i] = stepColour(start, end, i, 10000);
    const auto squares = [](const Span& side) {
        const std::int32_t half = std::max(side.size / 2, 1);
        return side.map([&](std::int32_t i) {
            const auto part =
                static_cast<std::int32_t>(std::int64_t{std::abs(half - i)} * 100 / half);
            return part * part;
        });
    };
    return bySum(std::move(colours), squares(width), squares(height));
}

// Black for an unknown style or variant.
PaintRow rowsOf(const GradientSettings& settings, const Span& width, const Span& height) {
    // Styles 106 and 107 are dealt with before the check of the variant, since they accept any
    // number.
    const COLORREF start = settings.colour1, end = endColour(settings);
    const std::int32_t style = settings.style, variant = settings.variant;
    if (style == 106) return fromCentre(width, height, start, end, variant);
    if (style == 107) return ellipse(width, height, start, end, variant);
    if (style < 101 || style > 105 || variant < 1 || variant > 4)
        return [](int, int, Pixels row) { std::ranges::fill(row, 0); };
    if (style == 101)
        return [line = bands(start, end, variant, height)](int, int y, Pixels row) {
            std::ranges::fill(row, line[y]);
        };
    if (style == 102)
        return [line = bands(start, end, variant, width)](int x, int, Pixels row) {
            std::copy_n(line.begin() + x, row.size(), row.begin());
        };
    if (style == 105) return fromCorner(width, height, start, end, variant);
    return diagonal(width, height, start, end, variant, style == 104);
}

// A part of the gradient. Beyond its size it begins again.
platform::PatternRows partOfGradient(const GradientSettings& settings, std::int32_t gradientWidth,
                                     std::int32_t gradientHeight, const platform::RECT& part) {
    if (gradientWidth <= 0 || gradientHeight <= 0 || part.left < 0 || part.top < 0) return {};
    // Style 101 has the same colour all along a row and style 102 all down a column, so one pixel
    // is enough in that direction and the brush repeats it.
    const std::int32_t width = settings.style == 101 ? 1 : widthOf(part);
    const std::int32_t height = settings.style == 102 ? 1 : heightOf(part);
    constexpr std::int64_t kMostBytes = std::int64_t{1} << 30;  // in a metafile
    if (width <= 0 || height <= 0 || dib24Stride(width) * height > kMostBytes) return {};
    // The key has to cover all that the pixels depend on, the size of the gradient and the part
    // included.
    return {
        width, height,
        platform::ContentHash().add(settings, gradientWidth, gradientHeight, part).key(),
        rowsOf(settings, {gradientWidth, part.left, width}, {gradientHeight, part.top, height})};
}

// 0 of a pattern without pixels.
platform::HBRUSH brushOf(platform::PatternRows pattern) {
    if (!pattern.paint) return 0;
    const platform::HBRUSH brush = platform::createRowsBrush(std::move(pattern));
    if (!brush) throw std::bad_alloc();  // or the fill would be missing unnoticed
    return brush;
}

GradientSettings shownBy(const OutputContext& context, GradientSettings settings) {
    if (keepsFormColours(context)) return settings;
    for (COLORREF* colour : {&settings.colour1, &settings.colour2}) *colour = greyOf(*colour);
    return settings;
}

// Where something can be painted. A metafile may be played anywhere.
platform::RECT paintedPart(const OutputContext& context, const platform::RECT& box) {
    // The whole box also stands in when the clip box is empty or cannot be had.
    platform::RECT visible;
    return context.outputKind != OutputKind::kMetafiles &&
                   platform::GetClipBox(drawingDc(context), &visible) > platform::NULLREGION
               ? visible
               : box;
}

// The places of a side that `count` pixels from `start` show; the tiles before the first one count
// too.
void tilePart(std::int32_t& from, std::int32_t& to, std::int32_t start, std::int32_t count) {
    // On entry `to` holds the size of the tile. With size 100, start -30 and count 50 the part is
    // 70 to 120, and Span::map wraps the places from 100 on to 0 to 19.
    const std::int32_t size = to;
    from = (start % size + size) % size;
    to = from + count;
}

}  // namespace

// Takes the colours as they are, without the change to grey that shownBy makes for the brushes.
platform::PatternRows gradientPattern(const GradientSettings& settings, std::int32_t width,
                                      std::int32_t height) {
    return partOfGradient(settings, width, height, {0, 0, width, height});
}

platform::HBRUSH gradientBrushForRect(OutputContext& context, const GradientSettings& settings,
                                      const platform::RECT& shape) {
    const platform::RECT box = ordered(shape);
    const platform::RECT visible = paintedPart(context, box);
    const std::int32_t width = widthOf(box), height = heightOf(box);
    // Each axis is cut on its own. An empty box is not cut, which keeps tilePart from dividing by
    // 0.
    const bool narrower = widthOf(visible) < width, lower = heightOf(visible) < height;
    platform::RECT part{0, 0, width, height};
    if (narrower) tilePart(part.left, part.right, visible.left - box.left, widthOf(visible));
    if (lower) tilePart(part.top, part.bottom, visible.top - box.top, heightOf(visible));
    const platform::HBRUSH brush =
        brushOf(partOfGradient(shownBy(context, settings), width, height, part));
    // The origin must be where the computed part begins. For a box from 100 to 1100 of which 300
    // to 500 shows, the part is 200 to 400 and the origin 300.
    if (brush)
        devSetBrushOrgEx(context, narrower ? visible.left : box.left,
                         lower ? visible.top : box.top);
    return brush;
}

std::int32_t drawGradientSample(const OutputContext& context, platform::HDC dc,
                                const GradientSettings& settings, std::int32_t width,
                                std::int32_t height) {
    const platform::HBRUSH brush =
        brushOf(gradientPattern(shownBy(context, settings), width, height));
    if (!brush) return kNoBrush;
    platform::SetBrushOrgEx(dc, 0, 0, nullptr);
    const platform::HGDIOBJ previous = platform::SelectObject(dc, brush);
    platform::Rectangle(dc, 0, 0, width, height);
    // GDI does not delete a brush that is still selected, so the previous one goes back first.
    platform::SelectObject(dc, previous);
    platform::DeleteObject(brush);
    return kOk;
}

}  // namespace ox
