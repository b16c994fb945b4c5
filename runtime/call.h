// What the exported calls about jobs share: finding the job, texts as its caller writes them.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/api/exported.h"
#include "engine/form/error_codes.h"
#include "engine/job/creation_error.h"
#include "engine/job/job_table.h"

namespace ox {

// call(Job&) gives the result; kBadHandle for a handle that is not a live job.
template <typename Call>
std::int32_t withJob(std::int32_t handle, Call call) noexcept {
    return guarded<kFailed, kNoMemory>([&]() -> std::int32_t {
        const auto job = findJob(handle);
        return job ? call(*job) : std::int32_t{kBadHandle};
    });
}

// The same for calls that designer documents answer too: call(OutputContext&).
template <typename Call>
std::int32_t withContext(std::int32_t handle, Call call) noexcept {
    return guarded<kFailed, kNoMemory>([&]() -> std::int32_t {
        const auto context = findContext(handle);
        return context ? call(*context) : std::int32_t{kBadHandle};
    });
}

// A program that is linked with several of the libraries reaches a call that they have in common in
// the first of them only. This gives it in the library that made the job, when that is another.
template <typename Call>
Call* callOfOwner(std::int32_t handle, const char* name, Call*) noexcept {
    return reinterpret_cast<Call*>(exportOfOwner(handle, name));
}

// oxCreate and oxOpen: their reasons are in the last open error.
template <typename Create>
std::int32_t createGuarded(Create create) noexcept {
    const std::int32_t result = guarded<kFailed, kNoMemory>(create);
    if (result != kNoMemory) return result;
    setLastOpenError(kOpenNoMemory);
    return kFailed;
}

// How the caller of a job or designer document writes texts: in UTF-8 or in code page 932. The
// functions below take the job itself for it.
struct CallerTexts {
    CallerTexts(const Job&);
    CallerTexts(const OutputContext&);

    bool areUtf8;
};
inline bool usesUtf8(CallerTexts caller) {
    return caller.areUtf8;
}

// A caller's text in code page 932. File names need no conversion: the file layer takes both.
std::string callerText(CallerTexts, const char* text);

// The same for texts whose readers know more characters: marked, as platform/codepage.h tells.
std::string markedCallerText(CallerTexts, const char* text);

// A text in code page 932 as the caller reads it.
std::string answerFor(CallerTexts, std::string text);

// The text that people read below a barcode, into a buffer whose size no argument tells; no buffer
// wants no text. One longer than room is cut; in UTF-8 the room is always 100 bytes.
constexpr std::size_t kBarcodeTextRoom = 100;
void giveBarcodeText(CallerTexts, const std::string& text, char* buffer,
                     std::size_t room = kBarcodeTextRoom);

}  // namespace ox
