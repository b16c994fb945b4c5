/*
 * Finds fonts by id and sets two switches kept inverted in the option flags: turning one on clears
 * its bit, turning it off sets it, and the other bits stay.
 */
#include "engine/form/form_model.h"

namespace ox {

const FontEntry* FormModel::font(std::int32_t id) const {
    if (id < 0 || std::size_t(id) >= fontTable.size()) return nullptr;
    const FontEntry& entry = fontTable[id];
    return entry.fontId == id && entry.faceName[0] ? &entry : nullptr;
}

void FormModel::setBarcodeSwitch(bool on) {
    header.optionFlags = static_cast<std::int16_t>((header.optionFlags & ~1) | (on ? 0 : 1));
}

void FormModel::setSizeBasedFontWidth(bool on) {
    header.optionFlags = static_cast<std::int16_t>((header.optionFlags & ~2) | (on ? 0 : 2));
}

}  // namespace ox
