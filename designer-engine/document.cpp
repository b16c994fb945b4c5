#include "designer-engine/document.h"

#include <cstddef>
#include <cstring>

#include "engine/form/field_values.h"
#include "engine/objects/screen_pictures.h"
#include "engine/paint/fill.h"
#include "platform/files.h"

namespace ox {

void DesignerState::resetUndo() {
    selectionCount = 0;
    selectedKind = 0;
    selectedIndex = 0;
    undo.clear();
}

Document::Document() {
    form.header.magic = kFormMagic;
    form.header.version = kFixedFormVersion;
    pageEnded = 1;
    screenPictures = std::make_shared<ScreenPictures>();
    addFirstPage();
    createPatternBitmaps(*this);
}

void Document::clear() {
    if (!pages.workFilePath.empty()) platform::deleteFile(pages.workFilePath);
    pages.workFilePath.clear();
    dropPages();
    pages.usedFonts.clear();
    fieldValues->clear();
    effectCache.reset();
    std::memset(static_cast<void*>(&form.header), 0, offsetof(FormHeader, optionFlags));
    form.header.magic = kFormMagic;
    form.header.version = kFixedFormVersion;
    addFirstPage();
}

void Document::addFirstPage() {
    form.directory.assign(1, SectionEntry{});
    form.header.sectionCount = 1;
    pages.inUse[0] = true;
}

void Document::dropPages() {
    form.section().clear();
    form.directory.clear();
    form.currentPage = 1;
    pages.other.clear();
    pages.inUse = {};
    pages.currentSlot = 0;
    designer.resetUndo();
    designer.polygon = {};
}

}  // namespace ox
