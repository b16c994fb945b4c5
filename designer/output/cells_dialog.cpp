/*
 * Shows the values that a grid or graph has in one record as a table, and writes them back when
 * the dialog is accepted. Grids and most graphs have one report column per cell, laid out row by
 * row from the first column of the field. A scatter graph keeps its points in a single text,
 * "x,y,x,y", which showPoints takes apart and points puts together again. The constructor and
 * apply must use the same layout, or values would land in other cells.
 */
#include "designer/output/cells_dialog.h"

#include <QCursor>
#include <QHeaderView>
#include <QScreen>
#include <QShowEvent>

#include "designer/document/text_bytes.h"
#include "designer/widgets/value_controls.h"
#include "desktop/typing_conversion.h"

namespace designer {
namespace {

// Points beyond the last one, to be filled.
constexpr int kPoints = 500;

// The last argument is a pointer to the member that holds the name, so one function serves grid
// columns, graph items and series. A blank name is replaced by its number, counted from 1.
template <class List, class Name>
QStringList headers(const List& list, int count, Name name) {
    QStringList texts;
    for (int i = 0; i < count; ++i) {
        const QString text = trimBlanks(list[static_cast<std::size_t>(i)].*name);
        texts += text.isEmpty() ? QString::number(i + 1) : text;
    }
    return texts;
}

}  // namespace

CellsDialog::CellsDialog(ReportData& data, int record, int column, const ObjectRecord& field,
                         QWidget* parent)
    : Dialog(parent, "gridDataForm", QStringLiteral("グリッドデータ")),
      data_(data),
      record_(record),
      column_(column),
      scatter_(field.kind == ObjectKind::kGraph && field.graph.kind == kScatterGraph),
      table_(new QTableWidget) {
    layout()->setSizeConstraint(QLayout::SetDefaultConstraint);
    setSizeGripEnabled(true);
    table_->setObjectName("GridData");
    new ox::CellTyping(*table_);
    body()->addWidget(table_);
    addButtons({kOk, kCancel});
    resize(sizeHint().expandedTo({434, 280}));

    const QString& first = data.text(record, column);
    if (scatter_) {
        table_->setColumnCount(2);
        // Two values make a row: "1,2,3,4" has 3 commas, and 3 / 2 + 1 is 2 rows. An odd value at
        // the end still gets its row. The table has at least kPoints rows in all.
        table_->setRowCount(std::max(kPoints, static_cast<int>(first.count(u',')) / 2 + 1));
        table_->setHorizontalHeaderLabels({"X", "Y"});
        showPoints(first);
        return;
    }
    const ReportColumn& cells = data.columns()[static_cast<std::size_t>(column)];
    table_->setColumnCount(cells.across);
    table_->setRowCount(cells.down);
    if (field.kind == ObjectKind::kGrid) {
        // The field may name fewer columns than there are cells, or more; reading stops at the
        // smaller count.
        const int named = std::min(cells.across, static_cast<int>(field.grid.columns.size()));
        table_->setHorizontalHeaderLabels(headers(field.grid.columns, named, &GridColumn::name));
    } else {
        const GraphInfo& graph = field.graph;
        table_->setHorizontalHeaderLabels(
            headers(graph.items, std::min(cells.across, graph.itemCount), &GraphItem::name));
        table_->setVerticalHeaderLabels(
            headers(graph.series, std::min(cells.down, graph.seriesCount), &GraphSeries::name));
    }
    showWholeNames(table_);
    // With 3 cells across, the third cell of the second row is column + 1 * 3 + 2, five behind the
    // first.
    for (int down = 0; down < cells.down; ++down)
        for (int across = 0; across < cells.across; ++across)
            setText(down, across, data.text(record, column + down * cells.across + across));
}

void CellsDialog::setText(int row, int column, const QString& text) {
    // The table owns the item and deletes the one it replaces.
    table_->setItem(row, column, new QTableWidgetItem(text));
}

QString CellsDialog::text(int row, int column) const {
    // A cell that was never filled has no item and counts as empty.
    const QTableWidgetItem* const item = table_->item(row, column);
    return item ? item->text() : QString();
}

void CellsDialog::showPoints(const QString& text) {
    int place = 0;
    for (const QString& value : text.split(u',')) {
        // Even places are X, odd ones Y: the third value, place 2, starts row 1.
        setText(place / 2, place % 2, value);
        ++place;
    }
}

// Empty values between others keep their place.
QString CellsDialog::points() const {
    QStringList values;
    // The number of values up to the last one that is not empty; the blank rest of the table is
    // cut off there. With 1 in the first X and 3 in the second, the result is "1,,3".
    qsizetype used = 0;
    for (int row = 0; row < table_->rowCount(); ++row)
        for (int column = 0; column < 2; ++column) {
            // A comma inside a value would shift all values behind it when the text is split
            // again.
            values += trimBreaks(text(row, column)).remove(u',');
            if (!values.back().isEmpty()) used = values.size();
        }
    return values.mid(0, used).join(u',');
}

bool CellsDialog::apply() {
    // The cell that is being typed in gives its text when it loses the focus.
    table_->setFocus();
    if (scatter_) {
        data_.setText(record_, column_, points());
        return true;
    }
    // The column count was set to the cells across, so this is the order in which the constructor
    // read them.
    for (int row = 0; row < table_->rowCount(); ++row)
        for (int column = 0; column < table_->columnCount(); ++column)
            data_.setText(record_, column_ + row * table_->columnCount() + column,
                          text(row, column));
    return true;
}

// Beside the place that was clicked.
void CellsDialog::showEvent(QShowEvent* event) {
    Dialog::showEvent(event);
    // Spontaneous events come from the window system, as when the window is restored; it then
    // stays where the user left it.
    if (event->spontaneous()) return;
    const QRect room = screen()->availableGeometry();
    const QSize size = frameSize();
    const QPoint place = QCursor::pos() - QPoint(size.width() / 3, 0);
    // The maximum is taken last, so a window larger than the screen keeps its left and top edges
    // visible. right() is the last pixel inside, hence the + 1.
    move(std::max(room.left(), std::min(place.x(), room.right() + 1 - size.width())),
         std::max(room.top(), std::min(place.y(), room.bottom() + 1 - size.height())));
}

}  // namespace designer
