#include "engine/job/page_encoder.h"
#include "engine/recording/recorded_job.h"
#include "include/oxrapi101.h"
#include "runtime/call.h"

using namespace ox;

namespace {

// This library counts the kinds of output from 1000, so that a program linked with the wrong one
// finds out at once.
constexpr std::int32_t kFirstKind = 1000;

}  // namespace

OX_API std::int32_t oxCreate(std::int32_t kind, std::int32_t window, std::int32_t printerDc,
                             std::int32_t windowDc, std::int32_t width, std::int32_t height,
                             const char* outputPath) {
    return createGuarded([&] {
        return createAnyJob({kind < kFirstKind ? 0 : kind - kFirstKind, window, printerDc, windowDc,
                             width, height, textOrEmpty(outputPath)});
    });
}

OX_API std::int32_t SaveBitmapAsPngFile(const char* path) {
    return guarded<0>([&]() -> std::int32_t { return saveTestPicture(textOrEmpty(path)); });
}
