/*
 * Builds a ZIP archive front to back: each part's head and data go straight to the file, while its
 * directory entry is collected in memory. Adding and copying both go through startPart(), which
 * makes head and entry from the same facts. A copy finds its source through the entry and reads
 * the packed data back from the file. finish() comes last, as it writes the collected directory
 * and the closing record.
 */
#include "platform/print/zip_writer.h"

#include <zlib.h>

#include <algorithm>

#include "platform/system_error.h"
#include "platform/types.h"

namespace platform::inline oxlayer {

namespace {

// Low byte first on any machine, as ZIP wants: 0x1234 becomes 34 12.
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
    // With room for the worst case, a single deflate() call can reach the end of the stream.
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

}  // namespace

// Keeping the whole file within this limit lets every offset and size fit the 32-bit fields.
bool ZipWriter::write(std::string_view bytes) {
    if (file_.size() + bytes.size() > kMostBytes) {
        SetLastError(kDiskFull);
        return false;
    }
    return file_.write(bytes);
}

// The facts are what stands in front of the part and in the directory.
bool ZipWriter::startPart(std::string_view name, std::string_view facts) {
    if (parts_ == 0xFFFF) {
        SetLastError(kDiskFull);
        return false;
    }
    // Taken before the entry is appended, so it stays valid as the directory grows only at its
    // end.
    lastPart_ = directory_.size();
    std::string sizes;
    put(sizes, {static_cast<std::uint16_t>(name.size()), 0});
    directory_ += "PK\1\2";
    put(directory_, {20});
    directory_.append(facts).append(sizes);
    put(directory_, {0, 0, 0});
    putLong(directory_, 0);
    // The head's offset, so this must run before the head is written below.
    putLong(directory_, file_.size());
    directory_ += name;
    ++parts_;
    return write(std::string("PK\3\4").append(facts).append(sizes).append(name));
}

bool ZipWriter::add(std::string_view name, std::string_view content, bool compress) {
    // Half the limit also keeps the counts given to zlib within 32 bits.
    if (content.size() > kMostBytes / 2) {
        SetLastError(kDiskFull);
        return false;
    }
    const std::string packed = compress ? deflated(content) : std::string();
    // Failed packing also ends here, and the part is then stored as it is.
    const bool stored = packed.empty();
    const std::string_view data = stored ? content : std::string_view(packed);
    // Version 2.0, no flags, method, and the first day that the format knows.
    std::string facts;
    put(facts, {20, 0, static_cast<std::uint16_t>(stored ? 0 : 8), 0, 0x21});
    putLong(facts, crc32_z(0, reinterpret_cast<const Bytef*>(content.data()), content.size()));
    putLong(facts, data.size());
    putLong(facts, content.size());
    return startPart(name, facts) && write(data);
}

bool ZipWriter::addCopy(std::string_view name, std::size_t of) {
    constexpr std::size_t kFacts = 22;
    constexpr std::size_t kBlock = 1 << 16;
    const auto number = [&](std::size_t at, int bytes) {
        std::uint64_t value = 0;
        while (bytes-- > 0)
            value =
                value << 8 | static_cast<unsigned char>(directory_[of + at + std::size_t(bytes)]);
        return value;
    };
    // The head is 4 + 22 + 4 bytes and the name: a part at 1000 with a 10-byte name has its data
    // at 1040.
    std::uint64_t from = number(42, 4) + 30 + number(28, 2);  // behind the part's head
    std::uint64_t rest = number(20, 4);
    // substr() makes a copy, which matters because startPart() appends to directory_ and may move
    // its memory.
    if (!startPart(name, directory_.substr(of + 6, kFacts))) return false;
    while (rest > 0) {
        const std::string block =
            file_.read(from, static_cast<std::size_t>(std::min<std::uint64_t>(rest, kBlock)));
        // An empty block means that the read got nothing; going on would loop forever.
        if (block.empty() || !write(block)) return false;
        from += block.size();
        rest -= block.size();
    }
    return true;
}

bool ZipWriter::finish() {
    // Taken before the directory is written, as the closing record must point to its start.
    const std::uint64_t start = file_.size();
    std::string end = "PK\5\6";
    put(end, {0, 0, parts_, parts_});
    putLong(end, directory_.size());
    putLong(end, start);
    put(end, {0});
    return write(directory_) && write(end);
}

}  // namespace platform::inline oxlayer
