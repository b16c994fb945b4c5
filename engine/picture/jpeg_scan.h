// Whether the data of a JPEG are whole, found out without decoding them: documents take them as
// they are, and the library needs twenty times as long to go through them as to write them.
#pragma once

#include <cstddef>

struct jpeg_decompress_struct;

namespace ox {

// Of a decompressor that has started on a file in memory and has read no row yet: how many bytes
// follow up to and with the end marker, when they are the codes of all blocks and nothing else.
// 0 when they are not, and for a picture in several scans. The library may still make sense of it.
std::size_t lengthOfWholeScan(const jpeg_decompress_struct& jpeg);

}  // namespace ox
