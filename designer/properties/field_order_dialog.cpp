// The order of the fields of a page, in which lists and data have them.
#include <QLabel>
#include <QListWidget>
#include <QMouseEvent>
#include <QToolButton>

#include "designer-engine/call.h"
#include "designer/document/field_names.h"
#include "designer/document/text_bytes.h"
#include "designer/properties/object_dialogs.h"
#include "designer/widgets/dialog.h"

namespace designer {
namespace {

constexpr char kMessageTitle[] = "フィールド順指定";

constexpr int kName = Qt::UserRole;  // without the star of a calculated field

// A line that is dropped on another takes its place.
class OrderList : public QListWidget {
  public:
    // Set by a press in the list or on an arrow, even when no line moves in the end; mayDiscard
    // goes by this and not by the order.
    bool touched = false;

    // The line is taken out before it is inserted, so to counts in the shortened list and is also
    // its final row. With A B C D, moving 0 to 2 leaves B C D and then gives B C A D. Rows outside
    // the list are ignored, so the arrows do nothing at either end.
    void moveRow(int from, int to) {
        if (from < 0 || to < 0 || from == to || from >= count() || to >= count()) return;
        insertItem(to, takeItem(from));
        setCurrentRow(to);
    }

  protected:
    void mousePressEvent(QMouseEvent* event) override {
        QListWidget::mousePressEvent(event);
        touched = true;
        // Read after the base class has handled the press, as that is what makes the pressed line
        // current.
        pressed_ = currentRow();
    }
    // The current row follows the pressed mouse.
    void mouseReleaseEvent(QMouseEvent* event) override {
        // Taken and reset in one step: a release without a press before it has from at -1, which
        // moveRow ignores.
        const int from = std::exchange(pressed_, -1);
        const int to = currentRow();
        QListWidget::mouseReleaseEvent(event);
        moveRow(from, to);
    }

  private:
    int pressed_ = -1;
};

class FieldOrderDialog : public Dialog {
  public:
    FieldOrderDialog(Document& document, const QList<FieldEntry>& fields, QWidget* parent)
        : Dialog(parent, "FieldSortForm", "ﾌｨｰﾙﾄﾞ順指定"),
          document_(document),
          list_(new OrderList) {
        list_->setObjectName("ListField");
        list_->setAccessibleName(windowTitle());
        list_->setMinimumSize(210, 290);
        for (const FieldEntry& field : fields) {
            names_ += field.name;
            auto* item = new QListWidgetItem((field.calculated ? "*" : "") + field.name, list_);
            item->setData(kName, field.name);
        }
        auto* row = new QHBoxLayout;
        row->addWidget(list_);
        auto* moves = new QVBoxLayout;
        addMove(moves, "CommandUp", Qt::UpArrow, -1);
        addMove(moves, "CommandDown", Qt::DownArrow, 1);
        moves->addStretch();
        row->addLayout(moves);
        body()->addLayout(row);
        addButtons({kOk, kCancel, kHelp}, Qt::Vertical);
        setNotice("ﾌｨｰﾙﾄﾞ名称を選択し、上下ﾎﾞﾀﾝで移動。");
    }

    bool mayDiscard() override {
        return !list_->touched || confirmDiscard(document_.questions(), kMessageTitle);
    }

  protected:
    // The names come from kName and not from the text of the lines, which may begin with a star.
    // An order equal to the first one ends without an edit, even if lines were moved there and
    // back. A negative result of the edit is reported and keeps the dialog open.
    bool apply() override {
        QStringList names;
        for (int i = 0; i < list_->count(); ++i) names += list_->item(i)->data(kName).toString();
        if (names == names_) return true;
        std::vector<std::string> order;
        for (const QString& name : names) order.push_back(toBytes(name).toStdString());
        const std::int32_t result = document_.edit([&](std::int32_t form, bool) {
            return ox::withDocument(form, [&](ox::FormDocument& edited) {
                edited.setFieldOrders(order);
                return ox::kDone;
            });
        });
        if (result >= 0) return true;
        document_.questions().tell(Questions::Icon::kCritical, "フィールド順変更エラー");
        return false;
    }
    HelpTopic helpTopic() const override { return HelpTopic::kFieldOrder; }

  private:
    void addMove(QVBoxLayout* column, const char* name, Qt::ArrowType arrow, int by) {
        auto* button = new QToolButton;
        button->setObjectName(name);
        button->setAccessibleName(by < 0 ? "上へ" : "下へ");
        button->setArrowType(arrow);
        connect(button, &QToolButton::clicked, this, [this, by] {
            list_->touched = true;
            const QListWidgetItem* const item = list_->currentItem();
            // A list can have a current line that is not selected; the arrows move a line just
            // when it is both, so the user sees which one will go.
            if (item && item->isSelected())
                list_->moveRow(list_->currentRow(), list_->currentRow() + by);
        });
        column->addWidget(button);
    }

    Document& document_;
    QStringList names_;  // as they were
    OrderList* list_;
};

}  // namespace

void showFieldOrderDialog(Document& document, QWidget* parent) {
    // Without fields there is nothing to order, so a warning takes the place of the dialog.
    const QList<FieldEntry> fields = fieldList(document.handle());
    if (fields.isEmpty())
        document.questions().tell(Questions::Icon::kWarning, "ﾌｨｰﾙﾄﾞがありません");
    else
        FieldOrderDialog(document, fields, parent).exec();
}

}  // namespace designer
