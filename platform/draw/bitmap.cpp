/*
 * Moves pixels between canvases, bitmaps and the row formats that callers hand in or ask for.
 * Reading goes through encodeRow, which packs 32-bit pixels to 1, 4, 8, 24 or 32 bits, with a
 * Palette to find colour numbers for the small depths. Creating goes through a PixelBuffer that is
 * wrapped in a Bitmap and opened as a handle. Bad arguments give 0 or false.
 */
#include <algorithm>
#include <climits>
#include <cstring>

#include "platform/dib.h"
#include "platform/draw/ink.h"
#include "platform/page_sheet.h"
#include "platform/rect.h"

namespace platform::inline oxlayer {
namespace {

// Finds the nearest colour of a small table; pictures repeat colours, so the last answer is kept.
class Palette {
  public:
    explicit Palette(std::span<const std::uint32_t> colours) : colours_(colours) {}

    // The upper byte is dropped first, so the initial last_ of all ones matches no pixel and the
    // first call does search. Distance is the sum of the squared differences of the three
    // channels; on a tie the earlier colour stays, and an exact match ends the loop.
    std::uint8_t find(std::uint32_t pixel) {
        pixel &= 0xFFFFFF;
        if (pixel == last_) return found_;
        last_ = pixel;
        int best = INT_MAX;
        for (std::size_t i = 0; i < colours_.size() && best > 0; ++i) {
            int distance = 0;
            for (int shift = 0; shift < 24; shift += 8) {
                const int gap = static_cast<int>(pixel >> shift & 0xFF) -
                                static_cast<int>(colours_[i] >> shift & 0xFF);
                distance += gap * gap;
            }
            if (distance < best) {
                best = distance;
                found_ = static_cast<std::uint8_t>(i);
            }
        }
        return found_;
    }

