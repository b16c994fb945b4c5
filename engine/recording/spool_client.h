// The writer's side of the spool service, a program of its own that takes finished documents out of
// memory that it shares with all writers of the machine.
#pragma once

#include <cstdint>

#include "engine/recording/byte_coders.h"

namespace ox {

// Codes of the calls below beside the job id, which is above 0.
enum SpoolError : std::int32_t {
    kNoSpoolService = -1,  // or it has no room
    kNoSpoolHeader = -4,
    kNoSpoolSlots = -5,
    kNoSpoolData = -6,
    kSpoolDamaged = -21,  // what the shared memory says of itself cannot be
};

// The job id under which the service and the caller know the document. Nothing stays in memory when
// there is no service; isServed tells that from a service that refuses the document.
std::int32_t writeToSpoolService(ByteView document, bool* isServed = nullptr);

// Frees the documents that have waited for more than so many seconds. 0, or a code as above.
std::int32_t purgeSpoolDocuments(std::uint32_t ageSeconds);

// The bytes in the form that readers of the service expect: deflated and scrambled behind a tag. 0
// when there is no memory.
constexpr std::int32_t kSpoolTextTag = 31238;
std::int32_t sendToSpoolService(ByteView content, std::int32_t tag = kSpoolTextTag,
                                bool* isServed = nullptr);

}  // namespace ox
