#include "engine/recording/recorded_job.h"
#include "include/oxalib101.h"
#include "runtime/call.h"

using namespace ox;

OX_API std::int32_t oxCreate(std::int32_t kind, std::int32_t window, std::int32_t printerDc,
                             std::int32_t windowDc, std::int32_t width, std::int32_t height,
                             const char* outputPath) {
    return createGuarded([&] {
        return createAnyJob(
            {kind, window, printerDc, windowDc, width, height, textOrEmpty(outputPath)});
    });
}
