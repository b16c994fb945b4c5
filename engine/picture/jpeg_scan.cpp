#include "engine/picture/jpeg_scan.h"

#include <endian.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <memory>
#include <span>
#include <vector>

#include "engine/picture/picture_io.h"

namespace ox {

namespace {

constexpr int kLongestCode = 16;
constexpr int kWindow = 12;  // bits that are looked up at once
constexpr unsigned kWindows = 1U << kWindow;

// Over one or more codes of a block, with the bits of their values.
struct Step {
    std::uint8_t bits = 0;          // 0: the first code is longer than the window, or there is none
    std::uint8_t coefficients = 0;  // DCTSIZE2 with the code that ends the block
};

// A Huffman table, whose shape the library has checked.
class Codes {
  public:
    Codes(const JHUFF_TBL& table, bool isDc) : table_(table), isDc_(isDc) {}

    // For the code that the highest bits are.
    Step find(std::uint64_t bits) const {
        std::uint64_t first = 0, number = 0;
        for (int length = 1; length <= kLongestCode; ++length) {
            const std::uint64_t code = bits >> (64 - length);
            if (code - first < table_.bits[length]) return stepOf(length, number + code - first);
            number += table_.bits[length];
            first = (first + table_.bits[length]) << 1;
        }
        return {};
    }

    // The same for each window, and the length of the code alone.
    void list(Step* steps, std::uint8_t* lengths) const {
        std::size_t number = 0;
        for (std::uint8_t length = 1; length <= kWindow; ++length)
            for (int i = 0; i < table_.bits[length]; ++i) {
                steps = std::fill_n(steps, kWindows >> length, stepOf(length, number++));
                lengths = std::fill_n(lengths, kWindows >> length, length);
            }
    }

  private:
    Step stepOf(int length, std::size_t number) const {
        constexpr int kSixteenZeros = 0xF0;
        const int symbol = table_.huffval[number], valueBits = symbol & 15, zeros = symbol >> 4;
        const bool endsBlock = !isDc_ && valueBits == 0 && symbol != kSixteenZeros;
        return {static_cast<std::uint8_t>(length + valueBits),
                static_cast<std::uint8_t>(endsBlock ? DCTSIZE2 : zeros + 1)};
    }

    const JHUFF_TBL& table_;
    bool isDc_;
};

// Where in the data and in its unit (MCU) a walk has come to.
struct Position {
    std::size_t bit = 0;
    std::size_t place = 0;  // kPlaces for each block before, and the coefficients of this one
};

struct Walk {
    Position at;
    std::size_t end = 0;  // it stops with the step that reaches this bit
    std::size_t units = 0;

    bool hasRoom() const { return at.bit + 2 * kLongestCode < end; }  // for two steps
};

class Walker {
  public:
    // `data` may be read for kBehind bytes behind the end of any walk.
    Walker(const jpeg_decompress_struct& jpeg, const std::uint8_t* data);
    static constexpr std::size_t kBehind = 16;

    // Each step waits for the one before, so the processor has time for several walks at once.
    void walkAll(std::span<Walk> walks) const {
        std::array<Walk*, 4> lanes{};
        for (auto next = walks.begin();; walkSideBySide(lanes))
            for (Walk*& lane : lanes)
                while (!lane || !lane->hasRoom()) {
                    if (lane) walk(*lane);
                    if (next != walks.end()) {
                        lane = &*next++;
                        continue;
                    }
                    for (Walk* last : lanes)
                        if (last) walk(*last);
                    return;
                }
    }
    void walk(Walk& walk) const {
        while (walk.at.bit < walk.end) step(walk);
    }
    void step(Walk& walk) const { step(walk, bitsAt(walk.at.bit)); }

    bool isSame(const Position& a, const Position& b) const {
        return a.bit == b.bit && places_[a.place].number == places_[b.place].number;
    }

    // In the units of a walk that has met bits which are no code.
    static constexpr std::size_t kFault = std::size_t{1} << 40;

  private:
    static constexpr std::size_t kPlaces = 2 * DCTSIZE2;
    // A block without its closing code ends with its last coefficient, which a step must not pass.
    // So it takes another code only while it has fewer than these, and near the end a single one.
    static constexpr int kMostInStep = 12;

