/*
 * Draws a page into a 32-bit picture in memory and turns it into a BMP, JPEG, PNG or TIFF.
 * measurePageImage sets the size, beginPageImage puts the picture in place of view.targetDc, and
 * finishPageImage reads the pixels back, encodes them and hands them to deliver. endPageImage then
 * restores the former target and keeps the picture as the spare one, so that a next page of the
 * same size needs no new bitmap. TIFF pages gather in job.image.tiff until writeTiffDocument.
 */
#include "engine/job/page_image.h"

#include <cstring>
#include <span>
#include <vector>

#include "engine/form/units.h"
#include "engine/job/job_context.h"
#include "engine/job/page_encoder.h"
#include "engine/output/device.h"
#include "engine/output/page_size.h"
#include "engine/paint/colour.h"
#include "platform/files.h"

namespace ox {

namespace {

using Bytes = std::vector<std::uint8_t>;

std::int32_t imageSide(const Job& job, std::int32_t paperTwips, int resolutionIndex) {
    // 64 bits, since dots times twips can pass 32. The division by 1440 drops the fraction before
    // the zoom comes in: 11906 twips at 96 dpi are 793 pixels, at a zoom of 150 then 1189.
    const std::int64_t dpi = platform::GetDeviceCaps(job.view.targetDc, resolutionIndex);
    return static_cast<std::int32_t>(dpi * paperTwips / 1440 * job.view.zoom / 100);
}

std::int32_t createdSide(const Job& job, std::int32_t size, std::int32_t formSide) {
    // The pages of a report document have the size of their forms.
    if (job.outputKind != OutputKind::kBitmap || size <= 0 || job.parts) return formSide;
    return static_cast<std::int32_t>(std::int64_t{hundredthMmToPixels(size, job.view.targetDpi)} *
                                     job.view.zoom / 100);
}

// The rows of the page picture from the bottom up, 24 bits a pixel. Empty on failure.
Bytes& readPage(Job& job) {
    Bytes& bits = job.image.pageBits;
    bits.resize(static_cast<std::size_t>(dib24Stride(job.image.pageImageWidth) *
                                         job.image.pageImageHeight));
    platform::BITMAPINFO info{};
    info.bmiHeader.biWidth = job.image.pageImageWidth;
    info.bmiHeader.biHeight = job.image.pageImageHeight;
    info.bmiHeader.biBitCount = 24;
    // GetDIBits wants a bitmap that is selected into no context, hence releaseFromDc in the call.
    // selectAgain follows before the result is judged, as the picture may be drawn on again as the
    // spare one.
    const int rows =
        platform::GetDIBits(job.image.pageImage.dc(), job.image.pageImage.releaseFromDc(), 0,
                            static_cast<std::uint32_t>(job.image.pageImageHeight), bits.data(),
                            &info, platform::DIB_RGB_COLORS);
    job.image.pageImage.selectAgain();
    if (rows != job.image.pageImageHeight) bits.clear();
    return bits;
}

// Archives and fax gateways take a page without colours as grey, whatever was drawn on it.
void makeGrey(Bytes& rows, const Job& job) {
    const auto stride = static_cast<std::size_t>(dib24Stride(job.image.pageImageWidth));
    // Rows are padded to four bytes, which the inner loop leaves out: 793 pixels are 2379 bytes in
    // a stride of 2380.
    const auto width = static_cast<std::size_t>(job.image.pageImageWidth) * 3;
    for (std::size_t row = 0; row < rows.size(); row += stride)
        for (std::uint8_t* pixel = &rows[row]; pixel < &rows[row] + width; pixel += 3)
            std::memset(pixel, greyOf(pixel), 3);
}

// Keeps the picture; a path receives it too. What cannot be written is not kept either, so that
// nobody takes it for a finished output.
std::int32_t deliver(Job& job, Bytes picture) {
    job.image.imageOutput = std::move(picture);
    // An empty picture counts as a failed encoding and does not reach the file.
    if (job.image.imageOutput.empty()) return kEndDocFailed;
    if (job.outputPath.empty()) return kOk;
    if (platform::replaceFile(job.outputPath, job.image.imageOutput, platform::FileUse::Output))
        return kOk;
    job.image.imageOutput.clear();
    return kEndDocFailed;
}

std::int32_t addTiffPage(Job& job, const PagePixels& page) {
    if (!job.image.tiff) job.image.tiff = std::make_unique<PageTiff>();
    const PageTiff::Options options{job.colourMode, !job.image.tiffUncompressed,
                                    job.image.pageImageDpi};
    return job.image.tiff->add(page, options) ? kOk : kEndDocFailed;
}

std::int32_t writePageImage(Job& job) {
    Bytes& bits = readPage(job);
    if (bits.empty()) return kNoMemory;
    const PagePixels page{job.image.pageImageWidth, job.image.pageImageHeight, bits};
    // Before makeGrey, as the TIFF gets colourMode among its options.
    if (job.outputKind == OutputKind::kTiff) return addTiffPage(job, page);
    if (!job.colourMode) makeGrey(bits, job);

    switch (job.outputKind) {
        case OutputKind::kJpeg:
            return deliver(job, encodeJpeg(page, job.image.jpegQuality, job.image.jpegProgressive));
        case OutputKind::kPng:
            return deliver(job, encodePng(page));
        default:
            return deliver(job, encodeBmp(page));
    }
}

}  // namespace

void measurePageImage(Job& job) {
    const PaperSize paper = paperSize(job);
    const std::int32_t width =
        createdSide(job, job.createWidth, imageSide(job, paper.width, platform::LOGPIXELSX));
    const std::int32_t height =
        createdSide(job, job.createHeight, imageSide(job, paper.height, platform::LOGPIXELSY));
    job.image.pageImageWidth = width;
    job.image.pageImageHeight = height;
    // Kept as a fraction: 96 dpi at a zoom of 33 is 31.68.
    job.image.pageImageDpi = job.view.targetDpi * job.view.zoom / 100.0;
}

namespace {

bool isSpareImageFitting(const Job& job) {
    return job.image.spareImage && job.image.spareWidth == job.image.pageImageWidth &&
           job.image.spareHeight == job.image.pageImageHeight;
}

// A picture of the measured size becomes the target, the spare one as it is if it fits.
std::int32_t takePageImage(Job& job) {
    const std::int32_t width = job.image.pageImageWidth;
    const std::int32_t height = job.image.pageImageHeight;
    // Checked first, so that an impossible size costs neither the spare picture nor the target.
    if (!isPossiblePage(width, height)) return kNoMemory;
    const bool fits = isSpareImageFitting(job);
    MemoryDc page = std::move(job.image.spareImage);
    if (fits) {
        // Back to the state that SaveDC stored below, without the clipping, fonts and origins of
        // the last page. Restoring takes that state off the stack, so it is saved anew each time.
        platform::RestoreDC(page.dc(), 1);
    } else {
        page = {};  // before the next one takes its memory
        // In colour, whatever the device that the page is measured with can do.
        page = {platform::CreateCompatibleDC(job.view.targetDc),
                platform::CreateBitmap(width, height, 1, 32, nullptr)};
        if (!page) return kNoMemory;
        platform::setTextSmoothing(page.dc(), true);
    }
    platform::SaveDC(page.dc());
    // The size of this very bitmap: pageImageWidth and pageImageHeight may be measured anew while
    // it is still open.
    job.image.spareWidth = width;
    job.image.spareHeight = height;
    // Right only while no page picture is the target, so callers run endPageImage first.
    job.image.savedTargetDc = job.view.targetDc;
    job.view.targetDc = page.dc();
    job.image.pageImage = std::move(page);
    return kOk;
}

void clearPageImage(Job& job) {
    fillBitmapWhite(job.image.pageImage.dc(), job.image.pageImageWidth, job.image.pageImageHeight);
}

}  // namespace

std::int32_t beginPageImage(Job& job) {
    // Another one may be there already, made before the document.
    endPageImage(job);
    if (const std::int32_t error = takePageImage(job)) return error;
    clearPageImage(job);
    return kOk;
}

std::int32_t resizePageImage(Job& job) {
    // First, so that measurePageImage asks the device again and not the picture.
    endPageImage(job);
    measurePageImage(job);
    // The same picture goes on as it is; beginPageImage would make it white.
    if (isSpareImageFitting(job)) return takePageImage(job);
    // Read now, since takePageImage overwrites them with the new size.
    const std::int32_t width = job.image.spareWidth, height = job.image.spareHeight;
    const MemoryDc drawn = std::move(job.image.spareImage);
    if (const std::int32_t error = beginPageImage(job)) return error;
    platform::RestoreDC(drawn.dc(), 1);
    // From 793 by 1122 to 1122 by 793 the lower 329 rows are cut off and the right 329 columns
    // stay white. Pens, fonts and origins of the old context do not come along.
    platform::BitBlt(job.view.targetDc, 0, 0, width, height, drawn.dc(), 0, 0, platform::SRCCOPY);
    return kOk;
}

void endPageImage(Job& job) {
    if (!job.image.pageImage) return;
    job.view.targetDc = std::exchange(job.image.savedTargetDc, 0);
    job.image.spareImage = std::move(job.image.pageImage);
}

std::int32_t finishPageImage(Job& job) {
    if (!isImageKind(job.outputKind)) {
        clearPageImage(job);
        return kOk;
    }
    // Stays the answer if an allocation throws while the page is encoded.
    std::int32_t result = kNoMemory;
    try {
        result = writePageImage(job);
    } catch (const std::bad_alloc&) {
    }
    // Also after a failure, so that the job has its device back.
    endPageImage(job);
    return result;
}

std::int32_t writeTiffDocument(Job& job) {
    if (!job.image.tiff) return kOk;
    Bytes document = job.image.tiff->finish();
    job.image.tiff.reset();
    return deliver(job, std::move(document));
}

std::int32_t createBitmapPage(Job& job, std::int32_t width, std::int32_t height) {
    if (width <= 0 || height <= 0) return kBadArgument;
    const auto pixels = [&](std::int32_t size) {
        // Both lengths are in 0.0001 mm: 210 mm at 96 dpi is 2100000 / 2645, so 793 pixels. The
        // zoom plays no part.
        return job.view.targetDpi > 0 ? static_cast<std::int32_t>(std::int64_t{size} * 100 /
                                                                  (254000 / job.view.targetDpi))
                                      : 0;
    };
    job.image.pageImageWidth = pixels(width);
    job.image.pageImageHeight = pixels(height);
    return beginPageImage(job);
}

}  // namespace ox
