/*
 * Runs one zlib stream at a time into a buffer that grows as needed. begin() comes first, then
 * data in pieces, then finish(), which returns a view into the buffer. Both zlib's state and the
 * buffer are kept for the next stream.
 */
#include "platform/pdf/small_deflater.h"

#include <zlib.h>

#include <algorithm>
#include <new>

namespace platform::inline oxlayer {

void SmallDeflater::End::operator()(z_stream_s* stream) const {
    deflateEnd(stream);
    delete stream;
}

void SmallDeflater::begin(bool isLong) {
    constexpr int kWindowBits = 12, kMemory = 4;
    constexpr int kLongLevel = 3;
    if (!stream_) {
        // Held by a plain pointer type until zlib has set it up, so a failure does not call
        // deflateEnd on it.
        auto made = std::make_unique<z_stream>();
        if (deflateInit2(made.get(), Z_DEFAULT_COMPRESSION, Z_DEFLATED, kWindowBits, kMemory,
                         Z_DEFAULT_STRATEGY) != Z_OK)
            throw std::bad_alloc();
        stream_.reset(made.release());
    } else {
        deflateReset(stream_.get());
    }
    // A reset keeps the level of the stream before, so it is set each time, while no data has gone
    // in yet.
    deflateParams(stream_.get(), isLong ? kLongLevel : Z_DEFAULT_COMPRESSION, Z_DEFAULT_STRATEGY);
}

void SmallDeflater::run(std::string_view data, bool last) {
    // More than zlib may hold back of the data before.
    constexpr std::size_t kHeldBack = 1 << 13;
    constexpr std::size_t kFirstSize = 1 << 15;
    const std::size_t written = stream_->total_out;
    const std::size_t most = written + kHeldBack + deflateBound(stream_.get(), data.size());
    if (size_ < most) {
        // At least doubling keeps the copying small over many pieces. A first piece of 1000 bytes
        // gets 32768.
        const std::size_t size = std::max({most, 2 * size_, kFirstSize});
        auto room = std::make_unique_for_overwrite<char[]>(size);
        std::copy_n(room_.get(), written, room.get());
        room_ = std::move(room);
        size_ = size;
    }
    stream_->next_in = reinterpret_cast<Bytef*>(const_cast<char*>(data.data()));
    stream_->avail_in = static_cast<uInt>(data.size());
    stream_->next_out = reinterpret_cast<Bytef*>(room_.get() + written);
    stream_->avail_out = static_cast<uInt>(size_ - written);
    const int result = deflate(stream_.get(), last ? Z_FINISH : Z_NO_FLUSH);
    // The result of an empty piece without flush is ignored: zlib reports no progress, but nothing
    // is left over either.
    if (stream_->avail_in > 0 || (last && result != Z_STREAM_END)) throw std::bad_alloc();
}

std::string_view SmallDeflater::finish(std::string_view data) {
    run(data, true);
    return {room_.get(), stream_->total_out};
}

}  // namespace platform::inline oxlayer
