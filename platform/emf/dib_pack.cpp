/*
 * Packs 32-bit pixels into a bitmap of 1, 8 or 24 bits. A first pass over the pixels gathers the
 * distinct colours in a hash table and gives up at the 257th; the outcome fixes the depth, the row
 * length and the colour table. A second pass writes the rows from the bottom up, looking each
 * colour up in the same table. The fourth byte of a pixel counts in neither pass.
 */
#include "platform/emf/dib_pack.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace platform::inline oxlayer {

namespace {

// Up to 256 colours with their indexes, found by hashing.
class ColourTable {
  public:
    // False when there is no room for another colour.
    bool add(std::uint32_t colour) {
        const std::size_t at = find(colour);
        if (used_[at]) return true;
        if (colours.size() == 256) return false;
        used_[at] = true;
        keys_[at] = colour;
        indexes_[at] = static_cast<std::uint8_t>(colours.size());
        colours.push_back(colour);
        return true;
    }
    std::uint8_t indexOf(std::uint32_t colour) const { return indexes_[find(colour)]; }

    std::vector<std::uint32_t> colours;

  private:
    static constexpr std::size_t kSize = 1024;
    std::size_t find(std::uint32_t colour) const {
        // The shift leaves the top ten bits, 0 to 1023, which is just the range of kSize. At most
        // 256 slots are ever used, so the probing always meets a free one and ends.
        std::size_t at = (colour * 0x9E3779B1u) >> 22;
        while (used_[at] && keys_[at] != colour) at = (at + 1) % kSize;
        return at;
    }
    std::uint32_t keys_[kSize] = {};
    std::uint8_t indexes_[kSize] = {};
    bool used_[kSize] = {};
};

bool collect(const PixelView& pixels, ColourTable& table) {
    // No masked colour can equal this, so the first pixel is always added. Runs of one colour then
    // skip the lookup.
    std::uint32_t last = ~0u;
    for (int y = 0; y < pixels.height; ++y)
        for (const std::uint32_t* p = pixels.row(y); p < pixels.row(y) + pixels.width; ++p) {
            const std::uint32_t colour = *p & 0xFFFFFF;
            if (colour != last && !table.add(colour)) return false;
            last = colour;
        }
    return true;
}

}  // namespace

PackedDib packDib(const PixelView& pixels) {
    ColourTable table;
    const bool indexed = collect(pixels, table);
    BITMAPINFOHEADER header;
    header.biWidth = pixels.width;
    header.biHeight = pixels.height;
    header.biBitCount = !indexed ? 24 : table.colours.size() <= 2 ? 1 : 8;
    // Rows are filled up to whole groups of four bytes: 10 pixels of 24 bits are 240 bits, (240 +
    // 31) / 32 = 8 groups, 32 bytes.
    const std::size_t stride =
        (static_cast<std::size_t>(pixels.width) * header.biBitCount + 31) / 32 * 4;
    header.biSizeImage = static_cast<std::uint32_t>(stride * pixels.height);
    if (indexed) {
        header.biClrUsed = static_cast<std::uint32_t>(table.colours.size());
        if (header.biBitCount == 1) header.biClrUsed = 2;
    }

    PackedDib dib;
    dib.info.assign(reinterpret_cast<const char*>(&header), sizeof header);
    if (indexed) {
        // A picture of a single colour gets white as its second entry, since one bit per pixel
        // needs two.
        table.colours.resize(header.biClrUsed, 0xFFFFFF);
        dib.info.append(reinterpret_cast<const char*>(table.colours.data()), 4 * header.biClrUsed);
    }
    dib.bits.resize(stride * pixels.height);
    for (int y = 0; y < pixels.height; ++y) {
        const std::uint32_t* in = pixels.row(pixels.height - 1 - y);
        char* out = dib.bits.data() + stride * y;
        for (int x = 0; x < pixels.width; ++x) {
            if (header.biBitCount == 24) {
                std::memcpy(out + 3 * x, in + x, 3);
            } else {
                const std::uint8_t index = table.indexOf(in[x] & 0xFFFFFF);
                if (header.biBitCount == 8)
                    out[x] = static_cast<char>(index);
                else if (index)
                    out[x / 8] = static_cast<char>(out[x / 8] | 0x80 >> x % 8);
            }
        }
    }
    return dib;
}

}  // namespace platform::inline oxlayer
