#include "engine/form/form_model.h"

namespace ox {

const FontEntry* FormModel::font(std::int32_t id) const {
    if (id < 0 || std::size_t(id) >= fontTable.size()) return nullptr;
    const FontEntry& entry = fontTable[id];
    return entry.fontId == id && entry.faceName[0] ? &entry : nullptr;
}

void FormModel::markUsed(std::int32_t slot) {
    slots[slot].inUse = true;
    slots[slot].lastUse = ++uses_;
}

void FormModel::clearPages() {
    for (SectionSlot& slot : slots) slot.clear();
    directory.clear();
    designer.resetUndo();
    designer.polygon = {};
    currentPage = 1;
    currentSlot = 0;
}

void FormModel::setBarcodeSwitch(bool on) {
    header.optionFlags = static_cast<std::int16_t>((header.optionFlags & ~1) | (on ? 0 : 1));
}

void FormModel::setSizeBasedFontWidth(bool on) {
    header.optionFlags = static_cast<std::int16_t>((header.optionFlags & ~2) | (on ? 0 : 2));
}

}  // namespace ox
