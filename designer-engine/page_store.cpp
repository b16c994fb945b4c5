/*
 * Holds up to two pages of a form in memory slots and the others in a work file. The directory
 * tells where a page is: with length 0 its offset is the number of a slot, otherwise offset and
 * length give its place in the work file, counted from dataStart. changePage brings a page into a
 * slot and may first store the other one; inserting, copying, deleting and moving pages all go
 * through it. Changing to another page resets undo, since the steps refer to records of the
 * current page.
 */
#include "designer-engine/page_store.h"

#include <algorithm>
#include <limits>
#include <optional>
#include <vector>

#include "engine/form/form_file.h"
#include "engine/form/form_file_source.h"
#include "engine/form/form_reader.h"

namespace ox {
namespace {

std::int32_t pageCount(const FormModel& form) {
    return static_cast<std::int32_t>(form.directory.size());
}

bool hasPage(const FormModel& form, std::int32_t page) {
    return page >= 1 && page <= pageCount(form);
}

void makeCurrent(FormModel& form, std::int32_t page, std::int32_t slot) {
    form.currentSlot = slot;
    form.currentPage = page;
    form.markUsed(slot);
    form.designer.resetUndo();
}

// The entry is changed and the slot cleared only after the write succeeded, so a failure leaves
// the page in memory. A place whose end does not fit in 32 bits is refused, as the directory could
// not hold it.
bool evictSlot(FormModel& form, SectionEntry& entry, std::int32_t slot) {
    prepareToStore(form, slot);
    const std::vector<std::byte> stored = storedSection(form.slots[slot], form.storedVersion());
    const std::int64_t place = findWorkFileGap(form.directory, stored.size());
    if (place + static_cast<std::int64_t>(stored.size()) > std::numeric_limits<std::int32_t>::max())
        return false;
    FormFileSource work(form.designer.workFilePath, platform::FileMode::OpenAlways);
    if (!work || !work.write(form.header.dataStart + place, stored)) return false;
    entry.offset = static_cast<std::int32_t>(place);
    entry.length = static_cast<std::int32_t>(stored.size());
    form.slots[slot].clear();
    return true;
}

// A free slot, after storing the page used least recently if need be. Never the current one while
// its page is current.
std::optional<std::int32_t> freeSlot(FormModel& form) {
    for (std::int32_t slot : {0, 1})
        if (!form.slots[slot].inUse) return slot;
    // makeCurrent and changePage mark the current page as used, which makes the other slot the
    // older one. With last uses 7 and 9, slot 0 is stored.
    const std::int32_t slot = form.slots[0].lastUse < form.slots[1].lastUse ? 0 : 1;
    const auto entry = std::ranges::find_if(form.directory, [&](const SectionEntry& candidate) {
        return candidate.length == 0 && candidate.offset == slot;
    });
    if (entry == form.directory.end() || !evictSlot(form, *entry, slot)) return std::nullopt;
    return slot;
}

}  // namespace

// First fit between the stored pages, else the end of the last one. With pages at 0 to 100 and 150
// to 200, a size of 50 gets 100 and a size of 60 gets 200. Pages in memory take no room.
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

std::int32_t changePage(FormModel& form, std::int32_t page) {
    if (!hasPage(form, page)) return -1;
    if (page == form.currentPage) {
        form.markUsed(form.currentSlot);
        return 0;
    }
    SectionEntry& entry = form.directory[page - 1];
    // The page is in a slot already, so nothing is read; the result 1 tells this from the other
    // successes.
    if (entry.length == 0) {
        makeCurrent(form, page, entry.offset);
        return 1;
    }
    // May write another page to the work file. The wanted page still has its length in the
    // directory then, so its place there is not taken as a gap.
    const auto slot = freeSlot(form);
    if (!slot) return -2;
    FormFileSource work(form.designer.workFilePath);
    const std::int64_t position = std::int64_t{form.header.dataStart} + entry.offset;
    if (!work ||
        readSection(work, form.storedVersion(), position, form.slots[*slot]) != SectionError::kNone)
        return -3;
    // From here the page lives in the slot, and its place in the work file counts as free.
    entry.offset = *slot;
    entry.length = 0;
    makeCurrent(form, page, *slot);
    return 0;
}

std::int32_t deletePage(FormModel& form, std::int32_t page) {
    if (!hasPage(form, page) || pageCount(form) == 1) return -1;
    // A copy, because the entry is erased before the function is done.
    const SectionEntry entry = form.directory[page - 1];
    if (entry.length == 0) form.slots[entry.offset].clear();
    form.directory.erase(form.directory.begin() + page - 1);
    form.header.sectionCount = pageCount(form);
    // The page behind moves up and is shown; after the last page it is the one before. Of 5 pages,
    // deleting 2 shows the new 2 and deleting 5 shows 4.
    const std::int32_t next = std::min(page, pageCount(form));
    // Without this changePage could find the number unchanged and return early, with the old slot
    // still current.
    form.currentPage = -1;
    return changePage(form, next) < 0 ? -2 : next;
}

std::int32_t insertPage(FormModel& form, std::int32_t page) {
    if (page < 2 || page > pageCount(form) + 1 || pageCount(form) >= kMaxSections) return -1;
    // The page before becomes current, because it gives the new page its header and freeSlot then
    // leaves it in memory. That is also why page 1 cannot be inserted.
    if (changePage(form, page - 1) < 0) return -1;
    const SectionHeader settings = form.section().header;
    const auto slot = freeSlot(form);
    if (!slot) return -2;
    SectionEntry entry{};
    entry.offset = *slot;
    form.directory.insert(form.directory.begin() + page - 1, entry);
    form.header.sectionCount = pageCount(form);
    form.slots[*slot].clear();
    form.slots[*slot].header = settings;
    makeCurrent(form, page, *slot);
    return 0;
}

std::int32_t copyPage(FormModel& form, std::int32_t page) {
    if (changePage(form, page) < 0) return -1;
    // insertPage finds this page current already and takes the other slot for the new one, so the
    // source slot still holds the original when it is copied.
    const std::int32_t source = form.currentSlot;
    if (insertPage(form, page + 1) != 0) return -2;
    std::ranges::copy(form.directory[page - 1].pageKey, form.directory[page].pageKey);
    form.section() = form.slots[source];
    // The copy brought the last use of the source with it, so the new page is marked again.
    form.markUsed(form.currentSlot);
    return 0;
}

std::int32_t movePage(FormModel& form, std::int32_t from, std::int32_t to) {
    if (from == to) return 0;
    if (!hasPage(form, from) || !hasPage(form, to)) return -1;
    // The two pages change places and those between stay: moving 2 to 5 puts the former 5 at 2.
    // Slots need no change, as the entries carry their numbers along.
    std::swap(form.directory[from - 1], form.directory[to - 1]);
    form.currentPage = -1;
    return changePage(form, to) < 0 ? -2 : 0;
}

}  // namespace ox
