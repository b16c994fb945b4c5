// Lengths and colours as people read them.
#pragma once

#include <QColor>
#include <QString>

namespace designer {

inline constexpr int kTwipsPerInch = 1440;

int twipsFromMm100(double hundredthsOfMm);  // rounded half up
double inchesFromTwips(int twips);          // hundredths, cut off
int mmFromTwips(int twips);                 // rounded, halves to the even number
int mm10FromTwips(int twips);

// With at least and at most so many decimals; halves are rounded away from zero.
QString decimalText(double value, int least, int most);

// Colours of objects are 0x00BBGGRR.
constexpr int fromRgb(int red, int green, int blue) {
    return red | green << 8 | blue << 16;
}
inline int fromColour(const QColor& colour) {
    return fromRgb(colour.red(), colour.green(), colour.blue());
}
inline QColor toColour(int colour) {
    return QColor(colour & 0xFF, colour >> 8 & 0xFF, colour >> 16 & 0xFF);
}

// Lines per inch of a grid pitch of the list, 4 to 14: "5" ... "7.5" ... "30"; empty for others.
const char* pitchText(int pitchIndex);

}  // namespace designer
