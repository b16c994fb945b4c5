/*
 * Edits the settings of a select button in a copy of the document's record and writes them back on
 * apply. The boxes are bound to fields of that copy, and the numbers of the picture options are
 * shifted against the codes stored there. apply() first asks for what is not chosen yet, then
 * either changes the selected button or puts the one whose frame was just drawn. showState() opens
 * the boxes that the present style and limit allow.
 */
#include <QFormLayout>

#include "designer/properties/object_dialogs.h"
#include "designer/properties/record_changes.h"
#include "designer/widgets/dialog.h"
#include "designer/widgets/picture_options.h"
#include "designer/widgets/sample_painter.h"
#include "designer/widgets/surface.h"
#include "designer/widgets/value_controls.h"
#include "include/oxedit101.h"

namespace designer {
namespace {

constexpr char kMessageTitle[] = "セレクトボタン";

constexpr int kFirstCode = 11;  // of all settings
constexpr int kFirstOutline = 17;
constexpr int kLastStyle = 19;
constexpr int kMostSelected = 99;
constexpr QSize kShapeSize(20, 20);

class SelectButtonDialog : public Dialog {
  public:
    SelectButtonDialog(Document& document, QWidget* parent);

  private:
    PictureOptions* shapes();
    PictureOptions* options(const char* name, const QString& title, int columns,
                            std::initializer_list<const char*> captions, int& code);
    QWidget* limitFrame();

    bool limitsGroup() const { return record_.field.fieldName.endsWith("_1"); }
    void showState() override;
    bool apply() override;
    HelpTopic helpTopic() const override { return HelpTopic::kSelectButton; }

