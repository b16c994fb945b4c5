#include "engine/job/page_image.h"

#include <cstring>
#include <span>
#include <vector>

#include "engine/form/units.h"
#include "engine/output/device.h"
#include "engine/output/page_encoder.h"
#include "platform/files.h"

namespace ox {

namespace {

using Bytes = std::vector<std::uint8_t>;

std::int32_t imageSide(const OutputContext& context, std::int32_t paperTwips, int resolutionIndex) {
    const std::int64_t dpi = platform::GetDeviceCaps(context.view.targetDc, resolutionIndex);
    return static_cast<std::int32_t>(dpi * paperTwips / 1440 * context.view.zoom / 100);
}

std::int32_t createdSide(const OutputContext& context, std::int32_t size, std::int32_t formSide) {
    if (context.outputKind != OutputKind::kBitmap || size <= 0) return formSide;
    return static_cast<std::int32_t>(
        std::int64_t{hundredthMmToPixels(size, context.view.targetDpi)} * context.view.zoom / 100);
}

// The rows of the page picture from the bottom up, 24 bits a pixel. Empty on failure.
Bytes readPage(OutputContext& context) {
    Bytes bits(
        static_cast<std::size_t>(dib24Stride(context.pageImageWidth) * context.pageImageHeight));
    platform::BITMAPINFO info{};
    info.bmiHeader.biWidth = context.pageImageWidth;
    info.bmiHeader.biHeight = context.pageImageHeight;
    info.bmiHeader.biBitCount = 24;
    const int rows = platform::GetDIBits(context.pageImage.dc(), context.pageImage.releaseFromDc(),
                                         0, static_cast<std::uint32_t>(context.pageImageHeight),
                                         bits.data(), &info, platform::DIB_RGB_COLORS);
    context.pageImage.selectAgain();
    if (rows != context.pageImageHeight) bits.clear();
    return bits;
}

void makeGrey(Bytes& bits, std::int32_t width, std::int32_t height) {
    for (std::int32_t y = 0; y < height; ++y) {
        std::uint8_t* pixel = bits.data() + dib24Stride(width) * y;
        for (std::int32_t x = 0; x < width; ++x, pixel += 3)
            pixel[0] = pixel[1] = pixel[2] = greyOf(pixel);
    }
}

Bytes bmpFile(const PagePixels& page) {
    platform::BITMAPFILEHEADER file;
    platform::BITMAPINFOHEADER info;
    file.bfOffBits = sizeof file + sizeof info;
    file.bfSize = static_cast<std::uint32_t>(file.bfOffBits + page.bits.size());
    info.biWidth = page.width;
    info.biHeight = page.height;
    info.biBitCount = 24;
    info.biSizeImage = static_cast<std::uint32_t>(page.bits.size());
    Bytes bmp(file.bfSize);
    std::memcpy(bmp.data(), &file, sizeof file);
    std::memcpy(bmp.data() + sizeof file, &info, sizeof info);
    std::memcpy(bmp.data() + file.bfOffBits, page.bits.data(), page.bits.size());
    return bmp;
}

// Keeps the picture; a path receives it too. What cannot be written is not kept either, so that
// nobody takes it for a finished output.
std::int32_t deliver(OutputContext& context, Bytes picture) {
    context.imageOutput = std::move(picture);
    if (context.imageOutput.empty()) return kEndDocFailed;
    if (context.outputPath.empty()) return kOk;
    platform::File file{context.outputPath, platform::FileMode::Create};
    const Bytes& output = context.imageOutput;
    if (file && file.write(output.data(), output.size()) == output.size() && file.close())
        return kOk;
    context.imageOutput.clear();
    return kEndDocFailed;
}

std::int32_t addTiffPage(OutputContext& context, const PagePixels& page) {
    if (!context.tiff) context.tiff = std::make_unique<PageTiff>();
    return context.tiff->add(page, {context.colourMode != 0, context.tiffUncompressed == 0})
               ? kOk
               : kEndDocFailed;
}

}  // namespace

bool measurePageImage(OutputContext& context) {
    const PageParameters& page = context.form.page();
    const std::int32_t width = createdSide(
        context, context.createWidth, imageSide(context, page.paperWidth, platform::LOGPIXELSX));
    const std::int32_t height = createdSide(
        context, context.createHeight, imageSide(context, page.paperHeight, platform::LOGPIXELSY));
    context.pageImageWidth = width;
    context.pageImageHeight = height;
    return width > 0 && height > 0;
}

std::int32_t beginPageImage(OutputContext& context) {
    const std::int32_t width = context.pageImageWidth;
    const std::int32_t height = context.pageImageHeight;
    if (width <= 0 || height <= 0) return kBadArgument;
    // Another one may be there already, made before the document.
    endPageImage(context);
    // In colour, whatever the device that the page is measured with can do.
    MemoryDc page{platform::CreateCompatibleDC(context.view.targetDc),
                  platform::CreateBitmap(width, height, 1, 32, nullptr)};
    if (!page) return kNoMemory;
    platform::setTextSmoothing(page.dc(), true);
    context.savedTargetDc = context.view.targetDc;
    context.view.targetDc = page.dc();
    context.pageImage = std::move(page);
    clearPageImage(context);
    return kOk;
}

void endPageImage(OutputContext& context) {
    if (!context.pageImage) return;
    context.view.targetDc = std::exchange(context.savedTargetDc, 0);
    context.pageImage = {};
}

void clearPageImage(OutputContext& context) {
    fillBitmapWhite(context.pageImage.dc(), context.pageImageWidth, context.pageImageHeight);
}

std::int32_t writePageImage(OutputContext& context) {
    if (!isImageKind(context.outputKind)) return kOk;
    Bytes bits = readPage(context);
    if (bits.empty()) return kNoMemory;
    const PagePixels page{context.pageImageWidth, context.pageImageHeight, bits};
    if (context.outputKind == OutputKind::kTiff) return addTiffPage(context, page);

    if (context.colourMode == 0) makeGrey(bits, page.width, page.height);
    switch (context.outputKind) {
        case OutputKind::kJpeg:
            return deliver(context,
                           encodeJpeg(page, context.jpegQuality, context.jpegProgressive == 1));
        case OutputKind::kPng:
            return deliver(context, encodePng(page));
        default:
            return deliver(context, bmpFile(page));
    }
}

std::int32_t writeTiffDocument(OutputContext& context) {
    if (!context.tiff) return kOk;
    Bytes document = context.tiff->finish();
    context.tiff.reset();
    return deliver(context, std::move(document));
}

std::int32_t createBitmapPage(OutputContext& context, std::int32_t width, std::int32_t height) {
    if (width <= 0 || height <= 0) return kBadArgument;
    const auto pixels = [&](std::int32_t size) {
        return context.view.targetDpi > 0
                   ? static_cast<std::int32_t>(std::int64_t{size} * 100 /
                                               (254000 / context.view.targetDpi))
                   : 0;
    };
    context.pageImageWidth = pixels(width);
    context.pageImageHeight = pixels(height);
    return beginPageImage(context);
}

}  // namespace ox
