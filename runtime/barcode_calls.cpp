/*
 * Draws barcodes on a job's page for two exported calls that differ in how the readable text gets
 * back to the caller. Both pack their arguments into one record for drawBarcode(), which checks
 * them, finds the job, converts the texts and opens the page before it runs the part that differs.
 * oxDrawBarcode() draws first and then gives the text. oxDrawBarcodeEx() gives it first, so that a
 * failure to do so ends the call with nothing drawn.
 */
#include <algorithm>

#include "engine/api/answer.h"
#include "engine/barcode/barcode.h"
#include "engine/form/units.h"
#include "engine/job/job_context.h"
#include "engine/recording/recorder.h"
#include "include/oxrapi101.h"
#include "runtime/call.h"

using namespace ox;

namespace {

struct Arguments {
    std::int32_t sx;
    std::int32_t sy;
    std::int32_t barHeight;
    const char* barSize;
    std::int32_t charGap;
    std::int32_t kind;
    std::int32_t checkDigit;
    std::int32_t angle;
    const char* data;
    bool takesText;  // what stands under the bars
    char* text;      // that takes it, where it has room
};

// draw(job, call) with the texts of the call converted.
template <typename Draw>
std::int32_t drawBarcode(std::int32_t handle, const Arguments& given, Draw draw) {
    BarcodeCall call;
    call.sx = nearPage(given.sx);
    call.sy = nearPage(given.sy);
    call.barHeight = nearPage(given.barHeight);
    call.charGap = nearPage(given.charGap);
    call.kind = given.kind;
    call.checkDigit = given.checkDigit;
    call.angle = given.angle;
    return guarded<kFailed, kNoMemory>([&]() -> std::int32_t {
        // Still the caller's own bytes, for the checks. Their encoding is known only once the job
        // is found, and the converted text replaces them then.
        call.data = textOrEmpty(given.data);
        // Only a negative result ends the call here, and it comes before the handle is looked up:
        // bad arguments are reported even for a bad handle.
        if (const auto settled = settledBarcodeCall(call); settled && *settled < 0) return *settled;
        // Matrix kinds do without a place for the readable text; the others must have one.
        if (!given.data || (!isMatrixKind(given.kind) && !given.takesText)) return kBadArgument;
        // Nothing to draw is a success, also with a handle that is not a live job, since withJob()
        // has not been reached.
        if (call.data.empty()) {
            if (given.text) *given.text = '\0';
            return kOk;
        }
        return withJob(handle, [&](Job& job) -> std::int32_t {
            call.barSize = callerText(job, given.barSize);
            call.data = markedCallerText(job, given.data);
            if (const std::int32_t error = openPageToDraw(job)) return error;
            return draw(job, call);
        });
    });
}

// The record keeps the address of `readable`, which therefore has to outlive it.
DrawBarcode drawingOf(const BarcodeCall& call, std::string& readable) {
    return {call.sx,   call.sy,         call.barHeight, call.barSize, call.charGap,
            call.kind, call.checkDigit, call.angle,     call.data,    &readable};
}

}  // namespace

OX_API std::int32_t oxDrawBarcode(std::int32_t handle, std::int32_t sx, std::int32_t sy,
                                  std::int32_t barHeight, const char* barSize, std::int32_t charGap,
                                  std::int32_t kind, std::int32_t checkDigit, std::int32_t angle,
                                  const char* data, char* text) {
    return drawBarcode(
        handle,
        {sx, sy, barHeight, barSize, charGap, kind, checkDigit, angle, data, text != nullptr, text},
        [&](Job& job, const BarcodeCall& call) {
            std::string readable;
            const std::int32_t result = perform(job, drawingOf(call, readable));
            if (result == kOk) giveBarcodeText(job, readable, text);
            return result;
        });
}

OX_API std::int32_t oxDrawBarcodeEx(std::int32_t handle, std::int32_t sx, std::int32_t sy,
                                    std::int32_t barHeight, const char* barSize,
                                    std::int32_t charGap, std::int32_t kind,
                                    std::int32_t checkDigit, std::int32_t angle, const char* data,
                                    std::int32_t size, char* text) {
    // Null when the size leaves no room, so that the answer to empty data does not write its
    // closing zero there.
    char* const room = size > 0 ? text : nullptr;
    return drawBarcode(handle,
                       {sx, sy, barHeight, barSize, charGap, kind, checkDigit, angle, data,
                        !lacksBuffer(size, text), room},
                       [&](Job& job, const BarcodeCall& call) {
                           std::string readable;
                           const DrawBarcode drawing = drawingOf(call, readable);
                           // What is recorded is checked no further than that.
                           std::int32_t result =
                               job.report.recorder ? drawing.check(job) : drawing.measure(job);
                           // Skipped only when there is neither room nor text. A text without room
                           // still goes to copyAnswer(), whose result then decides.
                           if (result == kOk && (room || !readable.empty()))
                               result = copyAnswer(answerFor(job, readable), size, text);
                           return result ? result : perform(job, drawing);
                       });
}
