// A field's name, without the characters that formulas and lists of names use.
#include "designer/document/field_names.h"

#include "designer/document/text_bytes.h"
#include "designer/properties/field_edits.h"
#include "designer/properties/object_dialogs.h"
#include "designer/widgets/byte_limited_edit.h"
#include "designer/widgets/dialog.h"

namespace designer {
namespace {

constexpr char kMessageTitle[] = "フィールド名称の指定";

// The space is part of the list, so a name cannot have one in its middle either; the underscore is
// not in it and stays allowed.
constexpr const char* kForbidden = " !\"#$%&'()*+,-./:;<=>?@[\\]^`{|}~";

class FieldNameDialog : public Dialog {
  public:
    FieldNameDialog(Document& document, QWidget* parent)
        : Dialog(parent, "FieldNameForm", "ﾌｨｰﾙﾄﾞ名称の指定"),
          document_(document),
          name_(document.record().field.fieldName),
          box_(new ByteLimitedEdit("TextFieldName", {kFieldNameBytes, false, kForbidden})) {
        box_->setAccessibleName("ﾌｨｰﾙﾄﾞ名称");
        box_->setMinimumWidth(230);
        bind(box_, name_);
        body()->addWidget(box_);
        addButtons({kOk, kCancel});
        refresh();
        // Selected last, once the box has its text, so that typing replaces the whole name.
        box_->selectAll();
    }

  protected:
    HelpTopic helpTopic() const override { return HelpTopic::kFieldName; }
    // A name equal to the stored one skips the search, or the field would be found as its own
    // duplicate. For a duplicate, Yes returns false and keeps the dialog open with the box entered
    // again; No returns true before renameField is reached, so the field keeps its old name.
    bool apply() override {
        const ObjectRecord& object = document_.record();
        if (isFieldObject(object) && name_ != object.field.fieldName &&
            fieldNameExists(document_.handle(), trimBlanks(name_))) {
            enterBox("TextFieldName");
            return !document_.questions().confirm("ﾌｨｰﾙﾄﾞ名称が重複しています。再入力しますか？",
                                                  kMessageTitle);
        }
        renameField(document_, name_, kMessageTitle);
        return true;
    }

  private:
    Document& document_;
    QString name_;
    ByteLimitedEdit* box_;
};

}  // namespace

void showFieldNameDialog(Document& document, QWidget* parent) {
    FieldNameDialog(document, parent).exec();
}

}  // namespace designer
