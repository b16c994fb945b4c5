#include "engine/objects/pictures.h"

#include <algorithm>
#include <string>

#include "engine/form/error_codes.h"
#include "engine/form/file_lookup.h"
#include "engine/objects/screen_pictures.h"
#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/document_parts.h"
#include "engine/output/restored.h"
#include "engine/output/shadow_page.h"
#include "engine/pdf/pdf_writer.h"
#include "engine/picture/decoded_pictures.h"
#include "engine/picture/picture_format.h"
#include "engine/text/fonts.h"
#include "platform/codepage.h"
#include "platform/mixed_text.h"
#include "platform/shared_dib.h"

namespace ox {

using platform::HDC;

namespace {

constexpr std::size_t kLongestName = 256;
// Pictures in memory have no name of their own. One for all lets a PDF keep equal ones once.
constexpr std::string_view kMemoryName = "@$";

PictureResult bmpResult(DecodeResult result) {
    switch (result) {
        case DecodeResult::kOk:
            return PictureResult::kDrawn;
        case DecodeResult::kNotThisFormat:
            return PictureResult::kUnreadable;
        case DecodeResult::kShortHeader:
            return PictureResult::kShortHeader;
        case DecodeResult::kTooLarge:
            return PictureResult::kTooLarge;
        case DecodeResult::kBadOffset:
            return PictureResult::kBadOffset;
        default:
            return PictureResult::kShortPixels;
    }
}

// Of one call: what is drawn after it must not look otherwise than without it.
class StretchMode {
  public:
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
        const platform::POINT corners[3] = {{place.x, place.y},
                                            {place.x + place.width, place.y},
                                            {place.x, place.y + place.height}};
        drawn = platform::PlgBlt(to, corners, memory.dc(), 0, 0, width, height, mask, 0, 0) != 0;
    }
    if (mask) platform::DeleteObject(mask);
    return drawn;
}

using PicturePtr = std::shared_ptr<const DecodedPicture>;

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

template <typename Call>
void eachDc(const OutputContext& context, Call call) {
    const DcPair dcs = drawnDcs(context);
    if (dcs.first) call(dcs.first);
    if (dcs.second) call(dcs.second);
}

// What a printer cannot do itself is copied from the shadow page.
void copyFromShadowPage(OutputContext& context, const PicturePlace& place) {
    const Restored raster = beginObjectRaster(context, kRasterImage, 0, false, nullptr);
    growDirtyRect(context,
                  {place.x, place.y, place.x + place.width + 1, place.y + place.height + 1});
    flushDirtyRect(context);
}

void drawMaskedOnAll(OutputContext& context, const Picture& picture, const PicturePlace& place) {
    bool drawn = false;
    eachDc(context, [&](HDC to) { drawn = drawMasked(to, picture, place) || drawn; });
    if (drawn) copyFromShadowPage(context, place);
}

PicturePlace placeOf(const PictureRequest& request, PictureSize size) {
    return fitPicture({request.zoom, request.dpi, request.resolution, request.x, request.y,
                       request.width, request.height, request.fitMode == 1},
                      size);
}

bool keepsPictures(const OutputContext& context) {
    return context.screenPictures && context.outputKind == OutputKind::kWindow;
}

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
    if (!keepsPictures(context) || path == kMemoryName || place.width < 1 || place.height < 1 ||
        std::int64_t{place.width} * place.height > kLargest)
        return false;
    const HDC screen = context.view.targetDc;
    MemoryDc memory(platform::CreateCompatibleDC(screen),
                    platform::CreateCompatibleBitmap(screen, place.width, place.height));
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
    eachDc(context, [&](HDC to) { lines = std::min(lines, stretch(to, picture, place, rop)); });
    return lines > 0;
}

// False when the picture has to be read from its file.
bool drawKept(const OutputContext& context, const std::string& path,
              const PictureRequest& request) {
    if (!keepsPictures(context)) return false;
    const ScreenPictures::Drawn* drawn = context.screenPictures->find(path);
    if (!drawn) return false;
    const PicturePlace place = placeOf(request, drawn->fileSize);
    if (place.width == drawn->width && place.height == drawn->height) {
        copyKept(context, *drawn, place, request.rasterOp);
        return true;
    }
    // Its size changes by a pixel from place to place.
    const PicturePtr file = drawn->file;
    return file && drawOnAll(context, file, path, place, request.rasterOp);
}

