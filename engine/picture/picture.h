// Picture files as device-independent bitmaps. The files come from outside: whatever they hold, a
// decoder ends with a picture or with a failure, within the memory that kMostPictureBytes allows.
#pragma once

#include <array>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "engine/pdf/dib.h"
#include "platform/gdi.h"
#include "platform/jpeg_data.h"

namespace ox {

// The rows of a picture, which may be there twice, and the 4 bytes that drawing takes for each
// pixel: enough for A3 in colour and A1 in black and white at 600 dpi.
constexpr std::int64_t kMostPictureBytes = 1'200'000'000;
bool isDrawableSize(std::int64_t width, std::int64_t height, int bitCount);

struct PictureSize {
    std::int32_t width = 0;
    std::int32_t height = 0;
};

// Header and colours as the platform reads them. The lowest row comes first: the height is always
// above 0.
struct PictureInfo {
    platform::BITMAPINFOHEADER header;
    std::array<platform::RGBQUAD, 256> colours{};
};

class Picture : public PictureInfo {
  public:
    // False when the picture is too large or has no pixels.
    bool setSize(std::int64_t width, std::int64_t height, int bitCount);
    // Makes room for the rows, all zero. False when there is none. Decoders that need more for a
    // while may ask for up to 32 bits a pixel.
    bool makeRows(int workBitCount = 0);
    bool create(std::int64_t width, std::int64_t height, int bitCount, int workBitCount = 0) {
        return setSize(width, height, bitCount) && makeRows(workBitCount);
    }
    // Takes rows that lie in memory already, which must outlive the picture.
    void setBits(std::span<const std::uint8_t> bits) { bits_ = bits; }

    PictureSize size() const { return {header.biWidth, header.biHeight}; }
    std::int64_t stride() const { return stride_; }
    // From the top; only of a picture that was created here.
    std::uint8_t* row(std::int32_t y) {
        return memory_.get() + stride_ * (header.biHeight - 1 - y);
    }
    const std::uint8_t* row(std::int32_t y) const { return const_cast<Picture*>(this)->row(y); }
    std::uint8_t* memory() { return memory_.get(); }
    std::span<const std::uint8_t> bits() const { return bits_; }
    void setGreys(bool whiteIsZero = false);  // an even ramp for the picture's depth

    // Takes the data of a picture whose size, which is theirs, was set; it is turned upright then.
    // The scans must outlive the picture.
    void setJpeg(std::vector<std::uint8_t> head, std::span<const std::uint8_t> scans,
                 platform::PictureTurn turn);
    platform::JpegData jpeg() const;

    const platform::BITMAPINFO* info() const {
        return reinterpret_cast<const platform::BITMAPINFO*>(&header);
    }
    Dib dib() const;

    // Of a picture that names transparent colours: a bit for each pixel, set where more than a trace
    // of it is seen, rows from the top padded to 16 bits. Else empty.
    std::vector<std::uint8_t> opaqueMask;

  private:
    struct Free {
        void operator()(std::uint8_t* memory) const { std::free(memory); }
    };
    std::int64_t stride_ = 0;
    std::unique_ptr<std::uint8_t[], Free> memory_;
    std::span<const std::uint8_t> bits_;
    std::vector<std::uint8_t> jpegHead_;
    std::span<const std::uint8_t> jpegScans_;
    platform::PictureTurn jpegTurn_;
};

enum class DecodeResult {
    kOk,
    kNotThisFormat,
    kShortHeader,  // or colour table; this, kShortBits and kBadOffset only of bitmaps
    kShortBits,
    kBadOffset,
    kTooLarge,
    kDamaged,
};

// Uncompressed pictures keep pointing into the file.
DecodeResult decodeBmp(std::span<const std::uint8_t> file, Picture&);
// One that ends early or is damaged is shown as far as it goes.
DecodeResult decodeJpeg(std::span<const std::uint8_t> file, Picture&);
// What takeJpeg has taken, each side by 1, 2, 4 or 8 shorter, in a fraction of the time. It never
// fails but for want of memory: a document shows the picture, too.
template <unsigned share>
DecodeResult decodeJpegPart(std::span<const std::uint8_t> file, Picture&);
// For documents and printers, which show the data by themselves: a picture whose colours all of
// them take as decodeJpeg does, and whose markers are whole, has these and no rows. It points into
// the file.
DecodeResult takeJpeg(std::span<const std::uint8_t> file, Picture&);
DecodeResult decodePng(std::span<const std::uint8_t> file, Picture&);
// The first page.
DecodeResult decodeTiff(std::span<const std::uint8_t> file, Picture&);

std::optional<PictureSize> jpegSize(std::span<const std::uint8_t> file);
std::optional<PictureSize> pngSize(std::span<const std::uint8_t> file);
// Whether decodePng takes it, by the checksums that a PNG has of its parts: in a tenth of the time,
// and without room for its pixels.
bool isWholePng(std::span<const std::uint8_t> file);
std::optional<PictureSize> tiffSize(std::span<const std::uint8_t> file);

// Nothing when the file cannot be opened or is larger than any picture.
std::optional<std::vector<std::uint8_t>> readPictureFile(std::string_view path);

// Pixel size of a picture file; 0 by 0 after a failure. 0, -2 when it cannot be opened, -3 when it
// is not readable in that format. A TIFF file gives -3 for both.
std::int32_t getJpegSize(std::string_view path, std::int32_t& width, std::int32_t& height);
std::int32_t getPngSize(std::string_view path, std::int32_t& width, std::int32_t& height);
std::int32_t getTiffSize(std::string_view path, std::int32_t& width, std::int32_t& height);

// How a picture is to fill a rectangle of device pixels.
struct PictureFit {
    std::int32_t zoom = 100;      // percent
    std::int32_t deviceDpi = 96;  // of the device
    std::int32_t pictureDpi = 0;  // natural size at this resolution, whatever the rectangle
    std::int32_t x = 0;
    std::int32_t y = 0;
    std::int32_t width = 0;
    std::int32_t height = 0;
    // Else the proportions are kept and the picture is centred. Fixed pictures of a form always
    // fill their box; for all others the program chooses by SetLongKey::kPictureFit.
    bool fillsBox = true;
};
struct PicturePlace {
    std::int32_t x = 0;
    std::int32_t y = 0;
    std::int32_t width = 0;
    std::int32_t height = 0;
};
PicturePlace fitPicture(const PictureFit&, PictureSize);

}  // namespace ox
