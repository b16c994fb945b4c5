/*
 * Keeps at most two pages of a form in memory, the current one in form.section() and another in
 * pages.other, and the rest in the work file. A directory entry of length 0 stands for a page in
 * memory and has the slot number, 0 or 1, as its offset; otherwise offset and length tell where
 * the page lies after dataStart. Turning to a stored page frees a slot, reads the page into it and
 * makes it current. Inserting, copying, moving and deleting build on that step and then edit the
 * directory.
 */
#include "designer-engine/document_pages.h"

#include <algorithm>
#include <iterator>
#include <limits>
#include <optional>
#include <utility>

#include "designer-engine/document_view.h"
#include "designer-engine/form_fonts.h"
#include "designer-engine/section_compact.h"
#include "engine/form/form_file_source.h"
#include "engine/form/form_reader.h"
#include "engine/form/section_writer.h"
#include "platform/message_box.h"

namespace ox {
namespace {

std::int32_t pageCount(const FormDocument& document) {
    return static_cast<std::int32_t>(document.form.directory.size());
}

bool hasPage(const FormDocument& document, std::int32_t page) {
    return page >= 1 && page <= pageCount(document);
}

// form.section() belongs to currentSlot, so a change of slot exchanges it with pages.other. The
// undo steps are about the page that was current and are reset.
void makeCurrent(FormDocument& document, std::int32_t page, std::int32_t slot) {
    PageStore& pages = document.pages;
    if (slot != pages.currentSlot) std::swap(document.form.section(), pages.other);
    pages.currentSlot = slot;
    pages.inUse[slot] = true;
    document.form.currentPage = page;
    document.designer.resetUndo();
}

// Entry and slot change only after the write has worked, so on failure the page is still found in
// memory. The end of the new place is checked in 64 bits because an entry has only 32 for the
// offset.
bool evictSlot(FormDocument& document, SectionEntry& entry, std::int32_t slot) {
    prepareToStore(document, slot);
    const FormModel& form = document.form;
    const std::vector<std::byte> stored =
        storedSection(document.slot(slot), document.storedVersion());
    const std::int64_t place = findWorkFileGap(form.directory, stored.size());
    if (place + static_cast<std::int64_t>(stored.size()) > std::numeric_limits<std::int32_t>::max())
        return false;
    FormFileSource* const work = openWorkFile(document);
    if (!work || !work->write(form.header.dataStart + place, stored)) return false;
    entry.offset = static_cast<std::int32_t>(place);
    entry.length = static_cast<std::int32_t>(stored.size());
    document.slot(slot).clear();
    document.pages.inUse[slot] = false;
    return true;
}

// A free slot, after storing the page that is not current if need be.
std::optional<std::int32_t> freeSlot(FormDocument& document) {
    for (std::int32_t slot : {0, 1})
        if (!document.pages.inUse[slot]) return slot;
    const std::int32_t slot = 1 - document.pages.currentSlot;
    auto& directory = document.form.directory;
    const auto entry = std::ranges::find_if(directory, [&](const SectionEntry& candidate) {
        return candidate.length == 0 && candidate.offset == slot;
    });
    if (entry == directory.end() || !evictSlot(document, *entry, slot)) return std::nullopt;
    return slot;
}

// As changePage, for a part of a longer way.
std::int32_t loadPage(FormDocument& document, std::int32_t page) {
    if (!hasPage(document, page)) return -1;
    FormModel& form = document.form;
    if (page == form.currentPage) return 0;
    SectionEntry& entry = form.directory[page - 1];
    if (entry.length == 0) {
        makeCurrent(document, page, entry.offset);
        return 1;
    }
    const auto slot = freeSlot(document);
    if (!slot) return -2;
    FormFileSource* const work = openWorkFile(document);
    const std::int64_t position = std::int64_t{form.header.dataStart} + entry.offset;
    if (!work || readSection(*work, document.storedVersion(), position, entry.length,
                             document.slot(*slot)) != SectionError::kNone)
        return -3;
    // From here on the page is in memory alone: with length 0 its old place counts as a gap that
    // the next stored page may overwrite. After a failed read the entry still points to that
    // place.
    entry.offset = *slot;
    entry.length = 0;
    makeCurrent(document, page, *slot);
    return 0;
}

std::int32_t turned(FormDocument& document, std::int32_t result) {
    pageTurned(document);
    return result;
}

// The undo steps go with the old record numbers, the selected object is followed.
bool compactCurrentSection(FormDocument& document, Orphans orphans) {
    DesignerState& designer = document.designer;
    ObjectRef selected{static_cast<RecordKind>(designer.selectedKind), designer.selectedIndex};
    if (!compactSection(document.form.section(), orphans, &selected)) return false;
    designer.undo.clear();
    designer.selectedKind = selected.kind;
    designer.selectedIndex = selected.index;
    return true;
}

}  // namespace

FormFileSource* openWorkFile(FormDocument& document) {
    PageStore& pages = document.pages;
    if (!pages.workFile)
        pages.workFile =
            std::make_shared<FormFileSource>(pages.workFilePath, platform::FileMode::OpenAlways);
    // A file that failed to open is not kept, so the next call tries again.
    if (!*pages.workFile) pages.workFile.reset();
    return pages.workFile.get();
}

void prepareToStore(FormDocument& document, std::int32_t slot) {
    if (!document.pages.inUse[slot]) return;
    if (slot == document.pages.currentSlot)
        compactCurrentSection(document, Orphans::kDrop);
    else
        compactSection(document.slot(slot), Orphans::kDrop);
    // This follows the compaction, so that dropped records do not add their fonts.
    addUsedFonts(document, document.slot(slot));
}

// Takes the first gap that is large enough, else the end, counted from dataStart. With pages at 0
// to 100 and 150 to 200, size 40 gives 100 and size 60 gives 200. Entries of length 0 must be left
// out, since their offset is a slot number.
std::int64_t findWorkFileGap(const std::vector<SectionEntry>& directory, std::int64_t size) {
    std::vector<SectionEntry> stored;
    std::ranges::copy_if(directory, std::back_inserter(stored),
                         [](const SectionEntry& entry) { return entry.length > 0; });
    std::ranges::stable_sort(stored, {}, &SectionEntry::offset);
    std::int64_t end = 0;
    for (const SectionEntry& entry : stored) {
        if (entry.offset - end >= size) return end;
        end = std::max(end, std::int64_t{entry.offset} + entry.length);
    }
    return end;
}

std::int32_t changePage(FormDocument& document, std::int32_t page) {
    // This is compared before loading, which changes currentPage. A result of -2 or -3 is passed
    // on through turned as well; the other page may have been stored by then.
    const bool turns = page != document.form.currentPage;
    const std::int32_t result = loadPage(document, page);
    return turns && result != -1 ? turned(document, result) : result;
}

std::int32_t deletePage(FormDocument& document, std::int32_t page) {
    if (!hasPage(document, page) || pageCount(document) == 1) return -1;
    FormModel& form = document.form;
    // First the page that will be current: one that cannot be loaded costs nothing then.
    if (loadPage(document, page < pageCount(document) ? page + 1 : page - 1) < 0)
        return turned(document, -2);
    // The entry is read only now, since the loading may have moved this page to the work file. In
    // that case no slot is freed, and its place becomes a gap once the entry is gone.
    const SectionEntry entry = form.directory[page - 1];
    if (entry.length == 0) {
        document.slot(entry.offset).clear();
        document.pages.inUse[entry.offset] = false;
    }
    form.directory.erase(form.directory.begin() + page - 1);
    form.header.sectionCount = pageCount(document);
    // Deleting page 2 of 4 has loaded page 3, which is now 2; deleting page 4 has loaded page 3,
    // which keeps its number.
    form.currentPage = std::min(page, pageCount(document));
    return turned(document, form.currentPage);
}

std::int32_t insertPage(FormDocument& document, std::int32_t page) {
    if (page < 2 || page > pageCount(document) + 1 || pageCount(document) >= kMaxSections)
        return -1;
    if (loadPage(document, page - 1) < 0) return -1;
    FormModel& form = document.form;
    // This has to be a copy, because makeCurrent swaps another section into this place.
    const SectionHeader settings = form.section().header;
    const auto slot = freeSlot(document);
    if (!slot) return turned(document, -2);
    SectionEntry entry{};
    entry.offset = *slot;
    form.directory.insert(form.directory.begin() + page - 1, entry);
    form.header.sectionCount = pageCount(document);
    makeCurrent(document, page, *slot);
    form.section().clear();
    form.section().header = settings;
    return turned(document, 0);
}

std::int32_t copyPage(FormDocument& document, std::int32_t page) {
    if (loadPage(document, page) < 0) return -1;
    if (insertPage(document, page + 1) != 0) return turned(document, -2);
    auto& directory = document.form.directory;
    std::ranges::copy(directory[page - 1].pageKey, directory[page].pageKey);
    document.form.section() = document.pages.other;  // the page that was current just before
    return 0;
}

std::int32_t movePage(FormDocument& document, std::int32_t from, std::int32_t to) {
    if (from == to) return turned(document, 0);
    if (!hasPage(document, from) || !hasPage(document, to)) return -1;
    if (loadPage(document, from) < 0) return turned(document, -2);
    // The two pages change places and those between stay: moving 1 to 4 turns abcd into dbca. Only
    // the entries move, each with the slot or place it names.
    std::swap(document.form.directory[from - 1], document.form.directory[to - 1]);
    document.form.currentPage = to;
    return turned(document, 0);
}

std::int32_t compactPage(FormDocument& document) {
    if (compactCurrentSection(document, Orphans::kRefuse)) return 0;
    platform::MessageBox(document.designer.window, "Array Error", "", platform::MB_OK);
    return -1;
}

// Runs work, then puts back the section, its undo steps and the selection, which fit only each
// other. Without a document, work runs all the same.
void keepingPage(std::int32_t handle, const std::function<void()>& work) {
    struct {
        std::int32_t page;
        SectionSlot section;  // its records keep the numbers that the steps know
        UndoHistory undo;
        std::int32_t count, kind, index;
    } kept;
    {
        // This lookup ends before work runs and is repeated afterwards, since the document may be
        // gone by then.
        const auto document = findDocument(handle);
        if (!document) return work();
        const DesignerState& designer = document->designer;
        kept = {document->form.currentPage, document->form.section(), designer.undo,
                designer.selectionCount,    designer.selectedKind,    designer.selectedIndex};
    }
    work();
    const auto document = findDocument(handle);
    // If another page is current now, the kept section would overwrite it, so nothing is put back.
    if (!document || document->form.currentPage != kept.page) return;
    document->form.section() = std::move(kept.section);
    DesignerState& designer = document->designer;
    designer.undo = std::move(kept.undo);
    designer.selectionCount = kept.count;
    designer.selectedKind = kept.kind;
    designer.selectedIndex = kept.index;
}

}  // namespace ox
