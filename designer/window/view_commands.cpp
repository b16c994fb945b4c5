// The view menu: modes, panels, toolbars, zoom, and the drawing tools.
#include <QStatusBar>
#include <QToolBar>
#include <iterator>

#include "designer/document/setting_keys.h"
#include "designer/parts/parts_window.h"
#include "designer/window/input_tools.h"
#include "designer/window/workspace.h"

namespace designer {
namespace {

// The order is that of the items in the ID_Zoom box: its index is used directly as an index into
// this array, and showToolValues goes the opposite way.
constexpr int kZooms[] = {10, 25, 50, 75, 100, 150, 200, 300, 400};

struct DrawingTool {
    const char* id;
    ObjectKind kind;
};
// ObjectKind::kNone stands for selecting instead of drawing. The table is read both ways: from id
// to kind when a tool is used, from kind to id when the current tool is shown.
constexpr DrawingTool kDrawing[] = {
    {"ID_Select", ObjectKind::kNone},     {"ID_Text", ObjectKind::kText},
    {"ID_Line", ObjectKind::kLine},       {"ID_Rect", ObjectKind::kBox},
    {"ID_Circle", ObjectKind::kCircle},   {"ID_Arc", ObjectKind::kArc},
    {"ID_Polygon", ObjectKind::kPolygon}, {"ID_Image", ObjectKind::kImage},
    {"ID_TextField", ObjectKind::kField}, {"ID_Check", ObjectKind::kSelectButton},
    {"ID_Grid", ObjectKind::kGrid},       {"ID_Barcode", ObjectKind::kBarcode},
    {"ID_Graph", ObjectKind::kGraph},
};

struct ToolbarSwitch {
    const char* id;
    const char* toolbar;
};
constexpr ToolbarSwitch kToolbarSwitches[] = {
    {"ID_DispToolBarDraw", kDrawingToolbar},
    {"ID_DispToolBarForm", kDesignToolbar},
    {"ID_DispToolBarChohyo", kReportToolbar},
};

struct ViewSwitch {
    const char* id;
    // A reference, so the key has to be an object that lasts as long as the program.
    const SwitchKey& key;
};
constexpr ViewSwitch kViewSwitches[] = {
    {"ID_DispGrid", keys::kGridDraw},
    {"ID_DispRuler", keys::kDispRuler},
    {"ID_DispStatus", keys::kDispStatus},
};

struct PanelSwitch {
    const char* id;
    SidePanels::Panel panel;
};
// Two ids lead to the same panel, so both are shown pressed or released together.
constexpr PanelSwitch kPanelSwitches[] = {
    {"ID_DispPage", SidePanels::kPages},
    {"ID_DispSection", SidePanels::kPages},
    {"ID_DispField", SidePanels::kFields},
    {"ID_DispProp", SidePanels::kProperties},
};

// 75 gives "ID_Scale75".
QString zoomTool(int percent) {
    return QStringLiteral("ID_Scale%1").arg(percent);
}

}  // namespace

// Gives the tools of the view their work. Each lambda holds its own copy of the Workspace, because
// Tools keeps the work long after this call has returned.
void addViewCommands(const Workspace& at) {
    Tools& tools = at.tools;
    tools.add("ID_DispFormCreate", [at] { at.document.setMode(Mode::kFormDesign); });
    tools.add("ID_DispFormPrint", [at] { at.document.setMode(Mode::kReportPrinting); });
    for (const DrawingTool& tool : kDrawing)
        tools.add(tool.id, [at, tool] { at.pane.setTool(tool.kind); });
    for (const ToolbarSwitch& toggle : kToolbarSwitches)
        tools.add(toggle.id, [at, toggle] {
            // The toggle has already changed when its work runs, so isPressed tells the state the
            // user wants.
            at.tools.toolbar(toggle.toolbar).setVisible(at.tools.isPressed(toggle.id));
        });
    for (const ViewSwitch& toggle : kViewSwitches)
        tools.add(toggle.id, [at, toggle] {
            // The setting comes first, so that the refresh already finds the new value.
            at.document.settings().set(toggle.key, at.tools.isPressed(toggle.id));
            at.document.refreshView();
        });
    for (const PanelSwitch& toggle : kPanelSwitches)
        tools.add(toggle.id, [at, toggle] {
            at.panels.setWanted(toggle.panel, at.tools.isPressed(toggle.id));
        });

    tools.add("ID_DispParts", [at] { showParts(at.document, &at.window); });

    QStringList zooms;
    for (const int percent : kZooms) {
        tools.add(zoomTool(percent), [at, percent] { at.pane.chooseZoom(percent); });
        zooms += QStringLiteral("%1%").arg(percent);
    }
    ComboTool& list = tools.combo("ID_Zoom");
    list.setItems(zooms);
    tools.add("ID_Zoom", [at] {
        const int index = at.tools.combo("ID_Zoom").index();
        // Without a chosen item the index is negative and must not reach kZooms.
        if (index < 0) return;
        at.pane.setFocus();  // for the keys that come next
        at.pane.chooseZoom(kZooms[index]);
    });
}

// Brings the tools in line with the document, settings and window. It uses press, which doesn't
// run a tool's work, so showing a state can't change it again.
void showToolValues(const Workspace& at) {
    const Tools& tools = at.tools;
    const Document& document = at.document;
    const Settings& settings = document.settings();
    const PageSettings& page = document.pageSettings();

    tools.press("ID_DispFormCreate", document.mode() == Mode::kFormDesign);
    tools.press("ID_DispFormPrint", document.mode() == Mode::kReportPrinting);
    tools.press("ID_DispFormRegist", document.mode() == Mode::kReportRegistration);
    for (const DrawingTool& tool : kDrawing)
        if (tool.kind == at.pane.tool()) tools.press(tool.id);
    // isHidden tells whether the toolbar itself was hidden. isVisible would also be false while
    // the main window isn't on screen, and would release all three switches.
    for (const ToolbarSwitch& toggle : kToolbarSwitches)
        tools.press(toggle.id, !tools.toolbar(toggle.toolbar).isHidden());
    for (const ViewSwitch& toggle : kViewSwitches) tools.press(toggle.id, settings.get(toggle.key));
    at.window.statusBar()->setVisible(settings.get(keys::kDispStatus));
    for (const PanelSwitch& toggle : kPanelSwitches)
        tools.press(toggle.id, at.panels.isShown(toggle.panel));

    // Stays -1 for a zoom outside kZooms: at 80 percent no ID_Scale entry is pressed and the box
    // has no current item.
    int zoom = -1;
    for (int i = 0; i < static_cast<int>(std::size(kZooms)); ++i) {
        const bool current = kZooms[i] == document.zoom();
        tools.press(zoomTool(kZooms[i]), current);
        if (current) zoom = i;
    }
    tools.combo("ID_Zoom").setIndex(zoom);

    // Codes above kFreePaperMm count as that one. Code 3 gives 1 and presses ID_Paper1; codes
    // below 3 give 0 or less and press none.
    const int paper = std::min(page.paperCode, kFreePaperMm) - 2;
    for (int i = 1; i <= 9; ++i) tools.press(QStringLiteral("ID_Paper%1").arg(i), i == paper);
    tools.press("ID_Orient1", !page.landscape);
    tools.press("ID_Orient2", page.landscape);
    for (int i = 1; i <= 14; ++i) {
        // An index outside 1 to 14 leaves the whole row released.
        tools.press(QStringLiteral("ID_GridC%1").arg(i), i == page.canvasGridIndexX);
        tools.press(QStringLiteral("ID_GridL%1").arg(i), i == page.canvasGridIndexY);
    }
    const int snap = settings.get(keys::kGridAttachMode);
    for (int i = 1; i <= 4; ++i) tools.press(QStringLiteral("ID_EditGrid%1").arg(i), i == snap);
    tools.press("ID_PrintMode", document.fileInfo().highSpeedPrint);

    const QStringList recent = at.document.recentFiles().list();
    for (int i = 0; i < RecentFiles::kCount; ++i) {
        QAction& action = tools.action(QStringLiteral("ID_LastFile%1").arg(i + 1));
        // value gives an empty string past the end of the list, which hides the slot below.
        QString path = recent.value(i);
        // "&" is doubled because a single one would mark an access key: "a&b.oxf" in the first
        // slot reads "&1 a&&b.oxf". The path goes in last, so a "%1" within it isn't taken for a
        // place to fill.
        action.setText(QStringLiteral("&%1 %2").arg(i + 1).arg(path.replace("&", "&&")));
        // Tools::show sets the visibility of these actions too, so the later of the two calls
        // decides.
        action.setVisible(!path.isEmpty());
    }
}

}  // namespace designer
