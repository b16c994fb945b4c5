/*
 * Turns a DEVMODE into text by walking a table that pairs each dmFields bit with the member it
 * vouches for.
 */
#include "engine/output/dev_mode_text.h"

#include <cstdint>

namespace ox {
namespace {

using platform::DEVMODE;

struct Item {
    std::uint32_t bit;
    std::int16_t DEVMODE::*field;
};

// An item's place here is its place in the text, so a changed order changes the meaning of every
// stored text. Copies come sixth, for example.
constexpr Item kItems[] = {{platform::DM_ORIENTATION, &DEVMODE::dmOrientation},
                           {platform::DM_PAPERSIZE, &DEVMODE::dmPaperSize},
                           {platform::DM_PAPERLENGTH, &DEVMODE::dmPaperLength},
                           {platform::DM_PAPERWIDTH, &DEVMODE::dmPaperWidth},
                           {platform::DM_SCALE, &DEVMODE::dmScale},
                           {platform::DM_COPIES, &DEVMODE::dmCopies},
                           {platform::DM_DEFAULTSOURCE, &DEVMODE::dmDefaultSource},
                           {platform::DM_PRINTQUALITY, &DEVMODE::dmPrintQuality},
                           {platform::DM_COLOR, &DEVMODE::dmColor},
                           {platform::DM_DUPLEX, &DEVMODE::dmDuplex},
                           {platform::DM_YRESOLUTION, &DEVMODE::dmYResolution},
                           {platform::DM_TTOPTION, &DEVMODE::dmTTOption},
                           {platform::DM_COLLATE, &DEVMODE::dmCollate}};

}  // namespace

std::string devModeText(const DEVMODE& settings) {
    std::string text;
    for (const Item& item : kItems) {
        // The comma does not depend on the bit: a DEVMODE without any settings still gives twelve
        // commas, and the later numbers keep their places.
        if (&item != kItems) text += ',';
        if (settings.dmFields & item.bit) text += std::to_string(settings.*item.field);
    }
    return text;
}

}  // namespace ox
