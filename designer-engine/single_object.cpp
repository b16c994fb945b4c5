#include "designer-engine/single_object.h"

#include <algorithm>

#include "designer-engine/call.h"
#include "designer-engine/objects.h"

namespace ox {

std::int32_t createObject(FormDocument& document, const NewObject& object) {
    SectionSlot& section = document.form.section();
    PageEdit edit(document);
    if (!edit.fits(object.elements() + 1)) return kRefused;
    const ObjectRef created = place(edit, section, object, false);
    edit.reorder(EditOperation::kNew, {}, section.drawListUsed, {drawListEntry(created)});
    selectOnly(document, created);
    edit.finish(true);
    return kDone;
}

std::int32_t replaceSelected(FormDocument& document, const NewObject& object) {
    SectionSlot& section = document.form.section();
    const DesignerState& designer = document.designer;
    const ObjectRef old{static_cast<RecordKind>(designer.selectedKind), designer.selectedIndex};
    const auto order = section.drawList();
    const auto entry = std::ranges::find_if(order, [&](const DrawListEntry& candidate) {
        return candidate.obj == old.kind && candidate.nptr == old.index;
    });
    if (entry == order.end()) return kRefused;
    const auto at = static_cast<std::int32_t>(entry - order.begin());

    PageEdit edit(document);
    edit.touchWhole(EditOperation::kDelete, old);
    if (!edit.fits(object.elements() + 2)) return BLY_NO_UNDO;
    edit.freeTouched();
    const ObjectRef created = place(edit, section, object, false);
    edit.reorder(EditOperation::kChange, {at}, at, {drawListEntry(created)});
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
    const auto* record = section.record<RecordHead>(object.kind, object.index);
    if (!record) return kRefused;
    const Box before = place();
    PageEdit edit(document);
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
