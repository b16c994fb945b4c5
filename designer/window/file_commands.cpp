// The file and help menus.
#include "designer/page-setup/page_dialogs.h"
#include "designer/properties/form_tools.h"
#include "designer/properties/password_dialogs.h"
#include "designer/widgets/help.h"
#include "designer/window/about_box.h"
#include "designer/window/options_dialog.h"
#include "designer/window/workspace.h"

namespace designer {
namespace {

// Only a form that did open joins the recent files; the tool values are shown again either way.
void openForm(const Workspace& at, const QString& path) {
    if (at.document.openForm(path)) at.document.recentFiles().add(path);
    showToolValues(at);
}

void chooseForm(const Workspace& at) {
    // The dialog starts from the open form's path or, for a form without one, from the first
    // recent file; value(0) of an empty list is an empty string.
    const QString recent = at.document.path().isEmpty() ? at.document.recentFiles().list().value(0)
                                                        : at.document.path();
    const QString path = at.document.questions().askOpenPath(recent);
    if (!path.isEmpty()) openForm(at, path);
}

void save(const Workspace& at, bool (*work)(Document&)) {
    at.pane.releaseTool();
    // The path is read after the work, so the name the document has by then is the one listed. A
    // save that returns false lists nothing.
    if (work(at.document)) at.document.recentFiles().add(at.document.path());
}

bool saveUnderName(Document& document) {
    const auto path = document.questions().askSavePath(document.path());
    // Without a chosen path this is false, just as when saving fails.
    return path && document.saveAs(*path);
}

}  // namespace

void addFileCommands(const Workspace& at) {
    Tools& tools = at.tools;
    tools.add("ID_New", [at] { at.document.newForm(FormKind::kFixed); });
    tools.add("ID_NewVar", [at] { at.document.newForm(FormKind::kVariable); });
    tools.add("ID_Open", [at] { chooseForm(at); });
    tools.add("ID_Save", [at] { save(at, [](Document& document) { return document.save(); }); });
    tools.add("ID_File4", [at] { save(at, saveUnderName); });
    // Ids count from 1 and the list from 0: ID_LastFile1 opens entry 0. The list is read when the
    // tool is used, not here.
    for (int i = 0; i < RecentFiles::kCount; ++i)
        tools.add(QStringLiteral("ID_LastFile%1").arg(i + 1),
                  [at, i] { openForm(at, at.document.recentFiles().list().value(i)); });
    tools.add("ID_File6", [at] { OptionsDialog(at.document, &at.window).exec(); });
    tools.add("ID_FileWiz", [at] {
        showFormWizard(at.document, &at.window, false);
        at.pane.scrollTo({});
    });
    tools.add("ID_Form7", [at] { showFileInfo(at.document, &at.window); });
    tools.add("ID_FilePass", [at] { showNewPasswordDialog(at.document, &at.window); });
    tools.add("ID_GaijiFile", [at] { showExternalCharacters(at.document, &at.window); });
    tools.add("ID_PrintMode", [at] {
        // Starts from the current info so that its other members are kept.
        FileInfo info = at.document.fileInfo();
        info.highSpeedPrint = at.tools.isPressed("ID_PrintMode");
        at.document.setFileInfo(info);
    });
    // Goes through the window's close event, which can still decline.
    tools.add("ID_File7", [at] { at.window.close(); });

    tools.add("ID_Help1", [at] { showHelp(&at.window, HelpTopic::kContents); });
    tools.add("ID_Help2", [at] { AboutBox(at.document.settings(), &at.window).exec(); });
}

}  // namespace designer
