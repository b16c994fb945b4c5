/*
 * Opens the data, print and file windows on request and keeps the page in step with the data. A
 * change of the shown page or of the data model makes the pane redraw, and the painter for the
 * data is given to the pane here. The windows are children of the main window and are held by weak
 * pointers, which turn null by themselves when a window is deleted on closing.
 */
#include "designer/output/output_commands.h"

#include "designer/output/data_page.h"

namespace designer {
namespace {

void bringUp(QWidget& window) {
    window.show();
    window.raise();
    window.activateWindow();
}

}  // namespace

OutputCommands::OutputCommands(ReportSession& session, EditPane& pane, QWidget& window)
    : QObject(&window), session_(session), pane_(pane), window_(window), entry_(session, pane) {
    connect(&entry_, &DataEntry::noticeWanted, this, &OutputCommands::noticeWanted);
    pane.setDataPainter([this] { drawDataPage(session_); });
    const auto redraw = [this] { pane_.redrawData(); };
    connect(&session, &ReportSession::pageShown, &pane, [this] {
        pane_.commitInlineEdit();  // it belongs to the record before
        pane_.redrawData();
    });
    const ReportData& data = session.data();
    connect(&data, &QAbstractItemModel::dataChanged, &pane, redraw);
    connect(&data, &QAbstractItemModel::rowsInserted, &pane, redraw);
    connect(&data, &QAbstractItemModel::rowsRemoved, &pane, redraw);
    connect(&data, &QAbstractItemModel::modelReset, &pane, redraw);
    connect(&session.document(), &Document::modeChanged, this, [this] {
        // Hidden, not deleted here: the same window can come back when it is asked for again.
        if (data_ && session_.document().mode() == Mode::kFormDesign) data_->hide();
    });
}

void OutputCommands::commitTyping() {
    if (data_) data_->closeCell();
}

void OutputCommands::showDataWindow() {
    if (!data_) data_ = new DataWindow(session_, &window_);
    bringUp(*data_);
}

void OutputCommands::showPrintDialog() {
    if (!print_) {
        // Marks count only while the data window can be seen, and are taken once, when the dialog
        // is made. A dialog that is already open is just brought to the front with those it got.
        const bool showsMarks = data_ && data_->isVisible();
        const RecordRange marked = showsMarks ? data_->markedRecords() : RecordRange();
        print_ = new FormPrintDialog(session_, marked, &window_);
        print_->setAttribute(Qt::WA_DeleteOnClose);
        connect(print_, &FormPrintDialog::fileWritten, this, [this](const QString& path) {
            Q_EMIT noticeWanted(QStringLiteral("紙には印刷せず、ファイルを作成しました。 ") + path);
        });
    }
    bringUp(*print_);
}

void OutputCommands::showFileDialog(ox::OutputKind target) {
    Document& document = session_.document();
    if (!isReadyForFiles(document, document.questions())) return;
    delete file_;  // it may be for the other kind
    file_ = new FileDialog(session_, target, &window_);
    file_->setAttribute(Qt::WA_DeleteOnClose);
    connect(file_, &FileDialog::made, this, &OutputCommands::noticeWanted);
    bringUp(*file_);
}

}  // namespace designer
