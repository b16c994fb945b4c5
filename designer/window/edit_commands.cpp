// The edit menu.
#include <QApplication>

#include "designer/document/setting_keys.h"
#include "designer/properties/object_dialogs.h"
#include "designer/window/workspace.h"
#include "include/oxedit101.h"

namespace designer {
namespace {

using Icon = Questions::Icon;

void tellFailure(Document& document, const QString& what, std::int32_t result) {
    document.questions().tell(Icon::kCritical, QStringLiteral("%1 %2").arg(what).arg(result));
}

// "Refused" is no failure: nothing was selected, or the user said no.
void edit(Document& document, const QString& failure,
          const std::function<std::int32_t(std::int32_t form, bool recordUndo)>& work) {
    // The work gets the form and whether to record undo from the document; only its result is
    // judged here.
    const std::int32_t result = document.edit(work);
    if (result < 0 && !document.mayChangeAlone()) return;
    // Codes below BLY_REFUSED get a message with the number; BLY_REFUSED itself and anything above
    // it end quietly.
    if (result < BLY_REFUSED) tellFailure(document, failure, result);
}

// True only for a result of zero or more. Cut relies on this: it deletes nothing unless the copy
// succeeded, whether the copy failed with a message or was refused without one.
bool copy(Document& document) {
    const std::int32_t result = blyObjectsCopy(document.handle());
    if (result < 0 && !document.mayChangeAlone()) return false;
    if (result < BLY_REFUSED)
        tellFailure(document, QStringLiteral("コピーに失敗しました。"), result);
    return result >= 0;
}

void deleteObjects(Document& document) {
    edit(document, QStringLiteral("削除に失敗しました。"), blyObjectsDelete);
}

// Does its own reporting instead of going through edit(), because an object larger than the page
// gets a message that names the cause. That code is tested first, so it never reaches the general
// message with the bare number. The kind that the call hands back is not used.
void paste(const Workspace& at) {
    at.pane.releaseTool();
    const std::int32_t result = at.document.edit([](std::int32_t form, bool recordUndo) {
        std::int32_t kind = 0;
        return blyObjectsPaste(form, recordUndo, 0, &kind);
    });
    if (result == BLY_LARGER_THAN_PAGE)
        at.document.questions().tell(
            Icon::kCritical,
            QStringLiteral("オブジェクトが用紙サイズより大きいため、貼り付けに失敗しました。"));
    else if (result < BLY_REFUSED)
        tellFailure(at.document, QStringLiteral("貼り付けに失敗しました。"), result);
}

// Locks cannot be undone, and neither can what was done before them.
void lock(Document& document, const QString& question, std::int32_t (*work)(std::int32_t form)) {
    // The question comes before any change, so a "no" leaves both the objects and the undo buffer
    // as they were.
    if (!document.questions().confirm(question)) return;
    edit(document, QStringLiteral("ﾛｯｸの変更に失敗しました。"), [work](std::int32_t form, bool) {
        const std::int32_t result = work(form);
        // Cleared only after success: a lock that failed keeps the earlier steps undoable. The
        // result is passed on so that edit() can report it.
        if (result >= 0) blyClearUndoBuffer(form);
        return result;
    });
}

}  // namespace

// The handlers run long after this function has returned. They therefore hold a copy of the
// Workspace, whose members refer to the real objects, or a reference to the document itself; these
// objects must outlive the tools.
void addEditCommands(const Workspace& at) {
    Tools& tools = at.tools;
    Document& document = at.document;
    // Undo and redo differ only in the member function, which is passed as a pointer. When it
    // returns false, a beep is the only answer.
    const auto step = [at](bool (Document::*take)()) {
        at.pane.releaseTool();
        if (!(at.document.*take)()) QApplication::beep();
    };
    tools.add("ID_Undo", [step] { step(&Document::undo); });
    tools.add("ID_Redo", [step] { step(&Document::redo); });
    tools.add("ID_Cut", [&document] {
        if (copy(document)) deleteObjects(document);
    });
    tools.add("ID_Copy", [&document] { copy(document); });
    tools.add("ID_Paste", [at] { paste(at); });
    tools.add("ID_Edit6", [&document] { deleteObjects(document); });
    tools.add("ID_Edit7", [at] {
        at.pane.releaseTool();
        at.pane.setFocus();  // for the keys that come next
        at.document.select([](std::int32_t form) {
            std::int32_t kind = 0;
            return blyObjectsSelectAll(form, &kind);
        });
    });
    tools.add("ID_Edit8", [at] {
        at.pane.releaseTool();
        at.document.unselect();
    });
    // The library call for this takes only the form, so the lambda drops recordUndo; grouping and
    // deleting take both arguments and are passed directly.
    tools.add("ID_Front", [&document] {
        edit(document, QStringLiteral("上層へ移動できませんでした。"),
             [](std::int32_t form, bool) { return blyObjectsForward(form); });
    });
    tools.add("ID_Back", [&document] {
        edit(document, QStringLiteral("下層へ移動できませんでした。"),
             [](std::int32_t form, bool) { return blyObjectsBackward(form); });
    });
    tools.add("ID_Group", [&document] {
        edit(document, QStringLiteral("ｸﾞﾙｰﾋﾟﾝｸﾞに失敗しました。"), blyObjectsGroup);
    });
    tools.add("ID_Ungroup", [&document] {
        edit(document, QStringLiteral("ｸﾞﾙｰﾋﾟﾝｸﾞ解除に失敗しました。"), blyObjectsUngroup);
    });
    tools.add("ID_Edit13", [at] {
        QWidget* const window = &at.window;
        showAlignDialog(at.document,
                        at.document.selection().count > 0 ? at.pane.selectionMark() : window);
    });
    tools.add("ID_Lock1", [&document] {
        lock(document, QStringLiteral("すべてのｵﾌﾞｼﾞｪｸﾄをﾛｯｸします。よろしいですか？"),
             blyAllObjectsLock);
    });
    tools.add("ID_Lock2", [&document] {
        lock(document, QStringLiteral("選択中のｵﾌﾞｼﾞｪｸﾄをﾛｯｸします。よろしいですか？"),
             blySelectObjectsLock);
    });
    tools.add("ID_Lock3", [&document] {
        lock(document, QStringLiteral("ﾛｯｸを解除します。よろしいですか？"), blyObjectsUnlock);
    });
    // The number in the id is the value stored: ID_EditGrid3 sets mode 3. The mode is captured by
    // value because the loop variable is gone when the tool is used. It is a setting and does not
    // pass through edit(); the view is refreshed explicitly.
    for (int mode = 1; mode <= 4; ++mode)
        tools.add(QStringLiteral("ID_EditGrid%1").arg(mode), [&document, mode] {
            document.settings().set(keys::kGridAttachMode, mode);
            document.refreshView();
        });
}

}  // namespace designer
