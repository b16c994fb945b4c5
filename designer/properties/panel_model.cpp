/*
 * Supplies the property panel with rows, texts and marks, and paints the cells that need more than
 * text. The model works on a copy of the record that the document shows, so refresh has to be
 * called when the document has changed. The delegate reads the same copy through the model, which
 * must outlive it.
 */
#include "designer/properties/panel_model.h"

#include <QAbstractItemView>
#include <QPainter>
#include <algorithm>

#include "designer/document/units.h"

namespace designer {

PanelModel::PanelModel(Document& document, QObject* parent)
    : QAbstractTableModel(parent), document_(document) {
    refresh();
}

// When the rows stay the same, only the values are announced and the view keeps its current cell
// and editor. Otherwise the model is reset, which makes views drop both.
bool PanelModel::refresh() {
    shown_ = document_.shownRecord();
    std::vector<PanelRow> rows = panelRows(shown_.kind, document_.kind());
    if (rows == rows_) {
        Q_EMIT dataChanged(index(0, kValue), index(rowCount() - 1, kValue));
        return true;
    }
    // Views must hear of the reset before rows_ changes, as their old indexes no longer fit
    // afterwards.
    beginResetModel();
    rows_ = std::move(rows);
    // The row being edited may not be among the new ones.
    edited_.reset();
    endResetModel();
    return false;
}

int PanelModel::indexOf(PanelRow row) const {
    const auto found = std::ranges::find(rows_, row);
    return found == rows_.end() ? -1 : static_cast<int>(found - rows_.begin());
}

// Announces the whole caption column, so that the row marked before is redrawn as well as the new
// one. Without a row the mark goes away.
void PanelModel::setEdited(std::optional<PanelRow> row) {
    edited_ = row;
    Q_EMIT dataChanged(index(0, kCaption), index(rowCount() - 1, kCaption));
}

// Rows of a table have no children, so a valid parent has none.
int PanelModel::rowCount(const QModelIndex& parent) const {
    return parent.isValid() ? 0 : static_cast<int>(rows_.size());
}

QVariant PanelModel::data(const QModelIndex& index, int role) const {
    if (!index.isValid()) return {};  // views copy the current cell also when there is none
    const bool isCaption = index.column() == kCaption;
    const PanelRow row = this->row(index.row());
    const QString caption = QString::fromUtf16(infoOf(row).caption);
    switch (role) {
        case Qt::DisplayRole:
            return isCaption ? " " + caption : text(row);
        case Qt::AccessibleTextRole:
            // A value is read out together with its caption, since the cell alone does not tell
            // what it belongs to.
            return isCaption ? caption : caption + " " + text(row);
        case Qt::ToolTipRole:
            return isCaption ? QVariant() : text(row).left(200);
        case Qt::BackgroundRole:
            // An empty variant leaves the colour to the view.
            return isCaption && isEdited(index.row()) ? QColor(0, 0, 128) : QVariant();
        case Qt::ForegroundRole:
            return isCaption && isEdited(index.row()) ? QColor(Qt::white) : QVariant();
        default:
            return {};
    }
}

// Views let input methods type on what can be edited; numbers need none.
Qt::ItemFlags PanelModel::flags(const QModelIndex& index) const {
    const Qt::ItemFlags flags = QAbstractTableModel::flags(index);
    // The index is checked first because row() reads the vector without checking bounds.
    const bool isText = index.isValid() && infoOf(row(index.row())).editor == RowEditor::kText;
    return isText ? flags | Qt::ItemIsEditable : flags;
}

PanelDelegate::PanelDelegate(Document& document, const PanelModel& model, QObject* parent)
    : QStyledItemDelegate(parent), document_(document), model_(model) {}

// The sample is kept until the look or the size in pixels changes; a cell of 100 by 20 at ratio
// 1.5 needs 150 by 30. The returned reference shows the new image after the next call.
const QImage& PanelDelegate::fillSample(QSize size, qreal ratio) const {
    const ObjectRecord& shown = model_.shown();
    const FillLook look = fillOf(shown, shown.kind);
    if (look != sampled_ || sample_.size() != size * ratio) {
        sample_ = SamplePainter(document_, ratio).fill(look, size);
        sampled_ = look;
    }
    return sample_;
}

void PanelDelegate::paint(QPainter* painter, const QStyleOptionViewItem& option,
                          const QModelIndex& index) const {
    const PanelRow row = model_.row(index.row());
    QStyleOptionViewItem plain = option;
    // The usual marks of selection and focus are taken off; only a caption may get one back below.
    plain.state &= ~(QStyle::State_Selected | QStyle::State_HasFocus);
    if (index.column() == PanelModel::kCaption) {
        // Enter edits the row whose caption is marked.
        const auto* const view = qobject_cast<const QAbstractItemView*>(option.widget);
        // Marked only while the view has the focus, since otherwise Enter does not go to it.
        if (view && view->hasFocus() && view->currentIndex().row() == index.row())
            plain.state |= QStyle::State_Selected;
        QStyledItemDelegate::paint(painter, plain, index);
    } else if (row == PanelRow::kFill) {
        const QSize size = option.rect.size();
        painter->drawImage(option.rect.topLeft(),
                           fillSample(size, painter->device()->devicePixelRatioF()));
    } else if (row == PanelRow::kForeColour || row == PanelRow::kBackColour) {
        const Look& look = model_.shown().look;
        const int side = option.rect.height();
        const QRect swatch(option.rect.topLeft(), QSize(side, side));
        // The swatch leaves a margin and the text starts to its right, so the background is
        // painted here first.
        painter->fillRect(option.rect, option.palette.base());
        painter->setPen(Qt::gray);
        painter->setBrush(
            toColour(row == PanelRow::kForeColour ? look.foreColour : look.backColour));
        // Leaves 3 pixels free on each side: in a row 20 high the outline runs from 3 to 16, as a
        // pen one pixel wide draws one beyond the rectangle's right and bottom edge.
        painter->drawRect(swatch.adjusted(3, 3, -4, -4));
        // The text moves to the right of the swatch.
        plain.rect.setLeft(swatch.right());
        QStyledItemDelegate::paint(painter, plain, index);
    } else {
        QStyledItemDelegate::paint(painter, plain, index);
    }
}

}  // namespace designer
