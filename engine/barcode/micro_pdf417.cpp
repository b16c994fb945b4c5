/*
 * Data is encoded into codewords, fitted to one of 34 fixed sizes, padded, given error codewords
 * and laid out row by row as modules. drawMicroPdf417 runs these steps in that order, and
 * symbolRows relies on it: it reads exactly columns * rows codewords, with the error codewords at
 * the end. The size table controls both the choice of size and the address patterns beside the
 * rows.
 */
#include <algorithm>
#include <array>

#include "engine/barcode/drawers.h"
#include "engine/barcode/modules.h"
#include "engine/barcode/pdf417_codewords.h"
#include "engine/barcode/pdf417_patterns.h"
#include "engine/barcode/pdf417_rows.h"
#include "engine/barcode/reed_solomon.h"

namespace ox {

namespace {

constexpr std::size_t kLongestData = 366;
constexpr std::int32_t kPad = 900;
constexpr std::int32_t kAddressModules = 10;

// Row address patterns, 10 modules each; the next row takes the next one.
constexpr std::array<std::uint16_t, 52> kSidePatterns = {
    0x322, 0x3A2, 0x3B2, 0x332, 0x372, 0x37A, 0x33A, 0x3BA, 0x39A, 0x3DA, 0x3CA, 0x38A, 0x30A,
    0x31A, 0x312, 0x392, 0x3D2, 0x3D6, 0x3D4, 0x394, 0x3B4, 0x3A4, 0x3A6, 0x3AE, 0x3AC, 0x3A8,
    0x328, 0x32C, 0x32E, 0x326, 0x336, 0x3B6, 0x396, 0x316, 0x314, 0x334, 0x374, 0x364, 0x366,
    0x36E, 0x36C, 0x368, 0x348, 0x358, 0x35C, 0x35E, 0x34E, 0x34C, 0x344, 0x346, 0x342, 0x362};
constexpr std::array<std::uint16_t, 52> kCentrePatterns = {
    0x2CE, 0x24E, 0x26E, 0x22E, 0x226, 0x236, 0x216, 0x212, 0x21A, 0x23A, 0x232, 0x222, 0x262,
    0x272, 0x27A, 0x2FA, 0x2F2, 0x2F6, 0x276, 0x274, 0x264, 0x266, 0x246, 0x242, 0x2C2, 0x2E2,
    0x2E6, 0x2E4, 0x2EC, 0x26C, 0x22C, 0x228, 0x268, 0x2E8, 0x2C8, 0x2CC, 0x2C4, 0x2C6, 0x286,
    0x28E, 0x28C, 0x29C, 0x298, 0x2B8, 0x2B0, 0x290, 0x2D0, 0x250, 0x258, 0x25C, 0x2DC, 0x2DE};

struct MicroSize {
    std::int32_t columns;
    std::int32_t rows;
    std::int32_t errorCodewords;
    // Row address patterns of the first row, from 1; 0 = the size has no such column.
    std::int32_t left;
    // Not 0 for the sizes of three and four columns, whose rows are wider by one more address
    // pattern.
    std::int32_t centre;
    std::int32_t right;
    std::int32_t cluster;  // of the first row; the next row takes the next one

