/*
 * Turns data into the bit stream of a QR symbol. The data are cut into runs of one mode,
 * neighbouring runs are joined where that takes fewer bits, and the segments left are written one
 * after the other, each with its header. A segment knows its mode and length but not its place, so
 * the list has to cover the data in order and without gaps: joining adds up lengths, and writing
 * takes each text from the front of what remains.
 */
#include "engine/barcode/qr_segments.h"

#include <iterator>
#include <list>

#include "platform/codepage.h"

namespace ox {

namespace {

// The place of a character is also its value in alphanumeric mode, so the order must stay as it
// is.
constexpr std::string_view kAlphanumerics = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ $%*+-./:";

struct Segment {
    QrMode mode;
    std::int32_t count;  // bytes, also of kanji
};
using Segments = std::list<Segment>;

std::uint8_t byteAt(std::string_view data, std::size_t at) {
    return static_cast<std::uint8_t>(data[at]);
}

// The last two rows of the ranges end early: after 0x9F the second byte goes up to 0xFC, after
// 0xEB up to 0xBF. A first byte that ends the data is no kanji.
bool isKanji(std::string_view data, std::size_t at) {
    if (at + 1 >= data.size()) return false;
    const std::uint8_t first = byteAt(data, at);
    const std::uint8_t second = byteAt(data, at + 1);
    if (!((first >= 0x81 && first <= 0x9F) || (first >= 0xE0 && first <= 0xEB))) return false;
    return second >= 0x40 && !(first == 0x9F && second > 0xFC) && !(first == 0xEB && second > 0xBF);
}

// In UTF-8 two bytes that look like a kanji are none.
QrMode modeAt(std::string_view data, std::size_t at, bool isUtf8) {
    // Kanji are tested first because the second byte may look like a letter: in 0x83 0x41 it is an
    // 'A'.
    if (!isUtf8 && isKanji(data, at)) return QrMode::kanji;
    if (data[at] >= '0' && data[at] <= '9') return QrMode::numeric;
    return kAlphanumerics.find(data[at]) != kAlphanumerics.npos ? QrMode::alphanumeric
                                                                : QrMode::byte;
}

std::optional<Segments> cutIntoRuns(std::string_view data, bool isUtf8,
                                    const QrSegmentHeaders& headers, std::size_t mostSegments) {
    Segments segments;
    for (std::size_t at = 0; at < data.size();) {
        const QrMode mode = modeAt(data, at, isUtf8);
        const std::int32_t length = mode == QrMode::kanji ? 2 : 1;
        // A mode that the headers lack ends the attempt; no wider mode is tried in its place.
        if (!headers.has(mode)) return std::nullopt;
        if (segments.empty() || segments.back().mode != mode) {
            // The limit applies to the runs as cut, before joining makes them fewer.
            if (segments.size() == mostSegments) return std::nullopt;
            segments.push_back({mode, 0});
        }
        segments.back().count += length;
        at += length;
    }
    return segments;
}

// Shortens the list in place. Neighbours differ in mode when the list comes in, and each join
// keeps it so by taking in a neighbour that would get the same mode. Iterators are held across
// erasures, which std::list allows for all elements but the erased one.
class SegmentJoiner {
  public:
    SegmentJoiner(Segments& segments, const QrSegmentHeaders& headers)
        : segments_(segments), headers_(headers) {}

    // Digits within capitals are shorter as capitals, unless one of the two is still shorter as
    // part of a byte segment beside it.
    void joinDigitsAndCapitals();

    void joinIntoBytes();

  private:
    using Position = Segments::iterator;

    // Bits of a segment; a mode that does not exist costs more than any data.
    std::int64_t cost(QrMode mode, std::int64_t count) const;
    std::int64_t cost(Position segment) const { return cost(segment->mode, segment->count); }

    bool isByte(Position segment) const {
        return segment != segments_.end() && segment->mode == QrMode::byte;
    }
    // `segment` takes in the one after it.
    void takeNext(Position segment) {
        const Position next = std::next(segment);
        segment->count += next->count;
        segments_.erase(next);
    }
    // The segment before takes in this one; gives the one that follows.
    Position joinPrevious(Position segment) {
        std::prev(segment)->count += segment->count;
        return segments_.erase(segment);
    }