    Document& document_;
    SamplePainter samples_;
    ObjectRecord record_;
    // Refers into record_, which therefore has to be declared first. The boxes bind to these
    // fields directly.
    SelectButton& button_ = record_.button;
    bool isNew_;  // its frame was drawn, and the first OK or 適用 makes it
    ChoiceList* width_;
    NumberBox* limit_ = nullptr;
};

// Without a selection the document's record describes the next object, so a select button there is
// one that does not exist yet. The boxes are all bound before refresh() at the end fills them.
SelectButtonDialog::SelectButtonDialog(Document& document, QWidget* parent)
    : Dialog(parent, "checkBox", "ｾﾚｸﾄﾎﾞﾀﾝ"),
      document_(document),
      samples_(document, devicePixelRatioF()),
      record_(document.record()),
      isNew_(document.record().kind == ObjectKind::kSelectButton &&
             document.selection().count == 0),
      width_(new ChoiceList("cmbLwidth")) {
    body()->addWidget(shapes());
    body()->addWidget(
        options("optSize", "ｻｲｽﾞ", 5, {"3.5mm", "4.0mm", "4.5mm", "5.0mm", "6.0mm"}, button_.size));
    auto* form = new QFormLayout;
    // Codes run from 11 for 0.2mm to 15 for 1.0mm.
    int code = kFirstCode;
    for (const char* width : {"0.2mm", "0.4mm", "0.6mm", "0.8mm", "1.0mm"})
        width_->add(code++, width);
    bind(width_, button_.frameWidth);
    addRow(form, "線の幅", width_);
    body()->addLayout(form);

    auto* place = new QGroupBox("ｾﾚｸﾄﾎﾞﾀﾝの枠内の表示位置");
    auto* row = new QHBoxLayout(place);
    row->addWidget(options("optHptr", "横位置", 3, {"左", "中央", "右"}, button_.posH));
    row->addWidget(options("optVptr", "縦位置", 3, {"上", "中央", "下"}, button_.posV));
    body()->addWidget(place);
    body()->addWidget(limitFrame());
    addButtons({kOk, kCancel, kApply, kHelp});
    refresh();
}

PictureOptions* SelectButtonDialog::shapes() {
    const char* names[] = {"くぼんだ四角 (チェック)",
                           "くぼんだ四角 (×)",
                           "くぼんだ丸",
                           "四角 (チェック)",
                           "四角 (×)",
                           "丸",
                           "円",
                           "横長の楕円",
                           "縦長の楕円"};
    auto* shapes = new PictureOptions("optStyle", "形状", 9);
    for (int style = kFirstCode; style <= kLastStyle; ++style) {
        ObjectRecord sample;
        sample.kind = ObjectKind::kSelectButton;
        sample.width = kShapeSize.width() * kTwipsPerPixel;
        sample.height = kShapeSize.height() * kTwipsPerPixel;
        sample.field.fieldName = "S";
        sample.button.style = style;
        // Styles below 17 have no line of selectable width; the others are shown with the
        // thinnest, code 11.
        sample.button.frameWidth = style < kFirstOutline ? 0 : kFirstCode;
        shapes->add(style - kFirstCode + 1, samples_.icon(sample, kShapeSize),
                    names[style - kFirstCode]);
    }
    // Shapes count from 1 and styles from 11, so style 17 is option 7.
    bind(
        shapes, [this] { return button_.style - kFirstCode + 1; },
        [this](int shape) { button_.style = shape + kFirstCode - 1; });
    return shapes;
}

PictureOptions* SelectButtonDialog::options(const char* name, const QString& title, int columns,
                                            std::initializer_list<const char*> captions,
                                            int& code) {
    auto* options = new PictureOptions(name, title, columns);
    int number = 0;
    for (const char* caption : captions) options->add(number++, caption);
    // Options count from 0 here: 4.0mm is option 1 and code 12. The reference leads to a field of
    // record_, so the two functions may use it after this one has returned.
    bind(
        options, [&code] { return code - kFirstCode; },
        [&code](int chosen) { code = chosen + kFirstCode; });
    return options;
}

// Of a group of buttons, "name_1", "name_2" and so on, the first one has the limit.
QWidget* SelectButtonDialog::limitFrame() {
    auto* frame = new QGroupBox;
    auto* column = new QVBoxLayout(frame);
    auto* limited = new CheckBox("chkOptionType", "ﾗｼﾞｵﾎﾞﾀﾝ型");
    limited->setToolTip("ｸﾞﾙｰﾌﾟ内で同時選択できる数が制限される場合");
    // The limit itself is the switch: 0 means off, and ticking the box sets it to 1. Taking the
    // tick away and setting it again therefore loses a higher number.
    bind(
        limited, [this] { return button_.selectLimit != 0; },
        [this](int on) { button_.selectLimit = on; });
    column->addWidget(limited);
    // limit_ stays null here, and showState() tests for that.
    if (!limitsGroup()) {
        column->addWidget(
            new QLabel("最大同時選択数の設定はﾌｨｰﾙﾄﾞ名の最後が\"_1”の時のみ指定可能"));
        return frame;
    }
    limit_ = new NumberBox("spinSelMax", kMostSelected, 1, kMostSelected);
    limit_->setSpecialValueText(" ");  // without a limit
    bind(limit_, button_.selectLimit);
    auto* form = new QFormLayout;
    addRow(form, "最大同時選択数", limit_);
    column->addLayout(form);
    return frame;
}

void SelectButtonDialog::showState() {
    width_->setEnabled(button_.style >= kFirstOutline && button_.style <= kLastStyle);
    if (limit_) limit_->setEnabled(button_.selectLimit != 0);
}

bool SelectButtonDialog::apply() {
    // A new button goes on even when nothing was touched, since it has still to be made.
    if (!isNew_ && record_ == document_.record()) return true;
    const auto among = [](int code, int last) { return code >= kFirstCode && code <= last; };
    // The last code depends on the number of options: 15 for five, 13 for three. The line width is
    // asked for only with styles from 17 on, where its box is open.
    const struct {
        bool chosen;
        const char* message;
        const char* box;
    } settings[] = {{among(button_.style, kLastStyle), "形状を選択して下さい。", "optStyle(1)"},
                    {among(button_.size, 15), "サイズを選択して下さい。", "optSize(0)"},
                    {button_.style < kFirstOutline || among(button_.frameWidth, 15),
                     "線の幅を選択して下さい。", "cmbLwidth"},
                    {among(button_.posH, 13), "横位置を選択して下さい。", "optHptr(0)"},
                    {among(button_.posV, 13), "縦位置を選択して下さい。", "optVptr(0)"}};
    for (const auto& [chosen, message, box] : settings) {
        if (chosen) continue;
        enterBox(box);
        document_.questions().tell(Questions::Icon::kCritical, message, kMessageTitle);
        return false;
    }
    // For a change storeObject() does the telling; for a new button it is done below, where
    // BLY_REFUSED ends without a message.
    if (!isNew_) return storeObject(document_, record_);
    const std::int32_t result =
        document_.edit([this](std::int32_t form, bool) { return putObject(form, record_); });
    if (result == BLY_REFUSED) return false;
    if (result < 0) {
        document_.questions().tell(Questions::Icon::kCritical, "オブジェクトの作成に失敗しました。",
                                   kMessageTitle);
        return false;
    }
    // From now on apply() changes this button; otherwise OK after 適用 would put a second one.
    isNew_ = false;
    return true;
}

}  // namespace

void showSelectButtonDialog(Document& document, QWidget* parent) {
    SelectButtonDialog(document, parent).exec();
}

}  // namespace designer
