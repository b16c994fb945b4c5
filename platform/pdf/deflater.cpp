#include "platform/pdf/deflater.h"

#include <libdeflate.h>

#include <new>

namespace platform::inline oxlayer {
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

    // Enough for any input, so that only a finished stream can come back. Its memory is not touched
    // before: most of it never is.
    const std::size_t most = libdeflate_zlib_compress_bound(compressor_, data.size());
    if (size_ < most) {
        room_ = std::make_unique_for_overwrite<char[]>(most);
        size_ = most;
    }
    const std::size_t written =
        libdeflate_zlib_compress(compressor_, data.data(), data.size(), room_.get(), size_);
    if (written == 0) throw std::bad_alloc();
    return {room_.get(), written};
}

}  // namespace platform::inline oxlayer
