#include "designer/document/units.h"

#include <array>
#include <cmath>

namespace designer {
namespace {

constexpr double kMmPerInch = 25.4;

}  // namespace

int twipsFromMm100(double hundredthsOfMm) {
    return static_cast<int>(std::floor((hundredthsOfMm / kMmPerInch * kTwipsPerInch + 50) / 100));
}

double inchesFromTwips(int twips) {
    return static_cast<double>(std::int64_t{twips} * 100 / kTwipsPerInch) / 100;
}

int mmFromTwips(int twips) {
    return static_cast<int>(std::nearbyint(twips * kMmPerInch / kTwipsPerInch));
}

int mm10FromTwips(int twips) {
    return static_cast<int>(std::nearbyint(twips * (kMmPerInch * 10) / kTwipsPerInch));
}

const char* pitchText(int pitchIndex) {
    constexpr int kFirst = 4;
    constexpr std::array<const char*, 11> kTexts = {"5",  "6",  "7.5", "8",  "9", "10",
                                                    "12", "15", "16",  "20", "30"};
    if (pitchIndex < kFirst || pitchIndex >= kFirst + static_cast<int>(kTexts.size())) return "";
    return kTexts[pitchIndex - kFirst];
}

}  // namespace designer
