#include <algorithm>
#include <array>
#include <cstdlib>
#include <span>

#include "engine/barcode/drawers.h"
#include "engine/barcode/modules.h"
#include "engine/barcode/qr_matrix.h"
#include "engine/barcode/qr_segments.h"
#include "engine/barcode/reed_solomon.h"

namespace ox {

namespace {

constexpr std::int32_t kLargestVersion = 40;
constexpr QrSegmentLimits kLimits = {2956, 2956 * 8};

struct VersionGroup {
    std::int32_t last;
    QrSegmentHeaders headers;
};
constexpr std::array<VersionGroup, 3> kVersionGroups = {{
    {9, {4, {1, 2, 4, 8}, {10, 9, 8, 8}, true}},
    {26, {4, {1, 2, 4, 8}, {12, 11, 16, 10}, true}},
    {40, {4, {1, 2, 4, 8}, {14, 13, 16, 12}, true}},
}};

// By level (L, M, Q, H) and version.
using VersionTable = std::array<std::array<std::uint8_t, kLargestVersion>, 4>;
constexpr VersionTable kErrorCodewordsPerBlock = {{
    {7,  10, 15, 20, 26, 18, 20, 24, 30, 18, 20, 24, 26, 30, 22, 24, 28, 30, 28, 28,
     28, 28, 30, 30, 26, 28, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30},
    {10, 16, 26, 18, 24, 16, 18, 22, 22, 26, 30, 22, 22, 24, 24, 28, 28, 26, 26, 26,
     26, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28, 28},
    {13, 22, 18, 26, 18, 24, 18, 22, 20, 24, 28, 26, 24, 20, 30, 24, 28, 28, 26, 30,
     28, 30, 30, 30, 30, 28, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30},
    {17, 28, 22, 16, 22, 28, 26, 26, 24, 28, 24, 28, 22, 24, 24, 30, 28, 28, 26, 28,
     30, 24, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30, 30},
}};
constexpr VersionTable kBlocks = {{
    {1, 1, 1, 1,  1,  2,  2,  2,  2,  4,  4,  4,  4,  4,  6,  6,  6,  6,  7,  8,
     8, 9, 9, 10, 12, 12, 12, 13, 14, 15, 16, 17, 18, 19, 19, 20, 21, 22, 24, 25},
    {1,  1,  1,  2,  2,  4,  4,  4,  5,  5,  5,  8,  9,  9,  10, 10, 11, 13, 14, 16,
     17, 17, 18, 20, 21, 23, 25, 26, 28, 29, 31, 33, 35, 37, 38, 40, 43, 45, 47, 49},
    {1,  1,  2,  2,  4,  4,  6,  6,  8,  8,  8,  10, 12, 16, 12, 17, 16, 18, 21, 20,
     23, 23, 25, 27, 29, 34, 34, 35, 38, 40, 43, 45, 48, 51, 53, 56, 59, 62, 65, 68},
    {1,  1,  2,  4,  4,  4,  5,  6,  8,  8,  11, 11, 16, 16, 18, 16, 19, 21, 25, 25,
     25, 34, 30, 32, 35, 37, 40, 42, 45, 48, 51, 54, 57, 60, 63, 66, 70, 74, 77, 81},
}};

constexpr std::int32_t sideOf(std::int32_t version) {
    return 4 * version + 17;
}

// Modules that no pattern or format takes, in whole codewords.
constexpr std::int32_t totalCodewords(std::int32_t version) {
    std::int32_t modules = (16 * version + 128) * version + 64;
    if (version >= 2) {
        const std::int32_t centres = version / 7 + 2;
        modules -= (25 * centres - 10) * centres - 55;
        if (version >= 7) modules -= 36;
    }
    return modules / 8;
}

struct QrSize {
    std::int32_t version;
    std::int32_t level;

