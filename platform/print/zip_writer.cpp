#include "platform/print/zip_writer.h"

#include <zlib.h>

#include "platform/types.h"

namespace platform::inline oxlayer {

namespace {

void put(std::string& out, std::initializer_list<std::uint16_t> words) {
    for (const std::uint16_t word : words) {
        out += static_cast<char>(word);
        out += static_cast<char>(word >> 8);
    }
}

void putLong(std::string& out, std::uint64_t value) {
    put(out, {static_cast<std::uint16_t>(value), static_cast<std::uint16_t>(value >> 16)});
}

// Without the frame that zlib puts around; empty when it fails.
std::string deflated(std::string_view content) {
    z_stream stream{};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, -MAX_WBITS, 8,
                     Z_DEFAULT_STRATEGY) != Z_OK)
        return {};
    std::string result(deflateBound(&stream, content.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(content.data()));
    stream.avail_in = static_cast<uInt>(content.size());
    stream.next_out = reinterpret_cast<Bytef*>(result.data());
    stream.avail_out = static_cast<uInt>(result.size());
    const bool whole = deflate(&stream, Z_FINISH) == Z_STREAM_END;
    result.resize(whole ? stream.total_out : 0);
    deflateEnd(&stream);
    return result;
}

constexpr std::uint64_t kMostBytes = 0xFFFFFFFF;
constexpr std::uint32_t kTooLarge = 112;  // there is no more room

}  // namespace

bool ZipWriter::write(std::string_view bytes) {
    if (written_ + bytes.size() > kMostBytes) {
        SetLastError(kTooLarge);
        return false;
    }
    written_ += bytes.size();
    return file_.write(bytes.data(), bytes.size()) == bytes.size();
}

bool ZipWriter::add(std::string_view name, std::string_view content, bool compress) {
    if (parts_ == 0xFFFF || content.size() > kMostBytes / 2) {
        SetLastError(kTooLarge);
        return false;
    }
    const std::string packed = compress ? deflated(content) : std::string();
    const bool stored = packed.empty();
    const std::string_view data = stored ? content : std::string_view(packed);
    // Version 2.0, no flags, method, and the first day that the format knows.
    std::string facts;
    put(facts, {20, 0, static_cast<std::uint16_t>(stored ? 0 : 8), 0, 0x21});
    putLong(facts, crc32_z(0, reinterpret_cast<const Bytef*>(content.data()), content.size()));
    putLong(facts, data.size());
    putLong(facts, content.size());
    put(facts, {static_cast<std::uint16_t>(name.size()), 0});

    directory_ += "PK\1\2";
    put(directory_, {20});
    directory_ += facts;
    put(directory_, {0, 0, 0});
    putLong(directory_, 0);
    putLong(directory_, written_);
    directory_ += name;
    ++parts_;
    return write("PK\3\4" + facts + std::string(name)) && write(data);
}

bool ZipWriter::finish() {
    const std::uint64_t start = written_;
    std::string end = "PK\5\6";
    put(end, {0, 0, parts_, parts_});
    putLong(end, directory_.size());
    putLong(end, start);
    put(end, {0});
    return write(directory_) && write(end);
}

}  // namespace platform::inline oxlayer
