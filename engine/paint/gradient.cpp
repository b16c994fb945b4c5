#include "engine/paint/gradient.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>

#include "engine/form/error_codes.h"
#include "engine/output/device.h"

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

std::int32_t gradientStep(std::int32_t from, std::int32_t to, std::int32_t index,
                          std::int32_t count) {
    if (from == to) return from;
    const int position = count == 1
                             ? 300
                             : static_cast<int>(std::clamp<std::int64_t>(
                                   std::int64_t{index} * 300 / std::max(count - 1, 1), 0, 300));
    const int value = from < to ? from + kSteps[position] * (to - from) / 300
                                : to + kSteps[300 - position] * (from - to) / 300;
    return std::clamp(value, 0, 255);
}

namespace {

struct Pixel {
    std::uint8_t blue, green, red;
};

Pixel stepColour(COLORREF from, COLORREF to, std::int32_t index, std::int32_t count) {
    const auto step = [&](std::uint8_t a, std::uint8_t b) {
        return static_cast<std::uint8_t>(gradientStep(a, b, index, count));
    };
    return {step(platform::GetBValue(from), platform::GetBValue(to)),
            step(platform::GetGValue(from), platform::GetGValue(to)),
            step(platform::GetRValue(from), platform::GetRValue(to))};
}

// The colours of all indexes 0 to count - 1, so that a pixel costs one look-up.
std::vector<Pixel> ramp(COLORREF from, COLORREF to, std::int32_t count, std::int32_t indexes) {
    std::vector<Pixel> colours(std::max(indexes, 1));
    for (std::int32_t i = 0; i < std::ssize(colours); ++i)
        colours[i] = stepColour(from, to, i, count);
    return colours;
}
std::vector<Pixel> ramp(COLORREF from, COLORREF to, std::int32_t count) {
    return ramp(from, to, count, count);
}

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

struct Picture {
    std::uint8_t* bits;
    std::int64_t stride;
    std::int32_t width;
    std::int32_t height;

    Pixel* row(std::int32_t i) const { return reinterpret_cast<Pixel*>(bits + i * stride); }
};

// One line of colours along `size` positions; empty for an unknown variant.
std::vector<Pixel> bands(COLORREF start, COLORREF end, std::int32_t variant, std::int32_t size) {
    if (variant < 1 || variant > 4) return {};
    if (variant == 2 || variant == 4) std::swap(start, end);
    std::vector<Pixel> line(size);
    const std::int32_t half = size / 2;
    for (std::int32_t t = 0; t < size; ++t) {
        if (variant <= 2)
            line[t] = stepColour(start, end, t, size);
        else if (t < half)
            line[t] = stepColour(start, end, t, half);
        else
            line[t] = stepColour(end, start, t - half, half);
    }
    return line;
}

// Places along an axis in thousandths, counted from either side.
std::vector<std::int32_t> thousandths(std::int32_t size, bool reversed) {
    std::vector<std::int32_t> places(size);
    for (std::int32_t i = 0; i < size; ++i)
        places[i] =
            static_cast<std::int32_t>(std::int64_t{reversed ? size - i - 1 : i} * 1000 / size);
    return places;
}

void diagonal(const Picture& picture, COLORREF start, COLORREF end, std::int32_t variant,
              bool falling) {
    if (variant < 1 || variant > 4) return;
    if (variant == 2 || variant == 4) std::swap(start, end);
    std::vector<Pixel> colours(2001);
    for (std::int32_t m = 0; m <= 2000; ++m)
        colours[m] = variant <= 2 ? stepColour(start, end, m, 2000)
                                  : stepColour(start, end, m <= 1000 ? m : 2000 - m, 1000);
    const auto across = thousandths(picture.width, falling);
    const auto down = thousandths(picture.height, false);
    for (std::int32_t i = 0; i < picture.height; ++i) {
        Pixel* row = picture.row(i);
        for (std::int32_t j = 0; j < picture.width; ++j) row[j] = colours[across[j] + down[i]];
    }
}

void fromCorner(const Picture& picture, COLORREF start, COLORREF end, std::int32_t variant) {
    if (variant < 1 || variant > 4) return;
    const bool fromRight = variant == 2 || variant == 4;
    const bool fromBottom = variant >= 3;
    const auto alongWidth = ramp(start, end, picture.width);
    const auto alongHeight = ramp(start, end, picture.height);
    // The lower corners compare with the side opposite to the one they count from.
    const auto across = thousandths(picture.width, variant == 2 || variant == 3);
    const auto down = thousandths(picture.height, false);
    for (std::int32_t i = 0; i < picture.height; ++i) {
        Pixel* row = picture.row(i);
        const Pixel rowColour = alongHeight[fromBottom ? picture.height - i - 1 : i];
        for (std::int32_t j = 0; j < picture.width; ++j) {
            const bool lower = across[j] < down[i];
            const std::int32_t column = fromRight ? picture.width - j - 1 : j;
            row[j] = lower != fromBottom ? rowColour : alongWidth[column];
        }
    }
}

void fromCentre(const Picture& picture, COLORREF start, COLORREF end, std::int32_t variant) {
    if (variant != 1) std::swap(start, end);
    const std::int32_t halfWidth = picture.width / 2;
    const std::int32_t halfHeight = picture.height / 2;
    // An odd size has one position more on its far side.
    const auto alongWidth = ramp(start, end, halfWidth, halfWidth + 1);
    const auto alongHeight = ramp(start, end, halfHeight, halfHeight + 1);
    const auto left = thousandths(picture.width, false);
    const auto right = thousandths(picture.width, true);
    const auto down = thousandths(picture.height, false);
    for (std::int32_t i = 0; i < picture.height; ++i) {
        Pixel* row = picture.row(i);
        const Pixel above = alongHeight[std::max(halfHeight - i - 1, 0)];
        const Pixel below = alongHeight[std::max(i - halfHeight, 0)];
        for (std::int32_t j = 0; j < picture.width; ++j) {
            const bool a = left[j] < down[i];
            const bool b = right[j] < down[i];
            if (a == b)
                row[j] = a ? below : above;
            else
                row[j] = alongWidth[std::max(a ? halfWidth - j - 1 : j - halfWidth, 0)];
        }
    }
}

void ellipse(const Picture& picture, COLORREF start, COLORREF end, std::int32_t variant) {
    if (variant != 1) std::swap(start, end);
    const auto colours = ramp(start, end, 10000, 10001);
    const auto squares = [](std::int32_t size) {
        const std::int32_t half = std::max(size / 2, 1);
        std::vector<std::int32_t> values(size);
        for (std::int32_t i = 0; i < size; ++i) {
            const auto part =
                static_cast<std::int32_t>(std::int64_t{std::abs(half - i)} * 100 / half);
            values[i] = part * part;
        }
        return values;
    };
    const auto across = squares(picture.width);
    const auto down = squares(picture.height);
    for (std::int32_t i = 0; i < picture.height; ++i) {
        Pixel* row = picture.row(i);
        for (std::int32_t j = 0; j < picture.width; ++j)
            row[j] = colours[std::min(across[j] + down[i], 10000)];
    }
}

}  // namespace

