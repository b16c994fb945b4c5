#include "designer/properties/record_changes.h"

#include "include/oxedit101.h"

namespace designer {
namespace {

// BLY_REFUSED: nothing to change, or the user said no.
bool accepted(Document& document, std::int32_t result, const QString& failure = {}) {
    if (result >= BLY_REFUSED) return true;
    document.questions().tell(
        Questions::Icon::kCritical,
        failure.isEmpty() ? QStringLiteral("オブジェクトの変更に失敗しました。 %1").arg(result)
                          : failure);
    return false;
}

}  // namespace

bool storeObject(Document& document, const ObjectRecord& changed, const QString& failure) {
    if (document.record().kind == ObjectKind::kNone) {
        document.setNextObject(changed);
        return true;
    }
    return accepted(document, document.edit([&](std::int32_t form, bool) {
        return changeObject(form, changed);
    }),
                    failure);
}

bool storeProperties(Document& document, const ObjectRecord& changed,
                     const std::vector<PropertyId>& properties) {
    if (document.record().kind == ObjectKind::kNone) {
        document.setNextObject(changed);
        return true;
    }
    return accepted(document, document.edit([&](std::int32_t form, bool recordUndo) {
        std::int32_t steps = 0;
        for (const PropertyId id : properties) {
            const std::int32_t result = applyProperty(form, changed, id, recordUndo);
            if (result < BLY_REFUSED) return result;
            if (result >= 0 && ++steps > 1 && recordUndo) blyUndoNoChange(form);
        }
        return steps > 0 ? 0 : BLY_REFUSED;
    }));
}

}  // namespace designer
