// The form of a job or designer document: header, page directory, fonts and two resident pages. A
// runtime job uses slot 0 only. It knows no device; the view of a document lives in OutputContext.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/form/designer_state.h"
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
    std::vector<std::int32_t> usedFonts;  // ids, each once, in order of first use
    std::array<SectionSlot, 2> slots;
    std::int32_t currentSlot = 0;
    std::int32_t currentPage = 1;  // from 1, -1 none
    DesignerState designer;

    // A designer document: an entry of the directory with length 0 is a resident page and its
    // offset the slot; the others lie in the work file, from the header's data start on and in the
    // layout of storedVersion(), whatever version the form was read from.
    std::int16_t storedVersion() const {
        return isVariableLength() ? kVariableFormVersion : kFixedFormVersion;
    }
    void markUsed(std::int32_t slot);  // in use, and later than every other slot
    void clearPages();                 // no page, no directory, no undo; the header stays

    SectionSlot& section() { return slots[currentSlot]; }
    const SectionSlot& section() const { return slots[currentSlot]; }

    bool isVariableLength() const { return header.version == kVariableFormVersion; }
    // Paper, drawing area and grid of the current page.
    const PageParameters& page() const {
        return isVariableLength() ? header.page : section().header.page;
    }
    PageParameters& page() { return isVariableLength() ? header.page : section().header.page; }

    // What data fields are: the second generation of objects came with version 701.
    ObjectKind dataFieldKind() const { return header.version >= 701 ? DATA2 : DATA; }

    const FontEntry* font(std::int32_t id) const;  // null when the form has no such font

    // Switches that the file keeps inverted; a form before version 701 has both on.
    bool barcodeSwitch() const { return (header.optionFlags & 1) == 0; }
    bool sizeBasedFontWidth() const { return (header.optionFlags & 2) == 0; }
    void setBarcodeSwitch(bool on);
    void setSizeBasedFontWidth(bool on);

  private:
    std::uint64_t uses_ = 0;
};

}  // namespace ox
