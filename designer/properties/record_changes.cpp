/*
 * Stores a changed record: as the look of the next object when none is selected, otherwise through
 * changeObject inside one edit of the document, whose negative results are sorted into a silent
 * refusal, a quiet end and a message.
 */
#include "designer/properties/record_changes.h"

#include "include/oxedit101.h"

namespace designer {

bool storeObject(Document& document, const ObjectRecord& changed,
                 const std::vector<PropertyId>& properties, const Refusal& refusal) {
    if (document.record().kind == ObjectKind::kNone) {
        document.setNextObject(changed);
        return true;
    }
    const std::int32_t result = document.edit([&](std::int32_t form, bool recordUndo) {
        const std::int32_t result = changeObject(form, changed, properties, recordUndo);
        // The next object looks like what was chosen for several.
        if (result >= 0 && isSeveral(changed.kind))
            for (const PropertyId id : properties)
                setPropertyValue(document.record(), id, propertyValue(changed, id));
        return result;
    });
    // Read after the edit, so it is true when the wanted frame is still not the document's.
    const bool moves = changed.frame() != document.record().frame();
    if (result < 0 && (moves || result < BLY_REFUSED) && !document.mayChangeAlone()) return false;
    if (result >= BLY_REFUSED) return true;  // nothing to change, or the user said no
    document.questions().tell(
        Questions::Icon::kCritical,
        refusal.message.isEmpty()
            ? QStringLiteral("オブジェクトの変更に失敗しました。 %1").arg(result)
            : refusal.message,
        refusal.title);
    return false;
}

}  // namespace designer
