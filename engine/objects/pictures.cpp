/*
 * Finds out what kind of picture a file or a piece of memory holds, decodes it and places it on
 * the page. The calls that take a name try a kept picture first, then read the data and let the
 * name and content decide the format; drawDibData starts with the content. They meet in
 * drawPicture, which plays metafiles, decodes the other formats, and merely checks most pictures
 * on jobs that record. Failures travel back as PictureResult, which errorCodeOf turns into the
 * codes of the drawing calls.
 */
#include "engine/objects/pictures.h"

#include <algorithm>
#include <string>

#include "engine/form/error_codes.h"
#include "engine/form/file_lookup.h"
#include "engine/objects/placed_pictures.h"
#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/document_parts.h"
#include "engine/pdf/pdf_writer.h"
#include "engine/picture/picture_format.h"
#include "engine/text/fonts.h"
#include "platform/codepage.h"
#include "platform/mixed_text.h"

namespace ox {

namespace {

constexpr std::size_t kLongestName = 256;

// Bitmaps keep the exact reason of a failure. Reasons that are not listed count as pixels cut
// short.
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

// Deletes the metafile on whichever way its user returns. It cannot be copied, since two owners
// would delete the same handle twice. The handle is null when the data were not accepted, so it
// must be tested before use.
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
    // Plays the metafile on the device for PDF jobs as well; the callback passes its texts and
    // their fonts to noteLacks on the way.
    devPlayEnhMetaFile(
        context, metafile.handle(),
        {request.x, request.y, request.x + request.width, request.y + request.height},
        [&](const platform::FontRuler& font, std::u16string_view text) {
            noteLacks(*context.text, font, text);
        });
    // Without a PDF writer the playing above is all there is to do, and it counts as drawn. With
    // one, the writer's answer decides.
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
    // Whatever is not BMP, PNG or TIFF is read as a JPEG, so a metafile must be dealt with before
    // this call.
    const auto decodeFormat = format == PictureFormat::kBmp    ? decodeBmp
                              : format == PictureFormat::kPng  ? decodePng
                              : format == PictureFormat::kTiff ? decodeTiff
                              : needsPixels                    ? decodeJpeg
                                                               : takeJpeg;
    DecodeResult result;
    picture = decodedPicture(std::forward<Data>(data), decodeFormat, result);
    // The other formats have one failure for all reasons.
    if (format == PictureFormat::kBmp) return bmpResult(result);
    return picture ? PictureResult::kDrawn : PictureResult::kUnreadable;
}

// Finds out whether a picture could be drawn without needing a context or a page. kDrawn means
// here that the data are usable.
PictureResult check(PictureFormat format, std::span<const std::uint8_t> data) {
    if (format == PictureFormat::kMetafile) {
        const OwnedMetafile metafile(
            platform::SetEnhMetaFileBits(static_cast<std::uint32_t>(data.size()), data.data()));
        return metafile.handle() ? PictureResult::kDrawn : PictureResult::kUnreadable;
    }
    // A PNG is tested for completeness in place of being decoded.
    if (format == PictureFormat::kPng)
        return isWholePng(data) ? PictureResult::kDrawn : PictureResult::kUnreadable;
    PicturePtr picture;
    // No pixels are asked for, so a JPEG goes through takeJpeg here.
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
    // A PDF or a printer can be given the JPEG data as they are, so decoding them here would be
    // wasted.
    const bool needsPixels = output != OutputKind::kPdf && output != OutputKind::kPrinter;
    const PictureResult decoded = decode(format, std::forward<Data>(data), needsPixels, picture);
    if (decoded != PictureResult::kDrawn) return decoded;
    const PictureResult placed = placePicture(context, picture, name, request, format);
    // Formats other than BMP count as drawn once they are decoded, whatever the placing gave.
    return format == PictureFormat::kBmp ? placed : PictureResult::kDrawn;
}

template <typename Data>
PictureResult drawNamedData(OutputContext& context, Data&& data, const std::string& name,
                            const PictureRequest& request) {
    // The format must be found before the data are forwarded, as a vector that is moved from no
    // longer has its content.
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
        // Unreadable data, a short header, short pixels and a bad offset share this code.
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
    // Counts characters and not bytes: in UTF-8 the second and later bytes of a character have the
    // form 10xxxxxx. A name of one Japanese character and ".bmp" has 7 bytes but 5 characters. A
    // name of exactly kLongestName characters still passes.
    const auto isCharacter = [](char c) { return (c & 0xC0) != 0x80; };
    if (name.empty() || std::ranges::count_if(name, isCharacter) > std::ptrdiff_t{kLongestName})
        return PictureResult::kNoSuchFile;
    // What drawKept can draw costs no reading of the file.
    if (drawKept(context, name, request)) return PictureResult::kDrawn;
    auto file = readPictureFile(name);
    // The file's bytes are moved, so a large picture is not copied on its way to the decoder.
    return file ? drawNamedData(context, std::move(*file), name, request)
                : PictureResult::kNoSuchFile;
}

PictureResult drawDibData(OutputContext& context, std::span<const std::uint8_t> data,
                          const PictureRequest& request) {
    // Tests the length first, so that pictureFormat has enough bytes to judge by.
    if (data.size() < kPictureContentTest) return PictureResult::kUnreadable;
    return drawPicture(context, pictureFormat(data), data, kMemoryName, request);
}

PictureResult drawPictureByName(OutputContext& context, std::string_view name,
                                const PictureRequest& request) {
    // A job with parts takes its pictures from there alone; a name that they lack is not sought
    // among the files.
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
        // Only a missing file leads to the second search. A damaged one in the folder is reported,
        // and not hidden by another file of that name elsewhere.
        if (result != PictureResult::kNoSuchFile) return result;
    }
    return drawDib(context, name, request);
}

PictureRequest pictureRequest(const OutputContext& context, const platform::RECT& box,
                              std::int32_t resolution, std::uint32_t rasterOp) {
    // The values go to the members of PictureFit by position, so their order must follow that
    // struct. The box becomes a corner with a width and a height.
    return {{context.view.zoom, context.view.targetDpi, resolution, box.left, box.top,
             box.right - box.left, box.bottom - box.top, context.fillsPictureBox},
            rasterOp};
}

}  // namespace ox
