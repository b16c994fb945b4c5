/*
 * Turns data into a PDF417 symbol and hands its rows to `drawRows`, which measures or paints them.
 * The data are compacted first, since their count decides the automatic error correction level,
 * and both together decide the size. Once the size is fixed, the level rises as far as the free
 * room allows and pads fill the remainder. Error codewords come last because they cover the count
 * and the pads too.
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

constexpr std::size_t kLongestData = 999;
constexpr std::int32_t kMostCodewords = 928;
constexpr std::int32_t kPad = 900;
constexpr std::int32_t kAutomaticLevel = 9;
constexpr std::uint32_t kStartPattern = 0x1FEA8;  // 17 modules
constexpr std::uint32_t kStopPattern = 0x3FA29;   // 18 modules

constexpr std::int32_t errorCodewords(std::int32_t level) {
    return 2 << level;
}

// The largest level whose codewords fit the room: 27 gives level 3, which takes 16. A room below 2
// still gives 0, so the caller has to check the fit itself.
std::int32_t highestLevel(std::int32_t room) {
    std::int32_t level = 8;
    while (level > 0 && errorCodewords(level) > room) --level;
    return level;
}

std::int32_t recommendedLevel(std::int32_t codewords) {
    if (codewords <= 40) return 2;
    if (codewords <= 160) return 3;
    return codewords <= 320 ? 4 : 5;
}

struct SymbolSize {
    std::int32_t columns = 0;
    std::int32_t rows = 0;
    std::int32_t codewords() const { return columns * rows; }
};

// Rows grow by three with each column, from 1 by 13 to 16 by 58, which is exactly
// `kMostCodewords`.
SymbolSize automaticSize(std::int32_t codewords) {
    for (std::int32_t columns = 1; columns <= 16; ++columns)
        if (const SymbolSize size{columns, 10 + 3 * columns}; size.codewords() >= codewords)
            return size;
    return {};
}

// Sizes beyond the symbology's codewords become the largest of about their shape.
SymbolSize limitedSize(const SymbolSize& size) {
    if (size.codewords() <= kMostCodewords) return size;
    return size.columns <= 22 ? SymbolSize{16, 58} : SymbolSize{29, 32};
}

ModuleMatrix symbolRows(const SymbolSize& size, std::int32_t level,
                        const std::vector<std::int32_t>& codewords) {
    // The 69 modules are start, two row indicators and stop: 17 + 17 + 17 + 18.
    ModuleMatrix matrix(kSymbolCharacterModules * size.columns + 69, size.rows);
    // Row indicators tell rows, columns and level in turns; the right one is a turn ahead.
    const std::array<std::int32_t, 3> facts = {(size.rows - 1) / 3, 3 * level + (size.rows - 1) % 3,
                                               size.columns - 1};
    for (std::int32_t row = 0; row < size.rows; ++row) {
        const std::int32_t cluster = row % 3;
        const auto& patterns = kPdf417Patterns[cluster];
        // Three rows share a block of 30 indicator values; the last block of 90 rows starts at
        // 870, still inside the table.
        const std::int32_t base = row / 3 * 30;
        RowWriter writer(matrix, row);
        writer.append(kStartPattern, kSymbolCharacterModules);
        writer.append(patterns[base + facts[cluster]], kSymbolCharacterModules);
        for (std::int32_t column = 0; column < size.columns; ++column)
            writer.append(patterns[codewords[row * size.columns + column]],
                          kSymbolCharacterModules);
        // Clusters 0, 1 and 2 thus carry facts 0, 1 and 2 on the left, and 2, 0 and 1 on the
        // right.
        writer.append(patterns[base + facts[(cluster + 2) % 3]], kSymbolCharacterModules);
        writer.append(kStopPattern, kSymbolCharacterModules + 1);
    }
    return matrix;
}

}  // namespace

std::int32_t drawPdf417(BarcodeSurface& surface, BarcodeParams& params, std::string_view data,
                        std::string&) {
    if (data.size() > kLongestData) return kBarcodeLength;
    std::vector<std::int32_t> codewords(1);  // the first tells the count
    if (!appendPdf417Codewords(data, codewords)) return kBarcodeLength;
    const auto count = static_cast<std::int32_t>(codewords.size());

    std::int32_t level =
        params.pdfLevel == kAutomaticLevel ? recommendedLevel(count) : params.pdfLevel;
    // Past this check `needed` is at most 928, so `automaticSize` finds a size.
    if (level > highestLevel(kMostCodewords - count)) return kBarcodeLength;
    const std::int32_t needed = count + errorCodewords(level);
    SymbolSize size = {params.pdfColumns, params.pdfRows};
    if (size.columns == 0 && size.rows == 0) size = automaticSize(needed);
    // A call that gives only columns or only rows ends here, the other being 0.
    if (size.columns < 1 || size.columns > 30 || size.rows < 3 || size.rows > 90)
        return kBadArgument;
    size = limitedSize(size);
    if (size.codewords() < needed) return kBarcodeLength;

    // Spare room goes to error correction first.
    level = highestLevel(size.codewords() - count);
    codewords.resize(size.codewords() - errorCodewords(level), kPad);
    // Counts itself, data and pads but not the errors, which are computed from it next.
    codewords[0] = static_cast<std::int32_t>(codewords.size());
    const std::vector<std::int32_t> errors =
        pdf417ErrorCorrection(codewords, errorCodewords(level));
    codewords.insert(codewords.end(), errors.begin(), errors.end());
    return drawRows(surface, params, symbolRows(size, level, codewords));
}

}  // namespace ox
