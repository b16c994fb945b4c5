/*
 * Draws three symbologies whose bars and spaces are either narrow or wide. Each draw function
 * completes the text, settles the widths in params, turns the characters into patterns of elements
 * and passes the row of widths with its total length to drawBars. The widths must be settled
 * before the first pattern is appended, because append reads them from params. An error in
 * completing the text is returned before any width is set.
 */
#include <algorithm>
#include <array>
#include <vector>

#include "engine/barcode/bars.h"
#include "engine/barcode/check_digits.h"
#include "engine/barcode/drawers.h"

namespace ox {

namespace {

// Elements of each character, a bar first, w = wide. CODE39: in the order of its character values,
// then the start and stop character.
constexpr std::array<std::string_view, 44> kCode39Patterns = {
    "nnnwwnwnn", "wnnwnnnnw", "nnwwnnnnw", "wnwwnnnnn", "nnnwwnnnw", "wnnwwnnnn", "nnwwwnnnn",
    "nnnwnnwnw", "wnnwnnwnn", "nnwwnnwnn", "wnnnnwnnw", "nnwnnwnnw", "wnwnnwnnn", "nnnnwwnnw",
    "wnnnwwnnn", "nnwnwwnnn", "nnnnnwwnw", "wnnnnwwnn", "nnwnnwwnn", "nnnnwwwnn", "wnnnnnnww",
    "nnwnnnnww", "wnwnnnnwn", "nnnnwnnww", "wnnnwnnwn", "nnwnwnnwn", "nnnnnnwww", "wnnnnnwwn",
    "nnwnnnwwn", "nnnnwnwwn", "wwnnnnnnw", "nwwnnnnnw", "wwwnnnnnn", "nwnnwnnnw", "wwnnwnnnn",
    "nwwnwnnnn", "nwnnnnwnw", "wwnnnnwnn", "nwwnnnwnn", "nwnwnwnnn", "nwnwnnnwn", "nwnnnwnwn",
    "nnnwnwnwn", "nwnnwnwnn"};

// Picked by a character's index in kNw7Characters, so both must keep the same order.
constexpr std::array<std::string_view, 20> kNw7Patterns = {
    "nnnnnww", "nnnnwwn", "nnnwnnw", "wwnnnnn", "nnwnnwn", "wnnnnwn", "nwnnnnw",
    "nwnnwnn", "nwwnnnn", "wnnwnnn", "nnnwwnn", "nnwwnnn", "wnnnwnw", "wnwnnnw",
    "wnwnwnn", "nnwnwnw", "nnwwnwn", "nwnwnnw", "nnnwnww", "nnnwwwn"};

constexpr std::array<std::string_view, 10> kItfPatterns = {
    "nnwwn", "wnnnw", "nwnnw", "wwnnn", "nnwnw", "wnwnn", "nwwnn", "nnnww", "wnnwn", "nwnwn"};

// Tenths of a module, and what is added before the division by ten.
struct WideElements {
    std::int32_t bar;
    std::int32_t barRounding;
    std::int32_t space;
    std::int32_t spaceRounding;
};
// With a module of 4 pixels a wide bar gets (23 * 4 + 5) / 10 = 9 pixels and a wide space (27 * 4
// + 5) / 10 = 11.
constexpr WideElements kWideCode39 = {23, 5, 27, 5};
constexpr WideElements kWideNw7 = {25, 0, 25, 5};
constexpr WideElements kWideItf = {26, 0, 28, 5};

// Sets the widths where none were given; these are whole pixels, also in fine mode. Gives the
// module.
std::int64_t prepareWidths(BarcodeParams& params, const WideElements& wide) {
    const std::int32_t unit = workingUnit(params);
    if (const std::int64_t module = givenModule(params, unit)) return module;
    const std::int64_t pixels = moduleDots(kUsualModule, params.zoom, params.dpi);
    params.barWidths[0] = params.spaceWidths[0] = toInt32(pixels * unit);
    // Dividing by ten before multiplying by the unit drops the fraction of a pixel: 9.7 pixels at
    // a unit of 10 give 90, not 97.
    params.barWidths[1] = toInt32((wide.bar * pixels + wide.barRounding) / 10 * unit);
    params.spaceWidths[1] = toInt32((wide.space * pixels + wide.spaceRounding) / 10 * unit);
    return pixels * unit;
}

void append(std::vector<std::int32_t>& widths, const BarcodeParams& params,
            std::string_view pattern) {
    // The size of the row so far is the index of the new element. Rows start with a bar, so even
    // indexes are bars and odd ones spaces.
    for (const char element : pattern)
        widths.push_back(elementWidth(params, widths.size(), element == 'w' ? 2 : 1));
}

// Characters with a gap between them. Every pattern ends in a bar, so that the gap is a space.
template <std::size_t N>
std::int32_t drawCharacters(BarcodeSurface& surface, const BarcodeParams& params,
                            std::string_view text, std::string_view characters,
                            const std::array<std::string_view, N>& patterns, std::int64_t gap) {
    std::vector<std::int32_t> widths;
    std::int64_t total = 0;
    for (const char c : text) {
        // The gap is counted before each character but the first, so the one that ends the row is
        // not part of the total.
        if (total != 0) total += gap;
        const std::size_t first = widths.size();
        // A character that is not found gives npos, which becomes the last pattern; for CODE39
        // that is the start and stop character.
        append(widths, params, patterns[std::min(characters.find(c), N - 1)]);
        for (std::size_t i = first; i < widths.size(); ++i) total += widths[i];
        // Patterns have an odd number of elements; the gap makes it even, so that the next
        // character starts with a bar again.
        widths.push_back(toInt32(gap));
    }
    return drawBars(surface, params, workingUnit(params), widths, total);
}

// A gap of three modules, four where modules are small.
std::int64_t defaultGap(std::int64_t module, std::int32_t unit) {
    // At a unit of 1, modules of 3 and of 4 both get a gap of 12.
    return module <= 3 * unit ? 4 * module : 3 * module;
}

}  // namespace

std::int32_t drawCode39(BarcodeSurface& surface, BarcodeParams& params, std::string_view data,
                        std::string& text) {
    if (const std::int32_t error = completeCode39(params.checkDigit, data, text)) return error;
    const std::int32_t unit = workingUnit(params);
    const std::int64_t module = prepareWidths(params, kWideCode39);
    std::int64_t gap = std::int64_t{params.charGap} * unit;
    if (gap < 1) gap = defaultGap(module, unit);
    return drawCharacters(surface, params, text, kCode39Characters, kCode39Patterns, gap);
}

std::int32_t drawNw7(BarcodeSurface& surface, BarcodeParams& params, std::string_view data,
                     std::string& text) {
    if (const std::int32_t error = completeNw7(params.checkDigit, data, text)) return error;
    const std::int32_t unit = workingUnit(params);
    const std::int64_t module = prepareWidths(params, kWideNw7);
    std::int64_t gap = std::int64_t{params.charGap} * unit;
    if (gap < 1) gap = params.fine ? 150 * module / 100 : defaultGap(module, unit);
    return drawCharacters(surface, params, text, kNw7Characters, kNw7Patterns, gap);
}

std::int32_t drawItf(BarcodeSurface& surface, BarcodeParams& params, std::string_view data,
                     std::string& text) {
    // The loop below takes the text in pairs and uses each character as an index, so the completed
    // text must be an even number of digits.
    if (const std::int32_t error = completeItf(0, data, text)) return error;
    prepareWidths(params, kWideItf);
    std::vector<std::int32_t> widths;
    append(widths, params, "nnnn");
    for (std::size_t i = 0; i < text.size(); i += 2) {
        // The first digit of a pair gives the bars, the second the spaces between them: "12" mixes
        // wnnnw and nwnnw into wnnwnnnnww.
        const std::string_view bars = kItfPatterns[text[i] - '0'];
        const std::string_view spaces = kItfPatterns[text[i + 1] - '0'];
        for (std::size_t k = 0; k < bars.size(); ++k) {
            append(widths, params, bars.substr(k, 1));
            append(widths, params, spaces.substr(k, 1));
        }
    }
    append(widths, params, "wnn");
    std::int64_t total = 0;
    for (const std::int32_t width : widths) total += width;
    return drawBars(surface, params, workingUnit(params), widths, total);
}

}  // namespace ox
