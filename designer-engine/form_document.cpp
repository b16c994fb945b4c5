#include "designer-engine/form_document.h"

#include <cstddef>
#include <cstring>

#include "engine/form/field_names.h"
#include "engine/form/field_values.h"
#include "engine/job/job_table.h"
#include "engine/objects/screen_pictures.h"
#include "engine/output/context.h"
#include "engine/paint/paint_memory.h"
#include "platform/files.h"

namespace ox {

namespace {

// The table of handles keeps contexts: that of a document has the document with it.
struct DocumentContext final : OutputContext {
    FormDocument document{*this};
};

}  // namespace

void DesignerState::resetUndo() {
    selectionCount = 0;
    selectedKind = 0;
    selectedIndex = 0;
    undo.clear();
    undo.newField.clear();
}

FormDocument::FormDocument(OutputContext& owner)
    : context(owner), form(owner.form), values(*owner.fieldValues), view(owner.view) {
    form.header.magic = kFormMagic;
    form.header.version = kFixedFormVersion;
    context.screenPictures = std::make_shared<ScreenPictures>(ScreenPictures::Source::kFiles);
    addFirstPage();
}

void FormDocument::clear() {
    openedAs.clear();
    if (!pages.workFilePath.empty()) platform::deleteFile(pages.workFilePath);
    pages.workFilePath.clear();
    pages.workFile.reset();
    dropPages();
    pages.usedFonts.clear();
    values.clear();
    dropEffects();
    std::memset(static_cast<void*>(&form.header), 0, offsetof(FormHeader, optionFlags));
    form.header.magic = kFormMagic;
    form.header.version = kFixedFormVersion;
    addFirstPage();
}

void FormDocument::addFirstPage() {
    form.directory.assign(1, SectionEntry{});
    form.header.sectionCount = 1;
    pages.inUse[0] = true;
}

void FormDocument::dropPages() {
    form.section().clear();
    form.directory.clear();
    form.currentPage = 1;
    pages.other.clear();
    pages.inUse = {};
    pages.currentSlot = 0;
    designer.resetUndo();
    designer.polygon = {};
}

void FormDocument::setFieldOrders(const std::vector<std::string>& names) {
    ox::setFieldOrders(form.section(), names);
    designer.undo.clear();  // its records have the old order
}

void FormDocument::dropEffects() {
    clearEffectCache(context);
}

std::int32_t openDocumentHandle() {
    return openJobHandle(std::make_unique<DocumentContext>());
}

std::shared_ptr<FormDocument> findDocument(std::int32_t handle) {
    const auto found = std::dynamic_pointer_cast<DocumentContext>(findContext(handle));
    return found ? std::shared_ptr<FormDocument>(found, &found->document) : nullptr;
}

}  // namespace ox
