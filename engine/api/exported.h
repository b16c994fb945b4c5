// The frame of every exported C function: its linkage, its texts, and no exception that leaves it.
#pragma once

#include <cstdint>
#include <new>
#include <string_view>

#define OX_API extern "C" __attribute__((visibility("default")))

namespace ox {

// What the call gives, or the caller's code for a fault; lack of memory may have its own.
template <std::int32_t fault, std::int32_t noMemory = fault, class Call>
std::int32_t guarded(Call call) noexcept {
    try {
        return call();
    } catch (const std::bad_alloc&) {
        return noMemory;
    } catch (...) {
        return fault;
    }
}

inline std::string_view textOrEmpty(const char* text) {
    return text ? text : std::string_view();
}

inline std::u16string_view textOrEmpty(const char16_t* text) {
    return text ? text : std::u16string_view();
}

}  // namespace ox
