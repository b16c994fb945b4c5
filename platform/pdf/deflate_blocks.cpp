/*
 * Appends deflate blocks to a vector, without a zlib header or checksum. Where the repeats are
 * known, one pass counts the symbols, Huffman codes are made from the counts, and a second pass
 * writes. Plain data goes through zlib instead. Both kinds can alternate, because bitsInLast_
 * carries the fill of an unfinished last byte from call to call. Only finish() marks a block as
 * the last, so it has to come at the end.
 */
#include "platform/pdf/deflate_blocks.h"

#define ZLIB_CONST
#include <zlib.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <new>

namespace platform::inline oxlayer {

namespace {

constexpr std::size_t kEndOfBlock = 256;

// A number as the format has it: the symbol of a range, and its place there.
struct Symbol {
    unsigned number = 0;
    unsigned extra = 0;
    unsigned extraBits = 0;
};

// Ranges double their size after each 1 << `step` of them.
constexpr Symbol rangeOf(unsigned value, unsigned step) {
    // The bit set by `step` lets small values keep their own symbol, without extra bits. Length 13
    // comes as value 10 with step 2: bit_width(14) is 4, which leaves 1 extra bit, symbol 4 + 5 =
    // 9 and extra 0.
    const unsigned bits = std::bit_width(value | 1U << step) - step - 1;
    return {(bits << step) + (value >> bits), value & ((1U << bits) - 1), bits};
}

// Of each byte, then of each length.
constexpr auto kFirstSymbols = [] {
    std::array<Symbol, kEndOfBlock + kLongestRepeat + 1> symbols{};
    for (unsigned byte = 0; byte < kEndOfBlock; ++byte) symbols[byte] = {byte};
    for (unsigned length = kShortestRepeat; length < kLongestRepeat; ++length) {
        Symbol& symbol = symbols[kEndOfBlock + length] = rangeOf(length - kShortestRepeat, 2);
        symbol.number += kEndOfBlock + 1;
    }
    // By the rule above 258 would be symbol 284 with extra 31. The format gives it a symbol of its
    // own instead, so the loop stops before it.
    symbols.back() = {285};
    return symbols;
}();

const Symbol& lengthSymbol(const DeflateCode& code) {
    return kFirstSymbols[code.length + (code.distance != 0) * kEndOfBlock];
}

// A byte has none: a symbol behind the last stands for that, so that no branch has to tell.
constexpr unsigned kDistances = 30;
Symbol distanceSymbol(const DeflateCode& code) {
    // For distance 0 the subtraction wraps around: the remainder is 65535 and its symbol 31, which
    // is cut to 30 below. The farthest distance, 32768, gets 29 with 13 extra bits.
    const Symbol symbol = rangeOf((code.distance - 1U) % (2 * kDeflateWindow), 1);
    const unsigned isRepeat = code.distance != 0;
    return {std::min(symbol.number, kDistances), symbol.extra * isRepeat,
            symbol.extraBits * isRepeat};
}

// Adds at most `room` bytes to a stream, which holds them when this ends.
class BitWriter {
  public:
    BitWriter(std::vector<std::uint8_t>& out, unsigned& bitsInLast, std::size_t room)
        : out_(out), bitsInLast_(bitsInLast), count_(bitsInLast), bits_(count_ ? out.back() : 0) {
        const std::size_t whole = out.size() - (count_ > 0);
        out.resize(whole + room + sizeof bits_);
        next_ = &out[whole];
    }
    ~BitWriter() {
        out_.resize(static_cast<std::size_t>(next_ - out_.data()) + (count_ > 0));
        bitsInLast_ = count_;
    }

    // `bits` must be zero above `count`, which may be 56 at most, as up to 7 bits are still
    // waiting. Eight bytes are stored each time, hence the spare ones in the constructor. They
    // include the unfinished byte, so the destructor has nothing to flush.
    void put(std::uint64_t bits, unsigned count) {
        static_assert(std::endian::native == std::endian::little);
        bits_ |= bits << count_;
        count_ += count;
        const std::uint64_t all = bits_;
        std::memcpy(next_, &all, sizeof all);
        next_ += count_ / 8;
        bits_ >>= count_ / 8 * 8;
        count_ %= 8;
    }

  private:
    std::vector<std::uint8_t>& out_;
    unsigned& bitsInLast_;
    unsigned count_;
    std::uint64_t bits_;  // the first one lowest
    std::uint8_t* next_;
};

template <std::size_t kSymbols>
struct HuffmanCode {
    // With one more, which takes no bits.
    std::array<std::uint32_t, kSymbols + 1> counts{};
    std::array<std::uint8_t, kSymbols + 1> lengths{};
    std::array<std::uint16_t, kSymbols + 1> bits{};  // the first one lowest

    std::span<const std::uint8_t> ownLengths() const { return {lengths.data(), kSymbols}; }
    void write(BitWriter& out, const Symbol& symbol) const {
        const unsigned length = lengths[symbol.number];
        out.put(bits[symbol.number] | symbol.extra << length, length + symbol.extraBits);
    }

    void make(unsigned longest) {
        // Readers refuse a code of less than two symbols.
        for (const std::size_t i : {0, 1}) counts[i] = std::max(counts[i], 1U);
        // Rounding up keeps every used symbol in use, while the counts draw closer together until
        // the tree is flat enough.
        while (findLengths() > longest)
            for (std::uint32_t& count : counts) count = (count + 1) / 2;
        unsigned code = 0;
        // Readers get only the lengths and rebuild the codes from them, so the order is fixed:
        // shorter ones first, then by symbol. Lengths 2, 1, 3, 3 give 10, 0, 110, 111.
        for (unsigned length = 1; length <= longest; ++length, code *= 2)
            for (std::size_t i = 0; i < kSymbols; ++i) {
                if (lengths[i] != length) continue;
                // The format sends a code from its highest bit on but fills bytes from the lowest,
                // so 110 is kept as 011. Ones are only added here, so make() can run just once per
                // object.
                for (unsigned bit = 0; bit < length; ++bit)
                    bits[i] |= (code >> bit & 1) << (length - 1 - bit);
                ++code;
            }
    }

