#include "engine/recording/byte_coders.h"

#include <libdeflate.h>

#include <algorithm>
#include <cstring>
#include <limits>
#include <memory>
#include <new>
#include <random>

namespace ox {

namespace {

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

// The printable value that gave this one when `added` was added to it.
std::int32_t unfoldPrintable(std::uint8_t folded, std::int32_t added) {
    std::int32_t value = folded - added - kFirstPrintable;
    while (value < kFirstPrintable) value += kPrintableCount;
    return value;
}

void scramblePrintableBySum(ByteView plain, std::uint8_t* scrambled, std::string_view key,
                            std::uint64_t sum) {
    for (const std::uint8_t b : plain) sum += b;
    const std::int32_t salt = static_cast<std::int32_t>(sum % 70) + kFirstPrintable + 1;
    const SaltedTable table{plain.size(), key};
    for (std::size_t i = plain.size(); i-- > 0;)
        scrambled[1 + i] = foldPrintable(plain[i] + table.body(i, salt));
    scrambled[0] = foldPrintable(table.head() + salt);
}

// Packed runs are codes, read as signed: 1 to 120 that many of the byte behind it, -1 to -120 that
// many bytes behind it as they are. The others are short runs of one value.
constexpr std::size_t kLongestRun = 120;
constexpr std::int32_t kZeros = 119;  // and their number, from 2 on; a single one is the code 0
constexpr std::int32_t kOnes = -120;  // less the number of bytes 0xFF
constexpr std::size_t kMostZerosOrOnes = 8;

// Writes as far as there is room, and counts on.
class RunWriter {
  public:
    explicit RunWriter(ByteRoom output) : output_(output) {}

    void put(std::int32_t byte) {
        if (count_ < output_.size()) output_[count_] = static_cast<std::uint8_t>(byte);
        ++count_;
    }
    void putRun(std::size_t length, std::uint8_t value) {
        const auto n = static_cast<std::int32_t>(length);
        const bool isShort = length <= kMostZerosOrOnes;
        if (isShort && value == 0x00) return put(n == 1 ? 0 : kZeros + n);
        if (isShort && value == 0xFF) return put(kOnes - n);
        put(n);
        put(value);
    }
    void putPlain(ByteView bytes) {
        if (bytes.empty()) return;
        put(bytes.size() == 1 ? 1 : -static_cast<std::int32_t>(bytes.size()));
        for (const std::uint8_t byte : bytes) put(byte);
    }
    std::int64_t result() const {
        return count_ <= output_.size() ? static_cast<std::int64_t>(count_) : -15;
    }

