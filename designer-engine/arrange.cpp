/*
 * Changes the draw order, grouping and lock state of the selected objects in the form's section,
 * and deletes them. Deleting, ordering and grouping begin with the selected objects and their
 * places in the draw list, and refuse a selection that does not suit. They then work through a
 * PageEdit, which touches records, checks for room, reorders the draw list and ends with finish.
 * Locking writes straight into the records without a PageEdit.
 */
#include "designer-engine/arrange.h"

#include <algorithm>
#include <vector>

#include "designer-engine/call.h"
#include "designer-engine/new_object.h"
#include "designer-engine/page_edit.h"
#include "designer-engine/selection.h"
#include "engine/form/section_check.h"

namespace ox {
namespace {

std::vector<std::int32_t> placesOf(const std::vector<PlacedObject>& objects) {
    std::vector<std::int32_t> places;
    places.reserve(objects.size());
    for (const PlacedObject& object : objects) places.push_back(object.place);
    return places;
}

// Takes the selected entries out of the draw list and puts them back as one block. There is no
// record switch here, so a move that does not fit is always refused with BLY_NO_UNDO.
std::int32_t moveInOrder(FormDocument& document, EditOperation operation) {
    const SectionSlot& section = document.form.section();
    const std::vector<PlacedObject> selected = selectedObjects(section);
    if (selected.empty()) return kRefused;
    PageEdit edit(document);
    if (!edit.fits(static_cast<std::int64_t>(selected.size()))) return BLY_NO_UNDO;
    const auto order = section.drawList();
    std::vector<DrawListEntry> moved;
    moved.reserve(selected.size());
    for (const PlacedObject& object : selected) moved.push_back(order[object.place]);
    // The target place counts only the entries that stay. With 5 entries and 2 selected, rest is
    // 3, so the block starts at place 3 behind the others; to the back it starts at 0.
    const auto rest = static_cast<std::int32_t>(order.size() - moved.size());
    edit.reorder(operation, placesOf(selected), operation == EditOperation::kToFront ? rest : 0,
                 std::move(moved));
    edit.keepEffects();
    edit.finish(true);
    return kDone;
}

// Groups one within the other; 0 for other objects.
std::int32_t nestingOf(const SectionSlot& section, ObjectRef object) {
    // A group of plain objects gives 1, a group holding that group gives 2.
    if (object.kind != GROUP) return 0;
    std::int32_t deepest = 0;
    for (const ObjectRef& member : section.members(object.index))
        deepest = std::max(deepest, nestingOf(section, member));
    return deepest + 1;
}

}  // namespace

std::int32_t deleteSelection(FormDocument& document, bool record) {
    SectionSlot& section = document.form.section();
    const std::vector<PlacedObject> selected = selectedObjects(section);
    if (selected.empty()) return kRefused;
    PageEdit edit(document);
    for (const PlacedObject& object : selected)
        edit.touchWhole(EditOperation::kDelete, object.object);
    // Must come before freeTouched, so that a refusal leaves the records in place. Without record
    // the room does not matter.
    if (record && !edit.fits(static_cast<std::int64_t>(selected.size()))) return BLY_NO_UNDO;
    edit.freeTouched();
    edit.reorder(EditOperation::kDelete, placesOf(selected), 0, {});
    edit.finish(record);
    forgetSelection(document);
    return kDone;
}

std::int32_t bringToFront(FormDocument& document) {
    return moveInOrder(document, EditOperation::kToFront);
}

std::int32_t sendToBack(FormDocument& document) {
    return moveInOrder(document, EditOperation::kToBack);
}

// Needs at least two objects and a box that is not empty. The new group adds one level, so a
// member already at kMaxGroupNesting is refused.
std::int32_t groupSelection(FormDocument& document, bool record) {
    SectionSlot& section = document.form.section();
    const std::vector<PlacedObject> selected = selectedObjects(section);
    const SelectionBox box = selectionBox(section);
    if (selected.size() < 2 || box.empty()) return kRefused;
    // A deeper group would lose its members when the form is read again.
    for (const PlacedObject& member : selected)
        if (nestingOf(section, member.object) >= kMaxGroupNesting) return kRefused;

    const auto members = static_cast<std::int32_t>(selected.size());
    // Rounds up, since one record holds kGroupPiece members: if that were 10, 11 members would
    // take 2 records.
    const std::int32_t records = (members + kGroupPiece - 1) / kGroupPiece;
    PageEdit edit(document);
    for (const PlacedObject& member : selected)
        edit.touch(EditOperation::kGroup, member.object.kind, member.object.index, 1);
    if (record && !edit.fits(records + members + 1)) return BLY_NO_UNDO;

    // The member only notes that it is in a group, not in which one; the group's records hold the
    // list.
    for (const PlacedObject& member : selected)
        section.record<RecordHead>(member.object.kind, member.object.index)->group = 1;
    const std::int32_t group = edit.allocate(GROUP, records);
    auto& head = *section.record<GroupRecord>(GROUP, group);
    head.num = members;
    head.sx = box.x;
    head.sy = box.y;
    head.width = box.width;
    head.height = box.height;
    for (std::int32_t i = 0; i < members; ++i) {
        // The group's records follow one another from its index. With pieces of 10, member 12
        // would go to slot 2 of the second record. The count and the box stand in the first record
        // only.
        auto& piece = *section.record<GroupRecord>(GROUP, group + i / kGroupPiece);
        piece.memberKinds[i % kGroupPiece] = static_cast<std::int16_t>(selected[i].object.kind);
        piece.memberIndexes[i % kGroupPiece] = selected[i].object.index;
    }
    // The members' entries give way to a single one for the group. With 7 entries and 3 members it
    // goes in at place 4, behind all that remain.
    edit.reorder(EditOperation::kGroup, placesOf(selected), section.drawListUsed - members,
                 {drawListEntry({GROUP, group})});
    edit.finish(record);
    unselectAll(document);
    selectOnly(document, {GROUP, group});
    return kDone;
}

std::int32_t ungroupSelection(FormDocument& document, bool record) {
    SectionSlot& section = document.form.section();
    const std::vector<PlacedObject> selected = selectedObjects(section);
    if (selected.size() != 1 || selected[0].object.kind != GROUP) return kRefused;
    const PlacedObject group = selected[0];
    // Read before the group's records are freed, because the member list is stored in them.
    const std::vector<ObjectRef> members = section.members(group.object.index);

    PageEdit edit(document);
    // A group with many members spans several records, so the whole run is touched.
    edit.touch(EditOperation::kDelete, GROUP, group.object.index,
               section.recordRun(GROUP, group.object.index));
    edit.freeTouched();
    std::vector<DrawListEntry> entries;
    entries.reserve(members.size());
    for (const ObjectRef& member : members) {
        edit.touch(EditOperation::kUngroup, member.kind, member.index, 1);
        entries.push_back(drawListEntry(member));
    }
    if (record && !edit.fits(static_cast<std::int64_t>(members.size()) + 1)) return BLY_NO_UNDO;

    unselectAll(document);
    for (const ObjectRef& member : members) {
        section.record<RecordHead>(member.kind, member.index)->group = 0;
        addToSelection(document, member);
    }
    // One entry goes and the members' entries come in at the end: with 5 entries and a group of 3,
    // they start at place 4 and the list grows to 7.
    edit.reorder(EditOperation::kUngroup, {group.place}, section.drawListUsed - 1,
                 std::move(entries));
    edit.finish(record);
    return kDone;
}

void lockAll(FormDocument& document) {
    visitEveryRecord(document.form.section(), [](auto& record) { record.lock = 1; });
    unselectAll(document);
}

// The selection marks decide what is locked, so they may be cleared only after the visit.
void lockSelection(FormDocument& document) {
    visitEveryRecord(document.form.section(), [](auto& record) {
        if (record.select == 1) record.lock = 1;
    });
    unselectAll(document);
}

// Unlike the two locking calls, this leaves the selection as it is.
void unlockAll(FormDocument& document) {
    visitEveryRecord(document.form.section(), [](auto& record) { record.lock = 0; });
}

}  // namespace ox
