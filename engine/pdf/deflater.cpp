#include "engine/pdf/deflater.h"

#include <libdeflate.h>

#include <new>

namespace ox {
namespace {

// A fifth faster than the next level, for three hundredths more bytes.
constexpr int kLevel = 4;

}  // namespace

Deflater::~Deflater() {
    libdeflate_free_compressor(compressor_);
}

std::string_view Deflater::compress(std::string_view data) {
    if (!compressor_) compressor_ = libdeflate_alloc_compressor(kLevel);
    if (!compressor_) throw std::bad_alloc();

    // Enough for any input, so that only a finished stream can come back.
    const std::size_t most = libdeflate_zlib_compress_bound(compressor_, data.size());
    if (room_.size() < most) room_.resize(most);
    const std::size_t written =
        libdeflate_zlib_compress(compressor_, data.data(), data.size(), room_.data(), room_.size());
    if (written == 0) throw std::bad_alloc();
    return {room_.data(), written};
}

}  // namespace ox
