/*
 * Builds the menu afresh at each call, from the selection as it is then, and runs it until it
 * closes. First come the entries that any selection gets, most of which hand an id to the tools,
 * and the scissors of a polygon. Behind a separator follow those that the kind of a single object
 * allows; they open a dialog or go through store(), which reads the record again when the entry is
 * chosen. The entries refer to what showCanvasMenu() was given, which works because exec() blocks
 * until the menu has closed.
 */
#include "designer/window/canvas_menu.h"

#include <QApplication>
#include <QMenu>

#include "designer/properties/object_dialogs.h"
#include "designer/properties/record_changes.h"

namespace designer {
namespace {

bool canBeFilled(ObjectKind kind) {
    switch (kind) {
        case ObjectKind::kBox:
        case ObjectKind::kCircle:
        case ObjectKind::kArc:
        case ObjectKind::kPolygon:
        case ObjectKind::kText:
        case ObjectKind::kField:
            return true;
        default:
            return false;
    }
}

void store(Document& document, PropertyId property, int value) {
    // A copy is changed, and the list names the one property that was set in it.
    ObjectRecord changed = document.record();
    setPropertyValue(changed, property, value);
    storeObject(document, changed, {property});
}

}  // namespace

void showCanvasMenu(const Workspace& at, QPoint place) {
    Document& document = at.document;
    const ObjectRecord& record = document.record();
    // The record's kind counts only if exactly one object is selected; with none or several it is
    // kNone.
    const ObjectKind kind = document.selection().count == 1 ? record.kind : ObjectKind::kNone;
    const bool one = kind != ObjectKind::kNone && !isSeveral(kind);
    // With its tool still armed the object was just drawn, and not chosen among others.
    const bool drawn = one && at.pane.tool() != ObjectKind::kNone && kind != ObjectKind::kText &&
                       !isTextField(kind);

    QMenu menu(&at.window);
    menu.setObjectName("mnuToolMain");
    const auto add = [&](const char* name, const QString& caption, std::function<void()> work) {
        QAction* const action = menu.addAction(caption, &menu, std::move(work));
        action->setObjectName(name);
        return action;
    };
    const auto tool = [&](const char* name, const QString& caption, const char* id) {
        // id is copied because it is a parameter of tool(), which has returned by the time the
        // entry is chosen.
        return add(name, caption, [&at, id] { at.tools.run(id); });
    };
    add("mnuToolNext", QStringLiteral("下のｵﾌﾞｼﾞｪｸﾄを選択"), [&] {
        if (!at.pane.selectBelow()) QApplication::beep();
    })->setEnabled(!drawn);
    tool("mnuToolCut", QStringLiteral("切り取り"), "ID_Cut");
    tool("mnuToolCopy", QStringLiteral("ｺﾋﾟｰ"), "ID_Copy");
    tool("mnuToolPaste", QStringLiteral("貼り付け"), "ID_Paste");
    tool("mnuToolDelete", QStringLiteral("削除"), "ID_Edit6");
    tool("mnuToolFoward", QStringLiteral("上層へ"), "ID_Front");
    tool("mnuTookBack", QStringLiteral("下層へ"), "ID_Back");
    tool("mnuToolGroup", QStringLiteral("ｸﾞﾙｰﾋﾟﾝｸﾞ"), "ID_Group")->setEnabled(!one);
    tool("mnuToolUngroup", QStringLiteral("ｸﾞﾙｰﾋﾟﾝｸﾞ解除"), "ID_Ungroup")->setEnabled(!one);
    if (kind == ObjectKind::kPolygon)
        add("mnuPupPolyCut", QStringLiteral("はさみ"), [&] { at.pane.startScissors(); });
    if (!one) {
        menu.exec(place);
        return;
    }
    menu.addSeparator();
    add("mnuToolProperty", QStringLiteral("プロパティ"),
        [&] { showObjectDialog(document, at.pane.selectionMark()); });
    if (canBeFilled(kind))
        add("mnuToolGrd", QStringLiteral("塗りつぶし効果"),
            [&] { showFillDialog(document, at.pane.selectionMark()); });
    if (canBeFilled(kind) || kind == ObjectKind::kLine)
        add("mnuToolShadow", QStringLiteral("特殊効果"),
            [&] { showEffectsDialog(document, at.pane.selectionMark()); });
    if (kind == ObjectKind::kArc) {
        const char16_t* const kinds[] = {u"弧", u"扇", u"弓"};
        // The modes count from 1, so 弓 at index 2 stores 3. i is copied, as the loop is over when
        // the choice is made.
        for (int i = 1; i <= 3; ++i)
            add("mnuPupArc", QString::fromUtf16(kinds[i - 1]),
                [&document, i] { store(document, PropertyId::kArcMode, i); });
    }
    if (kind == ObjectKind::kPolygon) {
        const auto toggle = [&document](PropertyId property) {
            // The value is read when the entry is chosen: 0 becomes 1, anything else 0.
            return [&document, property] {
                store(document, property, propertyValue(document.record(), property) == 0);
            };
        };
        add("mnuPupPolyMode", QStringLiteral("多角形 | ﾍﾞｼﾞｪ"), toggle(PropertyId::kPolyMode));
        add("mnuPupPolyClose", QStringLiteral("ｸﾛｰｽﾞ | ｵｰﾌﾟﾝ"), toggle(PropertyId::kPolyClose));
    }
    menu.exec(place);
}

}  // namespace designer
