/*
 * Builds a connection string in a dialog, either from an ODBC data source picked in a second
 * dialog or from four boxes for an SQL Server. Both ways replace one and the same string, which is
 * also bound to a text box below the tabs, and call refresh after changing it. askConnection runs
 * the dialog on a copy of the caller's string and hands the copy back only when the dialog was
 * accepted and the string is not empty.
 */
#include "designer/reports/connection_dialog.h"

#include <QFormLayout>
#include <QListWidget>
#include <QTabWidget>

#include "designer/databases/connection_text.h"
#include "designer/databases/database.h"
#include "designer/widgets/byte_limited_edit.h"
#include "designer/widgets/dialog.h"
#include "designer/widgets/value_controls.h"

namespace designer {
namespace {

// One limit serves all the boxes made by addBox, those for passwords too.
constexpr TextLimit kName{512, true};

// A box of a dialog that makes a text out of what is typed into several.
ByteLimitedEdit* addBox(QFormLayout* form, const char* name, const char16_t* caption,
                        bool secret = false) {
    auto* const box = new ByteLimitedEdit(name, kName);
    // The echo mode only masks the display; text() still gives what was typed.
    if (secret) box->setEchoMode(QLineEdit::Password);
    addRow(form, QString::fromUtf16(caption), box);
    return box;
}

// The data sources that the ODBC driver manager knows.
class DataSourceDialog : public Dialog {
  public:
    DataSourceDialog(const QStringList& sources, QWidget* parent)
        : Dialog(parent, "frmDataSource", QStringLiteral("データソースの選択")),
          sources_(new QListWidget) {
        sources_->setObjectName("LstDataSource");
        sources_->addItems(sources);
        // The first source is current from the start, so OK works without a click in the list.
        sources_->setCurrentRow(0);
        // A double click goes through the OK button, so that it takes the same way as a press on
        // it. The button is looked up only then, long after addButtons below has run.
        connect(sources_, &QListWidget::itemDoubleClicked, this, [this] { button(kOk)->click(); });
        body()->addWidget(sources_);
        auto* const form = new QFormLayout;
        body()->addLayout(form);
        user_ = addBox(form, "txtUserID", u"ﾕｰｻﾞｰID");
        password_ = addBox(form, "txtPassword", u"ﾊﾟｽﾜｰﾄﾞ", true);
        addButtons({kOk, kCancel});
    }

    // Needs a current item. Source Sales with user ann and no password gives "DSN=Sales; UID=ann;
    // ": an empty box adds no item here, unlike on the server page.
    QString connection() const {
        QString text = connectionItem("DSN", sources_->currentItem()->text());
        if (!user_->text().isEmpty()) text += u' ' + connectionItem("UID", user_->text());
        if (!password_->text().isEmpty()) text += u' ' + connectionItem("PWD", password_->text());
        return text + u' ';
    }

  protected:
    HelpTopic helpTopic() const override { return HelpTopic::kRegistration; }
    // Guards connection(), which dereferences the current item.
    bool apply() override { return sources_->currentItem() != nullptr; }

  private:
    QListWidget* sources_;
    ByteLimitedEdit* user_;
    ByteLimitedEdit* password_;
};

class ConnectionDialog : public Dialog {
  public:
    ConnectionDialog(QString& connection, Questions& questions, QWidget* parent)
        : Dialog(parent, "frmConnectText", QStringLiteral("接続文字列の作成")),
          connection_(connection),
          questions_(questions) {
        auto* const pages = new QTabWidget;
        pages->addTab(sourcePage(), QStringLiteral("ﾃﾞｰﾀｿｰｽ"));
        pages->addTab(serverPage(), "SQL Server");
        body()->addWidget(pages);
        auto* const text = new ByteLimitedText("txtConnextText", {32767, true});
        text->setAccessibleName(QStringLiteral("接続文字列"));
        text->setFixedHeight(text->fontMetrics().height() * 5);
        text->setTabChangesFocus(true);
        bind(text, connection_);
        body()->addWidget(text);
        addButtons({kOk, kCancel, kHelp});
        refresh();
    }

  protected:
    HelpTopic helpTopic() const override { return HelpTopic::kRegistration; }

  private:
    QWidget* sourcePage() {
        auto* const page = new QWidget;
        auto* const all = new QVBoxLayout(page);
        all->addWidget(
            new QLabel(QStringLiteral("ｺﾝﾄﾛｰﾙﾊﾟﾈﾙのODBCﾃﾞｰﾀｿｰｽｱﾄﾞﾐﾆｽﾄﾚｰﾀで設定した\n"
                                      "ﾃﾞｰﾀｿｰｽ名から接続文字列を取得します")));
        all->addWidget(newButton("btnMakeDSN", u"接続文字列の取得", [this] { chooseSource(); }), 0,
                       Qt::AlignLeft);
        all->addStretch();
        return page;
    }

    // Replaces the whole string, whatever was typed into it before; with no source or after a
    // cancel it stays as it was.
    void chooseSource() {
        const QStringList sources = dataSources();
        if (sources.isEmpty()) {
            questions_.tell(Questions::Icon::kInformation,
                            QStringLiteral("ODBCデータソースが設定されていません。~/.odbc.ini また"
                                           "は /etc/odbc.ini に登録して下さい。"));
            return;
        }
        DataSourceDialog dialog(sources, this);
        if (dialog.exec() != QDialog::Accepted) return;
        connection_ = dialog.connection();
        refresh();
    }

    QWidget* serverPage() {
        auto* const page = new QWidget;
        auto* const form = new QFormLayout(page);
        auto* const server = addBox(form, "txtServerName", u"ｻｰﾊﾞｰ名");
        auto* const database = addBox(form, "txtDbName", u"ﾃﾞｰﾀﾍﾞｰｽ名");
        auto* const user = addBox(form, "txtUserID", u"ﾕｰｻﾞｰID");
        auto* const password = addBox(form, "txtPassword", u"ﾊﾟｽﾜｰﾄﾞ", true);
        form->addRow(
            new QLabel(QStringLiteral("SQL Server用の接続文字列を上記のﾊﾟﾗﾒｰﾀから作成します。")));
        // The pointers to the boxes are captured by value, since the locals are gone when this
        // runs. Empty boxes still give their items, such as "UID=;".
        form->addRow(newButton("btnMakeText", u"接続文字列の作成", [=, this] {
            connection_ = connectionItem("UID", user->text()) +
                          connectionItem("PWD", password->text()) +
                          connectionItem("DATABASE", database->text()) +
                          connectionItem("SERVER", server->text()) + "DRIVER={SQL Server};";
            refresh();
        }));
        return page;
    }

    // The caller's string, changed at once and not only on OK, so it must outlive the dialog and a
    // cancel does not restore it.
    QString& connection_;
    Questions& questions_;
};

}  // namespace

std::optional<QString> askConnection(const QString& connection, Questions& questions,
                                     QWidget* parent) {
    QString made = connection;
    // The string is looked at only after exec has returned accepted, when the dialog has changed
    // it through its reference.
    if (ConnectionDialog(made, questions, parent).exec() != QDialog::Accepted || made.isEmpty())
        return std::nullopt;
    return made;
}

}  // namespace designer