PictureResult placePicture(OutputContext& context, const PicturePtr& decoded, std::string_view name,
                           const PictureRequest& request, PictureFormat format) {
    const Picture& picture = decoded->picture;
    const bool pdf = context.outputKind == OutputKind::kPdf;
    PicturePlace place = placeOf(request, picture.size());
    // In PDF documents only bitmaps are centred.
    if (pdf && format != PictureFormat::kBmp) place.x = request.x, place.y = request.y;
    if (PdfWriter* pdf = pdfOf(context)) {
        Dib dib = decoded->dib();
        dib.owner = decoded;
        pdf->drawDib(name, place.x, place.y, place.width, place.height, dib, request.rasterOp);
    }

    const bool straight = context.outputKind == OutputKind::kPrinter && context.highSpeedPrint;
    if (!straight && !picture.opaqueMask.empty()) {
        drawMaskedOnAll(context, picture, place);
        return PictureResult::kDrawn;
    }
    return drawOnAll(context, decoded, name, place, request.rasterOp) || pdf
               ? PictureResult::kDrawn
               : PictureResult::kNotDrawn;
}

class OwnedMetafile {
  public:
    explicit OwnedMetafile(platform::HENHMETAFILE handle) : handle_(handle) {}
    ~OwnedMetafile() {
        if (handle_) platform::DeleteEnhMetaFile(handle_);
    }
    OwnedMetafile(const OwnedMetafile&) = delete;
    OwnedMetafile& operator=(const OwnedMetafile&) = delete;

    platform::HENHMETAFILE handle() const { return handle_; }

  private:
    platform::HENHMETAFILE handle_;
};

// Fills the rectangle whatever the resolution and the way of fitting.
PictureResult drawMetafile(OutputContext& context, std::span<const std::uint8_t> data,
                           const PictureRequest& request) {
    const OwnedMetafile metafile(
        platform::SetEnhMetaFileBits(static_cast<std::uint32_t>(data.size()), data.data()));
    if (!metafile.handle()) return PictureResult::kUnreadable;
    devPlayEnhMetaFile(
        context, metafile.handle(),
        {request.x, request.y, request.x + request.width, request.y + request.height},
        [&](const platform::FontRuler& font, std::u16string_view text) {
            noteLacks(*context.text, font, text);
        });
    PdfWriter* const pdf = pdfOf(context);
    return !pdf || pdf->drawMetafile(metafile.handle(), request.x, request.y, request.width,
                                     request.height)
               ? PictureResult::kDrawn
               : PictureResult::kNotDrawn;
}

// Any but a metafile. kDrawn when it can be drawn. What needs pixels only by chance leaves a JPEG
// as it is. A vector that is given away is kept with the picture.
template <typename Data>
PictureResult decode(PictureFormat format, Data&& data, bool needsPixels, PicturePtr& picture) {
    const auto decodeFormat = format == PictureFormat::kBmp    ? decodeBmp
                              : format == PictureFormat::kPng  ? decodePng
                              : format == PictureFormat::kTiff ? decodeTiff
                              : needsPixels                    ? decodeJpeg
                                                               : takeJpeg;
    DecodeResult result;
    picture = decodedPicture(std::forward<Data>(data), decodeFormat, result);
    if (format == PictureFormat::kBmp) return bmpResult(result);
    return picture ? PictureResult::kDrawn : PictureResult::kUnreadable;
}

PictureResult check(PictureFormat format, std::span<const std::uint8_t> data) {
    if (format == PictureFormat::kMetafile) {
        const OwnedMetafile metafile(
            platform::SetEnhMetaFileBits(static_cast<std::uint32_t>(data.size()), data.data()));
        return metafile.handle() ? PictureResult::kDrawn : PictureResult::kUnreadable;
    }
    if (format == PictureFormat::kPng)
        return isWholePng(data) ? PictureResult::kDrawn : PictureResult::kUnreadable;
    PicturePtr picture;
    return decode(format, data, false, picture);
}

