/*
 * A comma list of code values becomes the bar and space widths of a CODE128 symbol. The list is
 * read and checked first, then the optional check value and the stop code are added, and each
 * value is looked up in the pattern table. The widths and their total go to drawBars, whose result
 * is returned. An error in the list ends the call before anything is drawn.
 */
#include "engine/barcode/code128.h"

#include <algorithm>
#include <array>

#include "engine/barcode/bars.h"
#include "engine/barcode/check_digits.h"
#include "engine/barcode/drawers.h"
#include "engine/barcode/options.h"
#include "engine/form/token_list.h"

namespace ox {

namespace {

// Counts the caller's values, start code included; the check value and stop code come on top, so
// at most 202 patterns are drawn.
constexpr std::size_t kMostValues = 200;
constexpr std::int32_t kFirstStartCode = 103;
constexpr std::int32_t kStopCode = 106;

// Modules of bar, space, bar, space, bar, space. The stop code is followed by a last bar of two.
constexpr std::array<std::string_view, 107> kPatterns = {
    "212222", "222122", "222221", "121223", "121322", "131222", "122213", "122312", "132212",
    "221213", "221312", "231212", "112232", "122132", "122231", "113222", "123122", "123221",
    "223211", "221132", "221231", "213212", "223112", "312131", "311222", "321122", "321221",
    "312212", "322112", "322211", "212123", "212321", "232121", "111323", "131123", "131321",
    "112313", "132113", "132311", "211313", "231113", "231311", "112133", "112331", "132131",
    "113123", "113321", "133121", "313121", "211331", "231131", "213113", "213311", "213131",
    "311123", "311321", "331121", "312113", "312311", "332111", "314111", "221411", "431111",
    "111224", "111422", "121124", "121421", "141122", "141221", "112214", "112412", "122114",
    "122411", "142112", "142211", "241211", "221114", "413111", "241112", "134111", "111242",
    "121142", "121241", "114212", "124112", "124211", "411212", "421112", "421211", "212141",
    "214121", "412121", "111143", "111341", "131141", "114113", "114311", "411113", "411311",
    "113141", "114131", "311141", "411131", "211412", "211214", "211232", "233111"};

}  // namespace

// `values` must come in empty, because its emptiness marks the first token, which has to be a
// start code.
std::int32_t readCode128Values(std::string_view data, std::vector<std::int32_t>& values) {
    std::size_t position = 0;
    for (;;) {
        const std::string_view token = nextListToken(data, position);
        if (token.empty()) return values.empty() ? kBarcodeCharacter : 0;
        if (values.size() == kMostValues) return kBarcodeLength;
        const std::int32_t value = toNumber(token);
        // The text is tested as well as the number, so that a sign, a letter or a token of blanks
        // is refused whatever toNumber makes of it.
        const bool isNumber = token.find_first_not_of("0123456789 ") == token.npos &&
                              token.find_first_not_of(' ') != token.npos;
        const std::int32_t least = values.empty() ? kFirstStartCode : 0;
        // The stop code itself is refused, since drawCode128 adds it.
        if (!isNumber || value < least || value >= kStopCode) return kBarcodeCharacter;
        values.push_back(value);
    }
}

std::int32_t drawCode128(BarcodeSurface& surface, BarcodeParams& params, std::string_view data,
                         std::string& text) {
    std::vector<std::int32_t> values;
    if (const std::int32_t error = readCode128Values(data, values)) return error;
    if (params.checkDigit == 1) {
        // Reckoned before the stop code is added, which must not count. For 103,33,34 it is (103 +
        // 33 + 2 * 34) % 103 = 101.
        values.push_back(code128CheckValue(values));
        text = std::to_string(values.back());
    }
    values.push_back(kStopCode);

    const std::int32_t unit = params.kind == kBarcodeCode128Precise ? 1000 : workingUnit(params);
    std::int64_t module = givenModule(params, unit);
    const bool given = module != 0;
    if (!given) {
        module = unit == 1 ? moduleDots(kUsualModule, params.zoom, params.dpi)
                           : std::max(toDevice(kUsualModule, unit, params.zoom, params.dpi), unit);
        // elementWidth below gets no module, only params, so the widths must be stored there
        // first.
        setModuleWidths(params, module);
    }

    std::vector<std::int32_t> widths;
    widths.reserve(values.size() * 6 + 1);
    std::int64_t total = 0;
    for (const std::int32_t value : values)
        for (const char modules : kPatterns[value]) {
            // The count of widths so far is the element's index: even for bars, odd for spaces.
            widths.push_back(elementWidth(params, widths.size(), modules - '0'));
            total += widths.back();
        }
    widths.push_back(params.barWidths[1]);
    // With given widths eleven modules count for the last bar: sizes of stored objects rest on it.
    total += given ? 11 * module : widths.back();

    return drawBars(surface, params, unit, widths, total);
}

}  // namespace ox
