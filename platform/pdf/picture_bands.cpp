/*
 * Packs the rows of a picture in the smallest of three forms that suits them. Pure black and white
 * becomes one band of single bits. Otherwise rows are gathered into a band as long as 256 colours
 * suffice, and if that band stays too low, its rows are stored as full RGB instead. A row may be
 * asked for several times, so the source must give the same pixels again.
 */
#include "platform/pdf/picture_bands.h"

#include <algorithm>
#include <cstdint>
#include <span>
#include <unordered_map>

#include "platform/pdf/put.h"

namespace platform::inline oxlayer {

namespace {

constexpr std::uint32_t kRgb = 0xFFFFFF;

using Row = std::span<const std::uint32_t>;

bool isBlackAndWhite(int width, int height, const PictureRows& rows) {
    for (int y = 0; y < height; ++y) {
        // Comparing each bit with its neighbour finds any colour whose 24 bits are not all alike,
        // which leaves 000000 and FFFFFF. The mask stops one bit short, so the highest byte has no
        // say.
        std::uint32_t others = 0;
        for (const std::uint32_t pixel : Row(rows(y), static_cast<std::size_t>(width)))
            others |= (pixel ^ pixel >> 1) & (kRgb >> 1);
        if (others) return false;
    }
    return true;
}

// Rows as numbers of at most 256 colours, with runs and single pixels as RunLengthDecode takes
// them.
class ColourRuns {
  public:
    // False when there are too many colours; nothing of the row is added then.
    bool add(Row row) {
        constexpr std::size_t kLongest = 128, kMostColours = 256;
        const std::size_t before = data_.size();
        // It points just behind the count, so 0 can mean that there is none. It starts anew with
        // each row, so a refused row leaves the counts of earlier rows untouched.
        std::size_t single = 0;  // the place of their count, if the last ones were such
        for (std::size_t x = 0, end; x < row.size(); x = end) {
            const std::uint32_t colour = row[x] & kRgb;
            for (end = x + 1; end < row.size() && (row[end] & kRgb) == colour;) ++end;
            const auto [entry, isNew] =
                numbers_.try_emplace(colour, static_cast<std::uint8_t>(numbers_.size()));
            if (numbers_.size() > kMostColours) {
                // The refused colour has not reached colours_ yet, so table and numbers still
                // agree. Colours that came earlier in this row stay in the table unused.
                data_.resize(before);
                numbers_.erase(entry);
                return false;
            }
            if (isNew)
                for (const int shift : {16, 8, 0}) colours_ += static_cast<char>(colour >> shift);
            const char number = static_cast<char>(entry->second);
            if (end == x + 1) {
                // A count of n announces n + 1 pixels: singles 5, 6 and 7 are stored as 2 5 6 7.
                // At 127 the group is full and a new one begins.
                if (single && static_cast<std::uint8_t>(data_[single - 1]) + 1u < kLongest) {
                    ++data_[single - 1];
                } else {
                    data_ += '\0';
                    single = data_.size();
                }
                data_ += number;
                continue;
            }
            // A run ends the group of singles; later ones need a count of their own behind it.
            single = 0;
            // A run of 200 becomes 128 and 72, with length bytes 129 and 185. One of 129 leaves a
            // single pixel, stored with count 0.
            for (std::size_t rest = end - x; rest > 0;) {
                const std::size_t length = std::min(rest, kLongest);
                // A run of one is a single pixel.
                data_ += static_cast<char>(length == 1 ? 0 : 257 - length);
                data_ += number;
                rest -= length;
            }
        }
        return true;
    }

    void finish(PictureBand& band, const Deflate& deflate) {
        constexpr char kEndOfData = '\x80';
        // The dictionary wants the highest number, not how many there are. At least one row must
        // have been added, or this would wrap around.
        put(band.entries, "/BitsPerComponent 8\r\n/ColorSpace [/Indexed /DeviceRGB ",
            numbers_.size() - 1, " <", hexDigits(colours_),
            ">]\r\n/Filter [/FlateDecode /RunLengthDecode]\r\n");
        band.data = deflate(data_ + kEndOfData);
    }

