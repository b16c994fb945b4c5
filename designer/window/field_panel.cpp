/*
 * Keeps a table of field icons and names in step with the document, in both directions. Signals of
 * the document refill the rows or move the current row to the selected field; a double click or
 * Return selects the row's field in the document, then asks for its dialog or edits its name in
 * place. A typed name reaches the document through the table's cellChanged signal, so code that
 * fills name cells itself blocks the table's signals first. While hidden, the panel ignores the
 * document and catches up when it is shown.
 */
#include "designer/window/field_panel.h"

#include <QApplication>
#include <QHeaderView>
#include <QShortcut>
#include <QSignalBlocker>
#include <QStyledItemDelegate>
#include <QTimer>
#include <QVBoxLayout>

#include "designer/document/text_bytes.h"
#include "designer/properties/field_edits.h"
#include "designer/widgets/byte_limited_edit.h"
#include "designer/widgets/icons.h"
#include "include/oxedit101.h"

namespace designer {
namespace {

// kColumns is the number of columns, not a column.
enum Column { kKind, kName, kColumns };

constexpr int kRowHeight = 20;

// Null for kinds without an icon of their own; the row then shows only the name.
const char* iconOf(ObjectKind kind) {
    switch (kind) {
        case ObjectKind::kField:
            return "text-field";
        case ObjectKind::kSelectButton:
            return "select-button";
        case ObjectKind::kGrid:
            return "grid";
        case ObjectKind::kBarcode:
            return "barcode";
        case ObjectKind::kImage:
            return "image";
        case ObjectKind::kGraph:
            return "graph";
        default:
            return nullptr;
    }
}

// Limits what can be typed to kFieldNameBytes. Whether the name is acceptable is decided later, by
// renameField.
class NameEditor : public QStyledItemDelegate {
  public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem&,
                          const QModelIndex&) const override {
        auto* const editor = new ByteLimitedEdit("txtFieldName", {kFieldNameBytes});
        editor->setParent(parent);
        editor->setFrame(false);
        return editor;
    }
};

}  // namespace

FieldPanel::FieldPanel(Document& document)
    : document_(document),
      head_(new PanelHead(QStringLiteral(" ﾌｨｰﾙﾄﾞ"), "lblFieldTitle", "btnFieldEnd")),
      sheet_(new QTableWidget(0, kColumns)) {
    setObjectName("SSPanelField");
    sheet_->setObjectName("spsField");
    sheet_->setAccessibleName(QStringLiteral("ﾌｨｰﾙﾄﾞ"));
    sheet_->setHorizontalHeaderLabels({QString(), QStringLiteral("ﾌｨｰﾙﾄﾞ名称")});
    sheet_->horizontalHeader()->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    sheet_->horizontalHeader()->setSectionResizeMode(kKind, QHeaderView::Fixed);
    sheet_->horizontalHeader()->setStretchLastSection(true);
    sheet_->horizontalHeader()->resizeSection(kKind, 28);
    sheet_->verticalHeader()->hide();
    // Follows the font: up to a height of 16 the row stays at 20 pixels, a height of 22 makes it
    // 26.
    const int rowHeight = qMax(kRowHeight, fontMetrics().height() + 4);
    sheet_->verticalHeader()->setMinimumSectionSize(rowHeight);
    sheet_->verticalHeader()->setDefaultSectionSize(rowHeight);
    sheet_->horizontalHeader()->setFixedHeight(rowHeight);
    sheet_->setShowGrid(false);
    sheet_->setTabKeyNavigation(false);  // Tab goes on to the next panel
    sheet_->setSelectionBehavior(QAbstractItemView::SelectRows);
    sheet_->setSelectionMode(QAbstractItemView::SingleSelection);
    // Editing starts only through editItem, after the row's field has been selected in the
    // document. rename() depends on that order.
    sheet_->setEditTriggers(QAbstractItemView::NoEditTriggers);
    // A view does not own its delegate, so the sheet is made its parent to have it deleted.
    sheet_->setItemDelegateForColumn(kName, new NameEditor(sheet_));
    auto* const all = new QVBoxLayout(this);
    all->setContentsMargins({});
    all->setSpacing(2);
    all->addWidget(head_);
    all->addWidget(sheet_, 1);

    connect(head_, &PanelHead::closeWanted, this, &FieldPanel::closeWanted);
    head_->follow(sheet_);
    connect(sheet_, &QTableWidget::cellDoubleClicked, this, [this](int row, int column) {
        // fieldChosen promises that the field is selected, so it is sent only after choose() has
        // succeeded.
        if (document_.isReadOnly() || !choose(row)) return;
        Q_EMIT fieldChosen();
        if (column == kKind)
            Q_EMIT dialogWanted();
        else if (document_.canEdit())
            sheet_->editItem(sheet_->item(row, kName));
    });
    // Return takes the same path as a double click, in the current column. The shortcut works only
    // while the table itself has the focus, so Return in an open name editor still ends the edit.
    new QShortcut(
        Qt::Key_Return, sheet_,
        [this] {
            if (sheet_->currentRow() >= 0)
                Q_EMIT sheet_->cellDoubleClicked(sheet_->currentRow(), sheet_->currentColumn());
        },
        Qt::WidgetShortcut);
    connect(sheet_, &QTableWidget::cellChanged, this, [this](int row, int column) {
        if (column == kName) rename(row, sheet_->item(row, kName)->text());
    });

    connect(&document, &Document::fieldsChanged, this, &FieldPanel::refill);
    connect(&document, &Document::formReplaced, this, &FieldPanel::refill);
    connect(&document, &Document::selectionChanged, this, &FieldPanel::followSelection);
}

