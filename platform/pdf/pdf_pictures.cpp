/*
 * Stores pictures as image objects and gives back the number of an earlier one when the same
 * content comes again. A painted picture is packed into bands, which become one image, or several
 * stacked in a form; see-through ones get a mask for each band. JPEG files skip the packing and
 * keep their own compression. Image or form, the result fills the unit square, so callers place
 * both alike.
 */
#include "platform/pdf/pdf_pictures.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "platform/pdf/pdf_resources.h"

namespace platform::inline oxlayer {

namespace {

constexpr std::string_view kSmoothed = "/Interpolate true\r\n";

std::string_view viewOf(std::span<const std::uint8_t> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

ContentKey keyOf(ContentKey content, bool smoothed) {
    // Smoothing stands in the image's own dictionary, so a picture wanted both ways needs two
    // objects.
    return ContentHash().add(content, smoothed).key();
}

// Of a see-through picture: whether it has no other colour.
bool isBlack(const PaperPicture& picture) {
    // The highest byte is left out of the test, so a pixel that is not painted still counts as
    // coloured if its lower bytes are not zero.
    for (int y = 0; y < picture.height; ++y) {
        const std::uint32_t* const row = picture.rows(y);
        if (!std::all_of(row, row + picture.width, [](std::uint32_t p) { return !(p & 0xFFFFFF); }))
            return false;
    }
    return true;
}

// Of a see-through picture: 1 for what is painted.
std::string opaqueBits(const PaperPicture& picture, const PictureBand& band) {
    // One buffer serves all rows: packedBits is done with a row before it asks for the next.
    std::vector<std::uint32_t> row(static_cast<std::size_t>(picture.width));
    return packedBits(picture.width, band.top, band.height, [&](int y) {
        const std::uint32_t* const pixels = picture.rows(y);
        // packedBits takes the lowest bit of what it gets, so 255 in the highest byte becomes 1
        // and 0 stays 0.
        std::transform(pixels, pixels + picture.width, row.begin(),
                       [](std::uint32_t pixel) { return pixel >> 24; });
        return row.data();
    });
}

}  // namespace

std::vector<PictureBand> PdfPictures::pack(const PaperPicture& picture, bool isWhole) {
    return bandsOf(picture.width, picture.height, picture.rows, isWhole,
                   [this](std::string_view data) { return objects_.deflated(data); });
}

int PdfPictures::write(const PaperPicture& picture, const std::vector<PictureBand>& bands,
                       bool smoothed) {
    PdfResources parts;
    std::string operators;
    for (const PictureBand& band : bands) {
        std::string size;
        put(size, "/Type /XObject\r\n/Subtype /Image\r\n/Width ", picture.width, "\r\n/Height ",
            band.height, "\r\n");
        std::string entries = size + band.entries;
        if (picture.seeThrough) {
            // The mask covers the same rows as its band and is a separate object, whose number the
            // image must name.
            const int mask = objects_.add();
            put(entries, "/Mask ", mask, " 0 R\r\n");
            // Turns the usual sense of a mask round, so that 1 paints, as opaqueBits has it.
            put(size, "/ImageMask true\r\n/Decode [1 0]\r\n");
            objects_.writeDeflated(mask, size, opaqueBits(picture, band));
        }
        if (smoothed) put(entries, kSmoothed);
        const int number = objects_.add();
        objects_.writeStream(number, entries, band.data);
        // A single band fills the unit square by itself and needs no form around it.
        if (bands.size() == 1) return number;
        // A floating-point number, as dividing whole ones would make the scales below 0.
        const double height = picture.height;
        parts.pictures.add(number);
        // Bands count from the top, PDF from the bottom. Of 100 rows, a band of 64 at the top is
        // scaled to 0.64 and raised by 0.36; the 36 below it are scaled to 0.36 and stay at 0.
        put(operators, "q 1 0 0 ", Exact{band.height / height}, " 0 ",
            Exact{1 - (band.top + band.height) / height}, " cm /Im", number, " Do Q\n");
    }
    return writeForm(parts, operators);
}

int PdfPictures::writeForm(const PdfResources& resources, std::string_view operators) {
    const int number = objects_.add();
    objects_.writeDeflated(
        number,
        "/Type /XObject\r\n/Subtype /Form\r\n/BBox [0 0 1 1]\r\n/Resources " + resources.text(),
        operators);
    return number;
}

// Readers smooth a picture that they enlarge a little, also where it begins and ends, and greys
// become scattered dots on a printer of black dots. A mask keeps its edges.
int PdfPictures::writeStencil(const PaperPicture& picture) {
    const int mask = objects_.add();
    std::string entries;
    put(entries, "/Type /XObject\r\n/Subtype /Image\r\n/Width ", picture.width, "\r\n/Height ",
        picture.height, "\r\n/ImageMask true\r\n/Decode [1 0]\r\n");
    objects_.writeDeflated(mask, entries, opaqueBits(picture, {0, picture.height}));
    PdfResources resources;
    resources.pictures.add(mask);
    std::string operators;
    // A mask has no colour of its own and takes the current one, so black is set first.
    put(operators, "0 g /Im", mask, " Do\n");
    return writeForm(resources, operators);
}

int PdfPictures::store(const PaperPicture& picture, bool smoothed) {
    // A new key starts with 0, which no object has, so 0 means that it is still to be written. Map
    // references stay valid, so the number can be filled in later.
    int& number = byContent_[keyOf(picture.key(), smoothed)];
    if (!number && !smoothed && picture.seeThrough && isBlack(picture))
        number = writeStencil(picture);
    if (!number) {
        // Between bands that readers scale lies a white line, or a row that is mixed twice.
        const bool isWhole = smoothed || picture.blend != Blend::Cover;
        number = write(picture, pack(picture, isWhole), smoothed);
    }
    return number;
}

int PdfPictures::storePainted(const PaperPicture& picture) {
    // Packed before the lookup, so the rows are painted and deflated even for a picture that is
    // already stored; what is saved is the second object.
    const std::vector<PictureBand> bands = pack(picture, false);
    ContentHash hash;
    // The packed data alone do not tell the size: black pictures of 7 by 2 and of 8 by 2 pixels
    // both pack to two zero bytes.
    hash.add(picture.width, picture.height);
    for (const PictureBand& band : bands)
        hash.addText(band.entries).addBytes(band.data.data(), band.data.size());
    int& number = byContent_[hash.key()];
    if (!number) number = write(picture, bands, false);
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
    // The head goes before the scans. Passing the JPEG as owner lets long scans be referred to
    // instead of copied.
    objects_.writeStream(number, entries, viewOf(data.scans), jpeg, viewOf(data.head));
    return number;
}

}  // namespace platform::inline oxlayer
