/*
 * Packs rows of pixels into a zlib stream with as few bits a pixel as they allow, and can wrap
 * that as a PNG. pack() tries black and white, then greys, then colours: the put function of the
 * depth writes each row into the deflater's buffer, and the first row that does not fit starts the
 * picture over at the next depth. So rows may be asked for more than once, from the top.
 */
#include "platform/pdf/packed_picture.h"

#include <endian.h>
#include <libdeflate.h>

#include <algorithm>
#include <cstring>
#include <optional>
#include <span>
#include <string_view>

#include "platform/pdf/row_deflater.h"
#include "platform/png.h"

namespace platform::inline oxlayer {

namespace {

using Bytes = std::vector<std::uint8_t>;
using Row = std::span<const std::uint32_t>;

// Each is false for a row with pixels that it has no bits for.
bool putBlackAndWhite(Row row, std::uint8_t* to) {
    // Bit i of pixel ^ pixel >> 1 tells whether bits i and i + 1 differ, so the lowest 23 are all
    // 0 just for 0x000000 and 0xFFFFFF. The top byte is masked away.
    std::uint32_t others = 0;
    for (const std::uint32_t pixel : row) others |= (pixel ^ pixel >> 1) & 0x7FFFFF;
    for (; !row.empty(); row = row.subspan(std::min<std::size_t>(row.size(), 8))) {
        unsigned byte = 0;
        // The first pixel takes the highest bit, and a short last byte is filled up with 0: white,
        // black, white gives 0xA0.
        for (std::size_t i = 0; i < 8; ++i) byte = byte << 1 | (i < row.size() ? row[i] & 1 : 0);
        *to++ = static_cast<std::uint8_t>(byte);
    }
    return others == 0;
}

bool putGreys(Row row, std::uint8_t* __restrict to) {
    std::uint32_t others = 0;
    for (const std::uint32_t pixel : row) {
        // Compares blue with green and green with red, in the low 16 bits.
        others |= pixel ^ pixel >> 8;
        *to++ = static_cast<std::uint8_t>(pixel);
    }
    return (others & 0xFFFF) == 0;
}

bool putColours(Row row, std::uint8_t* to) {
#pragma GCC unroll 8
    for (const std::uint32_t pixel : row) {
        // Shifted and stored high byte first, 0x00112233 becomes 11 22 33 00. Four bytes are
        // written but the next pixel starts after three, so the buffer needs a byte to spare
        // behind the row.
        const std::uint32_t redFirst = htobe32(pixel << 8);
        std::memcpy(to, &redFirst, sizeof redFirst);
        to += 3;
    }
    return true;
}

void addNumber(Bytes& bytes, std::size_t number) {
    for (int shift = 24; shift >= 0; shift -= 8)
        bytes.push_back(static_cast<std::uint8_t>(number >> shift));
}

// What the pixels need shows only on the way, mostly at once. Rows of a PNG begin with a 0 for "not
// filtered"; nothing comes of those that pack badly so, as a photograph's do.
std::optional<PackedPicture> pack(int width, int height, const PictureRows& rows, bool forPng) {
    struct Depth {
        int colours, bits;
        bool (*put)(Row, std::uint8_t*);
    };
    constexpr Depth kDepths[] = {{1, 1, putBlackAndWhite}, {1, 8, putGreys}, {3, 8, putColours}};
    const auto count = static_cast<std::size_t>(width);
    const std::size_t lead = forPng;
    // Needs no end condition, as putColours takes every row.
    for (const Depth* depth = kDepths;; ++depth) {
        PackedPicture picture{width, height, depth->colours, depth->bits,
                              Bytes(std::begin(kEmptyStart), std::end(kEmptyStart))};
        RowDeflater deflater(lead + (count * depth->colours * depth->bits + 7) / 8, depth->colours,
                             picture.bytes);
        int y = 0;
        while (y < height &&
               depth->put({rows(y), count}, std::fill_n(deflater.nextRow(), lead, 0))) {
            constexpr std::size_t kFewBytes = 1 << 16, kPixelsInByte = 4;
            // Counts the rows before this one: at a width of 1000 and y = 400 the limit is 65536 +
            // 100000 bytes.
            if (forPng && picture.bytes.size() > kFewBytes + count * y / kPixelsInByte) return {};
            ++y;
        }
        if (y < height) continue;
        addNumber(picture.bytes, deflater.finish());
        return picture;
    }
}

void addChunk(Bytes& file, std::string_view name, const Bytes& data) {
    addNumber(file, data.size());
    // The checksum covers name and data, but not the length before them.
    const std::size_t start = file.size();
    file.insert(file.end(), name.begin(), name.end());
    file.insert(file.end(), data.begin(), data.end());
    addNumber(file, libdeflate_crc32(0, &file[start], file.size() - start));
}

}  // namespace

PackedPicture packPicture(int width, int height, const PictureRows& rows) {
    // pack() gives up only for a PNG, so there is a picture here.
    return *pack(width, height, rows, false);
}

Bytes packPng(int width, int height, const PictureRows& rows) {
    const std::optional<PackedPicture> picture = pack(width, height, rows, true);
    if (!picture)
        return encodePng(width, height, PngPixel::BlueGreenRedUnused, kPngLevel,
                         [&](int y) { return reinterpret_cast<const std::uint8_t*>(rows(y)); });
    constexpr std::uint8_t kGrey = 0, kColour = 2;
    Bytes head;
    addNumber(head, static_cast<std::size_t>(width));
    addNumber(head, static_cast<std::size_t>(height));
    head.push_back(static_cast<std::uint8_t>(picture->bits));
    head.push_back(picture->colours == 1 ? kGrey : kColour);
    head.resize(head.size() + 3);  // deflated, filtered as usual, not interlaced
    Bytes file{0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
    addChunk(file, "IHDR", head);
    addChunk(file, "IDAT", picture->bytes);
    addChunk(file, "IEND", {});
    return file;
}

}  // namespace platform::inline oxlayer
