/*
 * Computes error codewords as the remainder of a polynomial division of the data by a generator
 * polynomial, in GF(256) for QR and modulo the prime 929 for PDF417. QR keeps its generator in an
 * object for many blocks, while PDF417 builds it anew in each call. Both need at least one error
 * codeword.
 */
#include "engine/barcode/reed_solomon.h"

#include <algorithm>
#include <array>

namespace ox {

namespace {

// Multiplies by adding logarithms to base 2: 2 * 0x80 has 1 + 7 = 8, and power[8] is 0x1D. Zero
// has no logarithm and is handled apart.
struct Field256 {
    std::array<std::uint8_t, 255> power{};
    std::array<std::uint8_t, 256> logarithm{};

    constexpr Field256() {
        std::uint32_t value = 1;
        for (std::uint32_t i = 0; i < 255; ++i) {
            power[i] = static_cast<std::uint8_t>(value);
            logarithm[value] = static_cast<std::uint8_t>(i);
            value <<= 1;
            if (value & 0x100) value ^= 0x11D;
        }
    }
    constexpr std::uint8_t multiply(std::uint8_t a, std::uint8_t b) const {
        return a == 0 || b == 0 ? 0 : power[(logarithm[a] + logarithm[b]) % 255];
    }
};
constexpr Field256 kField256;

constexpr std::int32_t kPrime = 929;

}  // namespace

QrReedSolomon::QrReedSolomon(std::int32_t errorCodewords) : generator_(errorCodewords) {
    // The product of (x - 2^i), its leading 1 left out.
    generator_.back() = 1;
    for (std::int32_t i = 0; i < errorCodewords; ++i)
        for (std::int32_t k = 0; k < errorCodewords; ++k) {
            // Going up, generator_[k + 1] still has its old value when it is added. Two codewords
            // give (x + 1)(x + 2), kept as 3, 2.
            generator_[k] = kField256.multiply(generator_[k], kField256.power[i]);
            if (k + 1 < errorCodewords) generator_[k] ^= generator_[k + 1];
        }
}

std::vector<std::uint8_t> QrReedSolomon::remainder(std::span<const std::uint8_t> data) const {
    std::vector<std::uint8_t> result(generator_.size());
    for (const std::uint8_t byte : data) {
        // One step of the long division: the factor cancels the highest term, which the shift then
        // drops.
        const std::uint8_t factor = byte ^ result[0];
        std::shift_left(result.begin(), result.end(), 1);
        result.back() = 0;
        for (std::size_t k = 0; k < result.size(); ++k)
            result[k] ^= kField256.multiply(generator_[k], factor);
    }
    return result;
}

std::vector<std::int32_t> pdf417ErrorCorrection(std::span<const std::int32_t> codewords,
                                                std::int32_t errorCodewords) {
    // Coefficients of the product of (x - 3^i), i from 1, by power; the leading 1 is left out.
    std::vector<std::int32_t> generator(errorCodewords + 1);
    generator[0] = 1;
    std::int32_t root = 1;
    for (std::int32_t i = 1; i <= errorCodewords; ++i) {
        root = root * 3 % kPrime;
        // Going down keeps generator[k - 1] old until it is used. Two codewords give 27, 917, 1 by
        // power, from (x - 3)(x - 9).
        for (std::int32_t k = i; k > 0; --k)
            generator[k] = (generator[k - 1] + (kPrime - root) * generator[k]) % kPrime;
        generator[0] = (kPrime - root) * generator[0] % kPrime;
    }

    std::vector<std::int32_t> remainder(errorCodewords);  // by power
    for (const std::int32_t codeword : codewords) {
        const std::int32_t factor = (codeword + remainder.back()) % kPrime;
        for (std::int32_t k = errorCodewords - 1; k > 0; --k)
            remainder[k] = (remainder[k - 1] + (kPrime - factor) * generator[k]) % kPrime;
        remainder[0] = (kPrime - factor) * generator[0] % kPrime;
    }
    // The negated remainder makes data and error codewords together divisible by the generator;
    // the outer modulo turns 929 into 0.
    for (std::int32_t& value : remainder) value = (kPrime - value) % kPrime;
    std::reverse(remainder.begin(), remainder.end());
    return remainder;
}

}  // namespace ox
