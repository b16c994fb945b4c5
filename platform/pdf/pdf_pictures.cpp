#include "platform/pdf/pdf_pictures.h"

#include <algorithm>
#include <string>
#include <vector>

namespace platform::inline oxlayer {

namespace {

constexpr std::string_view kSmoothed = "/Interpolate true\r\n";

std::string_view viewOf(std::span<const std::uint8_t> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

ContentKey keyOf(ContentKey content, bool smoothed) {
    return ContentHash().add(content, smoothed).key();
}

}  // namespace

int PdfPictures::write(const PackedPicture& picture, std::string_view moreEntries) {
    const int number = objects_.add();
    std::string entries;
    put(entries, "/Type /XObject\r\n/Subtype /Image\r\n/Width ", picture.width, "\r\n/Height ",
        picture.height, "\r\n/BitsPerComponent ", picture.bits, "\r\n", kDeflated, moreEntries);
    objects_.writeStream(number, entries, viewOf(picture.bytes));
    return number;
}

int PdfPictures::store(const PaperPicture& picture, bool smoothed) {
    int& number = byContent_[keyOf(picture.key(), smoothed)];
    if (number) return number;
    std::string entries(smoothed ? kSmoothed : "");
    if (picture.seeThrough) {
        // What is not to be painted is 1 there.
        std::vector<std::uint32_t> row(static_cast<std::size_t>(picture.width));
        const PackedPicture gaps = packPicture(picture.width, picture.height, [&](int y) {
            const std::uint32_t* const pixels = picture.rows(y);
            std::transform(pixels, pixels + picture.width, row.begin(),
                           [](std::uint32_t pixel) { return pixel >> 24 ? 0 : 0xFFFFFF; });
            return row.data();
        });
        put(entries, "/Mask ", write(gaps, "/ImageMask true\r\n"), " 0 R\r\n");
    }
    const PackedPicture pixels = packPicture(picture.width, picture.height, picture.rows);
    put(entries, "/ColorSpace ", pixels.colours == 1 ? "/DeviceGray" : "/DeviceRGB", "\r\n");
    return number = write(pixels, entries);
}

int PdfPictures::store(int width, int height, const PictureRows& rows) {
    const PackedPicture picture = packPicture(width, height, rows);
    int& number = byContent_[ContentHash()
                                 .add(width, height)
                                 .addBytes(picture.bytes.data(), picture.bytes.size())
                                 .key()];
    if (!number)
        number = write(picture, picture.colours == 1 ? "/ColorSpace /DeviceGray\r\n"
                                                     : "/ColorSpace /DeviceRGB\r\n");
    return number;
}

int PdfPictures::store(const std::shared_ptr<const SharedJpeg>& jpeg, bool smoothed) {
    const JpegData data = jpeg->data();
    int& number = byContent_[keyOf(contentKey(data), smoothed)];
    if (number) return number;
    number = objects_.add();
    std::string entries;
    put(entries, "/Type /XObject\r\n/Subtype /Image\r\n/Width ", data.width, "\r\n/Height ",
        data.height, "\r\n/ColorSpace ", data.grey ? "/DeviceGray" : "/DeviceRGB",
        "\r\n/BitsPerComponent 8\r\n/Filter /DCTDecode\r\n", smoothed ? kSmoothed : "");
    objects_.writeStream(number, entries, viewOf(data.scans), jpeg, viewOf(data.head));
    return number;
}

}  // namespace platform::inline oxlayer
