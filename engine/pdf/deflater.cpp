#include "engine/pdf/deflater.h"

#include <algorithm>
#include <limits>
#include <new>

namespace ox {
namespace {

// On page contents it takes half the time of the default level, for two hundredths more bytes.
constexpr int kLevel = 5;

}  // namespace

Deflater::~Deflater() {
    if (ready_) deflateEnd(&stream_);
}

std::string_view Deflater::compress(std::string_view data) {
    if (!ready_ && deflateInit(&stream_, kLevel) != Z_OK) throw std::bad_alloc();
    ready_ = true;
    deflateReset(&stream_);

    // Enough for any input, so that only a finished stream can come back.
    room_.resize(std::max<std::size_t>(room_.size(), deflateBound(&stream_, data.size())));
    constexpr std::size_t kMost = std::numeric_limits<uInt>::max();
    std::size_t written = 0;
    int result = Z_OK;
    while (result != Z_STREAM_END) {
        const std::size_t part = std::min(data.size(), kMost);
        const std::size_t space = std::min(room_.size() - written, kMost);
        stream_.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(data.data()));
        stream_.avail_in = static_cast<uInt>(part);
        stream_.next_out = reinterpret_cast<Bytef*>(room_.data() + written);
        stream_.avail_out = static_cast<uInt>(space);
        result = deflate(&stream_, part == data.size() ? Z_FINISH : Z_NO_FLUSH);
        if (result < 0) throw std::bad_alloc();
        data.remove_prefix(part - stream_.avail_in);
        written += space - stream_.avail_out;
    }
    return {room_.data(), written};
}

}  // namespace ox
