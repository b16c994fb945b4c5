/*
 * Data becomes a Micro QR symbol in stages: findVersion picks the smallest version that holds the
 * encoded bits, codewordStream pads them and adds error codewords, and patternsAndData places them
 * around the fixed patterns. Each mask tried is then applied to that one matrix by finished, and
 * edgePenalty rates the outcome. When the call only measures, the work ends once the version is
 * known.
 */
#include <algorithm>
#include <array>
#include <span>

#include "engine/barcode/drawers.h"
#include "engine/barcode/modules.h"
#include "engine/barcode/qr_matrix.h"
#include "engine/barcode/qr_segments.h"
#include "engine/barcode/reed_solomon.h"

namespace ox {

namespace {

constexpr QrSegmentLimits kLimits = {16, 128};

// One version of M1 to M4. In M1 and M3 the last data codeword has only four bits.
struct MicroVersion {
    // Data and error codewords together.
    std::int32_t codewords;
    std::array<std::int32_t, 3> dataBits;  // by level (L, M, Q), 0 = the level does not exist
    std::array<std::uint8_t, 3> symbolNumber;
    QrSegmentHeaders headers;
};
constexpr std::array<MicroVersion, 4> kVersions = {{
    {5, {20, 0, 0}, {0, 0, 0}, {0, {0, 1, 2, 3}, {3, 0, 0, 0}}},
    {10, {40, 32, 0}, {1, 2, 0}, {1, {0, 1, 2, 3}, {4, 3, 0, 0}}},
    {17, {84, 68, 0}, {3, 4, 0}, {2, {0, 1, 2, 3}, {5, 4, 4, 3}}},
    {24, {128, 112, 80}, {5, 6, 7}, {3, {0, 1, 2, 3}, {6, 5, 5, 4}}},
}};

std::optional<FittedData> findVersion(std::string_view data, std::int32_t requested,
                                      std::int32_t level) {
    const std::int32_t first = std::max(requested, 1);
    // 0 tries all four versions, the smallest first; any other number allows that version alone.
    const std::int32_t last = requested == 0 ? 4 : requested;
    for (std::int32_t version = first; version <= last; ++version) {
        const MicroVersion& facts = kVersions[version - 1];
        // Encoded anew for each version, because the segment headers differ between them.
        std::optional<BitStream> bits = encodeQrSegments(data, facts.headers, kLimits);
        if (bits && bits->size() <= facts.dataBits[level])
            return FittedData{version, std::move(*bits)};
    }
    return std::nullopt;
}

// The data filled up to its last codeword, then the error codewords.
BitStream codewordStream(BitStream bits, std::int32_t version, std::int32_t level) {
    const MicroVersion& facts = kVersions[version - 1];
    const std::int32_t dataBits = facts.dataBits[level];
    // The terminator is 3, 5, 7 or 9 zero bits by version, cut short when the data leaves less
    // room.
    bits.append(0, std::min(2 * version + 1, dataBits - bits.size()));
    bits.append(0, std::min((8 - bits.size() % 8) % 8, dataBits - bits.size()));
    // The exclusive or switches between the two pad codewords 0xEC and 0x11.
    for (std::uint32_t pad = 0xEC; bits.size() < dataBits; pad ^= 0xEC ^ 0x11) {
        const std::int32_t room = std::min(8, dataBits - bits.size());
        bits.append(pad >> (8 - room), room);
    }
    const std::vector<std::uint8_t> data = bits.bytes();
    // A last codeword of four bits counts as a whole byte: M1 has 20 data bits, so 3 bytes, and 5
    // - 3 = 2 error codewords.
    const auto errorCodewords = facts.codewords - static_cast<std::int32_t>(data.size());
    // Error codewords follow the last data bit directly, so in M1 and M3 they straddle the bytes
    // of the stream.
    for (const std::uint8_t error : QrReedSolomon(errorCodewords).remainder(data))
        bits.append(error, 8);
    return bits;
}

template <typename Set>
void forFormatModules(std::uint32_t bits, Set set) {
    // Bits 0 to 7 run down column 8 from row 1, bits 8 to 14 run left along row 8 from column 7.
    for (std::int32_t i = 0; i < 15; ++i) {
        if (i < 8)
            set(8, i + 1, bits >> i & 1);
        else
            set(15 - i, 8, bits >> i & 1);
    }
}

QrMatrix patternsAndData(std::int32_t version, std::span<const std::uint8_t> codewords) {
    QrMatrix matrix(2 * version + 9);
    matrix.placeFinder(3, 3);
    // The format modules are only reserved here, before the data is placed; finished fills in
    // their values.
    forFormatModules(0, [&](auto x, auto y, bool dark) { matrix.setFixed(x, y, dark); });
    for (std::int32_t i = 8; i < matrix.side(); ++i) {
        matrix.setFixed(i, 0, i % 2 == 0);
        matrix.setFixed(0, i, i % 2 == 0);
    }
    matrix.placeData(codewords, -1);
    return matrix;
}

ModuleMatrix finished(const QrMatrix& matrix, std::int32_t symbolNumber, std::int32_t mask) {
    constexpr std::array<std::int32_t, 4> kMasks = {1, 4, 6, 7};  // as QR Code numbers them
    ModuleMatrix result = matrix.masked(kMasks[mask]);
    // Written after masking, so that the mask leaves the format bits alone. Symbol number 5 with
    // mask 2 gives 5 * 4 + 2 = 22.
    forFormatModules(qrFormatBits(symbolNumber << 2 | mask, 0x4445),
                     [&](auto x, auto y, bool dark) { result.at(x, y) = dark; });
    return result;
}

// The edges without a timing pattern should be dark, so that the symbol stands out from its ground.
std::int32_t edgePenalty(const ModuleMatrix& matrix) {
    const std::int32_t n = matrix.width;
    std::int32_t right = 0;
    std::int32_t bottom = 0;
    for (std::int32_t i = 1; i < n; ++i) {
        right += matrix.at(n - 1, i);
        bottom += matrix.at(i, n - 1);
    }
    // The darker the edges, the lower the result, and the lighter edge counts sixteenfold: 7 and 5
    // dark modules give -16 * 5 - 7 = -87.
    return -16 * std::min(right, bottom) - std::max(right, bottom);
}

}  // namespace

std::int32_t drawMicroQr(BarcodeSurface& surface, BarcodeParams& params, std::string_view data,
                         std::string&) {
    if (data.empty()) return kBarcodeLength;
    std::optional<FittedData> fitted = findVersion(data, params.qrVersion, params.qrLevel);
    if (!fitted) return kBarcodeLength;
    const std::int32_t version = fitted->version;
    // Measuring needs only the version: sides are 11, 13, 15 or 17 modules.
    if (!params.paints) return 2 * version + 9;

    const std::int32_t symbolNumber = kVersions[version - 1].symbolNumber[params.qrLevel];
    const BitStream stream = codewordStream(std::move(fitted->bits), version, params.qrLevel);
    const QrMatrix matrix = patternsAndData(version, stream.bytes());
    const auto withMask = [&](std::int32_t mask) { return finished(matrix, symbolNumber, mask); };
    drawSquareSymbol(surface, params, symbolWithMask(params.qrMask, 4, withMask, edgePenalty));
    return matrix.side();
}

}  // namespace ox
