// What commands work on. Each file of commands adds its own to the tools.
#pragma once

#include <QMainWindow>

#include "designer/canvas/edit_pane.h"
#include "designer/document/document.h"
#include "designer/window/page_panel.h"
#include "designer/window/side_panels.h"
#include "designer/window/tools.h"

namespace designer {

class PagePanel;
class ReportCommands;
class OutputCommands;

struct Workspace {
    QMainWindow& window;
    Document& document;
    Tools& tools;
    EditPane& pane;
    SidePanels& panels;
    PagePanel& pages;
};

void addFileCommands(const Workspace& workspace);
void addEditCommands(const Workspace& workspace);
void addViewCommands(const Workspace& workspace);
void addFormCommands(const Workspace& workspace);
struct ReportTools {
    ReportCommands& reports;
    OutputCommands& output;
};
ReportTools addReportTools(const Workspace& workspace, PagePanel& pages);

// Pressed tools, lists and recent files follow what they stand for.
void showToolValues(const Workspace& workspace);

}  // namespace designer