  private:
    const std::span<const std::uint32_t> colours_;
    std::uint32_t last_ = ~0u;
    std::uint8_t found_ = 0;
};

// Black and white; the sixteen colours of old displays; these and a cube of 6 x 6 x 6 with greys.
std::vector<std::uint32_t> standardColours(int bitCount) {
    if (bitCount == 1) return {0x000000, 0xFFFFFF};
    std::vector<std::uint32_t> colours = {
        0x000000, 0x800000, 0x008000, 0x808000, 0x000080, 0x800080, 0x008080, 0x808080,
        0xC0C0C0, 0xFF0000, 0x00FF00, 0xFFFF00, 0x0000FF, 0xFF00FF, 0x00FFFF, 0xFFFFFF};
    if (bitCount == 4) return colours;
    for (std::uint32_t r = 0; r < 6; ++r)
        for (std::uint32_t g = 0; g < 6; ++g)
            for (std::uint32_t b = 0; b < 6; ++b)
                colours.push_back(51 * r << 16 | 51 * g << 8 | 51 * b);
    // 16 colours and 216 of the cube make 232; 24 greys from 0x0A0A0A to 0xF0F0F0 fill the table
    // to 256.
    for (std::uint32_t grey = 1; colours.size() < 256; ++grey)
        colours.push_back(grey * 10 * 0x010101);
    return colours;
}

void encodeRow(const std::uint32_t* from, int width, int bitCount, Palette& palette,
               std::uint8_t* to) {
    switch (bitCount) {
        case 1:
        case 4: {
            const int perByte = 8 / bitCount;
            // The first pixel goes into the highest bits: at 4 bits x = 0 is shifted by 4 and x =
            // 1 by 0. Bits are only added, so the row has to be zero beforehand.
            for (int x = 0; x < width; ++x)
                to[x / perByte] |= palette.find(from[x]) << (8 - bitCount * (x % perByte + 1));
            break;
        }
        case 8:
            for (int x = 0; x < width; ++x) to[x] = palette.find(from[x]);
            break;
        case 24: {
            // Whole pages are read like this: the fourth byte of each pixel goes under the next.
            int x = 0;
            for (; x + 1 < width; ++x, to += 3) std::memcpy(to, from + x, 4);
            // The last pixel is copied with three bytes, as a fourth could lie behind the end of
            // the buffer.
            if (x < width) std::memcpy(to, from + x, 3);
            break;
        }
        default:
            for (int x = 0; x < width; ++x) {
                const std::uint32_t pixel = from[x] & 0xFFFFFF;
                std::memcpy(to + std::size_t{4} * x, &pixel, 4);
            }
    }
}

}  // namespace

bool readPage(HDC dc, const RECT& part, std::uint8_t* bits) {
    const auto context = findDc(dc);
    const PixelView pixels = context ? context->canvas->pixelsOf(part) : PixelView{};
    if (!pixels.data) return false;
    // The part may reach beyond the page. What lies outside is not written, so the caller's bytes
    // remain there, and a part wholly outside still counts as read.
    const RECT seen = intersection(part, pixels.box());
    if (isEmpty(seen)) return true;
    // Rows are as long as the whole part needs, rounded up to 4 bytes: 5 pixels take 16. With
    // part.left at -10 and the page starting at 0, writing begins 30 bytes into a row.
    const std::ptrdiff_t rowBytes = (std::ptrdiff_t{3} * widthOf(part) + 3) / 4 * 4;
    // Empty, because 24-bit rows look up no colours.
    Palette none({});
    for (int y = seen.top; y < seen.bottom; ++y)
        encodeRow(pixels.row(y) + seen.left, widthOf(seen), 24, none,
                  bits + rowBytes * (y - part.top) + std::ptrdiff_t{3} * (seen.left - part.left));
    return true;
}

HBITMAP CreateCompatibleBitmap(HDC dc, int width, int height) {
    const auto context = findDc(dc);
    if (!context) return 0;
    // Monochrome when the pixels behind the canvas are.
    auto pixels = PixelBuffer::create(width, height, context->canvas->paintedPixels().monochrome);
    return pixels ? openObject(std::make_shared<Bitmap>(std::move(pixels))) : 0;
}

HBITMAP CreateBitmap(int width, int height, std::uint32_t planes, std::uint32_t bitCount,
                     const void* bits) {
    if (planes != 1 || (bitCount != 1 && bitCount != 24 && bitCount != 32)) return 0;
    auto pixels = PixelBuffer::create(width, height, bitCount == 1);
    if (!pixels) return 0;
    if (bits) {
        DibLayout rows;
        rows.bitCount = static_cast<int>(bitCount);
        // Entry 0 is already black, so a set bit of a 1-bit bitmap is white.
        rows.colours[1] = 0xFFFFFF;
        rows.masks = {0xFF0000, 0x00FF00, 0x0000FF};
        // Rows are padded to 2 bytes here, not to 4 as in a DIB: 10 pixels of 1 bit take 2 bytes.
        const std::size_t rowBytes = (std::size_t{bitCount} * width + 15) / 16 * 2;
        for (int y = 0; y < height; ++y)
            decodeDibRow(rows, static_cast<const std::byte*>(bits) + rowBytes * y, 0, width,
                         pixels->view.row(y));
    }
    return openObject(std::make_shared<Bitmap>(std::move(pixels)));
}

int GetDIBits(HDC dc, HBITMAP bitmap, std::uint32_t start, std::uint32_t lines, void* bits,
              BITMAPINFO* info, std::uint32_t usage) {
    const auto source = findHandle<Bitmap>(bitmap);
    if (!findDc(dc) || !source || !info || usage != DIB_RGB_COLORS) return 0;
    const PixelView& from = source->pixels->view;
    BITMAPINFOHEADER& header = info->bmiHeader;
    if (header.biSize < sizeof header) return 0;
    // A call without bits and with a depth of 0 asks for the format. The header is filled from the
    // bitmap, and the code below goes on to add the sizes and the colour table.
    if (!bits && header.biBitCount == 0) {
        const auto size = header.biSize;
        header = {};
        header.biSize = size;
        header.biWidth = from.width;
        header.biHeight = from.height;
        header.biBitCount = from.monochrome ? 1 : 32;
    }
    const int depth = header.biBitCount;
    const bool known = depth == 1 || depth == 4 || depth == 8 || depth == 24 || depth == 32;
    const std::int64_t height = std::abs(std::int64_t{header.biHeight});
    if (!known || header.biCompression != BI_RGB || header.biWidth <= 0 || height == 0) return 0;
    const std::uint64_t rowBytes = (std::uint64_t{1} * header.biWidth * depth + 31) / 32 * 4;
    // The image size has to fit the 32-bit field of the header.
    if (rowBytes * height > UINT32_MAX) return 0;
    header.biPlanes = 1;
    header.biSizeImage = static_cast<std::uint32_t>(rowBytes * height);

    std::vector<std::uint32_t> colours;
    // The table is written behind the header even when no bits are asked for, so info needs room
    // for 2, 16 or 256 entries. A used count of 0 stands for the full table.
    if (depth <= 8) {
        colours = standardColours(depth);
        header.biClrUsed = header.biClrImportant = 0;
        std::memcpy(reinterpret_cast<std::byte*>(info) + header.biSize, colours.data(),
                    colours.size() * 4);
    }
    if (!bits) return static_cast<int>(std::min<std::int64_t>(height, from.height));

    const bool topDown = header.biHeight < 0;
    // A header wider than the bitmap gets zeros at the right, a narrower one cuts the row.
    const int width = std::min(header.biWidth, from.width);
    // One palette serves all rows, so the last colour found carries over from row to row.
    Palette palette(colours);
    int done = 0;
    for (; done < static_cast<std::int64_t>(lines); ++done) {
        const std::int64_t stored = std::int64_t{start} + done;
        if (stored >= std::min<std::int64_t>(height, from.height)) break;
        auto* to = static_cast<std::uint8_t*>(bits) + rowBytes * done;
        // Bytes that whole pixels will overwrite need no clearing. Below 24 bits the entire row is
        // cleared, because encodeRow adds bits to what is there.
        const std::size_t whole = depth < 24 ? 0 : std::size_t{1} * width * depth / 8;
        std::memset(to + whole, 0, rowBytes - whole);
        // Stored rows run upwards unless the height is negative: in a bitmap of 10 rows, stored
        // row 0 is then y = 9, and y = 0 when top-down.
        const auto y = static_cast<int>(topDown ? stored : from.height - 1 - stored);
        encodeRow(from.row(y), width, depth, palette, to);
    }
    return done;
}

}  // namespace platform::inline oxlayer
