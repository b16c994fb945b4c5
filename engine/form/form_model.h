// The form of a job or designer document: header, page directory, fonts and the current page. It
// knows no device.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/form/records.h"
#include "engine/form/section_slot.h"

namespace ox {

constexpr std::int16_t kFormMagic = 24364;
constexpr std::int16_t kFixedFormVersion = 801;
constexpr std::int16_t kVariableFormVersion = 901;  // a page is built from sections

class FormModel {
  public:
    FormHeader header{};
    std::vector<SectionEntry> directory;  // page n is entry n - 1
    std::vector<FontEntry> fontTable;     // a font's id is its index; gaps have an empty face
    std::int32_t currentPage = 1;         // from 1, -1 none

    SectionSlot& section() { return section_; }
    const SectionSlot& section() const { return section_; }

    bool isVariableLength() const { return header.version == kVariableFormVersion; }
    // Paper, drawing area and grid of the current page.
    const PageParameters& page() const {
        return isVariableLength() ? header.page : section().header.page;
    }
    PageParameters& page() { return isVariableLength() ? header.page : section().header.page; }

    // What data fields are: the second generation of objects came with version 701.
    RecordKind dataFieldKind() const { return header.version >= 701 ? DATA2 : DATA; }

    const FontEntry* font(std::int32_t id) const;  // null when the form has no such font
    // A text whose font is missing is drawn with the first one.
    const FontEntry* fontOfText(std::int32_t id) const {
        const FontEntry* const own = font(id);
        return own ? own : font(0);
    }

    // Switches that the file keeps inverted; a form before version 701 has both on.
    bool barcodeSwitch() const { return (header.optionFlags & 1) == 0; }
    bool sizeBasedFontWidth() const { return (header.optionFlags & 2) == 0; }
    void setBarcodeSwitch(bool on);
    void setSizeBasedFontWidth(bool on);

  private:
    SectionSlot section_;
};

}  // namespace ox