    // Gives the longest.
    unsigned findLengths() {
        std::vector<std::pair<std::uint32_t, std::size_t>> trees;  // count and root, least on top
        for (std::size_t i = 0; i < kSymbols; ++i)
            if (counts[i]) trees.emplace_back(counts[i], i);
        std::ranges::make_heap(trees, std::greater());
        // Joined trees are numbered from kSymbols on, so 0 can mean no parent, as for the last
        // root and for unused symbols.
        std::array<std::size_t, 2 * kSymbols> parents{};
        for (std::size_t root = kSymbols; trees.size() > 1; ++root) {
            std::uint32_t count = 0;
            for (int i = 0; i < 2; ++i, trees.pop_back()) {
                std::ranges::pop_heap(trees, std::greater());
                count += trees.back().first;
                parents[trees.back().second] = root;
            }
            trees.emplace_back(count, root);
            std::ranges::push_heap(trees, std::greater());
        }
        for (std::size_t i = 0; i < kSymbols; ++i) {
            lengths[i] = 0;
            for (std::size_t node = parents[i]; node; node = parents[node]) ++lengths[i];
        }
        return std::ranges::max(lengths);
    }
};

}  // namespace

void DeflateBlocks::add(std::span<const DeflateCode> codes) {
    constexpr std::size_t kLengths = 286;
    constexpr std::uint8_t kOrderOfHead[] = {16, 17, 18, 0, 8,  7, 9,  6, 10, 5,
                                             11, 4,  12, 3, 13, 2, 14, 1, 15};
    HuffmanCode<kLengths> lengths;
    HuffmanCode<kDistances> distances;
    HuffmanCode<std::size(kOrderOfHead)> head;
    for (const DeflateCode& code : codes) {
        ++lengths.counts[lengthSymbol(code).number];
        ++distances.counts[distanceSymbol(code).number];
    }
    ++lengths.counts[kEndOfBlock];
    lengths.make(15);
    distances.make(15);
    // Lengths are sent one by one, without the run symbols 16 to 18, so each is its own symbol.
    for (const auto own : {lengths.ownLengths(), distances.ownLengths()})
        for (const std::uint8_t length : own) ++head.counts[length];
    head.make(7);

    // The head takes at most 74 bits, 316 lengths of 7 bits and the end mark of 15, which is less
    // than 290 bytes. A repeat takes up to 15 + 5 + 15 + 13 bits, exactly 6 bytes.
    constexpr std::size_t kLongestHead = 300, kLongestCode = 6;  // bytes
    BitWriter out(out_, bitsInLast_, kLongestHead + kLongestCode * codes.size());
    constexpr unsigned kOwnCodes = 4;
    out.put(kOwnCodes, 3);
    out.put(kLengths - 257, 5);
    out.put(kDistances - 1, 5);
    out.put(std::size(kOrderOfHead) - 4, 4);
    for (const std::uint8_t symbol : kOrderOfHead) out.put(head.lengths[symbol], 3);
    for (const auto own : {lengths.ownLengths(), distances.ownLengths()})
        for (const std::uint8_t length : own) head.write(out, {length});
    for (const DeflateCode& code : codes) {
        lengths.write(out, lengthSymbol(code));
        distances.write(out, distanceSymbol(code));
    }
    lengths.write(out, {kEndOfBlock});
}

// With an empty block of plain bytes.
void DeflateBlocks::endByte(bool isLast) {
    // Fills the byte after the 3 bits that open the block: with 6 in use it is 7, which makes 16.
    const unsigned filler = (16 - bitsInLast_ - 3) % 8;
    BitWriter out(out_, bitsInLast_, 6);
    out.put(isLast, 3 + filler);
    out.put(0xFFFF0000, 32);
}

void DeflateBlocks::EndZlib::operator()(z_stream* stream) const {
    deflateEnd(stream);
    delete stream;
}

void DeflateBlocks::add(std::span<const std::uint8_t> before, std::span<const std::uint8_t> data) {
    // zlib appends whole bytes and knows nothing of an unfinished one.
    if (bitsInLast_ > 0) endByte(false);
    if (zlib_) {
        deflateReset(zlib_.get());
    } else {
        auto stream = std::make_unique<z_stream>();
        if (deflateInit2(stream.get(), Z_DEFAULT_COMPRESSION, Z_DEFLATED, -MAX_WBITS, 8,
                         Z_DEFAULT_STRATEGY) != Z_OK)
            throw std::bad_alloc();
        zlib_.reset(stream.release());
    }
    z_stream& stream = *zlib_;
    // Repeats may reach back into `before`, which is not written itself. It has to be set again
    // after each reset.
    deflateSetDictionary(&stream, before.data(), static_cast<uInt>(before.size()));
    stream.next_in = data.data();
    stream.avail_in = static_cast<uInt>(data.size());
    constexpr uInt kRoom = 1 << 15;
    do {
        out_.resize(out_.size() + kRoom);
        stream.next_out = &out_[out_.size() - kRoom];
        stream.avail_out = kRoom;
        deflate(&stream, Z_SYNC_FLUSH);  // which ends on a whole byte
        out_.resize(out_.size() - stream.avail_out);
    } while (stream.avail_out == 0);
}

void DeflateBlocks::finish() {
    endByte(true);
}

}  // namespace platform::inline oxlayer