    // Those behind a block's last coefficient stand for the first of the next block.
    struct Place {
        std::uint32_t number;
        std::uint32_t steps;  // where those of its windows begin
        const Codes* codes;
    };

    // 57 or more, the next one highest.
    std::uint64_t bitsAt(std::size_t bit) const {
        std::uint64_t bits;
        std::memcpy(&bits, data_ + bit / 8, sizeof bits);
        return be64toh(bits) << bit % 8;
    }

    // Gives the bits that are left.
    std::uint64_t step(Walk& walk, std::uint64_t bits) const {
        const Place& place = places_[walk.at.place];
        const Step& known = steps_[place.steps + (bits >> (64 - kWindow))];
        std::size_t length = known.bits, coefficients = known.coefficients;
        if (length == 0) [[unlikely]] {
            const Step rare = place.codes->find(bits);
            if (rare.bits == 0) walk.units |= kFault;
            length = std::max<std::size_t>(rare.bits, 1);
            coefficients = rare.coefficients;
        }
        walk.at = {walk.at.bit + length, place.number + coefficients};
        walk.units += places_[walk.at.place].number == 0;
        return bits << length;
    }

    void walkSideBySide(const std::array<Walk*, 4>& lanes) const {
        const auto twoSteps = [this](Walk& walk) { step(walk, step(walk, bitsAt(walk.at.bit))); };
        Walk a = *lanes[0], b = *lanes[1], c = *lanes[2], d = *lanes[3];
        while (a.hasRoom() && b.hasRoom() && c.hasRoom() && d.hasRoom()) {
            twoSteps(a);
            twoSteps(b);
            twoSteps(c);
            twoSteps(d);
        }
        *lanes[0] = a, *lanes[1] = b, *lanes[2] = c, *lanes[3] = d;
    }

    void addSteps(const Codes& dc, const Codes& ac);

