#include "engine/recording/byte_coders.h"

#include <zlib.h>

#include <algorithm>
#include <cstring>
#include <limits>
#include <new>
#include <random>

namespace ox {

namespace {

// zlib counts its buffers in 32 bits, so long ones are handed over in pieces.
uInt nextPiece(std::size_t& left) {
    const std::size_t piece = std::min<std::size_t>(left, std::numeric_limits<uInt>::max());
    left -= piece;
    return static_cast<uInt>(piece);
}

// Runs deflate or inflate over the whole input. `done` is the number of bytes written.
template <typename Step>
int runStream(z_stream& stream, ByteView input, ByteRoom output, std::size_t& done, Step step) {
    std::size_t inputLeft = input.size();
    std::size_t outputLeft = output.size();
    stream.next_in = const_cast<Bytef*>(input.data());
    stream.next_out = output.data();
    int result = Z_OK;
    while (result == Z_OK) {
        if (stream.avail_in == 0) stream.avail_in = nextPiece(inputLeft);
        if (stream.avail_out == 0) stream.avail_out = nextPiece(outputLeft);
        result = step(inputLeft == 0);
    }
    done = output.size() - outputLeft - stream.avail_out;
    return result;
}

template <typename Combine>
std::int32_t combineWithKey(ByteView input, std::uint8_t* output, std::string_view key,
                            Combine combine) {
    if (key.empty()) return -1;
    const std::size_t n = key.size();
    for (std::size_t i = 0, k = 0; i < input.size(); ++i, k = k + 1 == n ? 0 : k + 1) {
        const std::size_t j = (i + static_cast<std::uint8_t>(key[k])) % kShortScrambleTable.size();
        output[i] = static_cast<std::uint8_t>(combine(input[i], kShortScrambleTable[j]));
    }
    return 0;
}

// Where the long table stands for the bytes of one salted text.
class SaltedTable {
  public:
    SaltedTable(std::size_t count, std::string_view key) : count_(count), key_(key) {}

    std::int32_t head() const { return at(count_ + keyAt(count_ - 1)); }
    std::int32_t body(std::size_t i, std::int32_t salt) const {
        return at(i + keyAt(i) + count_ + static_cast<std::size_t>(salt));
    }

  private:
    std::uint8_t keyAt(std::size_t i) const {
        return static_cast<std::uint8_t>(key_[i % key_.size()]);
    }
    static std::int32_t at(std::size_t i) { return kLongScrambleTable[i % 70]; }

    std::size_t count_;
    std::string_view key_;
};

std::uint32_t chance() {
    thread_local std::minstd_rand generator{std::random_device{}()};
    return std::uniform_int_distribution<std::uint32_t>{0, 32767}(generator);
}

constexpr std::int32_t kPrintableCount = 94;
constexpr std::int32_t kFirstPrintable = 33;

std::uint8_t foldPrintable(std::int32_t value) {
    return static_cast<std::uint8_t>(value % kPrintableCount + kFirstPrintable);
}

}  // namespace

std::int64_t deflateBuffer(ByteView input, ByteRoom output) {
    z_stream stream{};
    if (deflateInit(&stream, Z_DEFAULT_COMPRESSION) != Z_OK) return -11;
    std::size_t done = 0;
    const int result = runStream(stream, input, output, done, [&](bool last) {
        return deflate(&stream, last ? Z_FINISH : Z_NO_FLUSH);
    });
    deflateEnd(&stream);
    // Only a finished stream can be read again. deflateEnd does not tell: it reports success for a
    // stream that was cut off by a full buffer.
    if (result == Z_STREAM_END) return static_cast<std::int64_t>(done);
    return result == Z_BUF_ERROR ? -15 : -12;
}

std::int64_t inflateBuffer(ByteView input, ByteRoom output) {
    z_stream stream{};
    if (inflateInit(&stream) != Z_OK) return -16;
    std::size_t done = 0;
    const int result =
        runStream(stream, input, output, done, [&](bool) { return inflate(&stream, Z_NO_FLUSH); });
    const int end = inflateEnd(&stream);
    if (result != Z_STREAM_END) return -17;
    return end == Z_OK ? static_cast<std::int64_t>(done) : -20;
}

std::size_t deflateBound(std::size_t length) {
    return compressBound(length);
}

std::int32_t scrambleWithKey(ByteView input, std::uint8_t* output, std::string_view key) {
    return combineWithKey(input, output, key, [](int byte, int entry) { return byte + entry; });
}

std::int32_t unscrambleWithKey(ByteView input, std::uint8_t* output, std::string_view key) {
    return combineWithKey(input, output, key, [](int byte, int entry) { return byte - entry; });
}

std::int64_t compressScramble(ByteView input, ByteRoom output, std::string_view key) {
    if (key.empty()) return -1;
    const std::int64_t length = deflateBuffer(input, output);
    if (length < 1) return -2;
    scrambleWithKey(output.first(static_cast<std::size_t>(length)), output.data(), key);
    return length;
}

std::int64_t unscrambleInflate(ByteView input, ByteRoom output, std::string_view key) {
    if (key.empty()) return -1;
    std::vector<std::uint8_t> deflated;
    try {
        deflated.resize(input.size());
    } catch (const std::bad_alloc&) {
        return -1;
    }
    unscrambleWithKey(input, deflated.data(), key);
    return inflateBuffer(deflated, output);
}

std::vector<std::uint8_t> storedForm(std::int32_t tag, ByteView plain) {
    if (plain.size() > std::numeric_limits<std::int32_t>::max()) return {};
    const std::int32_t head[] = {tag, static_cast<std::int32_t>(plain.size())};
    std::vector<std::uint8_t> stored(sizeof head + deflateBound(plain.size()));
    std::memcpy(stored.data(), head, sizeof head);
    const std::int64_t length = compressScramble(plain, ByteRoom(stored).subspan(sizeof head));
    stored.resize(length > 0 ? sizeof head + static_cast<std::size_t>(length) : 0);
    return stored;
}

void scrambleSalted(ByteView plain, std::uint8_t* scrambled, std::string_view key) {
    std::uint64_t sum = 0;
    for (const std::uint8_t b : plain) sum += b;
    const auto salt = static_cast<std::int32_t>((sum % 100 + chance()) % 70);
    const SaltedTable table{plain.size(), key};
    for (std::size_t i = plain.size(); i-- > 0;)
        scrambled[1 + i] = static_cast<std::uint8_t>(plain[i] + table.body(i, salt));
    scrambled[0] = static_cast<std::uint8_t>(table.head() + salt);
}

void unscrambleSalted(ByteView scrambled, std::uint8_t* plain, std::string_view key) {
    const std::size_t count = scrambled.size() - 1;
    const SaltedTable table{count, key};
    const std::int32_t salt = static_cast<std::uint8_t>(scrambled[0] - table.head());
    for (std::size_t i = 0; i < count; ++i)
        plain[i] = static_cast<std::uint8_t>(scrambled[1 + i] - table.body(i, salt));
}

void scramblePrintableSalted(ByteView plain, std::uint8_t* scrambled, std::string_view key) {
    std::uint64_t sum = chance();
    for (const std::uint8_t b : plain) sum += b;
    const std::int32_t salt = static_cast<std::int32_t>(sum % 70) + kFirstPrintable + 1;
    const SaltedTable table{plain.size(), key};
    for (std::size_t i = plain.size(); i-- > 0;)
        scrambled[1 + i] = foldPrintable(plain[i] + table.body(i, salt));
    scrambled[0] = foldPrintable(table.head() + salt);
}

}  // namespace ox
