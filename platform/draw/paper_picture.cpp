#include "platform/draw/paper_picture.h"

#include <algorithm>
#include <new>
#include <utility>
#include <vector>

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
    const Blend blend = choice.blend();
    const bool seeThrough = blend == Blend::Cover ? !opaque : !canBlend;
    const std::shared_ptr<const PixelBuffer> pixels = PixelBuffer::create(width, height, false);
    if (!pixels) throw std::bad_alloc();
    for (int y = 0; y < height; ++y) {
        fillRow(y);
        std::ranges::transform(row, pixels->view.row(y), [&](const PaperColour& colour) {
            return canBlend && blend != Blend::Cover ? colour.paint(blend) : colour.covering(blend);
        });
    }
    return {width, height, [pixels](int y) { return pixels->view.row(y); }, seeThrough,
            canBlend ? blend : Blend::Cover};
}

}  // namespace

// The colours of a picture's pixels as the blit sees them.
PaperPicture paperPicture(const Image& image, bool canBlend, bool smoothed) {
    const PixelView& source = image.source;
    const RECT& part = image.part;
    const std::uint8_t table = tableOfRop2(sourceRop2(image.rop));
    // It covers the paper, as most do and as whole pages do: its pixels as they are.
    if (image.rop == SRCCOPY && !image.mask.data)
        return {widthOf(part), heightOf(part), rowsIn(source, part)};
    return makePicture(
        widthOf(part), heightOf(part), canBlend,
        [&](int x, int y) -> PaperColour {
            if (image.mask.data && !maskRgb(image.mask.row(y)[x])) return {0, 0xFFFFFF};
            return paperColour(table, source.row(part.top + y)[part.left + x]);
        },
        BlendChoice(!smoothed));
}

PaperPicture paperTile(const DcState& state, const Brush& brush, int rop2, bool canBlend) {
    const auto whole = brush.wholeTile();
    const PixelView& tile = whole->view;
    const bool hatch = brush.fill == Brush::Fill::hatch;
    const std::uint32_t ink0 = swapRedBlue(hatch ? brush.colour : state.textColour);
    const std::uint32_t ink1 = swapRedBlue(state.bkColour);
    const bool gaps = hatch && state.bkMode == TRANSPARENT;
    const std::uint8_t table = tableOfRop2(rop2);
    constexpr int kCell = 128;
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
    switch (sourceRop2(picture.image.rop)) {
        case R2_COPYPEN:
            return Blend::Cover;
        case R2_MASKPEN:
            return Blend::Multiply;
        default:
            return {};
    }
}

ContentKey PaperPicture::key() const {
    const std::uint32_t unused = seeThrough ? 0 : 0xFF000000;
    std::vector<std::uint32_t> row(static_cast<std::size_t>(width));
    ContentHash hash;
    hash.add(width, seeThrough);
    for (int y = 0; y < height; ++y) {
        const std::uint32_t* const pixels = rows(y);
        std::transform(pixels, pixels + width, row.begin(),
                       [unused](std::uint32_t pixel) { return pixel | unused; });
        hash.addBytes(row.data(), row.size() * sizeof(std::uint32_t));
    }
    return hash.key();
}

ContentKey contentKey(const JpegData& jpeg) {
    return ContentHash()
        .addBytes(jpeg.head.data(), jpeg.head.size())
        .addBytes(jpeg.scans.data(), jpeg.scans.size())
        .key();
}

}  // namespace platform::inline oxlayer
