#include "designer/document/property_values.h"
#include "designer/properties/object_dialogs.h"
#include "designer/widgets/dialog.h"
#include "designer/widgets/picture_options.h"
#include "include/oxedit101.h"

namespace designer {
namespace {

class AlignDialog : public Dialog {
  public:
    AlignDialog(Document& document, QWidget* parent);

  private:
    bool apply() override;
    HelpTopic helpTopic() const override { return HelpTopic::kAlign; }

    Document& document_;
    int kind_ = 0;
    int property_ = 0;
};

AlignDialog::AlignDialog(Document& document, QWidget* parent)
    : Dialog(parent, "ObjResizeForm", "ｵﾌﾞｼﾞｪｸﾄを揃える"), document_(document) {
    const auto number = [](auto value) { return static_cast<int>(value); };
    auto* row = new QHBoxLayout;
    body()->addLayout(row);

    auto* kinds = new PictureOptions("OptionObject", "ｵﾌﾞｼﾞｪｸﾄの種類");
    kinds->add(number(ObjectKind::kText), "文字列");
    kinds->add(number(ObjectKind::kField), "ﾃｷｽﾄﾌｨｰﾙﾄﾞ");
    kinds->add(number(ObjectKind::kLine), "直線");
    kinds->add(number(ObjectKind::kBox), "ボックス");
    bind(kinds, kind_);
    row->addWidget(kinds);

    auto* properties = new PictureOptions("OptionProperty", "ﾌﾟﾛﾊﾟﾃｨ");
    properties->add(number(PropertyId::kX), "横位置");
    properties->add(number(PropertyId::kY), "縦位置");
    properties->add(number(PropertyId::kWidth), "幅");
    properties->add(number(PropertyId::kHeight), "高さ");
    bind(properties, property_);
    row->addWidget(properties);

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
    if (kind_ == 0) return refuse("オブジェクトの種類を選択して下さい。");
    if (property_ == 0) return refuse("プロパティを選択して下さい。");
    const std::int32_t result = document_.edit(
        [this](std::int32_t form, bool) { return blyObjectsResize(form, kind_, property_); });
    if (result < BLY_REFUSED) refuse("オブジェクトの変更に失敗しました。");
    return false;
}

}  // namespace

void showAlignDialog(Document& document, QWidget* parent) {
    AlignDialog(document, parent).exec();
}

}  // namespace designer
