/*
 * Asks for a kind of object and one of four properties, and passes the pair to blyObjectsResize as
 * an edit of the form. Two tables supply both the captions on screen and the values passed on. The
 * number of an option is its index in its table, which ties the constructor to apply.
 */
#include "designer/document/property_values.h"
#include "designer/properties/object_dialogs.h"
#include "designer/widgets/dialog.h"
#include "designer/widgets/picture_options.h"
#include "include/oxedit101.h"

namespace designer {
namespace {

// The order counts twice: it is that of the options and the meaning of kind_, so 2 stands for
// kLine.
constexpr struct {
    ObjectKind kind;
    const char* caption;
} kKinds[] = {{ObjectKind::kText, "文字列"},
              {ObjectKind::kField, "ﾃｷｽﾄﾌｨｰﾙﾄﾞ"},
              {ObjectKind::kLine, "直線"},
              {ObjectKind::kBox, "ボックス"}};
constexpr struct {
    PropertyId id;
    const char* caption;
} kProperties[] = {{PropertyId::kX, "横位置"},
                   {PropertyId::kY, "縦位置"},
                   {PropertyId::kWidth, "幅"},
                   {PropertyId::kHeight, "高さ"}};

class AlignDialog : public Dialog {
  public:
    AlignDialog(Document& document, QWidget* parent);

  private:
    bool apply() override;
    HelpTopic helpTopic() const override { return HelpTopic::kAlign; }

    Document& document_;
    int kind_ = -1;  // of the lists above; -1 none
    int property_ = -1;
};

AlignDialog::AlignDialog(Document& document, QWidget* parent)
    : Dialog(parent, "ObjResizeForm", "ｵﾌﾞｼﾞｪｸﾄを揃える"), document_(document) {
    auto* row = new QHBoxLayout;
    body()->addLayout(row);

    const auto add = [&](const char* name, const QString& title, const auto& choices, int& value) {
        auto* options = new PictureOptions(name, title);
        // Numbers start at 0 in table order, because apply uses them as indices.
        int number = 0;
        for (const auto& choice : choices) options->add(number++, choice.caption);
        bind(options, value);
        row->addWidget(options);
    };
    add("OptionObject", "ｵﾌﾞｼﾞｪｸﾄの種類", kKinds, kind_);
    add("OptionProperty", "ﾌﾟﾛﾊﾟﾃｨ", kProperties, property_);

    addButtons({kOk, kCancel, kHelp});
    button(kOk)->setText("実行");
    button(kCancel)->setText("閉じる");
}

// The dialog stays: each press is a step of its own.
bool AlignDialog::apply() {
    const auto refuse = [this](const char* message) {
        document_.questions().tell(Questions::Icon::kWarning, message, windowTitle());
        return false;
    };
    // These two checks also keep -1 from being used as an index below.
    if (kind_ < 0) return refuse("オブジェクトの種類を選択して下さい。");
    if (property_ < 0) return refuse("プロパティを選択して下さい。");
    const std::int32_t result = document_.edit([this](std::int32_t form, bool) {
        return blyObjectsResize(form, static_cast<std::int32_t>(kKinds[kind_].kind),
                                static_cast<std::int32_t>(kProperties[property_].id));
    });
    // Only results below BLY_REFUSED bring this message; BLY_REFUSED itself does not.
    if (result < BLY_REFUSED) refuse("オブジェクトの変更に失敗しました。");
    return false;
}

}  // namespace

// The dialog is modal and lives on the stack, so this returns once the user has closed it.
void showAlignDialog(Document& document, QWidget* parent) {
    AlignDialog(document, parent).exec();
}

}  // namespace designer
