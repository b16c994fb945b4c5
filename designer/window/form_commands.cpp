// The form menu: paper, canvas grid, fields, pages and sections.
#include <QClipboard>
#include <QGuiApplication>
#include <algorithm>

#include "designer/document/paper.h"
#include "designer/page-setup/page_dialogs.h"
#include "designer/properties/form_tools.h"
#include "designer/properties/object_dialogs.h"
#include "designer/window/workspace.h"

namespace designer {
namespace {

// Free paper takes its measures from the registered sizes and ignores landscape; other codes are
// passed on with it. With no size registered, the user is told so and the page stays as it is.
void setPaper(Document& document, int code, bool landscape) {
    if (isFreePaper(code)) {
        const std::vector<FreeSize> sizes = freeSizes(document.settings());
        if (sizes.empty()) {
            document.questions().tell(Questions::Icon::kInformation,
                                      QStringLiteral("環境設定でﾕｰｻﾞｰ定義ｻｲｽﾞを登録して下さい。"));
            return;
        }
        // The remembered index may lie beyond a list that has become shorter: index 5 with 3 sizes
        // gives 2, the last one. The empty list was turned away above, as size() - 1 would wrap
        // round there.
        const std::size_t chosen = std::min<std::size_t>(document.freeSize(), sizes.size() - 1);
        PageSettings page = document.pageSettings();
        setFreePaper(page, sizes[chosen]);
        document.choosePaper(page);
    } else {
        document.setPaper(code, landscape);
    }
}

void setUpPaper(const Workspace& at, PaperTab first) {
    // The view goes back to the start only when the dialog returns true.
    if (showPaperDialog(at.document, &at.window, first)) at.pane.scrollTo({});
}

// Each pitch is derived from its index, so both are set together and cannot disagree. Callers that
// change one direction pass the current index of the other.
void setCanvasGrid(Document& document, int across, int down) {
    PageSettings page = document.pageSettings();
    page.canvasGridIndexX = across;
    page.canvasGridIndexY = down;
    page.canvasGridPitch = {canvasGridPitch(across), canvasGridPitch(down)};
    document.setPageSettings(page);
}

// One action under two ids, one for pages and one for sections. run is a plain function pointer,
// so the lambdas in the table may capture nothing and get the Workspace as an argument.
struct PageCommand {
    const char* page;
    const char* section;
    void (*run)(const Workspace& at);
};
constexpr PageCommand kPageCommands[] = {
    {"ID_PageNew", "ID_SectionNew", [](const Workspace& at) { at.document.insertPage(); }},
    {"ID_PageCopy", "ID_SectionCopy", [](const Workspace& at) { at.document.copyPage(); }},
    {"ID_PageDelete", "ID_SectionDelete", [](const Workspace& at) { at.document.deletePage(); }},
    {"ID_PageUp", "ID_SectionUp", [](const Workspace& at) { at.document.movePage(-1); }},
    {"ID_PageDown", "ID_SectionDown", [](const Workspace& at) { at.document.movePage(1); }},
    {"ID_PageKeyChange", "ID_SectionNameChange",
     [](const Workspace& at) { showPageKeyDialog(at.document, &at.window); }},
    {"ID_PageKeyCopy", "ID_SectionNameCopy",
     [](const Workspace& at) {
         // Every key ends its line, the last one too: keys A and B give "A\nB\n".
         QGuiApplication::clipboard()->setText(at.document.pageKeys().join('\n') + '\n');
     }},
};

}  // namespace

void addFormCommands(const Workspace& at) {
    Tools& tools = at.tools;
    tools.add("ID_Paper", [at] { setUpPaper(at, PaperTab::kPaper); });
    tools.add("ID_Label", [at] { setUpPaper(at, PaperTab::kLabels); });
    // The tools stand for paper codes 3 to 11: ID_Paper1 is code 3, ID_Paper9 code 11. The
    // direction of the page is read at the time of use and kept.
    for (int i = 1; i <= 9; ++i)
        tools.add(QStringLiteral("ID_Paper%1").arg(i),
                  [at, i] { setPaper(at.document, i + 2, at.document.pageSettings().landscape); });
    // ID_Orient1 is upright, ID_Orient2 landscape; the paper code stays.
    for (int i = 1; i <= 2; ++i)
        tools.add(QStringLiteral("ID_Orient%1").arg(i), [at, i] {
            const int code = at.document.pageSettings().paperCode;
            if (!isFreePaper(code))
                setPaper(at.document, code, i == 2);  // free sizes lie as registered
        });
    // ID_GridC sets the index across and ID_GridL the one down, both from 1 to 14. The other
    // direction is read when the tool is used, so an earlier change to it is kept.
    for (int i = 1; i <= 14; ++i) {
        tools.add(QStringLiteral("ID_GridC%1").arg(i), [at, i] {
            setCanvasGrid(at.document, i, at.document.pageSettings().canvasGridIndexY);
        });
        tools.add(QStringLiteral("ID_GridL%1").arg(i), [at, i] {
            setCanvasGrid(at.document, at.document.pageSettings().canvasGridIndexX, i);
        });
    }
    tools.add("ID_Form8", [at] { showFieldOrderDialog(at.document, &at.window); });
    tools.add("ID_Form9", [at] { showFieldInfo(at.document, &at.window); });
    // Seven entries with two ids each make 14 tools. The function pointer is copied into the
    // handler, which then needs neither the loop variable nor the table.
    for (const PageCommand& command : kPageCommands)
        for (const char* const id : {command.page, command.section})
            tools.add(id, [at, run = command.run] { run(at); });
}

}  // namespace designer
