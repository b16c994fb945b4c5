// The calls that edit the selection, copy, paste, and undo.
#include <algorithm>
#include <array>

#include "designer-engine/arrange.h"
#include "designer-engine/call.h"
#include "designer-engine/change_selection.h"
#include "designer-engine/page_edit.h"
#include "designer-engine/paste.h"

using namespace ox;

OX_API std::int32_t blyObjectsChangeInfo(std::int32_t form, std::int32_t code, std::int32_t a,
                                         std::int32_t b, std::int32_t recordUndo) {
    return withDocument(form, [&](FormDocument& document) {
        const auto id = static_cast<PropertyId>(code);
        if (id == PropertyId::kMove) return moveSelection(document, a, b, recordUndo == 1);
        return changeSelection(document, std::array{PropertyValue{id, a}}, recordUndo == 1);
    });
}

OX_API std::int32_t blyObjectsChangeSize(std::int32_t form, std::int32_t oldX, std::int32_t oldY,
                                         std::int32_t oldWidth, std::int32_t oldHeight,
                                         std::int32_t newX, std::int32_t newY,
                                         std::int32_t newWidth, std::int32_t newHeight,
                                         std::int32_t recordUndo) {
    return withDocument(form, [&](FormDocument& document) {
        return scaleSelection(document, {oldX, oldY, oldWidth, oldHeight},
                              {newX, newY, newWidth, newHeight}, recordUndo == 1);
    });
}

OX_API std::int32_t blyObjectsResize(std::int32_t form, std::int32_t kind, std::int32_t code) {
    return withDocument(form, [&](FormDocument& document) {
        return alignSelection(document, kind, static_cast<PropertyId>(code));
    });
}

OX_API std::int32_t blyObjectsDelete(std::int32_t form, std::int32_t recordUndo) {
    return withDocument(
        form, [&](FormDocument& document) { return deleteSelection(document, recordUndo == 1); });
}

OX_API std::int32_t blyObjectsForward(std::int32_t form) {
    return withDocument(form, bringToFront);
}

OX_API std::int32_t blyObjectsBackward(std::int32_t form) {
    return withDocument(form, sendToBack);
}

OX_API std::int32_t blyObjectsGroup(std::int32_t form, std::int32_t recordUndo) {
    return withDocument(
        form, [&](FormDocument& document) { return groupSelection(document, recordUndo == 1); });
}

OX_API std::int32_t blyObjectsUngroup(std::int32_t form, std::int32_t recordUndo) {
    return withDocument(
        form, [&](FormDocument& document) { return ungroupSelection(document, recordUndo == 1); });
}

OX_API std::int32_t blyAllObjectsLock(std::int32_t form) {
    return withDocument(form, [](FormDocument& document) {
        lockAll(document);
        return kDone;
    });
}

OX_API std::int32_t blySelectObjectsLock(std::int32_t form) {
    return withDocument(form, [](FormDocument& document) {
        lockSelection(document);
        return kDone;
    });
}

OX_API std::int32_t blyObjectsUnlock(std::int32_t form) {
    return withDocument(form, [](FormDocument& document) {
        unlockAll(document);
        return kDone;
    });
}

OX_API std::int32_t blyObjectsCopy(std::int32_t form) {
    return withDocument(
        form, [&](FormDocument& document) { return copySelection(document, viewId(form)); });
}

OX_API std::int32_t blyObjectsPaste(std::int32_t form, std::int32_t recordUndo,
                                    std::int32_t inPlace, std::int32_t* kind) {
    return withSelectedKind(form, kind, [&](FormDocument& document) {
        return pasteObjects(document, viewId(form), recordUndo == 1, inPlace == 1);
    });
}

OX_API std::int32_t blySousaUndo(std::int32_t form, std::int32_t* kind) {
    return withSelectedKind(form, kind, undo);
}

OX_API std::int32_t blySousaRedo(std::int32_t form, std::int32_t* kind) {
    return withSelectedKind(form, kind, redo);
}

OX_API std::int32_t blyUndoNoChange(std::int32_t form) {
    return withDocument(form, [](FormDocument& document) {
        return document.designer.undo.joinLastTwo() ? kDone : kRefused;
    });
}

OX_API std::int32_t blyClearUndoBuffer(std::int32_t form) {
    return withDocument(form, [](FormDocument& document) {
        document.designer.undo.clear();
        return kDone;
    });
}

OX_API std::int32_t blyPutUndoBufferSize(std::int32_t form, std::int32_t megabytes) {
    return withDocument(form, [&](FormDocument& document) {
        constexpr std::int32_t kMaxMegabytes = 1023;  // the size in bytes stays below 2^30
        document.designer.undo.setBufferBytes(std::clamp(megabytes, 0, kMaxMegabytes) << 20);
        return kDone;
    });
}
