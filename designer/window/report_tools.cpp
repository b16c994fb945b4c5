// The tools of registered reports: lists and boxes follow the session, and the page panel shows its
// data.
#include <QStatusBar>

#include "designer/document/text_bytes.h"
#include "designer/output/output_commands.h"
#include "designer/reports/report_commands.h"
#include "designer/window/input_tools.h"
#include "designer/window/page_panel.h"
#include "designer/window/workspace.h"

namespace designer {
namespace {

// The lambdas below run long after this returns, so they hold the pointer and a copy of the
// workspace, whose members are references, and not the parameter itself.
OutputCommands& addOutputTools(const Workspace& at, ReportSession& session) {
    auto* const output = new OutputCommands(session, at.pane, at.window);
    at.tools.add("ID_Print", [output] { output->showPrintDialog(); });
    at.tools.add("ID_ChohyoWin", [output] { output->showDataWindow(); });
    at.tools.add("ID_ChohyoRDF", [output] { output->showFileDialog(ox::OutputKind::kReport); });
    at.tools.add("ID_ChohyoPDF", [output] { output->showFileDialog(ox::OutputKind::kPdf); });
    // The tool is asked for its state after the click, so entry on the page follows the button and
    // not a count of clicks.
    at.tools.add("ID_ChohyoMode",
                 [at, output] { output->entry().setOn(at.tools.isPressed("ID_ChohyoMode")); });
    // A change of mode ends the entry of data: button and entry are both set, so that neither can
    // stay on without the other.
    QObject::connect(&at.document, &Document::modeChanged, output, [at, output] {
        at.tools.press("ID_ChohyoMode", false);
        output->entry().setOn(false);
    });
    // Binds the window itself and not the workspace, as notices come after this function has
    // returned. A message goes after 30 s, or sooner when another one replaces it.
    const auto notice = [&window = at.window](const QString& text) {
        constexpr int kNoticeTime = 30000;  // ms
        window.statusBar()->showMessage(text, kNoticeTime);
    };
    QObject::connect(output, &OutputCommands::noticeWanted, &at.window, notice);
    QObject::connect(&session, &ReportSession::noticeWanted, &at.window, notice);
    return *output;
}

}  // namespace

ReportTools addReportTools(const Workspace& at, PagePanel& pages) {
    auto* const reports = new ReportCommands(at.document, at.window);
    ReportSession& session = reports->session();
    for (const ReportCommands::Command& command : reports->commands())
        at.tools.add(command.id, command.run);

    OutputCommands& output = addOutputTools(at, session);

    ComboTool& list = at.tools.combo("ID_ChohyoSelect");
    // Names are set before the index, which counts in the new list. Without a choice the index is
    // -1, so that no report seems chosen.
    const auto showReports = [&session, &list] {
        list.setItems(session.definitions().names());
        const QString& name = session.choice();
        list.setIndex(name.isEmpty() ? -1 : session.definitions().find(name));
    };
    QObject::connect(&session.definitions(), &ReportDefinitions::changed, &list, showReports);
    QObject::connect(&session, &ReportSession::choiceChanged, &list, showReports);
    // The list already shows what the user picked. When the choice is refused, it must go back to
    // the report that the session still has.
    at.tools.add("ID_ChohyoSelect", [reports, &list, showReports] {
        if (!reports->choose(list.index())) showReports();
    });

    TextTool& page = at.tools.text("ID_ChohyoPage");
    TextTool& count = at.tools.text("ID_ChohyoPageCount");
    TextTool& start = at.tools.text("ID_ChohyoPageStart");
    // A page of 0 means that none is shown, and leaves the box empty.
    const auto showPage = [&session, &page, &start, &pages] {
        page.setText(session.page() > 0 ? QString::number(session.page()) : QString());
        start.setText(QString::number(session.startPage()));
        pages.selectDataPage(session.page());
    };
    // In other modes the page panel is left alone. Without a page or records, count and list are
    // emptied. The page is marked last, as its entry must be in the list before.
    const auto showPages = [&at = at.document, &session, &count, &pages, showPage] {
        if (at.mode() != Mode::kReportPrinting) return;
        const bool areShown = session.page() > 0 && session.hasRecords();
        count.setText(areShown ? QStringLiteral("全%1ﾍﾟｰｼﾞ").arg(session.pageCount()) : QString());
        const bool labels = at.pageSettings().labels.on;
        pages.showDataPages(areShown ? session.recordNames() : QStringList(),
                            labels ? session.recordsPerPage() : 0);
        showPage();
    };
    QObject::connect(&session, &ReportSession::pageShown, &page, showPage);
    QObject::connect(&session, &ReportSession::pagesChanged, &count, showPages);
    QObject::connect(&at.document, &Document::modeChanged, &count, showPages);
    at.tools.add("ID_ChohyoPageCount", [] {});  // is only read
    // Text that is no number gives 0 and so page 1; of 3 pages, 9 becomes 3. Without pages the
    // upper limit is still 1, as a clamp needs limits in order. The box is written again even when
    // the page stays the same, so that a typed 9 does not remain.
    at.tools.add("ID_ChohyoPage", [&session, &page, showPage] {
        session.showPage(
            std::clamp(halfWidth(page.text()).toInt(), 1, std::max(session.pageCount(), 1)));
        showPage();
    });
    // The box then shows what the session holds, whatever was typed.
    at.tools.add("ID_ChohyoPageStart", [&session, &start, showPage] {
        session.setStartPage(halfWidth(start.text()).toInt());
        showPage();
    });
    QObject::connect(&pages, &PagePanel::dataPageWanted, &session, &ReportSession::showPage);
    // The signals above tell only of later changes, so lists and boxes are filled once here.
    showReports();
    showPage();
    return {*reports, output};
}

}  // namespace designer
