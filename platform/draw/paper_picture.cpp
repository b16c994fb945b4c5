/*
 * Works out what a raster operation leaves on paper, by asking what it makes of each pixel on
 * black and on white ground. makePicture goes through all rows once to find the blend that suits
 * them and whether any pixel leaves the ground as it is, then returns a picture that computes its
 * rows anew whenever they are asked for. paperPicture and paperTile supply it with the colours of
 * a row. The keys are hashes of the content.
 */
#include "platform/draw/paper_picture.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "platform/rect.h"

namespace platform::inline oxlayer {

namespace {

std::uint32_t maskRgb(std::uint32_t pixel) {
    return pixel & 0xFFFFFF;
}

using Colours = std::vector<PaperColour>;

// paintRow(y, row) gives the colours of a row, which is asked for several times: the pixels of a
// scan would need gigabytes.
template <typename PaintRow>
PaperPicture makePicture(int width, int height, bool canBlend, PaintRow paintRow,
                         BlendChoice choice = BlendChoice()) {
    Colours colours(static_cast<std::size_t>(width));
    bool opaque = true;
    // All rows must be seen before the first is given out, as one colour can rule a blend out.
    // Under R2_XORPEN the table is 6, so 0xFF0000 stays itself on black and turns 0x00FFFF on
    // white, which leaves Difference alone.
    for (int y = 0; y < height; ++y) {
        paintRow(y, colours);
        for (const PaperColour& colour : colours) {
            choice.add(colour);
            opaque = opaque && !colour.leaves();
        }
    }
    const Blend blend = choice.blend();
    // Under Cover, alpha is needed only for pixels that leave the ground. Under another blend it
    // is needed only if the page cannot blend and covering() steps in: for Multiply, 0x808080 on
    // white becomes black with alpha 127.
    const bool seeThrough = blend == Blend::Cover ? !opaque : !canBlend;
    const bool blends = canBlend && blend != Blend::Cover;
    std::vector<std::uint32_t> row(colours.size());
    return {width, height,
            [=](int y) mutable {
                paintRow(y, colours);
                std::ranges::transform(colours, row.begin(), [=](const PaperColour& colour) {
                    return blends ? colour.paint(blend) : colour.covering(blend);
                });
                // The buffer belongs to the closure, so the next call overwrites the row that this
                // pointer shows.
                return row.data();
            },
            seeThrough, canBlend ? blend : Blend::Cover};
}

}  // namespace

PaperPicture paperPicture(const Image& image, const PictureRows& rows, bool canBlend,
                          bool smoothed) {
    const int width = widthOf(image.part), height = heightOf(image.part);
    // It covers the paper, as most do and as whole pages do: its pixels as they are.
    if (image.rop == SRCCOPY && !image.mask.data) return {width, height, rows};
    const std::uint8_t table = tableOfRop2(sourceRop2(image.rop));
    // With `smoothed`, Cover is ruled out from the start and comes back only if no other blend
    // fits. A black and white picture under R2_MASKPEN is then multiplied instead of painted with
    // gaps.
    return makePicture(
        width, height, canBlend,
        [=, mask = image.mask](int y, Colours& row) {
            const std::uint32_t* const pixels = rows(y);
            std::transform(pixels, pixels + width, row.begin(),
                           [=](std::uint32_t pixel) { return paperColour(table, pixel); });
            if (!mask.data) return;
            for (int x = 0; x < width; ++x)
                if (!maskRgb(mask.row(y)[x])) row[static_cast<std::size_t>(x)] = {0, 0xFFFFFF};
        },
        BlendChoice(!smoothed));
}

PaperPicture paperTile(const DcState& state, const Brush& brush, int rop2, bool canBlend) {
    const auto tile = brush.wholeTile();
    const bool hatch = brush.fill == Brush::Fill::hatch;
    // A hatch draws its lines in the brush's colour, other monochrome tiles take the text colour
    // for 0. Both are swapped, as PaperColour has blue in the low byte.
    const std::uint32_t ink0 = swapRedBlue(hatch ? brush.colour : state.textColour);
    const std::uint32_t ink1 = swapRedBlue(state.bkColour);
    const bool gaps = hatch && state.bkMode == TRANSPARENT;
    const std::uint8_t table = tableOfRop2(rop2);
    const auto colourOf = [=](std::uint32_t pixel) -> PaperColour {
        if (!tile->view.monochrome) return paperColour(table, pixel);
        if (pixel && gaps) return {0, 0xFFFFFF};
        return paperColour(table, pixel ? ink1 : ink0);
    };
    // Only whole repeats keep the pattern seamless: a width of 8 becomes 128, 50 becomes 100, and
    // 200 stays.
    constexpr int kCell = 128;
    const int width = tile->view.width, height = tile->view.height;
    return makePicture(
        width * std::max(1, kCell / width), height * std::max(1, kCell / height), canBlend,
        [=](int y, Colours& row) {
            const std::uint32_t* const pixels = tile->view.row(y % height);
            for (std::size_t x = 0; x < row.size(); ++x)
                row[x] = colourOf(maskRgb(pixels[x % static_cast<std::size_t>(width)]));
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
    // Without transparency the top byte is noise, so it is set alike in all pixels before hashing.
    const std::uint32_t unused = seeThrough ? 0 : 0xFF000000;
    std::vector<std::uint32_t> row(static_cast<std::size_t>(width));
    ContentHash hash;
    // The width tells a picture of 2 by 8 pixels from one of 4 by 4 with the same bytes. The blend
    // does not go into the key.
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