std::vector<std::uint8_t> gradientDib(const GradientSettings& settings, std::int32_t width,
                                      std::int32_t height) {
    if (settings.style == 101) width = std::min(width, 1);
    if (settings.style == 102) height = std::min(height, 1);
    if (width <= 0 || height <= 0) return {};
    const std::int64_t stride = dib24Stride(width);
    constexpr std::int64_t kMostBytes = std::int64_t{1} << 30;
    if (stride * height > kMostBytes) return {};

    platform::BITMAPINFOHEADER header;
    header.biWidth = width;
    header.biHeight = -height;
    header.biBitCount = 24;
    header.biSizeImage = static_cast<std::uint32_t>(stride * height);
    header.biXPelsPerMeter = header.biYPelsPerMeter = 3870;
    std::vector<std::uint8_t> dib(sizeof header + stride * height);
    std::memcpy(dib.data(), &header, sizeof header);

    const Picture picture{dib.data() + sizeof header, stride, width, height};
    const COLORREF start = settings.colour1;
    const COLORREF end = endColour(settings);
    switch (settings.style) {
        case 101: {
            const auto line = bands(start, end, settings.variant, height);
            for (std::size_t i = 0; i < line.size(); ++i)
                *picture.row(static_cast<int>(i)) = line[i];
            break;
        }
        case 102:
            std::ranges::copy(bands(start, end, settings.variant, width), picture.row(0));
            break;
        case 103:
        case 104:
            diagonal(picture, start, end, settings.variant, settings.style == 104);
            break;
        case 105:
            fromCorner(picture, start, end, settings.variant);
            break;
        case 106:
            fromCentre(picture, start, end, settings.variant);
            break;
        case 107:
            ellipse(picture, start, end, settings.variant);
            break;
        default:  // stays black
            break;
    }
    return dib;
}

namespace {

platform::HBRUSH gradientBrush(const GradientSettings& settings, std::int32_t width,
                               std::int32_t height) {
    const auto dib = gradientDib(settings, width, height);
    return dib.empty() ? 0
                       : platform::CreateDIBPatternBrushPt(dib.data(), platform::DIB_RGB_COLORS);
}

}  // namespace

platform::HBRUSH gradientBrushForRect(OutputContext& context, const GradientSettings& settings,
                                      const platform::RECT& box) {
    const platform::HBRUSH brush =
        gradientBrush(settings, std::abs(box.right - box.left), std::abs(box.bottom - box.top));
    if (brush)
        devSetBrushOrgEx(context, std::min(box.left, box.right), std::min(box.top, box.bottom));
    return brush;
}

std::int32_t drawGradientSample(platform::HDC dc, const GradientSettings& settings,
                                std::int32_t width, std::int32_t height) {
    const platform::HBRUSH brush = gradientBrush(settings, width, height);
    if (!brush) return kNoBrush;
    platform::SetBrushOrgEx(dc, 0, 0, nullptr);
    const platform::HGDIOBJ previous = platform::SelectObject(dc, brush);
    platform::Rectangle(dc, 0, 0, width, height);
    platform::SelectObject(dc, previous);
    platform::DeleteObject(brush);
    return kOk;
}

}  // namespace ox
