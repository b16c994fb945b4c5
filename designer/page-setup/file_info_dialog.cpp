/*
 * A modal dialog edits a copy of the document's file information. The widgets are bound to fields
 * of that copy and mark it as edited, and the document changes when apply() hands the whole copy
 * back. The same mark decides whether apply() has work to do and whether cancelling needs a
 * question.
 */
#include <QFormLayout>
#include <QGroupBox>
#include <QPushButton>

#include "designer/document/setting_keys.h"
#include "designer/page-setup/page_dialogs.h"
#include "designer/widgets/byte_limited_edit.h"
#include "designer/widgets/dialog.h"
#include "designer/widgets/enter_order.h"
#include "designer/widgets/value_controls.h"
#include "desktop/screen_font.h"

namespace designer {
namespace {

class FileInfoDialog : public Dialog {
  public:
    FileInfoDialog(Document& document, QWidget* parent);

  private:
    // Ties a widget to one field of info_ through a member pointer, so the same code serves text
    // and switches. A new field should be bound through here, because the setter also sets
    // edited_, without which apply() would drop the change.
    template <class Widget, class Value>
    void edit(Widget* widget, Value FileInfo::*member) {
        bind(
            widget, [this, member] { return info_.*member; },
            [this, member](const auto& value) {
                info_.*member = value;
                edited_ = true;
            });
    }
    QWidget* makeKinsoku(std::vector<QWidget*>& order);
    bool apply() override;
    bool mayCancel() override;
    HelpTopic helpTopic() const override { return HelpTopic::kFileInfo; }

    Document& document_;
    FileInfo info_;
    // Not reset once set, so typing a value back to what it was still counts as an edit.
    bool edited_ = false;
};

FileInfoDialog::FileInfoDialog(Document& document, QWidget* parent)
    : Dialog(parent, "FileInfo", QStringLiteral("ファイル情報")),
      document_(document),
      info_(document.fileInfo()) {
    auto* title = new ByteLimitedEdit("TextFormName", {32});
    auto* creator = new ByteLimitedEdit("TextCreater", {32});
    auto* comment = new ByteLimitedText("TextFormInfo", {256});
    // Wide enough for 44 full-width characters in the box's own font, and five lines high with 12
    // pixels to spare.
    comment->setMinimumWidth(comment->fontMetrics().horizontalAdvance(QString(44, u'あ')));
    comment->setFixedHeight(comment->fontMetrics().lineSpacing() * 5 + 12);
    edit(title, &FileInfo::title);
    edit(creator, &FileInfo::creator);
    edit(comment, &FileInfo::comment);
    auto* texts = new QFormLayout;
    addRow(texts, QStringLiteral("フォームファイル名称"), title);
    addRow(texts, QStringLiteral("作成者"), creator);
    addRow(texts, QStringLiteral("ファイルの説明"), comment);
    body()->addLayout(texts);

    // The order in which Enter is to lead through the dialog. makeKinsoku() appends its two boxes,
    // so it has to run before the OK button is added at the end.
    std::vector<QWidget*> order = {title, creator, comment};
    body()->addWidget(makeKinsoku(order));

    struct Switch {
        const char* name;
        const char16_t* caption;
        bool FileInfo::*member;
    };
    for (const Switch& item :
         {Switch{"CheckColorMode", u"ｶﾗｰ描画を行なう", &FileInfo::colour},
          {"CheckPrintMode", u"高速印刷モードにする", &FileInfo::highSpeedPrint},
          {"CheckPdfBarcode", u"ﾊﾞｰｺｰﾄﾞのPDF出力をﾊﾞｰｼﾞｮﾝ10.03以前の精度で行う",
           &FileInfo::oldBarcodePrecision},
          {"CheckTextVer10", u"文字列の描画をﾊﾞｰｼﾞｮﾝ10.0以前の仕様で行う",
           &FileInfo::oldTextDrawing}}) {
        auto* box = new CheckBox(item.name, QString::fromUtf16(item.caption));
        edit(box, item.member);
        body()->addWidget(box);
    }
    addButtons({kOk, kCancel, kHelp});
    button(kOk)->setEnabled(!document.isReadOnly());
    order.push_back(button(kOk));
    leadEnter(order);
    refresh();
    // Comes after refresh() has filled the boxes: the cursor goes to the start, so a long text
    // shows its beginning. The argument false leaves nothing selected.
    for (auto* box : findChildren<QLineEdit*>()) box->home(false);
}

QWidget* FileInfoDialog::makeKinsoku(std::vector<QWidget*>& order) {
    auto* frame = new QGroupBox(QStringLiteral("禁則文字"));
    auto* form = new QFormLayout(frame);
    const auto add = [&](const char* name, const char16_t* caption, int bytes,
                         QString FileInfo::*member) {
        auto* box = new ByteLimitedEdit(name, {bytes});
        box->setFont(ox::screenFont(QStringLiteral("ＭＳ ゴシック"), 9.75, false, false));
        edit(box, member);
        addRow(form, QString::fromUtf16(caption), box);
        order.push_back(box);
    };
    add("TextKinsoku(0)", u"行頭禁則文字", 192, &FileInfo::lineHeadKinsoku);
    add("TextKinsoku(1)", u"行末禁則文字", 64, &FileInfo::lineEndKinsoku);
    auto* presets = new QPushButton(QStringLiteral("初期値に戻す"));
    presets->setObjectName("CommandKinsoku");
    // Otherwise Enter in a text box could press this button and overwrite both lists.
    presets->setAutoDefault(false);
    connect(presets, &QPushButton::clicked, this, [this] {
        // The presets go into the copy alone, so cancelling still drops them. They bypass the
        // setter in edit(), hence edited_ is set by hand, and refresh() brings the new texts into
        // the boxes.
        info_.lineHeadKinsoku = keys::kKinsokuCharHead.preset;
        info_.lineEndKinsoku = keys::kKinsokuCharTail.preset;
        edited_ = true;
        refresh();
    });
    auto* row = new QHBoxLayout;
    row->addWidget(presets);
    row->addStretch();
    form->addRow(QString(), row);
    return frame;
}

// Returns false when the document does not take the information. Turning colour off also resets
// the next object to be drawn to black on white, starting from the current record so that its
// other properties stay. This waits until setFileInfo() has succeeded.
bool FileInfoDialog::apply() {
    if (!edited_) return true;
    if (!document_.setFileInfo(info_)) return false;
    if (!info_.colour) {
        ObjectRecord next = document_.record();
        next.look.foreColour = 0;
        next.look.backColour = 0xFFFFFF;
        document_.setNextObject(next);
    }
    return true;
}

// Asks only when there are edits that could have been stored; a read-only document has nothing to
// lose, since its OK button is disabled.
bool FileInfoDialog::mayCancel() {
    return !edited_ || document_.isReadOnly() ||
           confirmDiscard(document_.questions(), windowTitle());
}

}  // namespace

void showFileInfo(Document& document, QWidget* parent) {
    FileInfoDialog(document, parent).exec();
}

}  // namespace designer
