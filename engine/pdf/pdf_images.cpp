/*
 * Writes bitmaps into a PDF as image objects, one for each distinct combination of content, raster
 * operation and name. A picture asked for again gets the number of the object already there.
 * Otherwise its samples are encoded, or taken ready from the bitmap's memo, and written with the
 * mask that makes parts of it transparent. JPEG data skips the encoding and goes in as it is.
 */
#include "engine/pdf/pdf_images.h"

#include <cstdlib>
#include <span>
#include <utility>

#include "platform/content_key.h"

namespace ox {

using platform::kDeflated;
using platform::put;

namespace {

// Two pictures under one name are told apart by this: a logo comes on every page, and comparing it
// must cost next to nothing.
std::string contentOf(const Dib& dib) {
    platform::ContentHash hash;
    hash.add(dib.width, dib.height, dib.bitCount, dib.compression);
    // The palette and the opaque bits count too: equal pixels can look different through either.
    for (const auto bytes : {dib.palette, dib.bits, dib.opaque, dib.jpeg.head, dib.jpeg.scans})
        hash.addBytes(bytes.data(), bytes.size());
    const platform::ContentKey key = hash.key();
    return {reinterpret_cast<const char*>(&key), sizeof key};
}

}  // namespace

// Returns the object number of the picture, or 0 when its samples cannot be had; nothing is
// recorded then.
int PdfImages::store(std::string_view name, const Dib& dib, std::uint32_t rasterOperation) {
    // A memo spares both the hashing and the encoding of a bitmap met before.
    std::shared_ptr<const PdfPicture> picture = dib.memo ? dib.memo->load() : nullptr;
    std::string content = picture ? picture->content : contentOf(dib);
    std::string key = content;
    // The operation is part of the key because it decides on the /Mask entry. The content comes
    // first and has a fixed length, so the name may hold anything.
    put(key, rasterOperation, ' ', name);
    if (const auto found = numbers_.find(key); found != numbers_.end()) return found->second;
    if (!picture) {
        picture = make(dib, std::move(content));
        if (!picture) return 0;
        if (dib.memo) dib.memo->store(picture);
    }
    return numbers_[std::move(key)] = write(dib, picture, rasterOperation);
}

std::shared_ptr<const PdfPicture> PdfImages::make(const Dib& dib, std::string content) {
    auto picture = std::make_shared<PdfPicture>();
    picture->content = std::move(content);
    // For a JPEG the content key is all that is kept, as writeJpeg reads its data from the bitmap.
    if (!dib.jpeg.scans.empty()) return picture;
    auto samples = samplesOf(dib);
    if (!samples) return nullptr;
    picture->grey = samples->grey;
    // Deflate would only make so few bytes longer.
    picture->deflated = samples->bytes.size() > 9;
    picture->samples =
        picture->deflated ? objects_.deflated(samples->bytes) : ascii85(samples->bytes);
    if (!dib.opaque.empty()) picture->opaque = objects_.deflated(opaqueRows(dib));
    return picture;
}

int PdfImages::writeMask(const Dib& dib, const PdfPicture& picture) {
    const int number = objects_.add();
    std::string entries;
    // The height may be negative in a bitmap stored from the top down, so its size is taken.
    // /Decode [1 0] reverses the usual sense of a mask: set bits show the picture.
    put(entries, "/Type /XObject\r\n/Subtype /Image\r\n/Width ", dib.width, "\r\n/Height ",
        std::abs(dib.height), "\r\n/ImageMask true\r\n/BitsPerComponent 1\r\n/Decode [1 0]\r\n",
        kDeflated);
    objects_.writeStream(number, entries, picture.opaque);
    return number;
}

// What white leaves of the page below it is the business of whoever draws it.
int PdfImages::writeJpeg(const Dib& dib) {
    const platform::JpegData& jpeg = dib.jpeg;
    const int number = objects_.add();
    std::string entries;
    // Size and colours come from the JPEG data itself rather than from the fields of the bitmap.
    put(entries, "/Type /XObject\r\n/Subtype /Image\r\n/Width ", jpeg.width, "\r\n/Height ",
        jpeg.height, "\r\n/ColorSpace ", jpeg.grey ? "/DeviceGray" : "/DeviceRGB",
        "\r\n/BitsPerComponent 8\r\n/Filter /DCTDecode\r\n");
    objects_.writeStream(
        number, entries, {reinterpret_cast<const char*>(jpeg.scans.data()), jpeg.scans.size()},
        dib.owner, {reinterpret_cast<const char*>(jpeg.head.data()), jpeg.head.size()});
    return number;
}

int PdfImages::write(const Dib& dib, const std::shared_ptr<const PdfPicture>& picture,
                     std::uint32_t rasterOperation) {
    if (!dib.jpeg.scans.empty()) return writeJpeg(dib);
    // Taken before writeMask adds its own object, so the mask has the higher number although it is
    // written first.
    const int number = objects_.add();
    std::string entries;
    put(entries, "/Type /XObject\r\n/Subtype /Image\r\n/Width ", dib.width, "\r\n/Height ",
        std::abs(dib.height), "\r\n/ColorSpace ", picture->grey ? "/DeviceGray" : "/DeviceRGB",
        "\r\n");
    // Combined by AND, white leaves what lies below it: the mask hides it.
    if (!dib.opaque.empty())
        put(entries, "/Mask ", writeMask(dib, *picture), " 0 R\r\n");
    else if (rasterOperation == kSrcAnd)
        put(entries, picture->grey ? "/Mask [255 255]\r\n" : "/Mask [255 255 255 255 255 255]\r\n");
    // The filter has to follow the choice that make recorded, or readers would decode the samples
    // wrongly.
    put(entries, "/BitsPerComponent 8\r\n",
        picture->deflated ? kDeflated : "/Filter /ASCII85Decode\r\n");
    objects_.writeStream(number, entries, picture->samples, picture);
    return number;
}

// Four bytes make a number that is written as five digits to base 85, from "!" on: "Man " gives
// "9jqo^". Empty input gives the end mark alone.
std::string ascii85(std::string_view bytes) {
    std::string text;
    for (std::size_t at = 0; at < bytes.size(); at += 4) {
        const std::string_view group = bytes.substr(at, 4);
        std::uint32_t value = 0;
        for (std::size_t i = 0; i < 4; ++i)
            value = value << 8 | (i < group.size() ? static_cast<std::uint8_t>(group[i]) : 0);
        // Four zero bytes shorten to "z". A shorter last group may not, since its length would be
        // lost.
        if (value == 0 && group.size() == 4) {
            text.push_back('z');
            continue;
        }
        char digits[5];
        for (int i = 4; i >= 0; --i, value /= 85) digits[i] = static_cast<char>('!' + value % 85);
        // A last group of n bytes, filled up with zeros, keeps n + 1 digits, which tells the
        // reader its length: the single byte FF gives "rr".
        text.append(digits, group.size() + 1);
    }
    return text.append("~>");
}

}  // namespace ox
