/*
 * Makes a 128-bit key from a block of bytes with XXH3, keeping both halves.
 */
#include "platform/content_key.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

namespace platform::inline oxlayer {

ContentKey contentKey(const void* bytes, std::size_t size) {
    const XXH128_hash_t hash = XXH3_128bits(bytes, size);
    return {hash.high64, hash.low64};
}

}  // namespace platform::inline oxlayer
