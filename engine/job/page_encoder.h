// Encodes page pictures in memory. The input is a 24-bit bitmap as GetDIBits gives it: rows from
// the bottom of the page to the top, each padded to four bytes, pixels as blue, green and red.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

namespace ox {

struct PagePixels {
    std::int32_t width = 0;
    std::int32_t height = 0;
    std::span<const std::uint8_t> bits;

    // From the top.
    const std::uint8_t* row(std::int32_t y) const;
};

// Empty on failure. The quality is 1 to 100.
std::vector<std::uint8_t> encodeJpeg(const PagePixels& page, std::int32_t quality,
                                     bool progressive);
std::vector<std::uint8_t> encodePng(const PagePixels& page);
std::vector<std::uint8_t> encodeBmp(const PagePixels& page);

// A TIFF that grows page by page.
class PageTiff {
  public:
    struct Options {
        bool colour = true;  // else one grey byte for each pixel
        bool compress = true;
        double dpi = 96;  // fax gateways go by it
    };

    PageTiff();
    ~PageTiff();
    PageTiff(const PageTiff&) = delete;
    PageTiff& operator=(const PageTiff&) = delete;

    // False when the page or one before it could not be written.
    bool add(const PagePixels& page, Options options);
    // The whole file; nothing can be added afterwards. Empty when there is no page.
    std::vector<std::uint8_t> finish();

  private:
    struct State;
    bool setTags(const PagePixels& page, Options options);
    bool writeRows(const PagePixels& page, Options options);

    std::unique_ptr<State> state_;
};

// A picture for trying out the encoder: 400 x 320, magenta with red bands at the sides and green
// ones above and below. False when the file cannot be written.
bool saveTestPicture(std::string_view path);

}  // namespace ox
