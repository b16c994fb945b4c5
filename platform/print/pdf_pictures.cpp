/*
 * Hands pictures to cairo as JPEG data on a surface of one pixel, and puts right in the output
 * what was no JPEG. standInFor writes a false JPEG head over the start of a packed picture;
 * PdfPictureFilter knows that head again, names the other filter and restores the start. Output
 * with packed pictures must therefore pass through the filter.
 */
#include "platform/print/pdf_pictures.h"

#include <cairo.h>

#include <algorithm>
#include <new>
#include <utility>

namespace platform::inline oxlayer {

namespace {

// The frame of a JPEG with a length that none has; its depth and size follow.
constexpr std::string_view kFalseHead{"\xFF\xD8\xFF\xC0\0\0", 6};
constexpr std::string_view kOfJpeg = " /Filter /DCTDecode", kOfPacked = "/Filter/FlateDecode";
// One name is written over the other, so a different length would shift all that follows.
static_assert(kOfJpeg.size() == kOfPacked.size());

Surface withData(std::span<const std::uint8_t> bytes, std::shared_ptr<const void> picture) {
    Surface surface = standInForStored();
    using Owner = std::shared_ptr<const void>;
    // Cairo only borrows the bytes; this owner keeps them alive until cairo drops them.
    auto owner = std::make_unique<Owner>(std::move(picture));
    const cairo_status_t status = cairo_surface_set_mime_data(
        surface.get(), CAIRO_MIME_TYPE_JPEG, bytes.data(), bytes.size(),
        [](void* data) { delete static_cast<Owner*>(data); }, owner.get());
    if (status != CAIRO_STATUS_SUCCESS) throw std::bad_alloc();
    // From here on cairo calls the deleter. Before, a failure leaves the owner to be freed here.
    owner.release();
    return surface;
}

}  // namespace

Surface standInForStored() {
    return Surface(cairo_image_surface_create(CAIRO_FORMAT_RGB24, 1, 1));
}

Surface standInFor(std::shared_ptr<const SharedJpeg> picture) {
    // Taken before the move, which leaves picture empty.
    const std::span<const std::uint8_t> bytes = picture->whole();
    return withData(bytes, std::move(picture));
}

Surface standInFor(PackedPicture picture) {
    // A JPEG frame has 16 bits for each side.
    constexpr int kLongestSide = 0xFFFF;
    if (std::max(picture.width, picture.height) > kLongestSide) throw std::bad_alloc();
    // In the order of a JPEG frame, high byte first: a height of 300 becomes 1 and 44, as the copy
    // keeps the low eight bits.
    const int facts[] = {picture.bits,       picture.height >> 8, picture.height,
                         picture.width >> 8, picture.width,       picture.colours};
    static_assert(kFalseHead.size() + std::size(facts) == std::size(kEmptyStart));
    const auto bytes = std::make_shared<std::vector<std::uint8_t>>(std::move(picture.bytes));
    std::ranges::copy(facts, std::ranges::copy(kFalseHead, bytes->begin()).out);
    return withData(*bytes, bytes);
}

// Cairo writes a dictionary in small pieces, none of which ends within a word, and the data of a
// JPEG in one.
bool PdfPictureFilter::write(std::string_view bytes) {
    constexpr std::size_t kLongestDictionary = 1024;
    if (held_.empty() && (bytes.size() > kLongestDictionary || bytes.find(kOfJpeg) == bytes.npos))
        return file_.write(bytes);
    // The dictionary is complete, so this piece is the picture itself.
    if (held_.ends_with("stream\n")) {
        // A real JPEG has a length in its frame and goes on unchanged.
        if (bytes.starts_with(kFalseHead) && bytes.size() > std::size(kEmptyStart)) {
            held_.replace(held_.rfind(kOfJpeg), kOfJpeg.size(), kOfPacked);
            held_.append(std::begin(kEmptyStart), std::end(kEmptyStart));
            // As many bytes go as were appended to held_.
            bytes.remove_prefix(std::size(kEmptyStart));
        }
        return file_.write(std::exchange(held_, {})) && file_.write(bytes);
    }
    held_ += bytes;
    // A title may have the same words.
    return !held_.ends_with("endobj\n") || file_.write(std::exchange(held_, {}));
}

}  // namespace platform::inline oxlayer
