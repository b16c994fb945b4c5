#include "engine/recording/calls.h"

#include "engine/barcode/params.h"
#include "engine/job/job_context.h"
#include "platform/codepage.h"

namespace ox {

std::int32_t DrawText::run(Job& job) const {
    return drawFreeText(job, box, format, platform::utf16From932(text), TextSource::kBytes);
}

std::int32_t DrawBarcode::draw(Job& job, bool paints) const {
    BarcodeCall call{sx,   sy,         barHeight, std::string(barSize), charGap,
                     kind, checkDigit, angle,     std::string(data)};
    std::string text;
    std::int32_t width = 0;
    const std::int32_t result =
        blyDrawBarcode(&job, call, readable ? *readable : text, width, paints);
    return result < 0 ? result : std::int32_t{kOk};
}

std::int32_t DrawBarcode::run(Job& job) const {
    const std::int32_t error = openPageToDraw(job);
    return error ? error : draw(job, true);
}

std::int32_t DrawBarcode::check(Job& job) const {
    if (const std::int32_t error = openPageToDraw(job)) return error;
    return isMatrixKind(kind) ? std::int32_t{kOk} : measure(job);
}

}  // namespace ox