    // One less than the size could hold.
    std::size_t accepts() const { return columns * rows - errorCodewords - 1; }
};
// The order matters: params.microPdfSize counts entries from 1, and the automatic choice takes the
// first that fits. Narrow sizes come first, so 20 codewords go into 2 columns by 17 rows, because
// the tallest single column accepts 19.
constexpr std::array<MicroSize, 34> kSizes = {{
    {1, 11, 7, 1, 0, 9, 0},     {1, 14, 7, 8, 0, 8, 1},     {1, 17, 7, 36, 0, 36, 2},
    {1, 20, 8, 19, 0, 19, 0},   {1, 24, 8, 9, 0, 17, 2},    {1, 28, 8, 25, 0, 33, 0},
    {2, 8, 8, 1, 0, 1, 0},      {2, 11, 9, 1, 0, 9, 0},     {2, 14, 9, 8, 0, 8, 1},
    {2, 17, 10, 36, 0, 36, 2},  {2, 20, 11, 19, 0, 19, 0},  {2, 23, 13, 9, 0, 17, 2},
    {2, 26, 15, 27, 0, 35, 2},  {3, 6, 12, 1, 1, 1, 0},     {3, 8, 14, 7, 7, 7, 0},
    {3, 10, 16, 15, 15, 15, 2}, {3, 12, 18, 25, 25, 25, 0}, {3, 15, 21, 37, 37, 37, 0},
    {3, 20, 26, 1, 17, 33, 0},  {3, 26, 32, 1, 9, 17, 0},   {3, 32, 38, 21, 29, 37, 2},
    {3, 38, 44, 15, 31, 47, 2}, {3, 44, 50, 1, 25, 49, 0},  {4, 4, 8, 47, 19, 43, 1},
    {4, 6, 12, 1, 1, 1, 0},     {4, 8, 14, 7, 7, 7, 0},     {4, 10, 16, 15, 15, 15, 2},
    {4, 12, 18, 25, 25, 25, 0}, {4, 15, 21, 37, 37, 37, 0}, {4, 20, 26, 1, 17, 33, 0},
    {4, 26, 32, 1, 9, 17, 0},   {4, 32, 38, 21, 29, 37, 2}, {4, 38, 44, 15, 31, 47, 2},
    {4, 44, 50, 1, 25, 49, 0},
}};

std::uint32_t addressPattern(const std::array<std::uint16_t, 52>& patterns, std::int32_t first,
                             std::int32_t row) {
    // `first` counts from 1, and the patterns start over after the 52nd: with 47 as the first, row
    // 5 takes the last entry and row 6 the first one.
    return patterns[(first - 1 + row) % patterns.size()];
}

ModuleMatrix symbolRows(const MicroSize& size, const std::vector<std::int32_t>& codewords) {
    const bool hasCentre = size.centre != 0;
    // The two outer address patterns, the closing module and, where there is one, the centre
    // pattern. This must match what the loop appends to a row.
    ModuleMatrix matrix(kSymbolCharacterModules * size.columns + 2 * kAddressModules + 1 +
                            (hasCentre ? kAddressModules : 0),
                        size.rows);
    for (std::int32_t row = 0; row < size.rows; ++row) {
        RowWriter writer(matrix, row);
        writer.append(addressPattern(kSidePatterns, size.left, row), kAddressModules);
        for (std::int32_t column = 0; column < size.columns; ++column) {
            // The centre pattern stands before the last two columns: after the first of three,
            // after the second of four.
            if (hasCentre && column == size.columns - 2)
                writer.append(addressPattern(kCentrePatterns, size.centre, row), kAddressModules);
            // The cluster changes with each row and repeats after three; codewords fill the symbol
            // from left to right, then downwards.
            writer.append(
                kPdf417Patterns[(size.cluster + row) % 3][codewords[row * size.columns + column]],
                kSymbolCharacterModules);
        }
        writer.append(addressPattern(kSidePatterns, size.right, row), kAddressModules);
        // A single dark module closes the row.
        writer.append(1, 1);
    }
    return matrix;
}

}  // namespace

std::int32_t drawMicroPdf417(BarcodeSurface& surface, BarcodeParams& params, std::string_view data,
                             std::string&) {
    // A first limit on the bytes; whether their codewords fit a size is tested further down.
    if (data.size() > kLongestData) return kBarcodeLength;
    std::vector<std::int32_t> codewords;
    if (!appendPdf417Codewords(data, codewords)) return kBarcodeLength;

    const auto* size = kSizes.begin();
    if (params.microPdfSize == 0) {
        size = std::find_if(kSizes.begin(), kSizes.end(), [&](const MicroSize& candidate) {
            return codewords.size() <= candidate.accepts();
        });
        if (size == kSizes.end()) return kBarcodeLength;
    } else {
        if (params.microPdfSize < 0 || params.microPdfSize > std::ssize(kSizes))
            return kBadArgument;
        // Requested sizes count from 1, so size 1 is the first entry.
        size += params.microPdfSize - 1;
        if (codewords.size() > size->accepts()) return kBarcodeLength;
    }
    // Since accepts() leaves one place free, this never cuts data off and adds at least one pad.
    // Three codewords in the first size grow to 11 - 7 = 4, and seven error codewords complete the
    // 11.
    codewords.resize(size->columns * size->rows - size->errorCodewords, kPad);
    // The pads are already in place here, so the error codewords cover them as well.
    const std::vector<std::int32_t> errors = pdf417ErrorCorrection(codewords, size->errorCodewords);
    codewords.insert(codewords.end(), errors.begin(), errors.end());
    return drawRows(surface, params, symbolRows(*size, codewords));
}

}  // namespace ox
