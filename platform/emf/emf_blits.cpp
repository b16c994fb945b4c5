/*
 * Plays the records that copy pictures. `pictures` reads the record's source and sends it on by
 * type: plain copies go straight to `picture`, while blending, brush stencils, masks and
 * transparent colours first build a mask of the pixels to draw. They all end in `picture`, which
 * maps the target to the device and picks the straight or the skewed way of drawing; PlgBlt alone
 * calls the canvas itself. Some helpers change the source pixels in place, which works because
 * each record reads its own copy.
 */
#include "platform/emf/emf_playback.h"

#include "platform/draw/ink.h"

namespace platform::inline oxlayer::emf {

// `corner` and `size` in the metafile's units; negative sizes mirror.
void Playback::picture(const PixelView& pixels, RECT part, POINT corner, SIZE size,
                       std::uint32_t rop, const PixelView& mask) {
    part = intersection(part, {0, 0, pixels.width, pixels.height});
    // An operation for which sourceRop2 gives 0 draws nothing here.
    if (isEmpty(part) || sourceRop2(rop) == 0) return;
    Image image;
    image.source = pixels;
    image.part = part;
    image.rop = rop;
    // Top left, top right and bottom left, each mapped by itself. Three points are enough to show
    // a turn or a skew, which a rectangle could not.
    const auto corners = [&] {
        const PointF p{double(corner.x), double(corner.y)};
        const auto at = [&](PointF q) {
            const PointF to = all_(q);
            return POINT{Transform::rounded(to.x), Transform::rounded(to.y)};
        };
        return std::array<POINT, 3>{at(p), at({p.x + size.cx, p.y}), at({p.x, p.y + size.cy})};
    }();
    const auto& [a, b, c] = corners;
    // Masked pictures take the skewed way even when they are upright, as the mask is handed over
    // only there.
    if (mask.data || all_.xy != 0 || all_.yx != 0) {
        image.mask = mask;
        if (mask.data) {
            // The mask comes in the size of the whole source. Its view is moved so that its first
            // pixel belongs to the first pixel of the clipped part.
            image.mask.data = mask.row(part.top) + part.left;
            image.mask.width = widthOf(part);
            image.mask.height = heightOf(part);
        }
        context_->canvas->skewedImage(context_->state, image, corners);
        return;
    }
    // The target is put in order and the mirroring told apart from it: corners mapped to x = 50
    // and x = 10 give a box from 10 to 50 with mirrorX set.
    image.dest = ordered(a, {b.x, c.y});
    image.mirrorX = b.x < a.x;
    image.mirrorY = c.y < a.y;
    if (!isEmpty(image.dest)) context_->canvas->image(context_->state, image);
}

// Pixels that let the ground through are drawn as if that were white, the colour of paper.
void Playback::blend(const EmfPicture& source, const Record& record) {
    // The third byte is an alpha for the whole picture; the lowest bit of the fourth says that
    // pixels have their own.
    const std::uint32_t function = record.at<std::uint32_t>(40);
    const std::uint32_t constant = function >> 16 & 0xFF;
    const bool perPixel = function >> 24 & 1 && !source.alpha.empty();
    const PixelView& pixels = source.pixels->view;
    const auto mask = PixelBuffer::create(pixels.width, pixels.height, true);
    if (!mask) return;
    for (int y = 0; y < pixels.height; ++y)
        for (int x = 0; x < pixels.width; ++x) {
            const std::uint32_t own =
                perPixel ? source.alpha[static_cast<std::size_t>(y) * pixels.width + x] : 255;
            // Both alphas multiply: 128 and 128 give 128 * 128 / 255 = 64.
            const std::uint32_t alpha = own * constant / 255;
            std::uint32_t& pixel = pixels.row(y)[x];
            std::uint32_t result = 0;
            for (int shift = 0; shift < 24; shift += 8) {
                // With an alpha of its own a pixel's colours are multiplied by it already.
                const std::uint32_t colour = (pixel >> shift & 0xFF) * constant / 255;
                // The share that the picture leaves is filled with white: black at a constant
                // alpha of 128 becomes 0 + 255 - 128 = 127. The limit catches colours that are
                // larger than their alpha, which would spill into the next channel.
                result |= std::min(255u, colour + 255 - alpha) << shift;
            }
            pixel = result;
            // Pixels with alpha 0 stay out of the mask, so the real ground is kept there instead
            // of white.
            if (alpha) mask->view.row(y)[x] = 0xFFFFFF;
        }
    picture(pixels, partOf(record.at<POINT>(44), record.at<SIZE>(100)), record.at<POINT>(24),
            {record.number(32), record.number(36)}, SRCCOPY, mask->view);
}

// The brush goes where the source is black, or white; elsewhere the ground stays.
void Playback::throughPattern(const EmfPicture& source, const Record& record, bool onOnes) {
    const Brush& brush = context_->state.brush();
    const PixelView& pixels = source.pixels->view;
    const auto mask = PixelBuffer::create(pixels.width, pixels.height, true);
    if (!mask || brush.fill == Brush::Fill::none) return;
    for (int y = 0; y < pixels.height; ++y)
        for (int x = 0; x < pixels.width; ++x) {
            std::uint32_t& pixel = pixels.row(y)[x];
            // Any colour but black counts as white. The pixel itself then becomes the brush's
            // colour, so that a plain copy through the mask paints the brush.
            if (((pixel & 0xFFFFFF) != 0) == onOnes) mask->view.row(y)[x] = 0xFFFFFF;
            pixel = swapRedBlue(brush.colour);
        }
    const SIZE size = record.at<SIZE>(32);
    // Only StretchBlt has a source size of its own; otherwise it equals the target's.
    const SIZE part = record.type() == Emr::StretchBlt ? record.at<SIZE>(100) : size;
    picture(pixels, partOf(record.at<POINT>(44), part), record.at<POINT>(24), size, SRCCOPY,
            mask->view);
}

// False without a mask.
bool Playback::throughMask(const PixelView& pixels, const RECT& part, const Record& record) {
    const EmfPicture stencil = readPicture(record, 112);
    const auto mask = PixelBuffer::create(pixels.width, pixels.height, true);
    if (!stencil.pixels || !mask) return false;
    const RECT box = partOf(record.at<POINT>(100), {widthOf(part), heightOf(part)});
    // From a pixel of the picture to its pixel in the mask: with the part at 10 and the box at 2
    // the step is -8, so column 10 looks at column 2.
    const POINT from{box.left - part.left, box.top - part.top};
    const PixelView& bits = stencil.pixels->view;
    // Where the mask is white the lower bytes of the operation count, elsewhere the high one.
    const auto rop = record.at<std::uint32_t>(40);
    constexpr std::uint32_t kKeepGround = 0xAA;
    // One pass for each colour of the mask, with its own operation. For 0xAACC0020 the white pass
    // copies with 0xCC and the black pass is skipped, as 0xAA leaves the ground alone.
    for (const bool white : {true, false}) {
        const std::uint32_t table = white ? rop >> 16 & 0xFF : rop >> 24;
        if (table == kKeepGround) continue;
        for (int y = 0; y < pixels.height; ++y)
            for (int x = 0; x < pixels.width; ++x) {
                const int u = x + from.x, v = y + from.y;
                const bool isIn = u >= 0 && v >= 0 && u < bits.width && v < bits.height;
                const bool isWhite = isIn && (bits.row(v)[u] & 0xFFFFFF) != 0;
                // Pixels beyond the mask's edges are drawn in neither pass.
                mask->view.row(y)[x] = isIn && isWhite == white ? 0xFFFFFF : 0;
            }
        // The byte goes back to the place where an operation code carries it.
        picture(pixels, part, record.at<POINT>(24), record.at<SIZE>(32), table << 16, mask->view);
    }
    return true;
}

void Playback::pictures(const Record& record) {
    const std::uint32_t type = record.type();
    // Passed to readPicture in the pixels' order of red and blue, which is the reverse of a
    // COLORREF's.
    const BitColours colours{swapRedBlue(context_->state.textColour),
                             swapRedBlue(context_->state.bkColour)};
    if (type == Emr::StretchDIBits || type == Emr::SetDIBitsToDevice) {
        const EmfPicture source = readPicture(record, 48, colours);
        if (!source.pixels) return;
        const PixelView& pixels = source.pixels->view;
        const SIZE part = record.at<SIZE>(40);
        const bool stretched = type == Emr::StretchDIBits;
        RECT rect = partOf(record.at<POINT>(32), part);
        // The source counts from the bottom row, unless the rows come top first.
        const auto info = record.part(record.at<std::uint32_t>(48), 12);
        const bool topDown = info.size() == 12 && Record(info).number(8) < 0;
        // In a picture 100 rows high, rows 10 to 30 from the bottom are rows 70 to 90 from the
        // top.
        if (!topDown)
            rect = {rect.left, pixels.height - rect.bottom, rect.right, pixels.height - rect.top};
        // SetDIBitsToDevice neither scales nor names an operation, so the part's size serves for
        // the target too.
        picture(pixels, rect, record.at<POINT>(24), stretched ? record.at<SIZE>(72) : part,
                stretched ? record.at<std::uint32_t>(68) : std::uint32_t{SRCCOPY});
        return;
    }
    if (type == Emr::PlgBlt) {
        const EmfPicture source = readPicture(record, 96, colours);
        if (!source.pixels) return;
        const PixelView& pixels = source.pixels->view;
        Image image;
        image.source = pixels;
        image.part = intersection(partOf(record.at<POINT>(48), record.at<SIZE>(56)),
                                  {0, 0, pixels.width, pixels.height});
        if (isEmpty(image.part)) return;
        context_->canvas->skewedImage(
            context_->state, image,
            {all_(record.at<POINT>(24)), all_(record.at<POINT>(32)), all_(record.at<POINT>(40))});
        return;
    }

    const POINT corner = record.at<POINT>(24);
    const SIZE size = record.at<SIZE>(32);
    const auto rop = record.at<std::uint32_t>(40);
    const EmfPicture source = readPicture(record, 84, colours, type == Emr::AlphaBlend);
    // Without a source, BitBlt and StretchBlt are fills with the current brush; the other types
    // draw nothing.
    if (!source.pixels) {
        if (type == Emr::BitBlt || type == Emr::StretchBlt)
            within(partOf(corner, size), [&](const RECT& area) {
                PatBlt(handle_, area.left, area.top, widthOf(area), heightOf(area), rop);
            });
        return;
    }
    if (type == Emr::AlphaBlend) return blend(source, record);
    const PixelView& pixels = source.pixels->view;
    const RECT rect =
        partOf(record.at<POINT>(44),
               type == Emr::BitBlt || type == Emr::MaskBlt ? size : record.at<SIZE>(100));
    // Without a usable mask the record goes on below as a plain copy.
    if (type == Emr::MaskBlt && throughMask(pixels, rect, record)) return;
    if (type == Emr::TransparentBlt) {
        // For this type the field at 40 holds the colour to leave out, not an operation.
        const std::uint32_t key = swapRedBlue(rop & 0xFFFFFF);
        const auto mask = PixelBuffer::create(pixels.width, pixels.height, true);
        if (!mask) return;
        for (int y = 0; y < pixels.height; ++y)
            for (int x = 0; x < pixels.width; ++x)
                if ((pixels.row(y)[x] & 0xFFFFFF) != key) mask->view.row(y)[x] = 0xFFFFFF;
        return picture(pixels, rect, corner, size, SRCCOPY, mask->view);
    }
    // The two operations that paint a brush through a stencil.
    const std::uint32_t table = rop >> 16 & 0xFF;
    constexpr std::uint32_t kBrushOnBlack = 0xB8;
    constexpr std::uint32_t kBrushOnWhite = 0xE2;
    if (table == kBrushOnBlack || table == kBrushOnWhite)
        return throughPattern(source, record, table == kBrushOnWhite);
    picture(pixels, rect, corner, size, rop);
}

}  // namespace platform::inline oxlayer::emf
