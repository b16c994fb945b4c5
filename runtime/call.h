// The frame of every exported call: finds the job, and lets no exception out.
#pragma once

#include <cstdint>
#include <new>
#include <string>
#include <string_view>

#include "engine/form/error_codes.h"
#include "engine/job/job_table.h"
#include "engine/job/open_error.h"

#define OX_API extern "C" __attribute__((visibility("default")))

namespace ox {

template <typename Call>
std::int32_t guarded(Call call) noexcept {
    try {
        return call();
    } catch (const std::bad_alloc&) {
        return kNoMemory;
    } catch (...) {
        return kFailed;
    }
}

// call(Job&) gives the result; kBadHandle for a handle that is not a live job.
template <typename Call>
std::int32_t withJob(std::int32_t handle, Call call) noexcept {
    return guarded([&]() -> std::int32_t {
        const auto job = findJob(handle);
        return job ? call(*job) : std::int32_t{kBadHandle};
    });
}

// The same for calls that designer documents answer too: call(OutputContext&).
template <typename Call>
std::int32_t withContext(std::int32_t handle, Call call) noexcept {
    return guarded([&]() -> std::int32_t {
        const auto context = findContext(handle);
        return context ? call(*context) : std::int32_t{kBadHandle};
    });
}

inline std::string_view textOrEmpty(const char* text) {
    return text ? text : std::string_view();
}

inline std::u16string_view textOrEmpty(const char16_t* text) {
    return text ? text : std::u16string_view();
}

// oxCreate and oxOpen: their reasons are in the last open error.
template <typename Create>
std::int32_t createGuarded(Create create) noexcept {
    const std::int32_t result = guarded(create);
    if (result != kNoMemory) return result;
    setLastOpenError(kOpenNoMemory);
    return kFailed;
}

// Whether texts come and go in UTF-8 instead of code page 932.
bool usesUtf8(const OutputContext& job);

// A caller's text in code page 932. UTF-8 that is not valid becomes empty, and the call then fails
// as for an empty text. File names need no conversion: the file layer takes both.
std::string callerText(const OutputContext& job, const char* text);

// A text in code page 932 as the caller reads it.
std::string answerFor(const OutputContext& job, std::string text);

}  // namespace ox
