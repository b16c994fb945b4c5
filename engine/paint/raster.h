// Pictures and masks that effects are made in, and the work on their pixels.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/output/memory_dc.h"
#include "platform/gdi.h"

namespace ox {

// A set of pixels. Positions outside are not in it.
class Mask {
  public:
    Mask() = default;
    Mask(std::int32_t width, std::int32_t height)
        : width_(width), height_(height), bytes_(std::size_t(width) * height) {}

    static Mask full(std::int32_t width, std::int32_t height) {
        Mask mask(width, height);
        mask.bytes_.assign(mask.bytes_.size(), 1);
        return mask;
    }

    std::int32_t width() const { return width_; }
    std::int32_t height() const { return height_; }
    bool empty() const { return bytes_.empty(); }
    std::uint8_t* row(std::int32_t y) { return &bytes_[std::size_t(width_) * y]; }
    const std::uint8_t* row(std::int32_t y) const { return &bytes_[std::size_t(width_) * y]; }
    // The first column from x on that is in it, or is not; else the width.
    std::int32_t next(std::int32_t x, std::int32_t y, bool isIn) const;
    bool has(std::int32_t x, std::int32_t y) const {
        return x >= 0 && y >= 0 && x < width_ && y < height_ && row(y)[x];
    }
    // The smallest rectangle around it, empty when nothing is set.
    platform::RECT bounds() const;
    Mask part(const platform::RECT&) const;
    bool operator==(const Mask&) const = default;

  private:
    std::int32_t width_ = 0;
    std::int32_t height_ = 0;
    std::vector<std::uint8_t> bytes_;  // 0 or 1
};

// 24 bits a pixel (blue, green, red), the top row first, rows padded to four bytes: the format that
// bitmaps are read and written in. White is "nothing" wherever a picture is laid over the page.
class Raster {
  public:
    Raster() = default;
    Raster(std::int32_t width, std::int32_t height);  // white

    std::int32_t width() const { return width_; }
    std::int32_t height() const { return height_; }
    bool empty() const { return bits_.empty(); }
    std::uint8_t* row(std::int32_t y) { return &bits_[stride_ * y]; }
    const std::uint8_t* row(std::int32_t y) const { return &bits_[stride_ * y]; }
    std::uint8_t* at(std::int32_t x, std::int32_t y) { return row(y) + std::size_t{3} * x; }
    const std::uint8_t* at(std::int32_t x, std::int32_t y) const {
        return row(y) + std::size_t{3} * x;
    }
    std::span<std::uint8_t> bits() { return bits_; }
    std::span<const std::uint8_t> bits() const { return bits_; }
    platform::BITMAPINFO info() const;

    Mask ink() const;  // what is not white
    platform::RECT inkBounds() const;
    Raster part(const platform::RECT&) const;
    bool operator==(const Raster&) const = default;

  private:
    std::int32_t width_ = 0;
    std::int32_t height_ = 0;
    std::size_t stride_ = 0;
    std::vector<std::uint8_t> bits_;
};

constexpr bool isWhite(const std::uint8_t* pixel) {
    return (pixel[0] & pixel[1] & pixel[2]) == 0xFF;
}

// A memory bitmap in full colour, whatever the device can show. Empty when it is too large.
MemoryDc createPictureDc(std::int32_t width, std::int32_t height);
MemoryDc createWhiteDc(std::int32_t width, std::int32_t height);
// The bitmap stays in the device context. Empty on failure.
Raster readBitmap(MemoryDc&, std::int32_t width, std::int32_t height);

// A picture in another size, of which parts are made where they are needed. The picture must
// outlive it.
class ScaledPicture {
  public:
    ScaledPicture(const Raster& picture, std::int32_t width, std::int32_t height)
        : picture_(picture), width_(width), height_(height) {}
    Raster part(const platform::RECT&);  // empty on failure

  private:
    const Raster& picture_;
    std::int32_t width_;
    std::int32_t height_;
    MemoryDc part_;
    std::int32_t partWidth_ = 0;
    std::int32_t partHeight_ = 0;
};

// A part of the mask in another size.
Mask scaledMask(const Mask&, std::int32_t width, std::int32_t height, const platform::RECT& part);

// The mean of a pixel and its neighbours inside the picture, the pixel itself counted `weight`
// times. Writes to `to`, reads `from`.
void smoothPixel3x3(Raster& to, const Raster& from, std::int32_t x, std::int32_t y,
                    std::int32_t weight);
// Softens the steps along the outline of an object that was copied into a picture.
void smoothMaskEdges(Raster&, const Mask& object);

}  // namespace ox
