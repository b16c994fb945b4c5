/*
 * Gathers rows in a buffer and compresses them a block at a time. nextRow() hands out the place
 * for a row and, once enough rows wait, first has them packed; finish() packs the rest. Packing
 * looks for long repeats at a few likely distances and passes them on as codes, or passes on the
 * bytes themselves if the repeats are short. The end of the packed bytes then moves to the front,
 * where later rows can refer to it.
 */
#include "platform/pdf/row_deflater.h"

#include <libdeflate.h>

#include <algorithm>
#include <bit>
#include <cstring>
#include <utility>

namespace platform::inline oxlayer {

namespace {

constexpr std::size_t kBlock = std::size_t{1} << 19;

template <typename Word>
Word load(const std::uint8_t* from) {
    Word word;
    std::memcpy(&word, from, sizeof word);
    return word;
}

// Looks at up to seven bytes more.
std::size_t equalBytes(const std::uint8_t* a, const std::uint8_t* b, std::size_t most) {
    static_assert(std::endian::native == std::endian::little);
    using Words = std::uint64_t __attribute__((vector_size(16)));
    const auto differing = [=](std::size_t i) { return load<Words>(a + i) ^ load<Words>(b + i); };
    std::size_t i = 0;
    for (; i + 2 * sizeof(Words) <= most; i += 2 * sizeof(Words))
        if (const Words any = differing(i) | differing(i + sizeof(Words)); any[0] | any[1]) break;
    for (; i < most; i += sizeof(std::uint64_t))
        if (const auto bits = load<std::uint64_t>(a + i) ^ load<std::uint64_t>(b + i))
            return std::min(i + static_cast<std::size_t>(std::countr_zero(bits)) / 8, most);
    return most;
}

}  // namespace

RowDeflater::RowDeflater(std::size_t rowBytes, std::size_t pixelBytes,
                         std::vector<std::uint8_t>& out)
    : rowBytes_(rowBytes),
      pixelBytes_(pixelBytes),
      blocks_(out),
      bytes_(std::make_unique_for_overwrite<std::uint8_t[]>(kDeflateWindow + kBlock + rowBytes +
                                                            kSpare)),
      distance_(rowBytes) {}

std::uint8_t* RowDeflater::nextRow() {
    // Fewer than kBlock bytes wait after this, so one more row and the spare bytes fit in the
    // buffer. Packing moves the bytes, so a pointer from an earlier call no longer leads to its
    // row.
    if (size_ - packed_ >= kBlock) packRows();
    size_ += rowBytes_;
    return &bytes_[size_ - rowBytes_];
}

std::uint32_t RowDeflater::finish() {
    packRows();
    blocks_.finish();
    return check_;
}

void RowDeflater::packRows() {
    const std::span<const std::uint8_t> rows(&bytes_[packed_], size_ - packed_);
    check_ = libdeflate_adler32(check_, rows.data(), rows.size());
    // Whole words are read past the last row, where its writer may have left something. Zeros make
    // the search depend on the rows alone.
    std::fill_n(&bytes_[size_], kSpare, 0);
    if (findRepeats())
        blocks_.add(codes_);
    else
        blocks_.add({bytes_.get(), packed_}, rows);
    // start_ grows by the bytes dropped from the front, so start_ plus an index remains the place
    // in the stream. The kept bytes may overlap their new place, hence memmove.
    packed_ = std::min(size_, kDeflateWindow);
    start_ += size_ - packed_;
    std::memmove(bytes_.get(), &bytes_[size_ - packed_], packed_);
    size_ = packed_;
}

// False when they are short, as in photographs and textures.
bool RowDeflater::findRepeats() {
    constexpr std::size_t kLeastMeanLength = 24;
    const std::size_t mostCodes = (size_ - packed_) / kLeastMeanLength;
    codes_.clear();
    for (std::size_t at = packed_; at < size_;) {
        // Stops as soon as the mean length must fall below the least: 524288 waiting bytes may
        // take 21845 codes. The codes so far are discarded, and fewer than 24 bytes give false at
        // once.
        if (codes_.size() >= mostCodes) return false;
        DeflateCode code = longestAt(&bytes_[at], std::min(size_ - at, kLongestRepeat));
        if (code.length < kShortestRepeat)
            code = {bytes_[at], 0};
        else if (code.distance != pixelBytes_)
            distance_ = code.distance;
        codes_.push_back(code);
        at += code.distance ? code.length : 1;
    }
    return true;
}

DeflateCode RowDeflater::longestAt(const std::uint8_t* at, std::size_t most) {
    const std::size_t farthest = std::min<std::size_t>(at - bytes_.get(), kDeflateWindow);
    constexpr std::size_t kLongEnough = 64;  // to look for more saves a twentieth of the bytes
    std::size_t length = 0, best = 0;
    // True ends the search. Only a longer repeat replaces the best one, so among equals the
    // distance tried first stays.
    const auto look = [&](std::size_t distance) {
        if (distance > farthest) return false;
        const std::size_t equal = equalBytes(at, at - distance, most);
        if (equal > length) length = equal, best = distance;
        return length == most || length >= kLongEnough;
    };
    const auto code = [&] {
        return DeflateCode{static_cast<std::uint16_t>(length), static_cast<std::uint16_t>(best)};
    };
    if (look(pixelBytes_) || look(distance_) || look(rowBytes_)) return code();

    // A pattern comes again in its own row.
    constexpr std::uint64_t kMixing = 0x9E3779B97F4A7C15;
    // Places are kept modulo 65536, and so is their difference: 100 after 65500 gives 136. A stale
    // or colliding entry does no harm, as look() compares the bytes themselves.
    const auto place = static_cast<std::uint16_t>(start_ + (at - bytes_.get()));
    std::uint16_t& seen = places_[load<std::uint64_t>(at) * kMixing >> (64 - kPlaceBits)];
    // A difference of 0 would compare the bytes with themselves and find a repeat of full length.
    const auto since = static_cast<std::uint16_t>(place - std::exchange(seen, place));
    if ((since > 0 && look(since)) || look(2 * rowBytes_)) return code();

    // The colours of a gradient stand a little to the side in the rows above. Only places that
    // agree where the best one so far ends can be better.
    const auto mayBeBetter = [&](std::size_t distance) {
        // If kShortestRepeat is 3 and the best length 20, bytes 17 to 20 are compared, and byte 20
        // is the one a longer repeat needs. The distance is checked first, so that nothing before
        // the buffer is read.
        const std::uint8_t* end = at + std::max(length, kShortestRepeat) - kShortestRepeat;
        return distance <= farthest &&
               load<std::uint32_t>(end - distance) == load<std::uint32_t>(end);
    };
    constexpr std::size_t kShort = 16, kFar = 48, kNear = 2;
    // Pixels of three bytes give 144 bytes to each side after a poor match and 6 after a better
    // one. Staying below rowBytes_ keeps the smallest distance at 1 or more.
    const std::size_t widest =
        std::min((length < kShort ? kFar : kNear) * pixelBytes_, rowBytes_ - 1);
    for (std::size_t aside = pixelBytes_; aside <= widest; aside += pixelBytes_)
        for (const std::size_t distance :
             {rowBytes_ - aside, rowBytes_ + aside, 2 * rowBytes_ - aside, 2 * rowBytes_ + aside})
            if (mayBeBetter(distance) && look(distance)) return code();
    return code();
}

}  // namespace platform::inline oxlayer
