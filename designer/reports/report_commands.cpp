/*
 * Connects the commands of menus and toolbars with the report session and the windows for
 * registering and deleting. commands() pairs each identifier with a function that works on the one
 * session_ held here. A change of mode hides or shows the registration window, closes the one for
 * deletion and may offer the wizard. Reading loads the chosen report before its data; writing
 * depends on the source in the session's settings.
 */
#include "designer/reports/report_commands.h"

#include <QTimer>

#include "designer/document/setting_keys.h"
#include "designer/document/text_bytes.h"
#include "designer/reports/data_commands.h"
#include "designer/reports/delete_dialog.h"
#include "designer/reports/registration_window.h"
#include "designer/reports/report_wizard.h"

namespace designer {
namespace {

using Icon = Questions::Icon;

// One window of a kind. It goes when it is closed.
template <class Window, class... Arguments>
void showOnly(QPointer<Window>& window, Arguments&&... arguments) {
    // The pointer becomes null by itself when the window is deleted on closing, so the next call
    // creates a new one. A window that still exists is merely brought to the front, and the
    // arguments are not used.
    if (!window) {
        window = new Window(arguments...);
        window->setAttribute(Qt::WA_DeleteOnClose);
    }
    window->show();
    window->raise();
    window->activateWindow();
}

}  // namespace

// The window becomes the parent and deletes this object. The functions from commands() hold this
// and must not be run after that.
ReportCommands::ReportCommands(Document& document, QWidget& window)
    : QObject(&window), window_(window), session_(document) {
    connect(&document, &Document::modeChanged, this, &ReportCommands::enterMode);
}

std::vector<ReportCommands::Command> ReportCommands::commands() {
    return {
        {"ID_ChohyoWiz", [this] { showReportWizard(session_, &window_, false); }},
        {"ID_DispRegistWindow", [this] { showRegistration(); }},
        {"ID_ChohyoRead", [this] { read(); }},
        {"ID_ChohyoTop", [this] { session_.showPage(1); }},
        {"ID_ChohyoPrev", [this] { session_.showPreviousPage(); }},
        {"ID_ChohyoNext", [this] { session_.showNextPage(); }},
        {"ID_ChohyoBottom", [this] { session_.showPage(session_.pageCount()); }},
        {"ID_ChohyoWrite", [this] { write(); }},
        {"ID_ChohyoDel", [this] { showDeletion(); }},
    };
}

// A hidden registration window still counts as existing, so showRegistration() later finds it with
// what was typed. Without one, entering form design empties the settings of the session.
void ReportCommands::enterMode() {
    const bool designs = session_.document().mode() == Mode::kFormDesign;
    // What is typed there waits until the form has been mended. Else the report goes with its data.
    if (registration_)
        registration_->setVisible(!designs);
    else if (designs)
        session_.setSettings({});
    if (deletion_) deletion_->close();
    offerWizard();
}

void ReportCommands::offerWizard() {
    if (session_.document().mode() != Mode::kReportPrinting) return;
    // The window has to show the mode first.
    QTimer::singleShot(1, this, [this] {
        // Asked again, because the mode may have changed before the timer fires.
        const Document& document = session_.document();
        if (document.mode() != Mode::kReportPrinting) return;
        session_.definitions().refresh();  // tells why the list may be empty
        if (document.path().isEmpty() && document.settings().get(keys::kDispChohyoWizard))
            showReportWizard(session_, &window_, true);
    });
}

bool ReportCommands::choose(int index) {
    // value() gives an empty name for an index outside the list, so -1 loads nothing and returns
    // false.
    const QString name = session_.definitions().names().value(index);
    return !name.isEmpty() && session_.load(name);
}

void ReportCommands::read() {
    Document& document = session_.document();
    session_.definitions().refresh();
    // Searched after refresh(), since the chosen report may have moved in the list or gone from
    // it; in the latter case the index is negative and the user is asked to choose.
    const int index = session_.definitions().find(session_.choice());
    if (document.path().isEmpty())
        document.questions().tell(Icon::kWarning,
                                  QStringLiteral("フォームファイルが指定されていません。"),
                                  kReportPrintingTitle);
    else if (session_.choice().isEmpty() || index < 0)
        document.questions().tell(Icon::kWarning, QStringLiteral("帳票名を選択して下さい。"),
                                  kReportPrintingTitle);
    else if (choose(index))
        readData(session_, &window_);
}

void ReportCommands::write() {
    const ReportSettings& report = session_.settings();
    const bool isNamed =
        report.source != DataSource::kWorkbook || !trimBlanks(report.workbook.path).isEmpty();
    // A workbook without a path is treated like no source and ends in the message below, as
    // databases do. A text file goes on to saveDataAsText() even without a path.
    switch (isNamed ? report.source : DataSource::kNone) {
        case DataSource::kTextFile:
            saveDataAsText(session_, &window_);
            break;
        case DataSource::kWorkbook:
            saveDataInWorkbook(session_, &window_);
            break;
        default:
            session_.document().questions().tell(
                Icon::kInformation,
                QStringLiteral("データ保存は、データの取得先がテキストファイルま"
                               "たはExcelの場合のみ利用可能です。"));
    }
}

void ReportCommands::showRegistration() {
    // Has to happen before the window is created, because its constructor copies the settings of
    // the session.
    if (!registration_) session_.restoreSettings();  // else it is as it was filled in
    showOnly(registration_, session_, &window_);
}

void ReportCommands::showDeletion() {
    // Read again each time, also when the window is already open.
    session_.definitions().refresh();
    showOnly(deletion_, session_, &window_);
}

}  // namespace designer