void FieldPanel::showEvent(QShowEvent* event) {
    // A widget already counts as visible when its show event arrives, so refill() does not turn
    // back at its first test.
    refill();
    QWidget::showEvent(event);
}

void FieldPanel::refill() {
    if (!isVisible()) return;
    // Without this, each name set below would emit cellChanged and be taken for a rename.
    const QSignalBlocker quiet(sheet_);
    const QList<FieldEntry> fields = fieldList(document_.handle());
    sheet_->setRowCount(static_cast<int>(fields.size()));
    for (int row = 0; row < fields.size(); ++row) {
        auto* const kind = new QTableWidgetItem;
        // Leaves out the editable flag, so the icon cell can be selected but not typed in.
        kind->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable);
        if (const char* const icon = iconOf(fields[row].kind)) kind->setIcon(themedIcon(icon));
        sheet_->setItem(row, kKind, kind);
        sheet_->setItem(row, kName, new QTableWidgetItem(fields[row].name));
    }
    followSelection();
}

void FieldPanel::followSelection() {
    if (!isVisible()) return;
    const ObjectRecord& shown = document_.record();
    const QString& name = shown.field.fieldName;  // of the last field, when this is none
    // Only a single selected field with a name has a row to show; otherwise the loop is skipped
    // and no row stays current, which also makes Return do nothing.
    const bool one = document_.selection().count == 1 && isFieldObject(shown) && !name.isEmpty();
    for (int row = 0; one && row < sheet_->rowCount(); ++row)
        if (sheet_->item(row, kName)->text() == name) return sheet_->setCurrentCell(row, kName);
    sheet_->setCurrentCell(-1, -1);
}

// Finds the field by the name in its row. Exactly one object must be selected afterwards, because
// what follows, dialog or rename, works on the document's current field.
bool FieldPanel::choose(int row) {
    const QByteArray name = toBytes(sheet_->item(row, kName)->text());
    const std::int32_t result = document_.select([&](std::int32_t form) {
        std::int32_t kind = 0;
        std::int32_t index = 0;
        return blyFieldGetObjectInfo(form, name, &kind, &index);
    });
    return result >= 0 && document_.selection().count == 1;
}

// The document's field is the one that was chosen when its row began to be edited.
void FieldPanel::rename(int row, const QString& name) {
    // Read before renaming, which may change the record.
    const QString before = document_.record().field.fieldName;
    const FieldEdit edited = renameField(document_, name);
    accepted_ = edited != FieldEdit::kRefused;
    // Renaming can refill the table, so the row may no longer exist. Any outcome but kDone puts
    // the old name back; only kRefused also opens the editor again.
    if (edited == FieldEdit::kDone || row >= sheet_->rowCount()) return;
    const QSignalBlocker quiet(sheet_);
    sheet_->item(row, kName)->setText(before);
    if (!accepted_)
        QTimer::singleShot(0, this, [this, row] {
            if (row < sheet_->rowCount()) sheet_->editItem(sheet_->item(row, kName));
        });
}

// Moving the focus makes the delegate commit the text, which runs cellChanged and rename() before
// setFocus returns, so accepted_ holds the verdict by then. It starts as true because without an
// open editor nothing is there to refuse.
bool FieldPanel::commitPendingEdit() {
    accepted_ = true;
    QWidget* const editor = sheet_->focusWidget();
    if (editor && editor != sheet_ && sheet_->isAncestorOf(editor) && editor->hasFocus())
        sheet_->setFocus();  // which ends the edit
    return accepted_;
}

}  // namespace designer
