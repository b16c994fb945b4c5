/*
 * Shows the values of a graph in a table and writes edited cells back into the caller's GraphInfo.
 * The constructor fills the cells from value(); apply() checks the whole table, writes the cells
 * whose text no longer equals value(), and then calls store_. The graph is held by reference, so
 * written values stay in the caller's graph even when store_ returns false. A scatter graph has
 * one row per point with the columns X and Y, while the other kinds have a row per series and a
 * column per item.
 */
#include "designer/properties/graph_data_dialog.h"

#include <QGridLayout>
#include <QLocale>
#include <algorithm>

#include "designer/widgets/value_controls.h"
#include "desktop/typing_conversion.h"
#include "engine/form/number_text.h"

namespace designer {
namespace {

constexpr char kMessageTitle[] = "グラフデータ";
constexpr char kNoNumber[] = "数値を入力してください。";

constexpr int kDigits = 15;  // of a fraction that are exact

}  // namespace

GraphDataDialog::GraphDataDialog(Document& document, QWidget* parent, GraphInfo& graph,
                                 std::function<bool()> store)
    : Dialog(parent, "gdataForm", "ｸﾞﾗﾌﾃﾞｰﾀ"),
      document_(document),
      graph_(graph),
      store_(std::move(store)),
      table_(new QTableWidget) {
    layout()->setSizeConstraint(QLayout::SetDefaultConstraint);
    setSizeGripEnabled(true);
    table_->setObjectName("GridData");
    new ox::CellTyping(*table_);
    QStringList rows;
    QStringList columns;
    if (isScatter()) {
        columns = {"X", "Y"};
        for (int i = 0; i < graph.scatterCount; ++i) rows += QString::number(i + 1);
    } else {
        for (int i = 0; i < graph.itemCount; ++i)
            columns += graph.items[static_cast<std::size_t>(i)].name;
        if (columns.isEmpty()) columns += QString();  // one value for each series
        for (int i = 0; i < graph.seriesCount; ++i)
            rows += graph.series[static_cast<std::size_t>(i)].name;
    }
    table_->setRowCount(static_cast<int>(rows.size()));
    table_->setColumnCount(static_cast<int>(columns.size()));
    table_->setVerticalHeaderLabels(rows);
    table_->setHorizontalHeaderLabels(columns);
    showWholeNames(table_);
    // Each cell gets an item, even an empty one, because apply() uses the result of item() without
    // a null check.
    for (int row = 0; row < table_->rowCount(); ++row)
        for (int column = 0; column < table_->columnCount(); ++column)
            table_->setItem(row, column, new QTableWidgetItem(value(row, column)));
    table_->setCurrentCell(0, 0);
    // Connected after the cells are filled, as filling them would otherwise count as an edit.
    connect(table_, &QTableWidget::cellChanged, this, [this] { edited_ = true; });

    auto* grid = new QGridLayout;
    body()->addLayout(grid);
    grid->addWidget(table_, 1, 1);
    if (!isScatter()) {
        grid->addWidget(new QLabel("項目"), 0, 1, Qt::AlignHCenter);
        grid->addWidget(new QLabel("系列"), 1, 0);
    }
    addButtons({kCancel, kApply});
    button(kCancel)->setText("閉じる");
    button(kApply)->setText("更新");
    resize(sizeHint().expandedTo({420, 320}));
}

QString GraphDataDialog::value(int row, int column) const {
    if (!isScatter()) {
        // The graph is addressed by item and then series, the reverse of row and column. The
        // shortest 'f' form reads back as the same number and has no exponent: 3e9 gives
        // 3000000000.
        const auto amount = graph_.value(column, row);
        return amount ? QString::number(*amount, 'f', QLocale::FloatingPointShortest) : QString();
    }
    const auto place = static_cast<std::size_t>(row);
    // There may be fewer points than scatterCount; the rows beyond them show 0.
    const QPointF point = place < graph_.points.size() ? graph_.points[place] : QPointF();
    return QString::number(column == 0 ? point.x() : point.y(), 'g', kDigits);
}

bool GraphDataDialog::apply() {
    // The whole table is checked before anything is written, so one bad cell leaves the graph as
    // it was.
    for (int row = 0; row < table_->rowCount(); ++row)
        for (int column = 0; column < table_->columnCount(); ++column)
            if (const QTableWidgetItem* item = table_->item(row, column);
                !ox::readNumber(item->text().toStdU16String())) {
                document_.questions().tell(Questions::Icon::kWarning, kNoNumber);
                table_->setCurrentCell(row, column);
                return false;
            }
    // Comes before the writing pass, which indexes points without the bounds check of value().
    if (isScatter()) graph_.setScatterCount(table_->rowCount());
    for (int row = 0; row < table_->rowCount(); ++row)
        for (int column = 0; column < table_->columnCount(); ++column) {
            const QString text = table_->item(row, column)->text();
            // Skipping untouched cells keeps digits that the text lacks: a point at
            // 0.30000000000000004 is shown as 0.3 and would be stored as that.
            if (text == value(row, column)) continue;
            const auto written = ox::readNumber(text.toStdU16String());
            const double number = written->value();
            if (!isScatter()) {
                // An empty cell means no value, which differs from a typed 0.
                graph_.setValue(column, row,
                                written->digits.empty() ? std::nullopt : std::optional(number));
                continue;
            }
            QPointF& point = graph_.points[static_cast<std::size_t>(row)];
            (column == 0 ? point.rx() : point.ry()) = number;
        }
    // When storing fails, edited_ stays set and closing still asks.
    if (!store_()) return false;
    edited_ = false;
    return true;
}

bool GraphDataDialog::mayDiscard() {
    return !edited_ || confirmDiscard(document_.questions(), kMessageTitle);
}

}  // namespace designer
