/*
 * Draws a decoded picture at the place worked out from its request, on the device contexts of the
 * output and, for a PDF, through its writer too. placePicture sends pictures with an opaque mask
 * through PlgBlt and the others through a stretching call. In window output with a picture store
 * the stretched result is also kept as a bitmap, which drawKept later copies, or it stretches the
 * kept file anew when the size differs.
 */
#include "engine/objects/placed_pictures.h"

#include <algorithm>

#include "engine/objects/screen_pictures.h"
#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/restored.h"
#include "engine/output/shadow_page.h"
#include "engine/pdf/pdf_writer.h"
#include "platform/shared_dib.h"

namespace ox {

using platform::HDC;

namespace {

// Of one call: what is drawn after it must not look otherwise than without it.
class StretchMode {
  public:
    // SetStretchBltMode returns the mode it replaces, which is what the destructor puts back.
    StretchMode(HDC dc, int mode) : dc_(dc), before_(platform::SetStretchBltMode(dc, mode)) {}
    ~StretchMode() { platform::SetStretchBltMode(dc_, before_); }
    StretchMode(const StretchMode&) = delete;
    StretchMode& operator=(const StretchMode&) = delete;

  private:
    const HDC dc_;
    const int before_;
};

// Draws a picture that names transparent colours so that they leave the page untouched.
bool drawMasked(HDC to, const Picture& picture, const PicturePlace& place) {
    const auto [width, height] = picture.size();
    // The bitmap is made to match the target, because a new memory DC holds a monochrome bitmap
    // and one made to match that would lose the colours.
    const MemoryDc memory(platform::CreateCompatibleDC(to),
                          platform::CreateCompatibleBitmap(to, width, height));
    const platform::HBITMAP mask =
        platform::CreateBitmap(width, height, 1, 1, picture.opaqueMask.data());
    bool drawn = false;
    if (memory && mask) {
        platform::SetStretchBltMode(memory.dc(), platform::BLACKONWHITE);
        const StretchMode mode(to, platform::BLACKONWHITE);
        platform::StretchDIBits(memory.dc(), 0, 0, width, height, 0, 0, width, height,
                                picture.bits().data(), picture.info(), platform::DIB_RGB_COLORS,
                                platform::SRCCOPY);
        // PlgBlt takes the upper left, upper right and lower left corners and derives the fourth:
        // 30 by 40 at (10, 20) gives (10, 20), (40, 20) and (10, 60).
        const platform::POINT corners[3] = {{place.x, place.y},
                                            {place.x + place.width, place.y},
                                            {place.x, place.y + place.height}};
        // Set bits of the mask copy their pixel, clear bits leave the target as it is. The scaling
        // to the place happens here, since the copy into memory was one to one.
        drawn = platform::PlgBlt(to, corners, memory.dc(), 0, 0, width, height, mask, 0, 0) != 0;
    }
    if (mask) platform::DeleteObject(mask);
    return drawn;
}

// Callers take a result below 1 as failure. A picture without bits goes through the JPEG call,
// which gets the decoded picture in place of pixels.
std::int32_t stretch(HDC to, const PicturePtr& decoded, const PicturePlace& place,
                     std::uint32_t rop) {
    const Picture& picture = decoded->picture;
    const auto [width, height] = picture.size();
    const platform::BlitBox box{place.x, place.y, place.width, place.height};
    const StretchMode mode(to, platform::HALFTONE);
    if (picture.bits().empty())
        return platform::stretchSharedJpeg(to, box, picture.info(), decoded, rop);
    return platform::stretchSharedDib(to, box, {0, 0, width, height}, picture.info(),
                                      picture.bits().data(), decoded, rop);
}

// Call may run twice, once or not at all, so the value a caller starts with is its result when
// there is no DC.
template <typename Call>
void eachDc(const OutputContext& context, Call call) {
    const DcPair dcs = drawnDcs(context);
    if (dcs.first) call(dcs.first);
    if (dcs.second) call(dcs.second);
}

// What a printer cannot do itself is copied from the shadow page.
void copyFromShadowPage(OutputContext& context, const PicturePlace& place) {
    // Needs a name to last until after the flush; a temporary would be destroyed at the end of
    // this statement.
    const Restored raster = beginObjectRaster(context, kRasterImage, 0, false, nullptr);
    growDirtyRect(context,
                  {place.x, place.y, place.x + place.width + 1, place.y + place.height + 1});
    flushDirtyRect(context);
}

void drawMaskedOnAll(OutputContext& context, const Picture& picture, const PicturePlace& place) {
    bool drawn = false;
    // drawMasked stands before the || so that the second DC is drawn even when the first has
    // succeeded.
    eachDc(context, [&](HDC to) { drawn = drawMasked(to, picture, place) || drawn; });
    if (drawn) copyFromShadowPage(context, place);
}

bool keepsPictures(const OutputContext& context) {
    return context.screenPictures && context.outputKind == OutputKind::kWindow;
}

// Copies without scaling, so the kept bitmap must have exactly the size of the place.
void copyKept(const OutputContext& context, const ScreenPictures::Drawn& drawn,
              const PicturePlace& place, std::uint32_t rop) {
    eachDc(context, [&](HDC to) {
        platform::BitBlt(to, place.x, place.y, place.width, place.height, drawn.picture.dc(), 0, 0,
                         rop);
    });
}

// Draws the picture for this and the next times. False when it is too large for that.
bool drawAndKeep(const OutputContext& context, const PicturePtr& picture, std::string_view path,
                 const PicturePlace& place, std::uint32_t rop) {
    constexpr std::int64_t kLargest = 8'000'000;
    // Pictures in memory share one name, so a kept one would be found for another. The product is
    // taken in 64 bits, as 50,000 by 50,000 exceeds 32.
    if (!keepsPictures(context) || path == kMemoryName || place.width < 1 || place.height < 1 ||
        std::int64_t{place.width} * place.height > kLargest)
        return false;
    const HDC screen = context.view.targetDc;
    MemoryDc memory(platform::CreateCompatibleDC(screen),
                    platform::CreateCompatibleBitmap(screen, place.width, place.height));
    // Kept as a plain copy; the raster operation is applied only when copying to the page, so one
    // bitmap serves requests with different ones.
    if (!memory ||
        stretch(memory.dc(), picture, {0, 0, place.width, place.height}, platform::SRCCOPY) < 1)
        return false;
    copyKept(
        context,
        context.screenPictures->keep(std::string(path), {std::move(memory), picture->picture.size(),
                                                         place.width, place.height, picture}),
        place, rop);
    return true;
}

bool drawOnAll(const OutputContext& context, const PicturePtr& picture, std::string_view path,
               const PicturePlace& place, std::uint32_t rop) {
    if (drawAndKeep(context, picture, path, place, rop)) return true;
    std::int32_t lines = 1;
    // The minimum starts at 1, so a single failing DC makes the result false, while having no DC
    // counts as drawn.
    eachDc(context, [&](HDC to) { lines = std::min(lines, stretch(to, picture, place, rop)); });
    return lines > 0;
}

}  // namespace

bool drawKept(const OutputContext& context, const std::string& path,
              const PictureRequest& request) {
    if (!keepsPictures(context)) return false;
    const ScreenPictures::Drawn* drawn = context.screenPictures->find(path);
    if (!drawn) return false;
    const PicturePlace place = fitPicture(request, drawn->fileSize);
    if (place.width == drawn->width && place.height == drawn->height) {
        copyKept(context, *drawn, place, request.rasterOp);
        return true;
    }
    // Its size changes by a pixel from place to place.
    const PicturePtr file = drawn->file;
    // Drawing again can replace the entry that drawn points to, so drawn must not be used from
    // here on; file holds its own reference to the picture.
    return file && drawOnAll(context, file, path, place, request.rasterOp);
}

PictureResult placePicture(OutputContext& context, const PicturePtr& decoded, std::string_view name,
                           const PictureRequest& request, PictureFormat format) {
    const Picture& picture = decoded->picture;
    const bool pdf = context.outputKind == OutputKind::kPdf;
    PicturePlace place = fitPicture(request, picture.size());
    // In PDF documents only bitmaps are centred.
    if (pdf && format != PictureFormat::kBmp) place.x = request.x, place.y = request.y;
    if (PdfWriter* pdf = pdfOf(context)) {
        Dib dib = decoded->dib();
        dib.owner = decoded;
        pdf->drawDib(name, place.x, place.y, place.width, place.height, dib, request.rasterOp);
    }

    // Fast printing passes over the mask and draws the picture as a full rectangle.
    const bool straight = context.outputKind == OutputKind::kPrinter && context.highSpeedPrint;
    if (!straight && !picture.opaqueMask.empty()) {
        drawMaskedOnAll(context, picture, place);
        return PictureResult::kDrawn;
    }
    // In a PDF the writer already has the picture, so a failure on the DCs does not count. Drawing
    // stands first so that it still takes place.
    return drawOnAll(context, decoded, name, place, request.rasterOp) || pdf
               ? PictureResult::kDrawn
               : PictureResult::kNotDrawn;
}

}  // namespace ox
