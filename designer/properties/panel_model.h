// The rows of the property panel as a table of two columns: captions and values.
#pragma once

#include <QAbstractTableModel>
#include <QStyledItemDelegate>
#include <optional>

#include "designer/properties/panel_rows.h"
#include "designer/widgets/sample_painter.h"

namespace designer {

class PanelModel : public QAbstractTableModel {
    Q_OBJECT

  public:
    enum Column { kCaption, kValue, kColumns };

    PanelModel(Document& document, QObject* parent);

    // Takes over what the document shows now. False when the rows are others than before.
    bool refresh();

    const ObjectRecord& shown() const { return shown_; }
    PanelRow row(int index) const { return rows_[static_cast<std::size_t>(index)]; }
    int indexOf(PanelRow row) const;  // -1 when it is not there
    QString text(PanelRow row) const { return rowText(row, shown_, document_); }

    // The row that is being edited has a dark caption.
    void setEdited(std::optional<PanelRow> row);
    bool isEdited(int index) const { return edited_ == row(index); }

    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex&) const override { return kColumns; }
    QVariant data(const QModelIndex& index, int role) const override;
    Qt::ItemFlags flags(const QModelIndex& index) const override;

  private:
    Document& document_;
    ObjectRecord shown_;
    std::vector<PanelRow> rows_;
    std::optional<PanelRow> edited_;
};

// Draws the colours and the sample of the fill.
class PanelDelegate : public QStyledItemDelegate {
  public:
    PanelDelegate(Document& document, const PanelModel& model, QObject* parent);
    void paint(QPainter* painter, const QStyleOptionViewItem& option,
               const QModelIndex& index) const override;

  private:
    const QImage& fillSample(QSize size, qreal ratio) const;

    Document& document_;
    const PanelModel& model_;
    mutable FillLook sampled_;
    mutable QImage sample_;
};

}  // namespace designer
