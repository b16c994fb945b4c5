/*
 * Changes the records and the drawing order of a page as one step that can be reversed. PageEdit
 * collects images of records before they change, and finish() adds the images after the change and
 * hands the step to the undo history. Until then the destructor puts the page back from the same
 * step. undo() and redo() replay the order changes and the images, then select what the step
 * touched. Images carry no places of their own: they lie one after another in the order of the
 * runs, so both must be read together.
 */
#include "designer-engine/page_edit.h"

#include <algorithm>
#include <cstring>
#include <ranges>
#include <utility>

#include "designer-engine/call.h"
#include "designer-engine/objects.h"
#include "designer-engine/selection.h"
#include "engine/form/section_check.h"
#include "engine/paint/paint_memory.h"

namespace ox {
namespace {

std::size_t imageSize(const UndoStep::Run& run) {
    return std::size_t(run.count) * recordSizeOfKind(run.kind);
}

std::byte* recordsOf(SectionSlot& section, const UndoStep::Run& run) {
    return section.bytes(run.kind).data() + std::size_t(run.first) * recordSizeOfKind(run.kind);
}

// Both need no memory, so that a failed edit can always be taken back.
void restoreBefore(SectionSlot& section, const UndoStep& step) {
    // Runs are written back last to first. Where a record was touched twice, the older image is
    // written later and wins, which is the state before the whole step.
    std::size_t end = 0;
    for (const UndoStep::Run& run : step.runs) end += imageSize(run);
    for (std::size_t i = step.runs.size(); i-- > 0;) {
        end -= imageSize(step.runs[i]);
        std::memcpy(recordsOf(section, step.runs[i]), step.before.data() + end,
                    imageSize(step.runs[i]));
    }
}

// The list must already have room for the order. Places behind it are cleared, so no old entries
// stay there.
void storeOrder(SectionSlot& section, const std::vector<DrawListEntry>& order) {
    const auto places = section.records<DRAW_LIST>();
    std::ranges::copy(order, places.begin());
    std::fill(places.begin() + static_cast<std::ptrdiff_t>(order.size()), places.end(),
              DrawListEntry{});
    section.drawListUsed = static_cast<std::int32_t>(order.size());
}

std::vector<DrawListEntry> orderOf(const SectionSlot& section) {
    const auto order = section.drawList();
    return {order.begin(), order.end()};
}

// The places in removedAt must ascend, since one cursor walks through them, and insertedAt counts
// in what is left. From A B C D, removing places 1 and 3 leaves A C, and inserting X at 1 gives A
// X C.
std::vector<DrawListEntry> changed(const std::vector<DrawListEntry>& order,
                                   const OrderChange& change) {
    std::vector<DrawListEntry> result;
    result.reserve(order.size() + change.inserted.size());
    std::size_t removed = 0;
    for (std::size_t i = 0; i < order.size(); ++i) {
        if (removed < change.removedAt.size() && std::size_t(change.removedAt[removed]) == i)
            ++removed;
        else
            result.push_back(order[i]);
    }
    const auto at = std::min<std::size_t>(change.insertedAt, result.size());
    result.insert(result.begin() + static_cast<std::ptrdiff_t>(at), change.inserted.begin(),
                  change.inserted.end());
    return result;
}

// The reverse of changed(). A X C first loses its block and becomes A C. Then B goes back when one
// entry stands in the result and D when three do, which gives A B C D. Each removed entry thus
// returns to the place it had in the full list.
std::vector<DrawListEntry> changedBack(std::vector<DrawListEntry> order,
                                       const OrderChange& change) {
    const auto block = order.begin() + change.insertedAt;
    order.erase(block, block + static_cast<std::ptrdiff_t>(change.inserted.size()));
    std::vector<DrawListEntry> result;
    result.reserve(order.size() + change.removed.size());
    auto kept = order.begin();
    for (std::size_t i = 0; i < change.removedAt.size(); ++i) {
        while (result.size() < std::size_t(change.removedAt[i]) && kept != order.end())
            result.push_back(*kept++);
        result.push_back(change.removed[i]);
    }
    result.insert(result.end(), kept, order.end());
    return result;
}

void setOrder(SectionSlot& section, const std::vector<DrawListEntry>& order) {
    const auto size = static_cast<std::int32_t>(order.size());
    // The list only grows here, so an older, longer order still fits when takeBack() stores it
    // without asking for memory.
    if (size > section.count(DRAW_LIST)) section.resize(DRAW_LIST, size);
    storeOrder(section, order);
}

void dropEffects(FormDocument& document, const UndoStep& step) {
    for (const UndoStep::Run& run : step.runs)
        for (std::int32_t i = 0; i < run.count; ++i)
            removeEffectCacheEntries(document.context, run.kind, run.first + i);
}

// After a step was replayed: of what it touched, the objects on the page are the selection.
template <class Runs>
std::int32_t selectReplayed(FormDocument& document, const UndoStep& step, const Runs& replayed) {
    SectionSlot& section = document.form.section();
    for (const UndoStep::Run& run : replayed) {
        // A follower with new records may have those that the selected object had.
        const bool isNewOrGone = run.operation != static_cast<std::int16_t>(EditOperation::kChange);
        if (run.follows && !isNewOrGone) continue;
        withEditedKind(run.kind, [&](auto type) {
            auto* record = section.place<typename decltype(type)::type>(run.kind, run.first);
            // The length test picks the first record of an object, as continuation records hold 0.
            // Members of groups are left out, since the group itself is selected. New or deleted
            // followers get their mark cleared, because an image may bring back an old one.
            for (std::int32_t i = 0; i < run.count; ++i, ++record)
                record->select = !run.follows && record->valid == 1 && record->group == 0 &&
                                 contentLength(*record) != 0;
        });
    }
    countSelection(document);
    dropEffects(document, step);
    return document.designer.selectionCount;
}

}  // namespace

PageEdit::PageEdit(FormDocument& document)
    : document_(document), section_(document.form.section()) {
    // Taken at the start, because a caller such as pasteText sets another newField before
    // finish().
    step_.newField = document.designer.undo.newField;
}

PageEdit::~PageEdit() {
    if (!finished_) takeBack();
}

void PageEdit::takeBack() noexcept {
    restoreBefore(section_, step_);
    if (reordered_) storeOrder(section_, oldOrder_);
}

// Must run before the records change, since it copies them as they are now. Touching the same
// records again is allowed and adds a second image.
void PageEdit::touch(EditOperation operation, std::int32_t kind, std::int32_t first,
                     std::int32_t count) {
    const UndoStep::Run run{static_cast<std::int16_t>(operation), static_cast<std::int16_t>(kind),
                            first, count, follows_};
    const std::byte* records = recordsOf(section_, run);
    step_.before.insert(step_.before.end(), records, records + imageSize(run));
    step_.runs.push_back(run);
    step_.elements += count;
}

void PageEdit::touchWhole(EditOperation operation, ObjectRef object) {
    const std::int32_t run = section_.recordRun(object.kind, object.index);
    // A member without records, or of a kind that is not edited, is passed over, and the rest of
    // the group is still touched.
    if (!isEdited(object.kind) || run == 0) return;
    touch(operation, object.kind, object.index, run);
    if (object.kind == GROUP)
        for (const ObjectRef& member : section_.members(object.index))
            touchWhole(operation, member);
}

void PageEdit::freeTouched() {
    // Works from the runs, so what is to be freed has to be touched first. The content stays in
    // place; just the mark of use goes.
    for (const UndoStep::Run& run : step_.runs)
        for (std::int32_t i = 0; i < run.count; ++i)
            section_.place<RecordHead>(run.kind, run.first + i)->valid = 0;
}

bool PageEdit::fits(std::int64_t more) const {
    // When the designer does not record undo, there is no limit to keep.
    return !document_.designer.recordsUndo ||
           step_.elements + more <= document_.designer.undo.capacity();
}

std::int32_t PageEdit::allocate(RecordKind kind, std::int32_t count) {
    const auto isFree = [&](std::int32_t index) {
        return !section_.record<RecordHead>(kind, index);
    };
    const std::int32_t end = section_.count(kind);
    // The cursor of each kind only moves forward, so placing many objects does not search the full
    // part again. Records freed below it later are not found by this edit.
    std::int32_t& firstFree = firstFree_[kind];
    while (firstFree < end && !isFree(firstFree)) ++firstFree;
    std::int32_t start = firstFree;
    // A used record moves the start behind itself. With records 0 and 2 in use and a count of 3,
    // the start goes from 1 to 3, and the loop ends after 3, 4 and 5 proved free.
    for (std::int32_t i = start; i < end && i - start < count; ++i)
        if (!isFree(i)) start = i + 1;
    // A free tail that is too short is still used: with 5 records, of which 3 and 4 are free, a
    // count of 3 starts at 3 and the array grows to 8. The spare records serve later calls.
    if (start + count > end) section_.resize(kind, end + count);
    // After the growth, so that the records exist, and before the clearing, so that the image
    // holds what stood there.
    touch(EditOperation::kNew, kind, start, count);
    std::memset(recordsOf(section_, step_.runs.back()), 0, imageSize(step_.runs.back()));
    // Marked at once, or the next allocate would hand out the same records.
    for (std::int32_t i = start; i < start + count; ++i)
        section_.place<RecordHead>(kind, i)->valid = 1;
    return start;
}

// The places in removedAt are those of the list as it stands at this call, earlier reorders of the
// same edit included, and they must ascend.
void PageEdit::reorder(EditOperation operation, std::vector<std::int32_t> removedAt,
                       std::int32_t insertedAt, std::vector<DrawListEntry> inserted) {
    std::vector<DrawListEntry> order = orderOf(section_);
    OrderChange change;
    change.operation = static_cast<std::int16_t>(operation);
    change.removed.reserve(removedAt.size());
    for (std::int32_t place : removedAt) change.removed.push_back(order[place]);
    change.removedAt = std::move(removedAt);
    change.insertedAt = insertedAt;
    change.inserted = std::move(inserted);
    const std::vector<DrawListEntry> next = changed(order, change);

    // An entry that moves counts once, not as one removed and one inserted.
    const std::size_t entries =
        change.removed.size() + (change.moves() ? 0 : change.inserted.size());
    step_.order.push_back(std::move(change));
    step_.elements += static_cast<std::int32_t>(entries);
    // Only the first call keeps the old order, since takeBack() returns to the state before the
    // whole edit. The flag is set before setOrder, so a failure to grow the list is covered too.
    if (!reordered_) oldOrder_ = std::move(order);
    reordered_ = true;
    setOrder(section_, next);
}

void PageEdit::finish(bool record) {
    record = record && document_.designer.recordsUndo;
    // Callers' numbers pass the limits of files.
    for (const UndoStep::Run& run : step_.runs)
        limitLengths(run.kind, {recordsOf(section_, run), imageSize(run)});
    if (record) {
        step_.after.reserve(step_.before.size());
        for (const UndoStep::Run& run : step_.runs) {
            const std::byte* records = recordsOf(section_, run);
            step_.after.insert(step_.after.end(), records, records + imageSize(run));
        }
    }
    // Has to come before the step is moved into the history, as it reads the runs.
    if (!keepsEffects_) dropEffects(document_, step_);
    UndoHistory& history = document_.designer.undo;
    if (record)
        history.add(std::move(step_));
    else
        history.clear();
    finished_ = true;
}

DrawListEntry drawListEntry(ObjectRef object) {
    return {1, static_cast<std::int16_t>(object.kind), 0, 0, 0, object.index};
}

std::int32_t undo(FormDocument& document) {
    UndoHistory& history = document.designer.undo;
    const UndoStep* step = history.last();
    if (!step) return kRefused;
    SectionSlot& section = document.form.section();
    std::vector<DrawListEntry> order = orderOf(section);
    // Newest change first, since the places of each change refer to the list that the one before
    // it left.
    for (std::size_t i = step->order.size(); i-- > 0;)
        order = changedBack(std::move(order), step->order[i]);
    // Growing the list may need memory, so it comes before any record is overwritten.
    setOrder(section, order);
    restoreBefore(section, *step);
    history.tookBack();
    // Clears the marks that the images brought back as well as the present ones; selectReplayed
    // then sets marks just within the runs of the step.
    unselectAll(document);
    return selectReplayed(document, *step, std::views::reverse(step->runs));
}

std::int32_t redo(FormDocument& document) {
    UndoHistory& history = document.designer.undo;
    const UndoStep* step = history.next();
    if (!step) return kRefused;
    SectionSlot& section = document.form.section();
    std::vector<DrawListEntry> order = orderOf(section);
    for (const OrderChange& change : step->order) order = changed(order, change);
    setOrder(section, order);
    // The images are read in the order in which finish() wrote them. Undo does not shrink arrays,
    // so the records of a kNew run are still there to be filled.
    const std::byte* image = step->after.data();
    for (const UndoStep::Run& run : step->runs) {
        std::memcpy(recordsOf(section, run), image, imageSize(run));
        image += imageSize(run);
    }
    history.didAgain();
    unselectAll(document);
    return selectReplayed(document, *step, step->runs);
}

}  // namespace ox
