/*
 * Draws a postal customer barcode, whose bars differ in height and position rather than in width.
 * The data become a string of barcode characters, each looked up as a group of bar kinds, and a
 * cursor walks along the symbol painting one bar per kind. Positions are kept in working units,
 * along and across the symbol, so one loop serves the four angles.
 */
#include <array>

#include "engine/barcode/bars.h"
#include "engine/barcode/drawers.h"
#include "engine/barcode/postal_data.h"

namespace ox {

namespace {

// 1 long, 2 ascender, 3 descender, 4 timing bar; in the order of the characters' check values.
constexpr std::array<std::string_view, 19> kCustomerBarPatterns = {
    "144", "114", "132", "312", "123", "141", "321", "213", "231", "411",
    "414", "324", "342", "234", "432", "243", "423", "441", "111"};
constexpr std::string_view kStartBars = "13";
constexpr std::string_view kStopBars = "31";

std::string_view customerBars(char c) {
    if (c == '<') return kStartBars;
    if (c == '>') return kStopBars;
    // The character has to be in `kCustomerBarcodeCharacters`, as its position there is the table
    // index and is not checked.
    return kCustomerBarPatterns[kCustomerBarcodeCharacters.find(c)];
}

}  // namespace

std::int32_t drawCustomerBarcode(BarcodeSurface& surface, BarcodeParams& params,
                                 std::string_view data, std::string& text) {
    const std::int64_t longBar = params.barWidths[0];
    const std::int64_t timingBar = params.barWidths[1];
    const std::int64_t bar = params.barWidths[2];
    const std::int64_t space = params.barWidths[3];
    // Where an ascender ends, measured from the top: a long bar of 36 and a timing bar of 12 give
    // 24. Ascenders then span 0 to 24, descenders 12 to 36 and timing bars 12 to 24.
    const std::int64_t half = (longBar - timingBar) / 2 + timingBar;
    params.barHeight = params.barWidths[0];

    // Refused data leave `text` as it was, though `barHeight` is already set.
    const auto symbol = makeCustomerBarcodeData(data);
    if (!symbol) return -1;
    text = symbol->text;

    // Six pitches more than the bars take: sizes of stored objects rest on it.
    const auto characters = static_cast<std::int64_t>(symbol->barcode.size());
    const std::int64_t total = (3 * characters + 4) * bar + (3 * characters + 3) * space;
    const std::int32_t unit = workingUnit(params);
    const std::int32_t result = toInt32(total / unit);
    if (!params.paints) return result;

    const bool upright = params.angle % 2 == 0;
    const std::int64_t along = std::int64_t{upright ? params.x : params.y} * unit;
    const std::int64_t band = std::int64_t{upright ? params.y : params.x} * unit;
    const std::int64_t step = params.angle < 2 ? 1 : -1;
    // The band's top edge, as the reader of the turned symbol sees it, is the far one for 1 and 2.
    const bool farTop = params.angle == 1 || params.angle == 2;
    const std::int64_t top = farTop ? band + longBar : band;
    const std::int64_t down = farTop ? -1 : 1;

    // Angles 2 and 3 start at the far end and walk back, so the spare pitches follow the last bar
    // at every angle.
    std::int64_t cursor = params.angle < 2 ? along : along + total;
    for (const char c : symbol->barcode)
        for (const char kind : customerBars(c)) {
            const std::int64_t from = kind == '1' || kind == '2' ? 0 : longBar - half;
            const std::int64_t to = kind == '1' || kind == '3' ? longBar : half;
            // Either pair of edges can be descending, as `step` and `down` may be -1.
            paintBar(surface, params, unit, cursor, cursor + step * bar, top + down * from,
                     top + down * to);
            cursor += step * (bar + space);
        }
    return result;
}

}  // namespace ox
