/*
 * Sorts errno values in two ways: into the numbers that GetLastError() gives, and into failures
 * that count as a missing file or are thrown. Only the first changes the last error of the thread.
 */
#include "platform/system_error.h"

#include <cerrno>
#include <new>
#include <system_error>
#include <utility>

#include "platform/types.h"

namespace platform::inline oxlayer {

void setSystemError(int errorNumber) {
    constexpr std::pair<int, std::uint32_t> kCodes[] = {
        {ENOENT, 2},   {ENOTDIR, 3},  {EMFILE, 4},         {ENFILE, 4},  {EACCES, 5},
        {EPERM, 5},    {EROFS, 5},    {EISDIR, 5},         {EBADF, 6},   {ENOMEM, 8},
        {EBUSY, 32},   {ETXTBSY, 32}, {EEXIST, 80},        {EINVAL, 87}, {ENOSPC, 112},
        {EDQUOT, 112}, {EFBIG, 112},  {ENAMETOOLONG, 206}, {EPIPE, 109},
    };
    // A number that is not in the table, 0 included, ends as the general failure below.
    for (const auto& [number, code] : kCodes)
        if (number == errorNumber) return SetLastError(code);
    constexpr std::uint32_t kGeneralFailure = 31;
    SetLastError(kGeneralFailure);
}

void throwUnlessMissing(int errorNumber) {
    switch (errorNumber) {
        case ENOENT:
        case ENOTDIR:
        case EACCES:
        case EPERM:
        case ELOOP:
        case ENAMETOOLONG:
        case EISDIR:
        case ENODEV:  // it has no contents to map
            return;
        // Running out of descriptors is thrown like running out of memory, so callers see one
        // exception for both shortages.
        case ENOMEM:
        case EMFILE:
        case ENFILE:
            throw std::bad_alloc();
        default:
            throw std::system_error(errorNumber, std::generic_category());
    }
}

}  // namespace platform::inline oxlayer
