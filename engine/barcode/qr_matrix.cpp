#include "engine/barcode/qr_matrix.h"

#include <algorithm>
#include <cstdlib>

namespace ox {

void QrMatrix::placeFinder(std::int32_t centreX, std::int32_t centreY) {
    for (std::int32_t dy = -4; dy <= 4; ++dy)
        for (std::int32_t dx = -4; dx <= 4; ++dx) {
            const std::int32_t x = centreX + dx;
            const std::int32_t y = centreY + dy;
            if (x < 0 || y < 0 || x >= side() || y >= side()) continue;
            const std::int32_t ring = std::max(std::abs(dx), std::abs(dy));
            setFixed(x, y, ring != 2 && ring != 4);
        }
}

void QrMatrix::placeData(std::span<const std::uint8_t> codewords, std::int32_t skippedColumn) {
    std::size_t bit = 0;
    bool upwards = true;
    for (std::int32_t right = side() - 1; right > 0; right -= 2, upwards = !upwards) {
        if (right == skippedColumn) --right;
        for (std::int32_t step = 0; step < side(); ++step) {
            const std::int32_t y = upwards ? side() - 1 - step : step;
            for (const std::int32_t x : {right, right - 1}) {
                if (isFixed(x, y) || bit == codewords.size() * 8) continue;
                modules_.at(x, y) = codewords[bit / 8] >> (7 - bit % 8) & 1;
                ++bit;
            }
        }
    }
}

template <typename Condition>
ModuleMatrix QrMatrix::invertedWhere(Condition condition) const {
    ModuleMatrix result = modules_;
    for (std::int32_t y = 0; y < side(); ++y)
        for (std::int32_t x = 0; x < side(); ++x)
            if (!isFixed(x, y)) result.at(x, y) ^= condition(y, x) ? 1 : 0;
    return result;
}

ModuleMatrix QrMatrix::masked(std::int32_t mask) const {
    switch (mask) {
        case 0:
            return invertedWhere([](int i, int j) { return (i + j) % 2 == 0; });
        case 1:
            return invertedWhere([](int i, int) { return i % 2 == 0; });
        case 2:
            return invertedWhere([](int, int j) { return j % 3 == 0; });
        case 3:
            return invertedWhere([](int i, int j) { return (i + j) % 3 == 0; });
        case 4:
            return invertedWhere([](int i, int j) { return (i / 2 + j / 3) % 2 == 0; });
        case 5:
            return invertedWhere([](int i, int j) { return i * j % 2 + i * j % 3 == 0; });
        case 6:
            return invertedWhere([](int i, int j) { return (i * j % 2 + i * j % 3) % 2 == 0; });
        default:
            return invertedWhere([](int i, int j) { return ((i + j) % 2 + i * j % 3) % 2 == 0; });
    }
}

std::uint32_t bchRemainder(std::uint32_t value, std::uint32_t generator, std::int32_t bits) {
    for (std::int32_t i = 0; i < bits; ++i) {
        value <<= 1;
        if (value >> bits & 1) value ^= generator;
    }
    return value & ((1U << bits) - 1);
}

std::uint32_t qrFormatBits(std::uint32_t value, std::uint32_t mask) {
    return (value << 10 | bchRemainder(value, 0x537, 10)) ^ mask;
}

}  // namespace ox
