#include "engine/pdf/deflater.h"

#include <libdeflate.h>
#include <zlib.h>

#include <new>
#include <utility>

namespace ox {
namespace {

// A fifth faster than the next level, for three hundredths more bytes.
constexpr int kLevel = 4;

// For these the fast one takes longer to begin than to compress: zlib does with a small window.
constexpr std::size_t kSmall = 4096;
// That also goes for the only page of a document, where a lower level makes up for its length.
constexpr std::size_t kOnePage = 1 << 18;
constexpr int kOnePageLevel = 3;

z_stream* newSmallState() {
    constexpr int kWindowBits = 12, kMemory = 4;
    auto stream = std::make_unique<z_stream>();
    if (deflateInit2(stream.get(), Z_DEFAULT_COMPRESSION, Z_DEFLATED, kWindowBits, kMemory,
                     Z_DEFAULT_STRATEGY) != Z_OK)
        throw std::bad_alloc();
    return stream.release();
}

}  // namespace

Deflater::~Deflater() {
    if (small_) deflateEnd(small_);
    delete small_;
    libdeflate_free_compressor(compressor_);
}

std::string_view Deflater::compressSmall(std::string_view data) {
    if (!small_) small_ = newSmallState();
    const int level = data.size() <= kSmall ? Z_DEFAULT_COMPRESSION : kOnePageLevel;
    if (deflateParams(small_, level, Z_DEFAULT_STRATEGY) != Z_OK) throw std::bad_alloc();
    makeRoom(deflateBound(small_, data.size()));
    small_->next_in = reinterpret_cast<Bytef*>(const_cast<char*>(data.data()));
    small_->avail_in = static_cast<uInt>(data.size());
    small_->next_out = reinterpret_cast<Bytef*>(room_.get());
    small_->avail_out = static_cast<uInt>(size_);
    const bool whole = deflate(small_, Z_FINISH) == Z_STREAM_END;
    const std::size_t written = small_->total_out;
    if (!whole || deflateReset(small_) != Z_OK) throw std::bad_alloc();
    return {room_.get(), written};
}

void Deflater::makeRoom(std::size_t most) {
    if (size_ >= most) return;
    room_ = std::make_unique_for_overwrite<char[]>(most);
    size_ = most;
}

std::string_view Deflater::compress(std::string_view data) {
    if (data.size() <= kSmall) return compressSmall(data);
    if (!std::exchange(hadPage_, true) && data.size() <= kOnePage) return compressSmall(data);
    if (!compressor_) compressor_ = libdeflate_alloc_compressor(kLevel);
    if (!compressor_) throw std::bad_alloc();

    // Enough for any input, so that only a finished stream can come back. Its memory is not touched
    // before: most of it never is.
    makeRoom(libdeflate_zlib_compress_bound(compressor_, data.size()));
    const std::size_t written =
        libdeflate_zlib_compress(compressor_, data.data(), data.size(), room_.get(), size_);
    if (written == 0) throw std::bad_alloc();
    return {room_.get(), written};
}

}  // namespace ox
