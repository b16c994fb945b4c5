/*
 * Exported C calls that turn a handle and plain arguments into work on a job. Those that take a
 * handle, except the closing one, reach their job through withJob; the ones that change it or draw
 * mostly pack their arguments into a value such as SetForm or EndPage and give it to perform. Text
 * from the caller is converted before it goes into that value, with the job at hand, while file
 * paths are passed on unconverted.
 */
#include "engine/job/creation_error.h"
#include "engine/job/job.h"
#include "engine/job/page_cycle.h"
#include "engine/job/page_image.h"
#include "engine/job/settings.h"
#include "engine/recording/recorded_job.h"
#include "engine/recording/recorder.h"
#include "include/oxrapi101.h"
#include "runtime/call.h"

using namespace ox;

OX_API std::int32_t oxGetOpenError() {
    return lastOpenError();
}

OX_API std::int32_t oxOpen(std::int32_t kind, std::int32_t window, std::int32_t printerDc,
                           std::int32_t windowDc) {
    // There is no job yet to look up, so this goes through createGuarded. Size and output stay
    // empty, as the caller can give neither.
    return createGuarded([&] {
        return openQueryJob({kind, window, printerDc, windowDc, 0, 0, {}});
    });
}

OX_API std::int32_t oxCreateBitmap(std::int32_t handle, std::int32_t width, std::int32_t height) {
    return withJob(handle, [&](Job& job) { return createBitmapPage(job, width, height); });
}

OX_API std::int32_t oxClose(std::int32_t handle) {
    // Takes the bare handle and not a job from withJob, so finding the job is left to closeAnyJob.
    return guarded<kFailed, kNoMemory>([&] { return closeAnyJob(handle); });
}

OX_API std::int32_t oxSetForm(std::int32_t handle, const char* path, std::int32_t page,
                              const char* pageKey, std::int32_t zoom, std::int32_t x,
                              std::int32_t y) {
    return withJob(handle, [&](Job& job) {
        // The key is converted with the help of the job, the path is not. A null pointer for the
        // path becomes an empty text.
        const std::string key = callerText(job, pageKey);
        return perform(job, SetForm{{0, page, key, zoom, x, y, textOrEmpty(path)}});
    });
}

OX_API std::int32_t oxSetSection(std::int32_t handle, const char* name) {
    return withJob(handle,
                   [&](Job& job) { return perform(job, SetSection{callerText(job, name)}); });
}

OX_API std::int32_t oxDrawForm(std::int32_t handle, std::int32_t mode) {
    return withJob(handle, [&](Job& job) { return perform(job, DrawForm{mode}); });
}

OX_API std::int32_t oxDrawSection(std::int32_t handle, std::int32_t mode) {
    return withJob(handle, [&](Job& job) { return perform(job, DrawSection{mode}); });
}

OX_API std::int32_t oxStartDoc(std::int32_t handle, const char* name, const char* outputFile) {
    return withJob(handle, [&](Job& job) {
        // The name is text of the caller and is converted, the output file is a path and is kept
        // as given.
        return perform(job, StartDoc{markedCallerText(job, name), textOrEmpty(outputFile)});
    });
}

OX_API std::int32_t oxEndPage(std::int32_t handle) {
    return withJob(handle, [](Job& job) { return perform(job, EndPage{}); });
}

OX_API std::int32_t oxEndDoc(std::int32_t handle) {
    return withJob(handle, [](Job& job) { return perform(job, EndDoc{}); });
}

OX_API std::int32_t oxAbortDoc(std::int32_t handle) {
    return withJob(handle, [](Job& job) { return perform(job, AbortDoc{}); });
}

OX_API std::int32_t oxGetDocument(std::int32_t handle, char* buffer) {
    return withJob(handle, [&](Job& job) { return copyDocument(job, buffer); });
}

OX_API std::int32_t oxSetLong(std::int32_t handle, std::int32_t key, std::int32_t value) {
    return withJob(handle, [&](Job& job) { return perform(job, SetLong{key, value}); });
}

OX_API std::int32_t oxSetString(std::int32_t handle, std::int32_t key, const char* text) {
    return withJob(handle, [&](Job& job) {
        // The order of the tests matters: a path key keeps its bytes even if it were a marked key
        // as well. Keys that are neither get the plain conversion.
        return perform(job, SetString{key, isPathKey(key)     ? std::string(textOrEmpty(text))
                                           : isMarkedKey(key) ? markedCallerText(job, text)
                                                              : callerText(job, text)});
    });
}

OX_API std::int32_t oxSetStringW(std::int32_t handle, std::int32_t key, const ox_char16* text) {
    return withJob(handle, [&](Job& job) {
        // The text is UTF-16 already, so no conversion by way of the job is needed as in
        // oxSetString.
        return perform(job, SetStringW{key, std::u16string(textOrEmpty(text))});
    });
}

OX_API std::int32_t oxGetLong(std::int32_t handle, std::int32_t key) {
    return withJob(handle, [&](Job& job) { return getLong(job, key); });
}
