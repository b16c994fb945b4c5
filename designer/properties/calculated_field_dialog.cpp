// The formula of a text field, put together from the other fields of the page.
#include <QLabel>

#include "designer/document/field_names.h"
#include "designer/properties/field_edits.h"
#include "designer/properties/object_dialogs.h"
#include "designer/widgets/byte_limited_edit.h"
#include "designer/widgets/dialog.h"
#include "designer/widgets/value_controls.h"

namespace designer {
namespace {

// Works on a copy of the expression. Buttons and field list add text at the end of the box, the
// user can also type in it, and apply hands the result to changeExpression.
class CalculatedFieldDialog : public Dialog {
  public:
    CalculatedFieldDialog(Document& document, QWidget* parent)
        : Dialog(parent, "FieldCalc", "計算式:" + document.record().field.fieldName),
          document_(document),
          expression_(document.record().field.expression),
          box_(new ByteLimitedText("txtCalc", {kFieldPartBytes})) {
        auto* row = new QHBoxLayout;
        auto* clear = addButton(row, "btnClear", "ｸﾘｱ");
        // Empties the variable and not the box; refresh then brings the box into line with it.
        connect(clear, &QPushButton::clicked, this, [this] {
            expression_.clear();
            refresh();
            box_->setFocus();
        });
        constexpr const char* kOperators[] = {"+", "-", "*", "/", "(", ")"};
        // Pairs with kOperators by position: "+" is btnCalc(2) and "(" is btnCalc(0). The two
        // arrays have to be changed together.
        constexpr int kNumbers[] = {2, 3, 4, 5, 0, 1};
        for (int i = 0; i < 6; ++i) {
            auto* button =
                addButton(row, QStringLiteral("btnCalc(%1)").arg(kNumbers[i]), kOperators[i]);
            button->setFixedWidth(button->sizeHint().height());
            connect(button, &QPushButton::clicked, this,
                    [this, text = QString(kOperators[i])] { append(text); });
        }
        row->addWidget(new QLabel("ﾌｨｰﾙﾄﾞ選択"));
        row->addWidget(fieldList(), 1);
        body()->addLayout(row);
        box_->setAccessibleName("計算式");
        box_->setMinimumWidth(420);
        box_->setFixedHeight(box_->fontMetrics().height() * 3 + 12);
        bind(box_, expression_);
        body()->addWidget(box_);
        addButtons({kOk, kCancel});
        refresh();
    }

  protected:
    HelpTopic helpTopic() const override { return HelpTopic::kFormula; }
    bool apply() override {
        // Anything but a refusal counts as done and lets the dialog close.
        return changeExpression(document_, expression_) != FieldEdit::kRefused;
    }

  private:
    static QPushButton* addButton(QHBoxLayout* row, const QString& name, const QString& caption) {
        auto* button = new QPushButton(caption);
        button->setObjectName(name);
        // Push buttons in a Qt dialog are auto-default, so without this Enter could press one of
        // them instead of OK.
        button->setAutoDefault(false);
        row->addWidget(button);
        return button;
    }

    // All text fields but the field itself; those that are calculated too bear a star.
    ChoiceList* fieldList() {
        auto* list = new ChoiceList("cmbDataField");
        list->setAccessibleName("ﾌｨｰﾙﾄﾞ選択");
        QStringList names;
        // The qualification is needed because the member of the same name hides the free function.
        for (const FieldEntry& field : designer::fieldList(document_.handle())) {
            if (!isTextField(field.kind) || names.contains(field.name) ||
                field.name == document_.record().field.fieldName)
                continue;
            // The value of an entry is its position in names, taken before the name is added: 0
            // for the first. The star is in the caption only, so the formula receives the plain
            // name.
            list->add(static_cast<int>(names.size()), (field.calculated ? "*" : "") + field.name);
            names += field.name;
        }
        list->setCurrentIndex(-1);
        // The lambda copies names, so the connection has to be made after the loop has filled it.
        connect(list, &ChoiceList::edited, this,
                [this, names](int index) { append(names.value(index)); });
        return list;
    }

    void append(const QString& text) {
        // Text goes to the end wherever the cursor was, so a button press does not replace a
        // selection.
        box_->moveCursor(QTextCursor::End);
        box_->insertPlainText(text);  // which the limit of the box cuts
        box_->setFocus();
    }

    Document& document_;
    QString expression_;
    ByteLimitedText* box_;
};

}  // namespace

void showCalculatedFieldDialog(Document& document, QWidget* parent) {
    // Only text fields can have a formula; for other objects no dialog appears.
    if (document.record().kind != ObjectKind::kField) return;
    CalculatedFieldDialog(document, parent).exec();
}

}  // namespace designer