    std::int32_t blocks() const { return kBlocks[level][version - 1]; }
    std::int32_t errorCodewords() const { return kErrorCodewordsPerBlock[level][version - 1]; }
    std::int32_t dataCodewords() const {
        return totalCodewords(version) - blocks() * errorCodewords();
    }
};

// The smallest version that holds the data, from the group of the requested one on: the length of
// the segments' counts changes with the group.
std::optional<FittedData> findVersion(std::string_view data, std::int32_t requested,
                                      std::int32_t level) {
    std::int32_t first = 1;
    for (const VersionGroup& group : kVersionGroups) {
        if (requested <= group.last) {
            std::optional<BitStream> bits = encodeQrSegments(data, group.headers, kLimits);
            for (std::int32_t version = first; bits && version <= group.last; ++version)
                if ((bits->size() + 7) / 8 <= QrSize{version, level}.dataCodewords())
                    return FittedData{version, std::move(*bits)};
        }
        first = group.last + 1;
    }
    return std::nullopt;
}

std::vector<std::uint8_t> paddedCodewords(BitStream bits, std::int32_t codewords) {
    bits.append(0, std::min(4, codewords * 8 - bits.size()));
    std::vector<std::uint8_t> result = bits.bytes();
    for (std::uint8_t pad = 0xEC; result.size() < static_cast<std::size_t>(codewords);
         pad ^= 0xEC ^ 0x11)
        result.push_back(pad);
    return result;
}

// Data and error codewords of all blocks, interleaved. The last blocks hold one data codeword more.
std::vector<std::uint8_t> interleavedBlocks(std::span<const std::uint8_t> data,
                                            const QrSize& size) {
    const QrReedSolomon code(size.errorCodewords());
    const std::size_t blocks = size.blocks();
    const std::size_t shortLength = data.size() / blocks;
    const std::size_t shortBlocks = blocks - data.size() % blocks;
    std::vector<std::span<const std::uint8_t>> parts;
    std::vector<std::vector<std::uint8_t>> errors;
    for (std::size_t block = 0, at = 0; block < blocks; ++block) {
        parts.push_back(data.subspan(at, shortLength + (block >= shortBlocks ? 1 : 0)));
        errors.push_back(code.remainder(parts.back()));
        at += parts.back().size();
    }
    std::vector<std::uint8_t> result;
    result.reserve(totalCodewords(size.version));
    for (std::size_t i = 0; i <= shortLength; ++i)
        for (const auto& part : parts)
            if (i < part.size()) result.push_back(part[i]);
    for (std::size_t i = 0; i < errors[0].size(); ++i)
        for (const auto& error : errors) result.push_back(error[i]);
    return result;
}

std::vector<std::int32_t> alignmentCentres(std::int32_t version) {
    if (version == 1) return {};
    const std::int32_t count = version / 7 + 2;
    const std::int32_t step =
        version == 32 ? 26 : (version * 4 + count * 2 + 1) / (count * 2 - 2) * 2;
    std::vector<std::int32_t> centres(count, 6);
    for (std::int32_t i = count - 1, centre = sideOf(version) - 7; i > 0; --i, centre -= step)
        centres[i] = centre;
    return centres;
}

void placeAlignment(QrMatrix& matrix, std::int32_t version) {
    const std::vector<std::int32_t> centres = alignmentCentres(version);
    for (const std::int32_t y : centres)
        for (const std::int32_t x : centres) {
            if (matrix.isFixed(x, y)) continue;
            for (std::int32_t dy = -2; dy <= 2; ++dy)
                for (std::int32_t dx = -2; dx <= 2; ++dx)
                    matrix.setFixed(x + dx, y + dy, std::max(std::abs(dx), std::abs(dy)) != 1);
        }
}

void placeVersion(QrMatrix& matrix, std::int32_t version) {
    if (version < 7) return;
    const std::uint32_t bits = version << 12 | bchRemainder(version, 0x1F25, 12);
    for (std::int32_t i = 0; i < 18; ++i) {
        const std::int32_t near = i / 3;
        const std::int32_t far = matrix.side() - 11 + i % 3;
        matrix.setFixed(near, far, bits >> i & 1);
        matrix.setFixed(far, near, bits >> i & 1);
    }
}

// Both copies of the format, bit by bit.
template <typename Set>
void forFormatModules(std::int32_t side, std::uint32_t bits, Set set) {
    for (std::int32_t i = 0; i < 15; ++i) {
        const bool dark = bits >> i & 1;
        if (i < 6)
            set(8, i, dark);
        else if (i < 8)
            set(8, i + 1, dark);
        else
            set(i == 8 ? 7 : 14 - i, 8, dark);
        if (i < 8)
            set(side - 1 - i, 8, dark);
        else
            set(8, side - 15 + i, dark);
    }
    set(8, side - 8, true);
}

QrMatrix patternsAndData(std::int32_t version, std::span<const std::uint8_t> codewords) {
    QrMatrix matrix(sideOf(version));
    const std::int32_t side = matrix.side();
    matrix.placeFinder(3, 3);
    matrix.placeFinder(side - 4, 3);
    matrix.placeFinder(3, side - 4);
    forFormatModules(side, 0, [&](auto x, auto y, bool dark) { matrix.setFixed(x, y, dark); });
    placeVersion(matrix, version);
    placeAlignment(matrix, version);
    for (std::int32_t i = 8; i < side - 8; ++i) {
        matrix.setFixed(i, 6, i % 2 == 0);
        matrix.setFixed(6, i, i % 2 == 0);
    }
    matrix.placeData(codewords, 6);
    return matrix;
}

// Runs and finder-like patterns of one row or column, followed by a light margin.
constexpr std::int32_t kMargin = 4;

std::int32_t linePenalty(const std::uint8_t* line, std::int32_t side) {
    std::int32_t penalty = 0;
    for (std::int32_t start = 0; start < side;) {
        std::int32_t end = start + 1;
        while (end < side && line[end] == line[start]) ++end;
        if (end - start >= 5) penalty += end - start - 2;
        start = end;
    }
    // Fifteen modules, the newest in the lowest bit: the pattern with one light module on each
    // side, and four light ones on at least one side.
    constexpr std::uint32_t kWindow = 0x7FFF, kBefore = 0b111 << 12, kAfter = 0b111;
    constexpr std::uint32_t kMiddle = 0b111111111 << 3, kPattern = 0b010111010 << 3;
    std::uint32_t window = 0;
    for (std::int32_t i = 0; i < side + kMargin; ++i) {
        window = (window << 1 | line[i]) & kWindow;
        if ((window & kMiddle) == kPattern && ((window & kBefore) == 0 || (window & kAfter) == 0))
            penalty += 40;
    }
    return penalty;
}

std::int32_t symbolPenalty(const ModuleMatrix& matrix) {
    const std::int32_t n = matrix.width;
    std::int32_t penalty = 0;
    std::array<std::uint8_t, sideOf(kLargestVersion) + kMargin> line{};
    for (std::int32_t y = 0; y < n; ++y) {
        std::copy_n(&matrix.modules[static_cast<std::size_t>(y) * n], n, line.begin());
        penalty += linePenalty(line.data(), n);
    }
    for (std::int32_t x = 0; x < n; ++x) {
        for (std::int32_t y = 0; y < n; ++y) line[y] = matrix.at(x, y);
        penalty += linePenalty(line.data(), n);
    }
    for (std::int32_t y = 0; y + 1 < n; ++y)
        for (std::int32_t x = 0; x + 1 < n; ++x) {
            const std::int32_t dark = matrix.at(x, y) + matrix.at(x + 1, y) + matrix.at(x, y + 1) +
                                      matrix.at(x + 1, y + 1);
            if (dark % 4 == 0) penalty += 3;
        }
    const auto light = static_cast<std::int32_t>(
        std::count(matrix.modules.begin(), matrix.modules.end(), std::uint8_t{0}));
    return penalty + std::abs(50 - 100 * light / (n * n)) / 5 * 10;
}

ModuleMatrix finished(const QrMatrix& matrix, std::int32_t level, std::int32_t mask) {
    constexpr std::array<std::uint32_t, 4> kLevelBits = {1, 0, 3, 2};
    ModuleMatrix result = matrix.masked(mask);
    forFormatModules(matrix.side(), qrFormatBits(kLevelBits[level] << 3 | mask, 0x5412),
                     [&](auto x, auto y, bool dark) { result.at(x, y) = dark; });
    return result;
}

}  // namespace

std::int32_t drawQrCode(BarcodeSurface& surface, BarcodeParams& params, std::string_view data,
                        std::string&) {
    if (data.empty()) return kBarcodeLength;
    std::optional<FittedData> fitted = findVersion(data, params.qrVersion, params.qrLevel);
    if (!fitted || (params.qrVersion != 0 && params.qrVersion < fitted->version))
        return kBarcodeLength;
    const QrSize size = {params.qrVersion == 0 ? fitted->version : params.qrVersion,
                         params.qrLevel};
    if (!params.paints) return sideOf(size.version);

    const std::vector<std::uint8_t> codewords =
        paddedCodewords(std::move(fitted->bits), size.dataCodewords());
    const QrMatrix matrix = patternsAndData(size.version, interleavedBlocks(codewords, size));
    const auto withMask = [&](std::int32_t mask) { return finished(matrix, size.level, mask); };
    drawSquareSymbol(surface, params, symbolWithMask(params.qrMask, 8, withMask, symbolPenalty));
    return matrix.side();
}

}  // namespace ox
