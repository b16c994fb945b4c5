// What the head of a record file says, without a job.
#include <algorithm>
#include <cstring>

#include "engine/api/exported.h"
#include "engine/recording/record_file.h"
#include "include/oxrapi101.h"

using namespace ox;

namespace {

struct HeaderText {
    std::size_t offset;  // in the header
    std::size_t length;
    char filler;
};
// The caller's kind is the position in this table counted from 1, so the order must stay as it is.
constexpr HeaderText kHeaderTexts[] = {
    {offsetof(RecordHeader, recordName), 20, ' '},
    {offsetof(RecordHeader, documentText), 30, ' '},
    {offsetof(RecordHeader, access), 3, '\0'},
    {offsetof(RecordHeader, written), 19, '\0'},  // without the milliseconds
};

}  // namespace

OX_API std::int32_t oxGetErfString(const char* file, std::int32_t kind, std::int32_t size,
                                   char* buffer) {
    return guarded<kNoMemory>([&]() -> std::int32_t {
        if (kind < 1 || kind > std::int32_t{std::size(kHeaderTexts)}) return kBadArgument;
        const HeaderText& query = kHeaderTexts[kind - 1];
        const auto needed = static_cast<std::int32_t>(query.length) + 1;
        // Checked before the file is read, so the size can be asked without a readable file and
        // with a null buffer: kind 1 with size 0 gives 21, its 20 characters and the closing zero.
        if (size < needed) return needed;
        if (!buffer) return kNoMemory;
        RecordHeader header;
        if (const std::int32_t error = readRecordHeader(textOrEmpty(file), header)) return error;
        const char* const field = reinterpret_cast<const char*>(&header) + query.offset;
        // A field that fills its whole length has no closing zero, so the copy is bounded. A name
        // of 5 characters is followed by 15 spaces, and the zero goes to index 20.
        char* const end = std::copy_n(field, strnlen(field, query.length), buffer);
        std::fill(end, buffer + query.length, query.filler);
        buffer[query.length] = '\0';
        return kOk;
    });
}

OX_API std::int32_t oxGetErfLong(const char* file, std::int32_t id) {
    return guarded<kNoMemory>([&]() -> std::int32_t {
        constexpr std::int32_t kPages = 1;
        // The page count is the only number on offer; it shares the return value with the error
        // codes.
        if (id != kPages) return kBadArgument;
        RecordHeader header;
        const std::int32_t error = readRecordHeader(textOrEmpty(file), header);
        return error ? error : header.pageCount;
    });
}