template <typename Data>
PictureResult drawPicture(OutputContext& context, PictureFormat format, Data&& data,
                          std::string_view name, const PictureRequest& request) {
    const OutputKind output = context.outputKind;
    // What records shows nothing. Of bitmaps also the device must like their place.
    if (isRecordingKind(output) && format != PictureFormat::kBmp) return check(format, data);
    if (format == PictureFormat::kMetafile) return drawMetafile(context, data, request);
    PicturePtr picture;
    const bool needsPixels = output != OutputKind::kPdf && output != OutputKind::kPrinter;
    const PictureResult decoded = decode(format, std::forward<Data>(data), needsPixels, picture);
    if (decoded != PictureResult::kDrawn) return decoded;
    const PictureResult placed = placePicture(context, picture, name, request, format);
    return format == PictureFormat::kBmp ? placed : PictureResult::kDrawn;
}

template <typename Data>
PictureResult drawNamedData(OutputContext& context, Data&& data, const std::string& name,
                            const PictureRequest& request) {
    const PictureFormat format = pictureFormat(name, data);
    if (format == PictureFormat::kUnknown) return PictureResult::kUnreadable;
    return drawPicture(context, format, std::forward<Data>(data), name, request);
}

}  // namespace

std::int32_t errorCodeOf(PictureResult result) {
    switch (result) {
        case PictureResult::kDrawn:
            return kOk;
        case PictureResult::kNoSuchFile:
            return kCannotOpenFile;
        case PictureResult::kNotDrawn:
            return kPictureNotDrawn;
        case PictureResult::kTooLarge:
            return kNoMemory;
        default:
            return kFileTooShort;
    }
}

PictureResult checkPicture(std::string_view name, std::span<const std::uint8_t> data) {
    const PictureFormat format = pictureFormat(name, data);
    return format == PictureFormat::kUnknown ? PictureResult::kUnreadable : check(format, data);
}

PictureResult drawDib(OutputContext& context, std::string_view fileName,
                      const PictureRequest& request) {
    const std::string name = platform::utf8Text(fileName);
    const auto isCharacter = [](char c) { return (c & 0xC0) != 0x80; };
    if (name.empty() || std::ranges::count_if(name, isCharacter) > std::ptrdiff_t{kLongestName})
        return PictureResult::kNoSuchFile;
    if (drawKept(context, name, request)) return PictureResult::kDrawn;
    auto file = readPictureFile(name);
    return file ? drawNamedData(context, std::move(*file), name, request)
                : PictureResult::kNoSuchFile;
}

PictureResult drawDibData(OutputContext& context, std::span<const std::uint8_t> data,
                          const PictureRequest& request) {
    if (data.size() < kPictureContentTest) return PictureResult::kUnreadable;
    return drawPicture(context, pictureFormat(data), data, kMemoryName, request);
}

PictureResult drawPictureByName(OutputContext& context, std::string_view name,
                                const PictureRequest& request) {
    if (context.parts) {
        const std::string path = platform::utf8Text(name);
        if (drawKept(context, path, request)) return PictureResult::kDrawn;
        const auto picture = context.parts->picture(name);
        return picture ? drawNamedData(context, *picture, path, request)
                       : PictureResult::kNoSuchFile;
    }
    if (!context.imageFolder.empty()) {
        const PictureResult result =
            drawDib(context, fileInFolder(context.imageFolder, name), request);
        if (result != PictureResult::kNoSuchFile) return result;
    }
    return drawDib(context, name, request);
}

PictureRequest pictureRequest(const OutputContext& context, const platform::RECT& box,
                              std::int32_t resolution, std::uint32_t rasterOp) {
    return {context.view.zoom,
            context.view.targetDpi,
            resolution,
            box.left,
            box.top,
            box.right - box.left,
            box.bottom - box.top,
            rasterOp,
            context.fillsPictureBox};
}

}  // namespace ox