    Segments& segments_;
    const QrSegmentHeaders& headers_;
};

std::int64_t SegmentJoiner::cost(QrMode mode, std::int64_t count) const {
    // 2^40 is above the cost of any data that fits a symbol, and a few such values still add up
    // within 64 bits.
    if (!headers_.has(mode)) return std::int64_t{1} << 40;
    const std::int64_t header = headers_.size(mode);
    switch (mode) {
        case QrMode::numeric:
            // One digit left over takes 4 bits, two take 7: five digits are 10 + 7 = 17 bits.
            return header + count / 3 * 10 + (count % 3 == 0 ? 0 : count % 3 * 3 + 1);
        case QrMode::alphanumeric:
            return header + count / 2 * 11 + count % 2 * 6;
        case QrMode::byte:
            return header + count * 8;
        case QrMode::kanji:
            break;
    }
    // The count is in bytes, so two of it are one character of 13 bits.
    return header + count / 2 * 13;
}

void SegmentJoiner::joinDigitsAndCapitals() {
    Position at = segments_.begin();
    // `at` may be the end already, as joinPrevious gives the segment that follows and there may be
    // none.
    while (at != segments_.end() && std::next(at) != segments_.end()) {
        const Position next = std::next(at);
        const Position afterNext = std::next(next);
        const bool mixed = (at->mode == QrMode::numeric && next->mode == QrMode::alphanumeric) ||
                           (at->mode == QrMode::alphanumeric && next->mode == QrMode::numeric);
        const std::int64_t joined = cost(QrMode::alphanumeric, at->count + next->count);
        // With headers of 14 bits for digits and 13 for capitals, "A" and "12" cost 19 + 21 = 40
        // bits apart and 30 joined. With twelve digits it is 73 against 85, and they stay apart.
        if (!mixed || joined >= cost(at) + cost(next)) {
            ++at;
            continue;
        }

        // 0 = no such neighbour, or no gain.
        std::int64_t withPrevious = 0;
        if (at != segments_.begin() && isByte(std::prev(at))) {
            const std::int64_t previous = std::prev(at)->count;
            withPrevious = cost(QrMode::byte, previous + at->count) + cost(next);
            // Both sums cover the same three segments: the previous one, `at` and `next`. On a tie
            // the bytes win.
            if (withPrevious > cost(QrMode::byte, previous) + joined) withPrevious = 0;
        }
        std::int64_t withNext = 0;
        if (isByte(afterNext)) {
            withNext = cost(at) + cost(QrMode::byte, next->count + afterNext->count);
            if (withNext > joined + cost(afterNext)) withNext = 0;
        }

        if (withPrevious != 0 && (withNext == 0 || withPrevious < withNext)) {
            at = joinPrevious(at);
        } else if (withNext != 0) {
            next->mode = QrMode::byte;
            takeNext(next);
        } else {
            // Digits between two runs of capitals: the second run must come along, or two
            // alphanumeric segments would stand side by side.
            if (afterNext != segments_.end() && afterNext->mode == QrMode::alphanumeric)
                takeNext(next);
            at->mode = QrMode::alphanumeric;
            takeNext(at);
            if (at != segments_.begin() && std::prev(at)->mode == QrMode::alphanumeric)
                at = joinPrevious(at);
        }
    }
}

void SegmentJoiner::joinIntoBytes() {
    if (!headers_.has(QrMode::byte)) return;
    const std::int64_t header = headers_.size(QrMode::byte);
    Position at = segments_.begin();
    while (at != segments_.end() && std::next(at) != segments_.end()) {
        const Position next = std::next(at);
        const bool bytesBefore = at != segments_.begin() && isByte(std::prev(at));
        const bool bytesAfter = isByte(std::next(next));
        // Bytes beside the pair already have a header that the joined segment can share. For "a1a"
        // with a byte header of 12 bits and 14 for digits, the first pair costs 12 + 16 - 12 = 16
        // instead of 20 + 18 = 38.
        const std::int64_t joined = cost(QrMode::byte, at->count + next->count) -
                                    (bytesBefore ? header : 0) - (bytesAfter ? header : 0);
        if (joined >= cost(at) + cost(next)) {
            ++at;
            continue;
        }
        // joinPrevious gives the segment after the joined one, so one step back leads to the
        // joined one.
        if (bytesBefore) at = std::prev(joinPrevious(at));
        // `next` has to take in its follower first, since it is erased itself when `at` takes it
        // in.
        if (bytesAfter) takeNext(next);
        at->mode = QrMode::byte;
        takeNext(at);
        // The pair before now has bytes behind it, which makes joining cheaper, so it is weighed
        // again.
        if (at != segments_.begin()) --at;
    }
}

void appendNumeric(BitStream& bits, std::string_view digits) {
    for (std::size_t at = 0; at < digits.size(); at += 3) {
        std::uint32_t value = 0;
        const std::string_view group = digits.substr(at, 3);
        for (const char digit : group) value = value * 10 + (digit - '0');
        // Three digits take 10 bits, two 7 and one 4, as in cost(): "12345" is 123 in 10 bits and
        // 45 in 7.
        bits.append(value, static_cast<std::int32_t>(group.size()) * 3 + 1);
    }
}

void appendAlphanumeric(BitStream& bits, std::string_view text) {
    const auto value = [&](std::size_t at) {
        return static_cast<std::uint32_t>(kAlphanumerics.find(text[at]));
    };
    std::size_t at = 0;
    // "AB" is 10 * 45 + 11 = 461.
    for (; at + 1 < text.size(); at += 2) bits.append(value(at) * 45 + value(at + 1), 11);
    if (at < text.size()) bits.append(value(at), 6);
}

void appendKanji(BitStream& bits, std::string_view text) {
    for (std::size_t at = 0; at + 1 < text.size(); at += 2) {
        std::uint32_t code = byteAt(text, at) << 8 | byteAt(text, at + 1);
        // Closes the gap between the two ranges of first bytes: 0x9FFC becomes 5948 and 0xE040
        // becomes 5952. 0x93FA becomes 0x12BA, which is 18 * 192 + 186 = 3642.
        code -= code <= 0x9FFC ? 0x8140 : 0xC140;
        bits.append((code >> 8) * 0xC0 + (code & 0xFF), 13);
    }
}

}  // namespace

std::optional<BitStream> encodeQrSegments(std::string_view data, const QrSegmentHeaders& headers,
                                          const QrSegmentLimits& limits) {
    const std::optional<std::string_view> utf8 = platform::utf8OfMarked(data);
    if (utf8) data = *utf8;
    // Digits are the shortest data: ten bits for three.
    if (data.size() > static_cast<std::size_t>(limits.bits) * 3 / 10) return std::nullopt;
    std::optional<Segments> segments =
        cutIntoRuns(data, utf8.has_value(), headers, limits.segments);
    if (!segments) return std::nullopt;
    SegmentJoiner joiner(*segments, headers);
    // Digits and capitals go first, so that the second pass weighs what they have become against
    // bytes.
    joiner.joinDigitsAndCapitals();
    joiner.joinIntoBytes();

    BitStream bits;
    // Stands once before all segments and counts towards the limit of bits checked below.
    if (utf8 && headers.namesEncoding) {
        constexpr std::uint32_t kEncoding = 7;
        constexpr std::uint32_t kUtf8 = 26;
        bits.append(kEncoding, headers.indicatorBits);
        bits.append(kUtf8, 8);
    }
    for (const Segment& segment : *segments) {
        const std::string_view text = data.substr(0, segment.count);
        data.remove_prefix(segment.count);
        const auto mode = static_cast<std::size_t>(segment.mode);
        bits.append(headers.indicators[mode], headers.indicatorBits);
        // The header counts characters: six bytes of kanji are written as 3.
        bits.append(segment.mode == QrMode::kanji ? segment.count / 2 : segment.count,
                    headers.countBits[mode]);
        switch (segment.mode) {
            case QrMode::numeric:
                appendNumeric(bits, text);
                break;
            case QrMode::alphanumeric:
                appendAlphanumeric(bits, text);
                break;
            case QrMode::byte:
                // Without the cast a char from 0x80 on could be negative and set bits above the
                // eight.
                for (const char c : text) bits.append(static_cast<std::uint8_t>(c), 8);
                break;
            case QrMode::kanji:
                appendKanji(bits, text);
                break;
        }
        if (bits.size() > limits.bits) return std::nullopt;
    }
    return bits;
}

}  // namespace ox
