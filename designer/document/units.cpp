/*
 * Converts lengths between twips, inches and millimetres and writes numbers as short decimal text.
 * Each conversion has its own rounding, so they can't be exchanged for one another, and going
 * there and back may not give the same number.
 */
#include "designer/document/units.h"

#include <array>
#include <cmath>

namespace designer {
namespace {

constexpr double kMmPerInch = 25.4;

}  // namespace

// The quotient is in hundredths of a twip; adding 50 before the floor rounds it. For 1000 it is
// about 56693, and (56693 + 50) / 100 gives 567.
int twipsFromMm100(double hundredthsOfMm) {
    return static_cast<int>(std::floor((hundredthsOfMm / kMmPerInch * kTwipsPerInch + 50) / 100));
}

// The product is 64 bits wide because twips * 100 can overflow an int. The integer division cuts
// toward zero: 143900 / 1440 is 99, hence 0.99, and -0.99 for -1439.
double inchesFromTwips(int twips) {
    return static_cast<double>(std::int64_t{twips} * 100 / kTwipsPerInch) / 100;
}

int mmFromTwips(int twips) {
    return static_cast<int>(std::nearbyint(twips * kMmPerInch / kTwipsPerInch));
}

int mm10FromTwips(int twips) {
    return static_cast<int>(std::nearbyint(twips * (kMmPerInch * 10) / kTwipsPerInch));
}

// Rounded before formatting so that the rule for halves is that of std::round. With least 0 and
// most 2, 12.5 goes from "12.50" to "12.5", and 12 from "12.00" over "12." to "12". Zeros before
// the point are not reached, as the loop removes at most the decimals. A small negative value may
// end as "-0", which is shown as "0".
QString decimalText(double value, int least, int most) {
    const double scale = std::pow(10, most);
    QString text = QString::number(std::round(value * scale) / scale, 'f', most);
    for (int decimals = most; decimals > least && text.endsWith('0'); --decimals) text.chop(1);
    if (text.endsWith('.')) text.chop(1);
    return text == "-0" ? "0" : text;
}

const char* pitchText(int pitchIndex) {
    constexpr int kFirst = 4;
    constexpr std::array<const char*, 11> kTexts = {"5",  "6",  "7.5", "8",  "9", "10",
                                                    "12", "15", "16",  "20", "30"};
    if (pitchIndex < kFirst || pitchIndex >= kFirst + static_cast<int>(kTexts.size())) return "";
    return kTexts[pitchIndex - kFirst];
}

}  // namespace designer
