/*
 * Shows the records of the report as a table with menus to save, preview, add and remove them. The
 * table works directly on the data of the session, so there is nothing to copy back; only a cell
 * that is still being typed in has to be closed before the data are used. Most commands first ask
 * formIsOpen, which tells the user itself when there is no form. The place of the window is
 * restored at the start and kept at each change.
 */
#include "designer/output/data_window.h"

#include <QClipboard>
#include <QEvent>
#include <QGuiApplication>
#include <QHeaderView>
#include <QMenuBar>
#include <QStyle>
#include <algorithm>

#include "designer/document/setting_keys.h"
#include "designer/reports/data_commands.h"
#include "designer/widgets/help.h"
#include "designer/widgets/window_place.h"
#include "desktop/typing_conversion.h"

namespace designer {
namespace {

constexpr char kMessageTitle[] = "帳票データ";

}  // namespace

using Icon = Questions::Icon;

DataWindow::DataWindow(ReportSession& session, QWidget* parent)
    : QMainWindow(parent, Qt::Window), session_(session), table_(new QTableView) {
    setObjectName("DataForm");
    setWindowTitle(QStringLiteral("帳票データ"));
    table_->setObjectName("GridExcel");
    table_->setModel(&session.data());
    table_->setWordWrap(false);
    table_->setSelectionMode(QTableView::ContiguousSelection);  // as the pages of a print-out
    new ox::CellTyping(*table_);
    table_->verticalHeader()->setDefaultSectionSize(table_->fontMetrics().height() + 8);
    setCentralWidget(table_);
    addMenus();
    fitColumns();
    // A reset may bring other columns, whose widths have to be set anew.
    connect(&session.data(), &QAbstractItemModel::modelReset, this, &DataWindow::fitColumns);
    restorePlace(*this, session.document().settings(), keys::kDataForm);
}

void DataWindow::addMenus() {
    const auto addMenu = [this](const char* name, const char16_t* title) {
        QMenu* const menu = menuBar()->addMenu(QString::fromUtf16(title));
        menu->setObjectName(name);
        return menu;
    };
    // Takes a plain widget, so that an action can go into a menu or directly onto the menu bar, as
    // the help does.
    const auto add = [this](QWidget* menu, const char* name, const char16_t* caption, auto&& work) {
        auto* const action = new QAction(QString::fromUtf16(caption), this);
        action->setObjectName(name);
        connect(action, &QAction::triggered, this, work);
        menu->addAction(action);
    };
    QMenu* const file = addMenu("mnuFileMain", u"ﾌｧｲﾙ(&F)");
    // The names are at hand to be pasted into the file that the data will come from.
    connect(file, &QMenu::aboutToShow, this, [this] {
        QString names;
        // Opening the menu replaces the clipboard. Each name is followed by a tab, the last one
        // too; without columns the clipboard is left alone.
        for (const ReportColumn& column : session_.data().columns()) names += column.header + u'\t';
        if (!names.isEmpty()) QGuiApplication::clipboard()->setText(names);
    });
    add(file, "mnuFileSave", u"ﾃｷｽﾄﾌｧｲﾙへﾃﾞｰﾀ保存(&S)", [this] {
        // Otherwise the text of the cell being typed in would be missing from the file.
        closeCell();
        saveDataAsText(session_, this);
    });
    add(file, "mnuFilePreview", u"ﾌﾟﾚﾋﾞｭｰ(&V)", [this] { showRecord(); });
    file->addSeparator();
    add(file, "mnuFileExit", u"終了(&X)", [this] { close(); });

    QMenu* const options = addMenu("mnuOptionMain", u"ｵﾌﾟｼｮﾝ(&O)");
    add(options, "mnuOptionField(0)", u"ﾌｨｰﾙﾄﾞ名称の取得（横方向）(&H)",
        [this] { copyFieldNames(QStringLiteral("\t")); });
    add(options, "mnuOptionField(1)", u"ﾌｨｰﾙﾄﾞ名称の取得（縦方向）(&V)",
        [this] { copyFieldNames(QStringLiteral("\n")); });
    add(options, "mnuOptionInsert", u"行の追加(&I)", [this] { addRecord(); });
    add(options, "mnuOptionDelete", u"行の削除(&D)", [this] { removeRecord(); });

    add(menuBar(), "mnuHelpMain", u"ﾍﾙﾌﾟ(&H)", [this] { showHelp(this, HelpTopic::kDataWindow); });
    // Means the help action, which was added last. Anything added to the bar between these two
    // lines would get the key instead.
    menuBar()->actions().constLast()->setShortcut(Qt::Key_F1);
}

// By the length of the names, which is the same for any number of records.
void DataWindow::fitColumns() {
    // No column is narrower than ten digits. If a digit is 7 pixels wide, a name of 50 needs 64,
    // so the column gets 70 and the frame.
    constexpr int kFewest = 10;
    const int character = table_->fontMetrics().horizontalAdvance(u'0');
    const int frame = 2 * (table_->style()->pixelMetric(QStyle::PM_FocusFrameHMargin) + 1);
    int section = 0;
    for (const ReportColumn& column : session_.data().columns()) {
        const int named = table_->fontMetrics().horizontalAdvance(column.header) + 2 * character;
        table_->setColumnWidth(section++, std::max(named, kFewest * character) + frame);
    }
}

// Whole columns are no choice of records, and neither is the cell where the cursor stands.
RecordRange DataWindow::markedRecords() const {
    RecordRange block;
    const QItemSelection marked = table_->selectionModel()->selection();
    // An empty block is returned when nothing is marked, or just one cell.
    if (marked.isEmpty() || (marked.size() == 1 && marked[0].width() * marked[0].height() == 1))
        return block;
    for (const QItemSelectionRange& range : marked) {
        // A range over all rows but not all columns is a choice of columns. With all columns
        // marked it is a choice of all records and passes.
        if (range.height() == session_.data().recordCount() &&
            range.width() < session_.data().columnCount())
            return {};
        // Rows count from 0, records of the block from 1: rows 2 to 4 become 3 to 5. Several
        // ranges are joined into one block from the lowest to the highest, including what lies
        // between them. A negative first means that none was taken yet.
        block.first = block.first < 0 ? range.top() + 1 : std::min(block.first, range.top() + 1);
        block.last = std::max(block.last, range.bottom() + 1);
    }
    return block;
}

void DataWindow::refuse(const QString& message) {
    session_.document().questions().tell(Icon::kWarning, message, kMessageTitle);
}

// Shows the message itself, so callers only have to return.
bool DataWindow::formIsOpen() {
    const bool isOpen = !session_.document().path().isEmpty();
    if (!isOpen) refuse(QStringLiteral("フォームを開いて下さい。"));
    return isOpen;
}

void DataWindow::copyFieldNames(const QString& separator) {
    if (!formIsOpen()) return;
    QStringList names;
    for (const ReportColumn& column : session_.data().columns()) names += column.header;
    QGuiApplication::clipboard()->setText(names.join(separator));
    session_.document().questions().tell(
        Icon::kInformation, QStringLiteral("フィールド名称を取得しました。"), kMessageTitle);
}

// Ends the conversion of an input method first, so that its text reaches the cell before the cell
// loses the focus. Setting the focus does nothing for a widget that already has it, which is why
// it is cleared before.
void DataWindow::closeCell() {
    ox::endConversion();
    table_->clearFocus();  // which it may still have while a cell is typed into
    table_->setFocus();
}

void DataWindow::showRecord() {
    if (!formIsOpen()) return;
    closeCell();
    // Without a current cell the row is -1, and the first record is shown.
    const int record = std::max(table_->currentIndex().row(), 0);
    // With 3 records per page, record 7 is on page 7 / 3 + 1 = 3.
    session_.showPage(record / session_.recordsPerPage() + 1);
}

void DataWindow::addRecord() {
    if (!formIsOpen()) return;
    session_.data().addRecord();
    // New records go to the end, so the cursor moves to the last row.
    table_->setCurrentIndex(session_.data().index(session_.data().recordCount() - 1, 0));
}

void DataWindow::removeRecord() {
    if (!formIsOpen()) return;
    const QModelIndex current = table_->currentIndex();
    if (!current.isValid()) return refuse(QStringLiteral("削除する行を選択して下さい。"));
    // What is typed on the page belongs to its record, which may move.
    if (!session_.document().commitPending()) return;
    // Read before the removal, after which the index no longer stands for this row.
    const int row = current.row(), column = current.column();
    session_.data().removeRecord(row);
    // The next one to go is another marked one, else the one behind it.
    QItemSelectionModel& marks = *table_->selectionModel();
    // The removal moves the current cell by itself. If it lands on a marked one, it stays.
    // Otherwise the cursor goes to the old row number, where the following record now is, or to
    // the last row: removing row 4 of 5 leads to row 3. Marks that remain are kept by NoUpdate; if
    // there are none, the new cell is marked.
    if (!marks.isSelected(table_->currentIndex()))
        marks.setCurrentIndex(
            session_.data().index(std::min(row, session_.data().recordCount() - 1), column),
            marks.hasSelection() ? QItemSelectionModel::NoUpdate : QItemSelectionModel::Select);
    // The records behind the removed one have moved up, so the page shown before may no longer
    // exist.
    session_.showPage(1);
}

void DataWindow::closeEvent(QCloseEvent* event) {
    // Before the window goes, so that the text being typed is not lost.
    closeCell();
    QMainWindow::closeEvent(event);
}

// At once: it may still be open when the designer ends and writes its settings.
bool DataWindow::event(QEvent* event) {
    const bool moved = event->type() == QEvent::Move || event->type() == QEvent::Resize;
    // Moves before the window is seen, such as those of restoring its place, are not kept.
    if (moved && isVisible()) keepPlace(*this, session_.document().settings(), keys::kDataForm);
    return QMainWindow::event(event);
}

}  // namespace designer
