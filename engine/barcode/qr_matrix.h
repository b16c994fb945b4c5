// What the matrices of QR Code and Micro QR Code have in common.
#pragma once

#include <cstdint>
#include <span>
#include <utility>

#include "engine/barcode/surface.h"

namespace ox {

// A matrix under construction: the modules of fixed patterns are kept apart from those of data.
class QrMatrix {
  public:
    explicit QrMatrix(std::int32_t side) : modules_(side, side), fixed_(side, side) {}

    std::int32_t side() const { return modules_.width; }
    bool isFixed(std::int32_t x, std::int32_t y) const { return fixed_.at(x, y) != 0; }
    void setFixed(std::int32_t x, std::int32_t y, bool dark) {
        modules_.at(x, y) = dark;
        fixed_.at(x, y) = 1;
    }

    // A finder pattern with its separator, as far as they lie inside the symbol.
    void placeFinder(std::int32_t centreX, std::int32_t centreY);

    // Fills the data modules upwards and downwards in columns of two from the bottom right corner;
    // `skippedColumn` (a timing pattern, or -1) belongs to no pair. Modules left over stay light.
    void placeData(std::span<const std::uint8_t> codewords, std::int32_t skippedColumn);

    // The matrix with one of QR Code's eight masks over its data modules.
    ModuleMatrix masked(std::int32_t mask) const;

  private:
    template <typename Condition>
    ModuleMatrix invertedWhere(Condition condition) const;

    ModuleMatrix modules_;
    ModuleMatrix fixed_;
};

// The symbol with a mask, or with the first one of the lowest penalty when the mask is automatic.
// `finished` makes the symbol of a mask below `masks`.
template <typename Finish, typename Penalty>
ModuleMatrix symbolWithMask(std::int32_t mask, std::int32_t masks, Finish finished,
                            Penalty penalty) {
    constexpr std::int32_t kAutomaticMask = 8;
    if (mask != kAutomaticMask) return finished(mask);
    ModuleMatrix best = finished(0);
    std::int32_t lowest = penalty(best);
    for (std::int32_t other = 1; other < masks; ++other) {
        ModuleMatrix candidate = finished(other);
        const std::int32_t found = penalty(candidate);
        if (found >= lowest) continue;
        lowest = found;
        best = std::move(candidate);
    }
    return best;
}

// The 15 bits of a format: the five of its value, and their check bits.
std::uint32_t qrFormatBits(std::uint32_t value, std::uint32_t mask);

// The remainder of a check code: `value` times 2^`bits` by a generator of that degree.
std::uint32_t bchRemainder(std::uint32_t value, std::uint32_t generator, std::int32_t bits);

}  // namespace ox