  private:
    const ByteRoom output_;
    std::size_t count_ = 0;
};

// repeat(count, byte) and copy(bytes) get what the codes stand for; false for a code whose bytes
// are missing.
template <typename Repeat, typename Copy>
bool forEachRun(ByteView packed, Repeat repeat, Copy copy) {
    while (!packed.empty()) {
        const auto code = static_cast<std::int8_t>(packed.front());
        packed = packed.subspan(1);
        if (code == 0) {
            repeat(1, 0x00);
        } else if (code > std::int32_t{kLongestRun}) {
            repeat(static_cast<std::size_t>(code - kZeros), 0x00);
        } else if (code < kOnes) {
            repeat(static_cast<std::size_t>(kOnes - code), 0xFF);
        } else {
            const std::size_t behind = code > 0 ? 1 : static_cast<std::size_t>(-code);
            if (packed.size() < behind) return false;
            if (code > 0)
                repeat(static_cast<std::size_t>(code), packed.front());
            else
                copy(packed.first(behind));
            packed = packed.subspan(behind);
        }
    }
    return true;
}

}  // namespace

std::int64_t deflateBuffer(ByteView input, ByteRoom output) {
    constexpr int kLevel = 6;
    const std::unique_ptr<libdeflate_compressor, decltype(&libdeflate_free_compressor)> compressor(
        libdeflate_alloc_compressor(kLevel), libdeflate_free_compressor);
    if (!compressor) return -11;
    const std::size_t length = libdeflate_zlib_compress(compressor.get(), input.data(),
                                                        input.size(), output.data(), output.size());
    return length > 0 ? static_cast<std::int64_t>(length) : -15;
}

std::int64_t inflateBuffer(ByteView input, ByteRoom output) {
    const std::unique_ptr<libdeflate_decompressor, decltype(&libdeflate_free_decompressor)>
        decompressor(libdeflate_alloc_decompressor(), libdeflate_free_decompressor);
    if (!decompressor) return -16;
    std::size_t length = 0;
    const libdeflate_result result = libdeflate_zlib_decompress(
        decompressor.get(), input.data(), input.size(), output.data(), output.size(), &length);
    return result == LIBDEFLATE_SUCCESS ? static_cast<std::int64_t>(length) : -17;
}

std::size_t deflateBound(std::size_t length) {
    return libdeflate_zlib_compress_bound(nullptr, length);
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
    scramblePrintableBySum(plain, scrambled, key, chance());
}

void scramblePrintable(ByteView plain, std::uint8_t* scrambled, std::string_view key) {
    scramblePrintableBySum(plain, scrambled, key, 0);
}

void unscramblePrintable(ByteView scrambled, std::uint8_t* plain, std::string_view key) {
    const std::size_t count = scrambled.size() - 1;
    const SaltedTable table{count, key};
    const std::int32_t salt = unfoldPrintable(scrambled[0], table.head());
    for (std::size_t i = 0; i < count; ++i)
        plain[i] =
            static_cast<std::uint8_t>(unfoldPrintable(scrambled[1 + i], table.body(i, salt)));
}

std::int64_t packRuns(ByteView plain, ByteRoom output) {
    RunWriter writer(output);
    std::size_t start = 0;  // of the bytes that are in no run
    bool isBehindRun = false;
    for (std::size_t at = 0; at < plain.size();) {
        const ByteView rest = plain.subspan(at, std::min(plain.size() - at, kLongestRun));
        const auto end = std::ranges::find_if(rest, [&](auto byte) { return byte != rest[0]; });
        const auto length = static_cast<std::size_t>(end - rest.begin());
        const bool isLast = at + 1 == plain.size();
        if (length > 1 || (isLast && isBehindRun && start == at)) {
            writer.putPlain(plain.subspan(start, at - start));
            writer.putRun(length, rest[0]);
            start = at += length;
            isBehindRun = length < kLongestRun;
        } else if (++at - start == kLongestRun) {
            writer.putPlain(plain.subspan(start, kLongestRun));
            start = at;
            isBehindRun = false;
        }
    }
    writer.putPlain(plain.subspan(start));
    const std::int64_t length = writer.result();
    writer.put(0);
    return writer.result() < 0 ? writer.result() : length;
}

std::int64_t unpackedRunsLength(ByteView packed) {
    std::size_t length = 0;
    const bool isWhole = forEachRun(
        packed, [&](std::size_t count, std::uint8_t) { length += count; },
        [&](ByteView bytes) { length += bytes.size(); });
    return isWhole ? static_cast<std::int64_t>(length) : -17;
}

std::int64_t unpackRunsInto(ByteView packed, ByteRoom output) {
    const std::int64_t length = unpackedRunsLength(packed);
    if (length < 0 || length > std::ssize(output)) return -17;
    auto place = output.begin();
    forEachRun(
        packed,
        [&](std::size_t count, std::uint8_t byte) { place = std::fill_n(place, count, byte); },
        [&](ByteView bytes) { place = std::ranges::copy(bytes, place).out; });
    return length;
}

std::vector<std::uint8_t> unpackRuns(ByteView packed) {
    const std::int64_t length = unpackedRunsLength(packed);
    std::vector<std::uint8_t> plain(static_cast<std::size_t>(std::max(length, std::int64_t{0})));
    unpackRunsInto(packed, plain);
    return plain;
}

}  // namespace ox
