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
    std::uint64_t sum = chance();
    for (const std::uint8_t b : plain) sum += b;
    const std::int32_t salt = static_cast<std::int32_t>(sum % 70) + kFirstPrintable + 1;
    const SaltedTable table{plain.size(), key};
    for (std::size_t i = plain.size(); i-- > 0;)
        scrambled[1 + i] = foldPrintable(plain[i] + table.body(i, salt));
    scrambled[0] = foldPrintable(table.head() + salt);
}

}  // namespace ox
