/*
 * Decodes a picture embedded in a record, first checking what its header claims against the bytes
 * that are there. The header is copied into a roomy buffer and corrected, then read as a layout,
 * and the bits are decoded by it. On failure `pixels` stays null, which callers must test.
 */
#include "platform/emf/emf_picture.h"

#include "platform/draw/dib_picture.h"

namespace platform::inline oxlayer::emf {

EmfPicture readPicture(const Record& record, std::size_t fields, const BitColours& colours,
                       bool withAlpha) {
    EmfPicture picture;
    const auto headerBytes =
        record.part(record.at<std::uint32_t>(fields), record.at<std::uint32_t>(fields + 4));
    const auto bits =
        record.part(record.at<std::uint32_t>(fields + 8), record.at<std::uint32_t>(fields + 12));
    if (headerBytes.size() < sizeof(BITMAPCOREHEADER) || bits.empty()) return picture;

    // Room for the largest header with masks and all colours: the reader trusts what the header
    // says.
    alignas(8) std::uint8_t info[2048] = {};
    std::copy_n(headerBytes.begin(), std::min(headerBytes.size(), sizeof info), info);
    std::uint32_t headerSize = 0;
    std::memcpy(&headerSize, info, sizeof headerSize);
    if (headerSize != sizeof(BITMAPCOREHEADER)) {
        if (headerSize < sizeof(BITMAPINFOHEADER) || headerSize > 256) return picture;
        BITMAPINFOHEADER header;
        std::memcpy(&header, info, sizeof header);
        // 256 colours of 4 bytes and a header of at most 256 bytes fit into `info`.
        header.biClrUsed = std::min(header.biClrUsed, 256u);
        // The length of compressed data does not follow from width and height, so the bytes
        // present count.
        if (header.biCompression == BI_RLE4 || header.biCompression == BI_RLE8)
            header.biSizeImage = static_cast<std::uint32_t>(bits.size());
        std::memcpy(info, &header, sizeof header);
    }
    auto layout = DibLayout::read(info);
    // A cut picture shows what is there. One that has hardly any of its pixels is a wrong size.
    constexpr std::size_t kMostMissing = 100;
    constexpr std::int64_t kMostPixels = 300'000'000;  // A1 at 600 dpi has 279 million
    // A picture of 1,000,000 bytes needs at least 10,000 of them.
    if (!layout || layout->imageBytes / kMostMissing > bits.size() ||
        std::int64_t{layout->width} * layout->height > kMostPixels)
        return picture;
    // The header ends before its colour table would, so the caller's two colours fill in.
    if (layout->bitCount == 1 && headerBytes.size() < layout->bitsOffset) {
        picture.hasColours = false;
        layout->colours[0] = colours.zero;
        layout->colours[1] = colours.one;
    }
    std::vector<std::uint8_t> whole;
    const std::uint8_t* data = bits.data();
    if (bits.size() < layout->imageBytes) {
        // The missing rest becomes zeros, so the decoder can read the full size.
        whole.assign(bits.begin(), bits.end());
        whole.resize(layout->imageBytes);
        data = whole.data();
    }
    picture.pixels = decodeDib(*layout, data);
    if (withAlpha && picture.pixels && layout->bitCount == 32)
        for (int y = 0; y < layout->height; ++y) {
            // Rows are usually stored from the bottom up; `alpha` always runs from the top.
            const std::uint8_t* row =
                data + layout->rowBytes * (layout->topDown ? y : layout->height - 1 - y);
            for (int x = 0; x < layout->width; ++x) picture.alpha.push_back(row[4 * x + 3]);
        }
    return picture;
}

}  // namespace platform::inline oxlayer::emf
