// Which tools stand in which menus and toolbars, in their order.
#include <string_view>

#include "designer/window/tool_table.h"

namespace designer {
namespace {

// The constructor of Tools adds these to the menu bar from left to right. Its loop doesn't look
// for kSeparator, so each entry has to be the id of a tool in the table. ID_Main5 and ID_PupRound
// have no list in kMenus, so addMenu puts nothing into them.
constexpr const char* kMenuBar[] = {"ID_Main1", "ID_Main2", "ID_Main3", "ID_Main7",
                                    "ID_Main4", "ID_Main5", "ID_Main6", "ID_PupRound"};

// The ID_LastFile entries are slots for recent files. showToolValues numbers them from 1 to
// RecentFiles::kCount, gives each its path as text and hides those without one, so their number
// here has to go with that constant.
constexpr const char* kFileMenu[] = {
    "ID_New",       "ID_NewVar",    "ID_Open",      kSeparator,     "ID_Save",      "ID_File4",
    kSeparator,     "ID_Print",     "ID_ChohyoWiz", "ID_FileWiz",   "ID_ChohyoRDF", "ID_ChohyoPDF",
    kSeparator,     "ID_File6",     "ID_Form7",     "ID_FilePass",  "ID_GaijiFile", "ID_PrintMode",
    kSeparator,     "ID_File7",     kSeparator,     "ID_LastFile1", "ID_LastFile2", "ID_LastFile3",
    "ID_LastFile4", "ID_LastFile5", "ID_LastFile6"};
// ID_Edit14 and ID_Edit15 open submenus: kMenus gives them kLockMenu and kSnapMenu. The other ids
// are plain entries.
constexpr const char* kEditMenu[] = {"ID_Undo",   "ID_Redo",   kSeparator, "ID_Cut",     "ID_Copy",
                                     "ID_Paste",  "ID_Edit6",  kSeparator, "ID_Edit7",   "ID_Edit8",
                                     "ID_Front",  "ID_Back",   "ID_Group", "ID_Ungroup", kSeparator,
                                     "ID_Edit13", "ID_Edit14", "ID_Edit15"};
// Opened by ID_Edit14 in the edit menu.
constexpr const char* kLockMenu[] = {"ID_Lock1", "ID_Lock2", "ID_Lock3"};
// The number at the end of each id is compared with the setting keys::kGridAttachMode in
// showToolValues, so a setting of 2 presses ID_EditGrid2. Position in the list plays no part in
// that.
constexpr const char* kSnapMenu[] = {"ID_EditGrid1", "ID_EditGrid2", "ID_EditGrid3",
                                     "ID_EditGrid4"};
// ID_DispPage and ID_DispSection both switch the panel SidePanels::kPages. ID_DispToolBar and
// ID_DispScale open the submenus kToolbarMenu and kZoomMenu.
constexpr const char* kViewMenu[] = {"ID_DispFormCreate", "ID_DispFormPrint", kSeparator,
                                     "ID_DispGrid",       "ID_DispRuler",     "ID_DispStatus",
                                     "ID_DispParts",      "ID_DispPage",      "ID_DispSection",
                                     "ID_DispField",      "ID_DispProp",      "ID_DispRegistWindow",
                                     "ID_ChohyoWin",      kSeparator,         "ID_DispToolBar",
                                     "ID_DispScale",      kSeparator,         "ID_DispPallette"};
// Switches for three of the four toolbars; the registration toolbar has none. Each id is tied to
// its toolbar in kToolbarSwitches of the view commands.
constexpr const char* kToolbarMenu[] = {"ID_DispToolBarDraw", "ID_DispToolBarForm",
                                        "ID_DispToolBarChohyo"};
// The number in the id is the zoom in percent. The view commands make the same ids out of their
// list kZooms, so a new step belongs in both lists and in the tool table.
constexpr const char* kZoomMenu[] = {"ID_Scale10",  "ID_Scale25",  "ID_Scale50",
                                     "ID_Scale75",  "ID_Scale100", "ID_Scale150",
                                     "ID_Scale200", "ID_Scale300", "ID_Scale400"};
// These eight also stand in kReportTools. Menu and toolbar share one action for each, so enabling
// or hiding it works in both places at once.
constexpr const char* kReportMenu[] = {"ID_ChohyoRead",  "ID_ChohyoTop",    "ID_ChohyoPrev",
                                       "ID_ChohyoNext",  "ID_ChohyoBottom", "ID_ChohyoMode",
                                       "ID_ChohyoWrite", "ID_ChohyoDel"};
// The first four open the submenus for paper, orientation and the two grid directions. From
// ID_PageNew on, each page command is followed by its counterpart for sections; keep the pairs
// together when adding one.
constexpr const char* kFormMenu[] = {"ID_Form1",         "ID_Form2",
                                     "ID_Form3",         "ID_Form4",
                                     kSeparator,         "ID_Paper",
                                     "ID_Label",         "ID_Form8",
                                     "ID_Form9",         kSeparator,
                                     "ID_PageNew",       "ID_SectionNew",
                                     "ID_PageCopy",      "ID_SectionCopy",
                                     "ID_PageDelete",    "ID_SectionDelete",
                                     "ID_PageUp",        "ID_SectionUp",
                                     "ID_PageDown",      "ID_SectionDown",
                                     "ID_PageKeyChange", "ID_SectionNameChange",
                                     "ID_PageKeyCopy",   "ID_SectionNameCopy"};
// showToolValues presses the entry whose number is the paper code less 2, so paper code 3 belongs
// to ID_Paper1 and 4 to ID_Paper2. ID_Paper without a number is a separate tool of the form menu.
constexpr const char* kPaperMenu[] = {"ID_Paper1", "ID_Paper2", "ID_Paper3",
                                      "ID_Paper4", "ID_Paper5", "ID_Paper6",
                                      "ID_Paper7", "ID_Paper8", "ID_Paper9"};
// ID_Orient1 is pressed for upright pages and ID_Orient2 for landscape.
constexpr const char* kOrientationMenu[] = {"ID_Orient1", "ID_Orient2"};
// The number is the grid index across the page, from 1 to 14, and is compared with
// canvasGridIndexX. showToolValues has the upper end 14 written into its loop, so a longer list
// needs a change there as well.
constexpr const char* kGridAcrossMenu[] = {
    "ID_GridC1", "ID_GridC2", "ID_GridC3",  "ID_GridC4",  "ID_GridC5",  "ID_GridC6",  "ID_GridC7",
    "ID_GridC8", "ID_GridC9", "ID_GridC10", "ID_GridC11", "ID_GridC12", "ID_GridC13", "ID_GridC14"};
// The same for the index down the page, canvasGridIndexY. Both directions are pressed in one loop,
// so the two lists have to stay equally long.
constexpr const char* kGridDownMenu[] = {
    "ID_GridL1", "ID_GridL2", "ID_GridL3",  "ID_GridL4",  "ID_GridL5",  "ID_GridL6",  "ID_GridL7",
    "ID_GridL8", "ID_GridL9", "ID_GridL10", "ID_GridL11", "ID_GridL12", "ID_GridL13", "ID_GridL14"};
// ID_Help1 also ends three of the toolbars; the drawing tools go without it.
constexpr const char* kHelpMenu[] = {"ID_Help1", "ID_Help2"};
// Page and section commands come in the same pairs as in the form menu and are the same actions.
// ID_Zoom is a combo box, filled by addViewCommands.
constexpr const char* kDesignTools[] = {"ID_New",
                                        "ID_Open",
                                        "ID_Save",
                                        "ID_Print",
                                        kSeparator,
                                        "ID_Undo",
                                        "ID_Redo",
                                        kSeparator,
                                        "ID_Cut",
                                        "ID_Copy",
                                        "ID_Paste",
                                        kSeparator,
                                        "ID_Front",
                                        "ID_Back",
                                        "ID_Group",
                                        "ID_Ungroup",
                                        kSeparator,
                                        "ID_Zoom",
                                        "ID_DispParts",
                                        "ID_FileWiz",
                                        "ID_ChohyoRDF",
                                        "ID_ChohyoPDF",
                                        kSeparator,
                                        "ID_PageNew",
                                        "ID_SectionNew",
                                        "ID_PageCopy",
                                        "ID_SectionCopy",
                                        "ID_PageDelete",
                                        "ID_SectionDelete",
                                        "ID_PageUp",
                                        "ID_SectionUp",
                                        "ID_PageDown",
                                        "ID_SectionDown",
                                        "ID_PageKeyChange",
                                        "ID_SectionNameChange",
                                        "ID_PageKeyCopy",
                                        "ID_SectionNameCopy",
                                        "ID_Help1"};
// Each of these ids has a row in kDrawing of the view commands, which names the kind of object it
// draws. A tool added here without work of its own would stay disabled, as Tools::show enables
// only what has work.
constexpr const char* kDrawingTools[] = {
    "ID_Select", "ID_Text",      "ID_Line", "ID_Rect",    "ID_Circle", "ID_Arc",  "ID_Polygon",
    "ID_Image",  "ID_TextField", "ID_Grid", "ID_Barcode", "ID_Graph",  "ID_Check"};
// Shares ID_Open, ID_Zoom, ID_Print and ID_Help1 with the design toolbar. As the actions are the
// same, a zoom picked in one box is the zoom of the other.
constexpr const char* kReportTools[] = {"ID_Open",
                                        "ID_Zoom",
                                        "ID_Print",
                                        kSeparator,
                                        "ID_DispRegistWindow",
                                        "ID_ChohyoWin",
                                        "ID_ChohyoSelect",
                                        "ID_ChohyoRead",
                                        "ID_ChohyoTop",
                                        "ID_ChohyoPrev",
                                        "ID_ChohyoNext",
                                        "ID_ChohyoBottom",
                                        "ID_ChohyoPage",
                                        "ID_ChohyoPageCount",
                                        "ID_ChohyoMode",
                                        "ID_ChohyoWrite",
                                        "ID_ChohyoRDF",
                                        "ID_ChohyoPDF",
                                        "ID_ChohyoPageStart",
                                        "ID_ChohyoWiz",
                                        "ID_ChohyoDel",
                                        "ID_Help1"};
// A short selection from the report toolbar: all four tools stand there too.
constexpr const char* kRegistrationTools[] = {"ID_Open", "ID_Zoom", "ID_DispRegistWindow",
                                              "ID_Help1"};

// Pairs each menu with its entries; the name is the id of a tool of kind kMenu, on which
// Tools::menu relies. A submenu is simply an id that stands in another list and has a row here.
// The order of rows is free, because all menus exist as actions before the first is filled.
constexpr ToolList kMenus[] = {
    {"ID_Main1", kFileMenu},     {"ID_Main2", kEditMenu},        {"ID_Edit14", kLockMenu},
    {"ID_Edit15", kSnapMenu},    {"ID_Main3", kViewMenu},        {"ID_DispToolBar", kToolbarMenu},
    {"ID_DispScale", kZoomMenu}, {"ID_Main7", kReportMenu},      {"ID_Main4", kFormMenu},
    {"ID_Form1", kPaperMenu},    {"ID_Form2", kOrientationMenu}, {"ID_Form3", kGridAcrossMenu},
    {"ID_Form4", kGridDownMenu}, {"ID_Main6", kHelpMenu},
};

// The order in which the toolbars are added to the window, and so their first arrangement. The
// name serves both as the title the user sees and as the object name by which Tools::toolbar finds
// the bar.
constexpr ToolList kToolbars[] = {
    {kDesignToolbar, kDesignTools},
    {kDrawingToolbar, kDrawingTools},
    {kReportToolbar, kReportTools},
    {kRegistrationToolbar, kRegistrationTools},
};

}  // namespace

// The spans returned here and below point into constant arrays that last as long as the program,
// so callers may keep them.
std::span<const char* const> menuBar() {
    return kMenuBar;
}
std::span<const ToolList> menus() {
    return kMenus;
}
std::span<const ToolList> toolbars() {
    return kToolbars;
}

// Gives a set of mode bits: 2 for the report toolbar, 4 for the registration toolbar. Any other
// name, the drawing tools and unknown names included, counts as a design toolbar and gives 1.
std::uint8_t toolbarModes(const char* name) {
    // Compares the characters, not the pointers, so a name from elsewhere with the same text
    // matches. It must not be null.
    const std::string_view toolbar = name;
    if (toolbar == kReportToolbar) return kPrinting;
    if (toolbar == kRegistrationToolbar) return kRegistration;
    return kDesign;
}

}  // namespace designer
