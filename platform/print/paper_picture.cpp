/*
 * Turns images and brush tiles into cairo surfaces for paper, where a raster operation cannot read
 * what lies below. paperPicture() and paperTile() describe each pixel as a PaperColour and leave
 * it to makePicture() to choose one blend for the whole picture and write the pixels; a plain copy
 * skips this and lends its pixels. The rest names pictures by their content, so that equal ones
 * can share a name.
 */
#include "platform/print/paper_picture.h"

#include <cairo.h>

#include <algorithm>
#include <cstring>
#include <new>
#include <vector>

#include "platform/content_key.h"
#include "platform/rect.h"

namespace platform::inline oxlayer {

namespace {

std::uint32_t maskRgb(std::uint32_t pixel) {
    return pixel & 0xFFFFFF;
}

// colourAt(x, y) gives each pixel.
template <typename ColourAt>
PaperPicture makePicture(int width, int height, bool canBlend, ColourAt&& colourAt,
                         BlendChoice choice = BlendChoice()) {
    // Goes over the picture twice, since the blend depends on all pixels and must be known before
    // the first is written. Only one row is held; colourAt() is called again for the second pass
    // and has to give the same colours.
    std::vector<PaperColour> row(static_cast<std::size_t>(width));
    const auto fillRow = [&](int y) {
        for (int x = 0; x < width; ++x) row[static_cast<std::size_t>(x)] = colourAt(x, y);
    };
    bool opaque = true;
    for (int y = 0; y < height; ++y) {
        fillRow(y);
        for (const PaperColour& colour : row) {
            choice.add(colour);
            opaque = opaque && !colour.leaves();
        }
    }
    PaperPicture picture;
    const Blend blend = choice.blend();
    // Without blending the caller is told Cover, while the chosen blend still decides how
    // covering() comes near to it.
    if (canBlend) picture.blend = blend;
    // Under Cover only a pixel that leaves some of the ground calls for alpha. Under another blend
    // the page does the mixing if it can, and the pixels are opaque; if it cannot, alpha has to
    // stand in.
    const bool seeThrough = blend == Blend::Cover ? !opaque : !canBlend;
    picture.surface.reset(cairo_image_surface_create(
        seeThrough ? CAIRO_FORMAT_ARGB32 : CAIRO_FORMAT_RGB24, width, height));
    unsigned char* data = cairo_image_surface_get_data(picture.surface.get());
    // Cairo gives a surface in an error state instead of null, and that has no data.
    if (!data) throw std::bad_alloc();
    const int stride = cairo_image_surface_get_stride(picture.surface.get());
    for (int y = 0; y < height; ++y) {
        fillRow(y);
        auto* out = reinterpret_cast<std::uint32_t*>(data + std::ptrdiff_t{y} * stride);
        for (const PaperColour& colour : row)
            *out++ = canBlend && blend != Blend::Cover ? 0xFF000000 | colour.paint(blend)
                                                       : colour.covering(blend);
    }
    cairo_surface_mark_dirty(picture.surface.get());
    return picture;
}

// A picture that covers the paper, as most do and as whole pages do: its pixels as they are.
PaperPicture plainPicture(const PixelView& source, const RECT& part) {
    // Nothing is copied, so the source must outlive the surface. RGB24 ignores the top byte of
    // each pixel. The view counts its stride in pixels and cairo in bytes: 100 becomes 400.
    PaperPicture picture;
    picture.surface.reset(cairo_image_surface_create_for_data(
        reinterpret_cast<unsigned char*>(source.row(part.top) + part.left), CAIRO_FORMAT_RGB24,
        widthOf(part), heightOf(part),
        static_cast<int>(source.stride * std::ptrdiff_t{sizeof(std::uint32_t)})));
    if (cairo_surface_status(picture.surface.get()) != CAIRO_STATUS_SUCCESS) throw std::bad_alloc();
    return picture;
}

}  // namespace

void DestroySurface::operator()(cairo_surface_t* surface) const {
    cairo_surface_destroy(surface);
}

// The colours of a picture's pixels as the blit sees them.
PaperPicture paperPicture(const Image& image, bool canBlend) {
    const PixelView& source = image.source;
    const RECT& part = image.part;
    const std::uint8_t table = tableOfRop2(sourceRop2(image.rop));
    if (image.rop == SRCCOPY && !image.mask.data) return plainPicture(source, part);
    return makePicture(widthOf(part), heightOf(part), canBlend, [&](int x, int y) -> PaperColour {
        // The mask starts at the corner of the part, the source at its own corner, so only the
        // source is shifted. A zero in the mask leaves the paper as it is.
        if (image.mask.data && !maskRgb(image.mask.row(y)[x])) return {0, 0xFFFFFF};
        return paperColour(table, source.row(part.top + y)[part.left + x]);
    });
}

PaperPicture paperTile(const DcState& state, const Brush& brush, int rop2, bool canBlend) {
    // `tile` refers into `whole`, which therefore stays until the picture is made. The brush must
    // have a tile.
    const auto whole = brush.wholeTile();
    const PixelView& tile = whole->view;
    const bool hatch = brush.fill == Brush::Fill::hatch;
    // Colours of the device context have red in the low byte, pixels have blue there: 0x0000FF
    // becomes 0xFF0000. A hatch brings its own ink, other tiles of one bit take the text colour.
    const std::uint32_t ink0 = swapRedBlue(hatch ? brush.colour : state.textColour);
    const std::uint32_t ink1 = swapRedBlue(state.bkColour);
    // Only a hatch lets the ground through between its lines; a pattern of one bit paints its
    // background in either mode.
    const bool gaps = hatch && state.bkMode == TRANSPARENT;
    const std::uint8_t table = tableOfRop2(rop2);
    constexpr int kCell = 128;
    // Whole tiles only, so that the cell repeats without a seam. A tile 8 wide is repeated 16
    // times to make 128; one of 100 or 200 stays single.
    const int across = std::max(1, kCell / tile.width);
    const int down = std::max(1, kCell / tile.height);
    return makePicture(
        tile.width * across, tile.height * down, canBlend,
        [&](int x, int y) -> PaperColour {
            const std::uint32_t pixel = maskRgb(tile.row(y % tile.height)[x % tile.width]);
            if (!tile.monochrome) return paperColour(table, pixel);
            if (pixel && gaps) return {0, 0xFFFFFF};
            return paperColour(table, pixel ? ink1 : ink0);
        },
        // Readers that scale the page would close the gaps between fine lines.
        BlendChoice(!canBlend));
}

std::optional<Blend> jpegBlend(const DibImage& picture) {
    if (!picture.jpeg) return {};
    // The file's pixels go in unchanged, so only operations that a blend can do qualify.
    // R2_MASKPEN is a bitwise AND: over white it gives the source and over black it gives black,
    // as multiplying does.
    switch (sourceRop2(picture.image.rop)) {
        case R2_COPYPEN:
            return Blend::Cover;
        case R2_MASKPEN:
            return Blend::Multiply;
        default:
            return {};
    }
}

void setPictureName(cairo_surface_t* surface, std::string text) {
    // Cairo keeps the pointer and does not copy the bytes, so the string lives on the heap until
    // the callback deletes it with the surface's data.
    auto* name = new std::string(std::move(text));
    const cairo_status_t status = cairo_surface_set_mime_data(
        surface, CAIRO_MIME_TYPE_UNIQUE_ID, reinterpret_cast<const unsigned char*>(name->data()),
        name->size(), [](void* data) { delete static_cast<std::string*>(data); }, name);
    if (status == CAIRO_STATUS_NO_MEMORY) throw std::bad_alloc();
}

std::string contentKey(cairo_surface_t* surface) {
    const int width = cairo_image_surface_get_width(surface);
    const int height = cairo_image_surface_get_height(surface);
    const cairo_format_t format = cairo_image_surface_get_format(surface);
    // The top byte of RGB24 may hold anything, so it is set before hashing: 0x00123456 and
    // 0xFF123456 count as the same pixel. In ARGB32 it is alpha and counts.
    const std::uint32_t unused = format == CAIRO_FORMAT_RGB24 ? 0xFF000000 : 0;
    const unsigned char* data = cairo_image_surface_get_data(surface);
    std::vector<std::uint32_t> row(static_cast<std::size_t>(width));
    ContentHash hash;
    for (int y = 0; y < height; ++y, data += cairo_image_surface_get_stride(surface)) {
        const auto* pixels = reinterpret_cast<const std::uint32_t*>(data);
        std::transform(pixels, pixels + width, row.begin(),
                       [unused](std::uint32_t pixel) { return pixel | unused; });
        // Only the pixels are hashed, not the padding that a stride may add to a row.
        hash.addBytes(row.data(), row.size() * sizeof(std::uint32_t));
    }
    const ContentKey key = hash.key();
    // The width tells 2 × 8 from 4 × 4 pixels with the same sequence, and the format tells an
    // opaque ARGB32 picture from an RGB24 one. The dashes keep 1 and 23 apart from 12 and 3.
    return std::to_string(key.high) + '-' + std::to_string(key.low) + '-' + std::to_string(width) +
           '-' + std::to_string(format);
}

std::string contentKey(const JpegData& jpeg) {
    // Both parts count: files with the same scans but different heads get different names.
    return contentKey(jpeg.head) + '-' + contentKey(jpeg.scans);
}

std::string contentKey(std::span<const std::uint8_t> file) {
    // With a pointer and a size this calls the overload that gives the numbers, not this function
    // again.
    const ContentKey key = contentKey(file.data(), file.size());
    return std::to_string(key.high) + '-' + std::to_string(key.low);
}

}  // namespace platform::inline oxlayer
