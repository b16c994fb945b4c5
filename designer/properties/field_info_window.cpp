/*
 * Shows the descriptions of a form's fields as text and saves them to a file. showFieldInfo()
 * fetches the text once and opens the window only if there is any. The window runs modally, and
 * save() writes what stands in it at that moment.
 */
#include <QDialog>
#include <QFileDialog>
#include <QMenuBar>
#include <QShortcut>
#include <QVBoxLayout>

#include "designer-engine/form_document.h"
#include "designer/document/text_bytes.h"
#include "designer/properties/form_tools.h"
#include "designer/widgets/help.h"
#include "designer/widgets/window_place.h"
#include "desktop/plain_text_edit.h"
#include "engine/api/form_queries.h"
#include "platform/files.h"

namespace designer {
namespace {

class FieldInfoWindow : public QDialog {
  public:
    // These flags give the window a maximise button but ask for none to minimise it.
    FieldInfoWindow(Questions& questions, QWidget* parent, const QString& text)
        : QDialog(parent, Qt::Window | Qt::WindowTitleHint | Qt::WindowMaximizeButtonHint |
                              Qt::WindowCloseButtonHint),
          questions_(questions),
          text_(new ox::PlainTextEdit(text)) {
        setObjectName("frmFieldInfo");
        setWindowTitle("ﾌｨｰﾙﾄﾞ情報");
        auto* layout = new QVBoxLayout(this);
        layout->setContentsMargins({});
        auto* menus = new QMenuBar;
        layout->setMenuBar(menus);
        QMenu* file = menus->addMenu("ファイル(&F)");
        file->addAction("名前を付けて保存(&A)", this, &FieldInfoWindow::save)
            ->setObjectName("mnuFileSave");
        file->addAction("終了(&X)", this, &QDialog::accept)->setObjectName("mnuFileEnd");
        connect(new QShortcut(Qt::Key_F1, this), &QShortcut::activated, this,
                [this] { showHelp(this, HelpTopic::kFieldList); });
        text_->setObjectName("txtField");
        text_->setLineWrapMode(QPlainTextEdit::NoWrap);
        layout->addWidget(text_);
        // Width and height are limited separately: in a room of 1000 by 400 the window gets 578 by
        // 400.
        resize(QSize(578, 481).boundedTo(roomOf(*this).size()));
    }

  private:
    void save() {
        QFileDialog dialog(this, "ﾌｨｰﾙﾄﾞ情報の保存");
        dialog.setAcceptMode(QFileDialog::AcceptSave);
        // confirmOverwrite() asks below, so the file dialog must not ask as well.
        dialog.setOption(QFileDialog::DontConfirmOverwrite);
        dialog.setNameFilters({"txt (*.txt)", "すべて (*)"});
        // Added to a name without a suffix: "fields" becomes "fields.txt". The check for an
        // existing file below sees the completed path.
        dialog.setDefaultSuffix("txt");
        if (dialog.exec() != QDialog::Accepted) return;
        const QString path = dialog.selectedFiles().value(0);
        if (platform::fileExists(path.toStdString()) && !confirmOverwrite(questions_, path)) return;
        // The text control separates lines by \n alone. The file gets \r\n, also after the last
        // line: "a\nb" becomes "a\r\nb\r\n".
        const QByteArray bytes = toBytes(text_->toPlainText().replace('\n', "\r\n") + "\r\n");
        // The message takes the system's last error, so no other call should come between the
        // failed write and qt_error_string().
        if (!platform::replaceFile(path.toStdString(), bytes.toStdString()))
            questions_.tell(Questions::Icon::kCritical,
                            "ファイルへの書き込みに失敗しました。 " + qt_error_string());
    }

    Questions& questions_;
    QPlainTextEdit* text_;
};

}  // namespace

void showFieldInfo(Document& document, QWidget* parent) {
    const std::string text = ox::fieldDescriptions(ox::findDocument(document.handle())->form);
    if (text.empty())
        document.questions().tell(Questions::Icon::kInformation, "フィールドがありません。");
    else
        FieldInfoWindow(document.questions(), parent, fromBytes(text)).exec();
}

}  // namespace designer
