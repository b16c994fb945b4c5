#include <algorithm>
#include <array>
#include <vector>

#include "engine/barcode/bars.h"
#include "engine/barcode/check_digits.h"
#include "engine/barcode/drawers.h"

namespace ox {

namespace {

// Modules of the four elements of each digit. Set B is this read backward, set C the same widths
// beginning with a bar.
constexpr std::array<std::array<std::uint8_t, 4>, 10> kSetA = {{{3, 2, 1, 1},
                                                                {2, 2, 2, 1},
                                                                {2, 1, 2, 2},
                                                                {1, 4, 1, 1},
                                                                {1, 1, 3, 2},
                                                                {1, 2, 3, 1},
                                                                {1, 1, 1, 4},
                                                                {1, 3, 1, 2},
                                                                {1, 2, 1, 3},
                                                                {3, 1, 1, 2}}};

// The sets of the six left digits by the first digit, which has no bars of its own.
constexpr std::array<std::string_view, 10> kJan13Parity = {"AAAAAA", "AABABB", "AABBAB", "AABBBA",
                                                           "ABAABB", "ABBAAB", "ABBBAA", "ABABAB",
                                                           "ABABBA", "ABBABA"};

// By the check digit, for number system 0; system 1 has every A and B exchanged.
constexpr std::array<std::string_view, 10> kUpcEParity = {"BBBAAA", "BBABAA", "BBAABA", "BBAAAB",
                                                          "BABBAA", "BAABBA", "BAAABB", "BABABA",
                                                          "BABAAB", "BAABAB"};

// The modules of each element, guards and digits, a bar first.
class EanPattern {
  public:
    void guard(std::size_t elements) {
        modules_.insert(modules_.end(), elements, 1);
        guards_ += elements;
    }
    void digit(char digit, char set) {
        std::array<std::uint8_t, 4> widths = kSetA[digit - '0'];
        if (set == 'B') std::reverse(widths.begin(), widths.end());
        digits_.push_back(modules_.size());
        modules_.insert(modules_.end(), widths.begin(), widths.end());
    }

    std::int32_t draw(BarcodeSurface& surface, BarcodeParams& params) const;

  private:
    std::vector<std::uint8_t> modules_;
    std::vector<std::size_t> digits_;  // the first element of each
    std::size_t guards_ = 0;
};

std::int64_t defaultModule(const BarcodeParams& params) {
    // Only the JAN kinds have modules of a part of a pixel.
    if (params.fine && params.kind != kBarcodeUpc)
        return std::max(toDevice(kUsualModule, 100, params.zoom, params.dpi), 100);
    return std::int64_t{moduleDots(kUsualModule, params.zoom, params.dpi)} * workingUnit(params);
}

std::int32_t EanPattern::draw(BarcodeSurface& surface, BarcodeParams& params) const {
    const std::int32_t unit = workingUnit(params);
    std::int64_t module = givenModule(params, unit);
    if (module == 0) {
        module = defaultModule(params);
        setModuleWidths(params, module);
    }

    std::vector<std::int32_t> widths(modules_.size());
    for (std::size_t i = 0; i < widths.size(); ++i)
        widths[i] = elementWidth(params, i, modules_[i]);
    // Guards count as bars, also where their spaces were given another width: sizes of stored
    // objects rest on it.
    std::int64_t total = static_cast<std::int64_t>(guards_) * module;
    for (const std::size_t first : digits_)
        for (std::size_t i = first; i < first + 4; ++i) total += widths[i];

    return drawBars(surface, params, unit, widths, total);
}

// Two halves around the centre guard, the right one in set C.
EanPattern twoHalves(std::string_view left, std::string_view parity, std::string_view right) {
    EanPattern pattern;
    pattern.guard(3);
    for (std::size_t i = 0; i < left.size(); ++i) pattern.digit(left[i], parity[i]);
    pattern.guard(5);
    for (const char digit : right) pattern.digit(digit, 'C');
    pattern.guard(3);
    return pattern;
}

EanPattern upcE(std::string_view digits) {
    const std::string_view parity = kUpcEParity[digits[7] - '0'];
    const bool exchanged = digits[0] == '1';
    EanPattern pattern;
    pattern.guard(3);
    for (std::size_t i = 0; i < 6; ++i)
        pattern.digit(digits[i + 1], (parity[i] == 'A') != exchanged ? 'A' : 'B');
    pattern.guard(6);
    return pattern;
}

}  // namespace

std::int32_t drawJan13(BarcodeSurface& surface, BarcodeParams& params, std::string_view data,
                       std::string& text) {
    if (const std::int32_t error = completeJan13(0, data, text)) return error;
    const std::string_view digits = text;
    return twoHalves(digits.substr(1, 6), kJan13Parity[digits[0] - '0'], digits.substr(7))
        .draw(surface, params);
}

std::int32_t drawJan8(BarcodeSurface& surface, BarcodeParams& params, std::string_view data,
                      std::string& text) {
    if (const std::int32_t error = completeJan8(0, data, text)) return error;
    const std::string_view digits = text;
    return twoHalves(digits.substr(0, 4), "AAAA", digits.substr(4)).draw(surface, params);
}

std::int32_t drawUpc(BarcodeSurface& surface, BarcodeParams& params, std::string_view data,
                     std::string& text) {
    if (const std::int32_t error = completeUpc(0, data, text)) return error;
    const std::string_view digits = text;
    if (digits.size() == 8) return upcE(digits).draw(surface, params);
    return twoHalves(digits.substr(0, 6), "AAAAAA", digits.substr(6)).draw(surface, params);
}

}  // namespace ox
