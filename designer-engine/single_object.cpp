/*
 * Creates, replaces or changes one object of the current page as a single step of undo. Each
 * operation opens a PageEdit, checks that the step fits, alters the records and ends with finish;
 * a return before that leaves the edit unfinished, and it takes itself back. Replacing also
 * carries a new field name into the formulas that use the old one, which can move those fields to
 * other records, so their places in the drawing order or in groups are updated too. The undo
 * history's newField links creating and replacing: it holds the name of a field that is still to
 * get its final one.
 */
#include "designer-engine/single_object.h"

#include <algorithm>

#include "designer-engine/call.h"
#include "designer-engine/objects.h"
#include "designer-engine/result_order.h"
#include "engine/form/calculated_fields.h"
#include "engine/form/field_names.h"
#include "engine/form/field_order.h"

namespace ox {
namespace {

// Only fields of these kinds have their names followed in formulas.
bool isOperand(RecordKind kind) {
    return kind == DATA2 || kind == GRID;
}

// What names an object by its first record, the drawing order or its group, follows it.
void follow(PageEdit& edit, SectionSlot& section, ObjectRef from, ObjectRef to) {
    const auto order = section.drawList();
    for (std::size_t i = 0; i < order.size(); ++i)
        if (order[i].obj == from.kind && order[i].nptr == from.index) {
            const auto at = static_cast<std::int32_t>(i);
            // The search ends here, as an object in the drawing order is not a member of a group
            // as well.
            return edit.reorder(EditOperation::kChange, {at}, at, {drawListEntry(to)});
        }
    for (std::int32_t i = 0; i < section.count(GROUP); ++i)
        for (std::size_t member = 0; member < kGroupPiece; ++member) {
            auto* const group = section.record<GroupRecord>(GROUP, i);
            if (!group || group->memberKinds[member] != from.kind ||
                group->memberIndexes[member] != from.index)
                continue;
            // The group is recorded before it is written, so that undo has the old index. The kind
            // needs no change, because the field moves only within its own kind.
            edit.touch(EditOperation::kChange, GROUP, i, 1);
            group->memberIndexes[member] = to.index;
            return;
        }
}

// A field whose formula uses others gets their new names there. False when it gets too long.
bool followNames(PageEdit& edit, SectionSlot& section, const FieldRenames& names,
                 ObjectRef& reader) {
    std::string text = section.text(DATA2, reader.index);
    // A formula that uses none of the names leaves the field and its records untouched.
    if (!renameInFormula(text, names)) return true;
    if (text.size() > kMaxTextLength) return false;
    const ObjectRef old = reader;
    // A copy, since the record is marked unused below and its place may be taken by the new text.
    const Data2Record head = *section.record<Data2Record>(DATA2, old.index);
    const std::int32_t end = old.index + section.recordRun(DATA2, old.index);
    // The old records must be noted for undo before they are freed, and freed before the new ones
    // are placed so that their room can be used again.
    edit.touchWhole(EditOperation::kDelete, old);
    for (std::int32_t i = old.index; i < end; ++i) section.place<Data2Record>(DATA2, i)->valid = 0;
    reader = place(edit, section, textObject(DATA2, head, text), head.group == 1);
    if (reader.index != old.index) follow(edit, section, old, reader);
    return true;
}

// The same for all fields but one.
bool othersFollowNames(PageEdit& edit, SectionSlot& section, const FieldRenames& names,
                       ObjectRef field) {
    edit.touchFollowers();
    // The count is taken before the loop, so fields that move to records added at the end are not
    // visited again.
    for (std::int32_t i = 0, count = section.count(DATA2); i < count; ++i) {
        ObjectRef reader{DATA2, i};
        const bool isItself = field.kind == DATA2 && field.index == i;
        if (!isItself && isFieldHead(section, DATA2, i) &&
            !followNames(edit, section, names, reader))
            return false;
    }
    return true;
}

}  // namespace

std::int32_t createObject(FormDocument& document, const NewObject& object) {
    SectionSlot& section = document.form.section();
    PageEdit edit(document);
    // One more than the object's own elements, for its entry in the drawing order. Nothing has
    // been placed yet when this refuses.
    if (!edit.fits(object.elements() + 1)) return kRefused;
    const ObjectRef created = place(edit, section, object, false);
    // The entry goes to the end of the drawing order, which puts the new object in front.
    edit.reorder(EditOperation::kNew, {}, section.drawListUsed, {drawListEntry(created)});
    if (isOperand(created.kind)) {
        const bool isNew = document.designer.namesFieldsLater;
        std::string& newField = document.designer.undo.newField;
        // replaceSelected compares with this name to tell the first naming of a field from a later
        // renaming.
        newField = isNew ? section.fieldName(created.kind, created.index) : "";
        if (isNew) orderResults(edit, section, {newField});
    }
    selectOnly(document, created);
    edit.finish(true);
    return kDone;
}

std::int32_t replaceSelected(FormDocument& document, const NewObject& object) {
    SectionSlot& section = document.form.section();
    DesignerState& designer = document.designer;
    const ObjectRef old{static_cast<RecordKind>(designer.selectedKind), designer.selectedIndex};
    const auto order = section.drawList();
    const auto entry = std::ranges::find_if(order, [&](const DrawListEntry& candidate) {
        return candidate.obj == old.kind && candidate.nptr == old.index;
    });
    if (entry == order.end()) return kRefused;
    const auto at = static_cast<std::int32_t>(entry - order.begin());
    // Name and expression are copied out now, because the old records are freed before they are
    // compared.
    const std::string name(section.fieldName(old.kind, old.index));
    const auto expression = [&](std::int32_t field) {
        return std::string(expressionOf(section.text(DATA2, field)));
    };
    const std::string expressionBefore = old.kind == DATA2 ? expression(old.index) : "";
    const std::int32_t number = fieldOrder(section, old.kind, old.index);

    PageEdit edit(document);
    edit.touchWhole(EditOperation::kDelete, old);
    if (!edit.fits(object.elements() + 2)) return BLY_NO_UNDO;
    // Only after the check for room, and before placing, so that the new object can use the freed
    // records.
    edit.freeTouched();
    ObjectRef created = place(edit, section, object, false);
    edit.reorder(EditOperation::kChange, {at}, at, {drawListEntry(created)});
    const bool keepsFormula = old.kind == DATA2 && expression(created.index) == expressionBefore;
    const auto orderResult = [&](const std::string& before, const std::string& nameBefore) {
        // Callers who give a field another number want that one.
        if (old.kind == DATA2 && fieldOrder(section, DATA2, created.index) == number)
            orderResults(edit, section, {std::string(section.fieldName(DATA2, created.index))},
                         before, nameBefore);
    };
    const bool isNew = name == designer.undo.newField;
    // While another field of the kind still has the old name, formulas go on meaning that one and
    // are left alone.
    if (isOperand(old.kind) && !findFieldHead(section, old.kind, name)) {
        FieldRenames names;
        if (!isNew) {
            names.emplace(name, section.fieldName(created.kind, created.index));
            const TakenNames others(section);
            // Names still in use stand for themselves, and emplace does not overwrite the first
            // entry: renaming A to B beside a field C gives A to B and C to C.
            for (const std::string& other : others.all()) names.emplace(other, other);
        }
        // A running total goes on adding to itself.
        if (keepsFormula && !followNames(edit, section, names, created)) return kRefused;
        // Before the others follow, only formulas that waited for the name have it.
        if (keepsFormula && !expressionBefore.empty())
            orderResult(expression(created.index), isNew ? "" : name);
        if (!isNew && !othersFollowNames(edit, section, names, created)) return kRefused;
        if (!edit.fits()) return BLY_NO_UNDO;
    }
    if (!keepsFormula) orderResult(expressionBefore, {});
    if (isOperand(old.kind) && !isNew) designer.undo.newField.clear();
    selectOnly(document, created);
    edit.finish(true);
    return kDone;
}

std::int32_t changeSelected(FormDocument& document, bool moveOnly,
                            const std::function<void()>& change) {
    const DesignerState& designer = document.designer;
    const ObjectRef object{static_cast<RecordKind>(designer.selectedKind), designer.selectedIndex};
    SectionSlot& section = document.form.section();
    const auto place = [&] {
        Box box;
        visitObject(section, object.kind, object.index,
                    [&](const auto& record) { box = boxOf(record); });
        return box;
    };
    // The pointer is used again after the change, so the change has to alter the record in place
    // and must not move it.
    const auto* record = section.record<RecordHead>(object.kind, object.index);
    if (!record) return kRefused;
    const Box before = place();
    PageEdit edit(document);
    // Has to come before the change, or undo would record the new state as the old one.
    edit.touchWhole(EditOperation::kChange, object);
    if (!edit.fits()) return BLY_NO_UNDO;
    change();
    // A field of a group can be selected by its name. It stays where its group has it; the
    // unfinished edit takes itself back.
    if (record->group == 1 && place() != before) return kRefused;
    if (moveOnly) edit.keepEffects();
    edit.finish(true);
    return kDone;
}

}  // namespace ox
