// Transforms of byte buffers: deflate, and the scramblers that obscure stored documents (they
// protect nothing). All work in buffers of the caller, whose size is the room that the result may
// take. Results below 0 are failures. No state between calls; any thread.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "engine/recording/scramble_keys.h"

namespace ox {

using ByteView = std::span<const std::uint8_t>;
using ByteRoom = std::span<std::uint8_t>;

// One zlib stream of the whole input. -11 no memory, -15 the output is too small.
std::int64_t deflateBuffer(ByteView input, ByteRoom output);
// -16 no memory, -17 damaged, cut off or larger than the output.
std::int64_t inflateBuffer(ByteView input, ByteRoom output);
// Room in which deflating never fails; the plain size alone is too little for data that does not
// shrink, such as pictures.
std::size_t deflateBound(std::size_t length);

// The output has room for the input and may be the same buffer. -1 for an empty key.
std::int32_t scrambleWithKey(ByteView input, std::uint8_t* output, std::string_view key);
std::int32_t unscrambleWithKey(ByteView input, std::uint8_t* output, std::string_view key);

// The stored length; -1 no memory or no key, -2 the output is too small or deflating failed.
std::int64_t compressScramble(ByteView input, ByteRoom output, std::string_view key = kDocumentKey);
// The plain length; -1 no memory or no key, else the failures of inflateBuffer.
std::int64_t unscrambleInflate(ByteView input, ByteRoom output,
                               std::string_view key = kDocumentKey);

// The plain data as documents and messages are kept: behind a tag and its length, deflated and
// scrambled. Empty on failure.
std::vector<std::uint8_t> storedForm(std::int32_t tag, ByteView plain);

// Scramblers with a salt that varies from call to call. Scrambled data is one byte longer than the
// plain data, so `plain` has a byte less than `scrambled`. Both want a key and at least one byte.
void scrambleSalted(ByteView plain, std::uint8_t* scrambled, std::string_view key);
void unscrambleSalted(ByteView scrambled, std::uint8_t* plain, std::string_view key);
// The same for text of the characters 33 to 126; the result is such text again.
void scramblePrintableSalted(ByteView plain, std::uint8_t* scrambled, std::string_view key);
// And with a salt that the text itself gives: the same text is scrambled alike each time.
void scramblePrintable(ByteView plain, std::uint8_t* scrambled, std::string_view key);
// What either of them has scrambled.
void unscramblePrintable(ByteView scrambled, std::uint8_t* plain, std::string_view key);

// Shortens runs of equal bytes, most of all those of 0x00 and 0xFF. Input of n bytes, at least one,
// takes up to 4n/3 bytes, rounded up. A zero follows that does not count in the result, the packed
// length. -15 the output is too small.
std::int64_t packRuns(ByteView plain, ByteRoom output);
// -17 damaged, here and below.
std::int64_t unpackedRunsLength(ByteView packed);
// The plain length; -17 also where the output is too small.
std::int64_t unpackRunsInto(ByteView packed, ByteRoom output);
std::vector<std::uint8_t> unpackRuns(ByteView packed);  // empty on failure

}  // namespace ox