    const std::uint8_t* data_;
    std::vector<Codes> codes_;
    std::vector<Step> steps_;
    std::vector<Place> places_;
};

// Three lists: for the start of a block, its middle and its end.
void Walker::addSteps(const Codes& dc, const Codes& ac) {
    steps_.resize(steps_.size() + 3 * kWindows);
    Step* const start = &steps_[steps_.size() - 3 * kWindows];
    Step* const single = start + 2 * kWindows;
    std::array<std::uint8_t, kWindows> lengths{};
    dc.list(start, lengths.data());
    ac.list(single, lengths.data());
    std::copy_n(single, kWindows, start + kWindows);
    for (unsigned i = 0; i < 2 * kWindows; ++i)
        for (Step& step = start[i]; step.bits > 0 && step.coefficients < kMostInStep;) {
            const unsigned rest = (i << step.bits) % kWindows;
            const Step& next = single[rest];
            if (next.bits == 0 || step.bits + lengths[rest] > kWindow) break;
            step.bits += next.bits;
            step.coefficients = std::min(step.coefficients + next.coefficients, DCTSIZE2);
        }
}

Walker::Walker(const jpeg_decompress_struct& jpeg, const std::uint8_t* data) : data_(data) {
    const auto blocks = static_cast<std::size_t>(jpeg.blocks_in_MCU);
    std::vector<std::pair<int, int>> tables;  // of the colours, most of which share theirs
    codes_.reserve(2 * blocks);
    places_.resize(blocks * kPlaces);
    for (std::size_t block = 0; block < blocks; ++block) {
        const jpeg_component_info& colour = *jpeg.cur_comp_info[jpeg.MCU_membership[block]];
        const std::pair own{colour.dc_tbl_no, colour.ac_tbl_no};
        const auto n = static_cast<std::uint32_t>(std::ranges::find(tables, own) - tables.begin());
        if (n == tables.size()) {
            tables.push_back(own);
            codes_.emplace_back(*jpeg.dc_huff_tbl_ptrs[own.first], true);
            codes_.emplace_back(*jpeg.ac_huff_tbl_ptrs[own.second], false);
            addSteps(codes_[2 * n], codes_[2 * n + 1]);
        }
        for (std::uint32_t i = 0; i < DCTSIZE2; ++i) {
            const std::uint32_t list = i == 0 ? 0 : i + kMostInStep <= DCTSIZE2 ? 1 : 2;
            const auto number = static_cast<std::uint32_t>(block * kPlaces + i);
            places_[number] = {number, (3 * n + list) * kWindows, &codes_[2 * n + (i > 0)]};
        }
    }
    for (std::size_t block = 0; block < blocks; ++block)
        std::fill_n(&places_[block * kPlaces + DCTSIZE2], DCTSIZE2,
                    places_[(block + 1) % blocks * kPlaces]);
}

// The codes of a scan, without the markers between them and the zeros that tell data from markers.
struct Scan {
    std::unique_ptr<std::uint8_t[]> bytes;
    std::vector<std::size_t> ends;  // in bits, of the intervals between restart markers
    std::size_t length = 0;         // in the file; 0 where a marker is not the expected one
};

Scan readScan(std::span<const std::uint8_t> data, std::size_t intervals) {
    constexpr std::uint8_t kMark = 0xFF;
    Scan scan{std::make_unique_for_overwrite<std::uint8_t[]>(data.size() + Walker::kBehind), {}};
    std::uint8_t* to = scan.bytes.get();
    for (std::span rest = data; scan.ends.size() < intervals;) {
        const auto* mark =
            static_cast<const std::uint8_t*>(std::memchr(rest.data(), kMark, rest.size()));
        if (!mark || mark == &rest.back()) return {};
        to = std::copy(rest.data(), mark, to);
        rest = rest.subspan(static_cast<std::size_t>(mark + 2 - rest.data()));
        if (mark[1] == 0) {
            *to++ = kMark;
            continue;
        }
        const std::size_t number = scan.ends.size();
        if (mark[1] != (number + 1 == intervals ? JPEG_EOI : JPEG_RST0 + number % 8)) return {};
        scan.ends.push_back(static_cast<std::size_t>(to - scan.bytes.get()) * 8);
        scan.length = data.size() - rest.size();
    }
    std::fill_n(to, Walker::kBehind, 0);
    return scan;
}

}  // namespace

// The data are walked in pieces. Where one begins in the middle of an interval nobody knows what
// its first bit means; but a walk that begins somewhat earlier with a guess falls into step with
// the true one before long. Whether it did shows when the piece before it ends.
std::size_t lengthOfWholeScan(const jpeg_decompress_struct& jpeg) {
    constexpr std::size_t kPiece = 8 * 16384, kRunUp = 8 * 512;
    constexpr std::size_t kFiller = 7;  // bits that may follow the codes of an interval
    if (jpeg.progressive_mode || jpeg.arith_code || jpeg.comps_in_scan != jpeg.num_components)
        return 0;
    std::size_t units = std::size_t{jpeg.MCUs_per_row} * jpeg.MCU_rows_in_scan;
    const std::size_t inInterval = jpeg.restart_interval ? jpeg.restart_interval : units;
    const Scan scan = readScan({jpeg.src->next_input_byte, jpeg.src->bytes_in_buffer},
                               (units + inInterval - 1) / inInterval);
    if (scan.length == 0) return 0;
    const Walker walker(jpeg, scan.bytes.get());

    std::vector<Walk> runUps, pieces;
    for (std::size_t start = 0; const std::size_t end : scan.ends) {
        if (end == start) return 0;
        for (std::size_t bit = start; bit < end; bit += kPiece) {
            runUps.push_back({{bit == start ? bit : bit - kRunUp}, bit});
            pieces.push_back({{}, std::min(bit + kPiece, end - kFiller)});
        }
        start = end;
    }
    walker.walkAll(runUps);
    for (std::size_t i = 0; i < pieces.size(); ++i) pieces[i].at = runUps[i].at;
    walker.walkAll(pieces);

    std::size_t piece = 0;
    for (std::size_t start = 0; const std::size_t end : scan.ends) {
        const std::size_t expected = std::min(units, inInterval);
        Walk whole{{start}};
        for (; start < end; start += kPiece, ++piece) {
            whole.end = pieces[piece].end;
            if (!walker.isSame(whole.at, runUps[piece].at)) {
                walker.walk(whole);
                continue;
            }
            whole.at = pieces[piece].at;
            whole.units += pieces[piece].units;
        }
        while (whole.units < expected && whole.at.bit < end) walker.step(whole);
        if (whole.units != expected || !walker.isSame(whole.at, {whole.at.bit, 0}) ||
            whole.at.bit > end)
            return 0;
        units -= expected;
        start = end;
    }
    return scan.length;
}

}  // namespace ox
