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

RECT Mask::bounds() const {
    RECT box{width_, height_, 0, 0};
    for (std::int32_t y = 0; y < height_; ++y) {
        const std::uint8_t* line = row(y);
        const std::uint8_t* end = line + width_;
        const std::uint8_t* first = std::find(line, end, 1);
        if (first == end) continue;
        while (!end[-1]) --end;
        box.left = std::min(box.left, static_cast<std::int32_t>(first - line));
        box.right = std::max(box.right, static_cast<std::int32_t>(end - line));
        box.top = std::min(box.top, y);
        box.bottom = y + 1;
    }
    return box.right > box.left ? box : RECT{};
}

Mask Mask::part(const RECT& box) const {
    Mask result(widthOf(box), heightOf(box));
    for (std::int32_t y = 0; y < result.height_; ++y)
        std::copy_n(row(box.top + y) + box.left, result.width_, result.row(y));
    return result;
}

Raster::Raster(std::int32_t width, std::int32_t height)
    : width_(width),
      height_(height),
      stride_((std::size_t(width) * 3 + 3) / 4 * 4),
      bits_(stride_ * height, 0xFF) {}

platform::BITMAPINFO Raster::info() const {
    platform::BITMAPINFO info{};
    info.bmiHeader.biWidth = width_;
    info.bmiHeader.biHeight = -height_;
    info.bmiHeader.biBitCount = 24;
    return info;
}

Mask Raster::ink() const {
    Mask mask(width_, height_);
    for (std::int32_t y = 0; y < height_; ++y) {
        const std::uint8_t* pixel = row(y);
        std::uint8_t* out = mask.row(y);
        for (std::int32_t x = 0; x < width_; ++x, pixel += 3) out[x] = !isWhite(pixel);
    }
    return mask;
}

Raster Raster::part(const RECT& box) const {
    Raster result(widthOf(box), heightOf(box));
    for (std::int32_t y = 0; y < result.height_; ++y)
        std::memcpy(result.row(y), at(box.left, box.top + y), std::size_t{3} * result.width_);
    return result;
}

Raster Raster::scaledTo(std::int32_t width, std::int32_t height) const {
    return ScaledPicture(*this, width, height).part({0, 0, width, height});
}

ScaledPicture::ScaledPicture(const Raster& picture, std::int32_t width, std::int32_t height)
    : picture_(picture), width_(width), height_(height) {
    if (width == picture.width() && height == picture.height()) return;
    source_ = createPictureDc(picture.width(), picture.height());
    if (!source_) return;
    const platform::BITMAPINFO info = picture.info();
    platform::StretchDIBits(source_.dc(), 0, 0, picture.width(), picture.height(), 0, 0,
                            picture.width(), picture.height(), picture.bits().data(), &info,
                            platform::DIB_RGB_COLORS, platform::SRCCOPY);
}

Raster ScaledPicture::part(const RECT& box) {
    if (picture_.empty()) return {};
    if (width_ == picture_.width() && height_ == picture_.height()) return picture_.part(box);
    const std::int32_t width = widthOf(box), height = heightOf(box);
    // Parts that follow each other have the same size.
    if (width != partWidth_ || height > partHeight_) {
        part_ = createPictureDc(width, height);
        partWidth_ = width;
        partHeight_ = height;
        if (part_) platform::SetStretchBltMode(part_.dc(), platform::HALFTONE);
    }
    if (!part_ || !source_) return {};
    platform::StretchBlt(part_.dc(), -box.left, -box.top, width_, height_, source_.dc(), 0, 0,
                         picture_.width(), picture_.height(), platform::SRCCOPY);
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
    if (memory) platform::PatBlt(memory.dc(), 0, 0, width, height, platform::WHITENESS);
    return memory;
}

Raster readBitmap(MemoryDc& memory, std::int32_t width, std::int32_t height) {
    Raster picture(width, height);
    platform::BITMAPINFO info = picture.info();
    const platform::HBITMAP bitmap = memory.releaseFromDc();
    const int lines =
        platform::GetDIBits(memory.dc(), bitmap, 0, static_cast<std::uint32_t>(height),
                            picture.bits().data(), &info, platform::DIB_RGB_COLORS);
    memory.selectAgain();
    if (lines != height) throw std::bad_alloc();
    return picture;
}