  private:
    std::unordered_map<std::uint32_t, std::uint8_t> numbers_;
    std::string colours_;
    std::string data_;
};

// Each row as what it differs by from the one above.
void putColours(PictureBand& band, int width, const PictureRows& rows, const Deflate& deflate) {
    constexpr char kUp = 2;
    const std::size_t rowBytes = std::size_t{3} * static_cast<std::size_t>(width);
    // Filled with the filter's number, as a byte with it leads each row; the loop steps over that
    // byte and overwrites the rest.
    std::string data((rowBytes + 1) * static_cast<std::size_t>(band.height), kUp);
    // Zeros stand for the row above the first. Each band starts with them again, as it is decoded
    // by itself.
    std::vector<std::uint8_t> above(rowBytes);
    char* to = data.data();
    for (int y = band.top; y < band.top + band.height; ++y) {
        ++to;
        auto last = above.begin();
        for (const std::uint32_t pixel : Row(rows(y), static_cast<std::size_t>(width)))
            for (const int shift : {16, 8, 0}) {
                // Differences wrap at 256: 7 below 10 is stored as 253, and the reader's addition
                // gives 7 again.
                const auto value = static_cast<std::uint8_t>(pixel >> shift);
                *to++ = static_cast<char>(value - *last);
                *last++ = value;
            }
    }
    put(band.entries,
        "/BitsPerComponent 8\r\n/ColorSpace /DeviceRGB\r\n/Filter /FlateDecode\r\n"
        "/DecodeParms << /Predictor 12 /Colors 3 /Columns ",
        width, " >>\r\n");
    band.data = deflate(data);
}

}  // namespace

std::string packedBits(int width, int top, int height, const PictureRows& rows) {
    std::string bits;
    for (int y = top; y < top + height; ++y)
        for (Row row(rows(y), static_cast<std::size_t>(width)); !row.empty();) {
            // The lowest bit of a pixel counts, so white gives 1. Each row starts on a new byte:
            // 10 pixels take two, with the last six bits 0.
            unsigned byte = 0;
            for (std::size_t i = 0; i < 8; ++i)
                byte = byte << 1 | (i < row.size() ? row[i] & 1 : 0);
            bits += static_cast<char>(byte);
            row = row.subspan(std::min<std::size_t>(row.size(), 8));
        }
    return bits;
}

std::vector<PictureBand> bandsOf(int width, int height, const PictureRows& rows, bool isWhole,
                                 const Deflate& deflate) {
    if (isBlackAndWhite(width, height, rows))
        return {{0, height,
                 "/BitsPerComponent 1\r\n/ColorSpace /DeviceGray\r\n/Filter /FlateDecode\r\n",
                 deflate(packedBits(width, 0, height, rows))}};
    // Readers that show a page small place each band on whole pixels, so they are high.
    const int leastRows = isWhole ? height : 64;
    constexpr int kMostBytes = 16 << 20;
    std::vector<PictureBand> bands;
    // Steps by the height of the band just made, which is at least one row, so the loop comes to
    // an end.
    for (int top = 0; top < height; top += bands.back().height) {
        PictureBand& band = bands.emplace_back();
        band.top = top;
        // New for each band, so a picture with many colours in all can still be stored by tables
        // if its parts have few.
        ColourRuns runs;
        while (top + band.height < height &&
               runs.add({rows(top + band.height), static_cast<std::size_t>(width)}))
            ++band.height;
        // With 300 rows left, a band of 63 is given up for RGB. With 40 left, 40 are enough. A
        // whole picture must fit one table from top to bottom.
        if (band.height >= std::min(leastRows, height - top)) {
            runs.finish(band, deflate);
            continue;
        }
        // Starts again at the same top row. At a width of 1000 the limit allows 5592 rows, so 8000
        // are split into 5592 and 2408, unless the picture must stay whole.
        band.height = std::min(height - top, std::max(leastRows, kMostBytes / (3 * width)));
        putColours(band, width, rows, deflate);
    }
    return bands;
}

}  // namespace platform::inline oxlayer
