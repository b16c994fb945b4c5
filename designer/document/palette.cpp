/*
 * Looks up the colours that the user can choose from. A palette colour comes from its stored
 * entry, or from the built-in preset where no entry is stored, while the user's own colours are
 * read and written under their plain number. The palette itself is only read here. Numbers count
 * from 0 and are not checked.
 */
#include "designer/document/palette.h"

#include "designer/document/setting_keys.h"
#include "designer/document/units.h"

namespace designer {
namespace {

constexpr int kFirstEntry = 2;  // before it the settings have the back and the fore colour

constexpr int kPresets[kPaletteColours] = {
    fromRgb(255, 255, 255), fromRgb(224, 224, 224), fromRgb(192, 192, 192), fromRgb(128, 128, 128),
    fromRgb(64, 64, 64),    fromRgb(0, 0, 0),       fromRgb(255, 0, 0),     fromRgb(0, 255, 0),
    fromRgb(0, 0, 255),     fromRgb(255, 255, 0),   fromRgb(0, 255, 255),   fromRgb(255, 0, 255),
    fromRgb(255, 251, 240), fromRgb(0, 255, 128),   fromRgb(166, 202, 240), fromRgb(160, 160, 164),
    fromRgb(255, 0, 128),   fromRgb(192, 220, 192), fromRgb(128, 0, 0),     fromRgb(0, 128, 0),
    fromRgb(0, 0, 128),     fromRgb(128, 128, 0),   fromRgb(0, 128, 128),   fromRgb(128, 0, 128),
    fromRgb(128, 128, 64),  fromRgb(0, 64, 64),     fromRgb(0, 128, 255),   fromRgb(0, 64, 128),
    fromRgb(64, 0, 128),    fromRgb(128, 64, 0)};

}  // namespace

int paletteColour(const Settings& settings, int number) {
    // Colour 0 is therefore stored as entry 2, and the last one, 29, as entry 31.
    const QString entry = QString::number(number + kFirstEntry);
    // Each colour has its own preset, so the entry is looked for first.
    return settings.has((keys::kColorPalette.name + entry.toLatin1()).constData())
               ? settings.get(keys::kColorPalette, entry)
               : kPresets[number];
}

int ownColour(const Settings& settings, int number) {
    return settings.get(keys::kPaletteColor, QString::number(number));
}

void setOwnColour(Settings& settings, int number, int colour) {
    settings.set(keys::kPaletteColor, QString::number(number), colour);
}

}  // namespace designer