Mask scaledMask(const Mask& mask, std::int32_t width, std::int32_t height, const RECT& part) {
    if (width == mask.width() && height == mask.height()) return mask.part(part);
    Mask result(widthOf(part), heightOf(part));
    if (mask.empty() || result.empty()) return result;
    // A pixel is set when any of those that it stands for is.
    const auto edge = [](std::int32_t i, std::int32_t from, std::int32_t to) {
        return static_cast<std::int32_t>(std::int64_t{i} * from / to);
    };
    for (std::int32_t y = part.top; y < part.bottom; ++y) {
        const std::int32_t top = edge(y, mask.height(), height);
        const std::int32_t bottom = std::max(edge(y + 1, mask.height(), height), top + 1);
        std::uint8_t* out = result.row(y - part.top);
        for (std::int32_t x = part.left; x < part.right; ++x, ++out) {
            const std::int32_t left = edge(x, mask.width(), width);
            const std::int32_t right = std::max(edge(x + 1, mask.width(), width), left + 1);
            for (std::int32_t row = top; row < bottom && !*out; ++row)
                *out = std::find(mask.row(row) + left, mask.row(row) + right, 1) !=
                       mask.row(row) + right;
        }
    }
    return result;
}

void smoothPixel3x3(Raster& to, const Raster& from, std::int32_t x, std::int32_t y,
                    std::int32_t weight) {
    std::int32_t sums[3] = {}, weights = 0;
    for (std::int32_t row = std::max(y - 1, 0); row <= std::min(y + 1, from.height() - 1); ++row)
        for (std::int32_t column = std::max(x - 1, 0); column <= std::min(x + 1, from.width() - 1);
             ++column) {
            const std::int32_t share = row == y && column == x ? weight : 1;
            const std::uint8_t* pixel = from.at(column, row);
            for (int i = 0; i < 3; ++i) sums[i] += share * pixel[i];
            weights += share;
        }
    if (weights == 0) return;
    for (int i = 0; i < 3; ++i) to.at(x, y)[i] = static_cast<std::uint8_t>(sums[i] / weights);
}

namespace {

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

constexpr std::array<EdgeRule, 256> kEdgeRules = [] {
    std::array<EdgeRule, 256> rules{};
    for (int surrounding = 0; surrounding < 256; ++surrounding) {
        EdgeRule& rule = rules[surrounding];
        std::array<int, 3> run{};
        rule.straight = isRun(surrounding, 4, run);
        if (!isRun(surrounding, 3, run)) continue;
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

void smoothMaskEdges(Raster& picture, const Mask& object) {
    const std::int32_t width = picture.width(), height = picture.height();
    const Raster before = picture;
    Mask straight(width, height);
    const auto forEachEdge = [&](auto&& use) {
        for (std::int32_t y = 0; y < height; ++y) {
            const std::uint8_t* line = object.row(y);
            const std::uint8_t* above = y > 0 ? object.row(y - 1) : nullptr;
            const std::uint8_t* below = y + 1 < height ? object.row(y + 1) : nullptr;
            for (std::int32_t x = 0; x < width; ++x) {
                if (line[x]) continue;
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
    forEachEdge([&](std::int32_t x, std::int32_t y, const EdgeRule& rule) {
        if (!rule.straight) return;
        straight.row(y)[x] = 1;
        smoothPixel3x3(picture, before, x, y, 2);
    });
    forEachEdge([&](std::int32_t x, std::int32_t y, const EdgeRule& rule) {
        const auto touches = [&](int flank) {
            return flank >= 0 && straight.has(x + kNeighbours[flank].x, y + kNeighbours[flank].y);
        };
        if (rule.corner || touches(rule.flanks[0]) || touches(rule.flanks[1]))
            smoothPixel3x3(picture, before, x, y, 4);
    });
}

}  // namespace ox
