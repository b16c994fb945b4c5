/*
 * Asks for the password of a form, or sets, changes and removes it, each in a modal dialog that
 * ends before the function that shows it returns. The checks sit in apply(), which returns false
 * for a refused entry after a message and with the focus back in the box concerned. Asking only
 * yields an answer, which starts as cancelled. Setting writes a number derived from the text to
 * the document, where 0 stands for no password.
 */
#include "designer/properties/password_dialogs.h"

#include <QFormLayout>
#include <QLineEdit>
#include <QRegularExpressionValidator>

#include "designer/widgets/dialog.h"
#include "designer/widgets/enter_order.h"
#include "designer/widgets/value_controls.h"

namespace designer {
namespace {

// The pattern allows up to 30 ASCII letters and digits and matches an empty text too, so emptiness
// has to be handled in apply().
QLineEdit* passwordBox(const char* name) {
    static const QRegularExpression kAllowed("[0-9A-Za-z]{0,30}");
    auto* box = new QLineEdit;
    box->setObjectName(name);
    box->setEchoMode(QLineEdit::Password);
    box->setValidator(new QRegularExpressionValidator(kAllowed, box));
    box->setMinimumWidth(box->fontMetrics().averageCharWidth() * 32);
    return box;
}

class PasswordDialog : public Dialog {
  public:
    // isRight is kept by reference and has to outlive the dialog. showPasswordDialog() keeps to
    // this by running the dialog within its own call.
    PasswordDialog(Questions& questions, QWidget* parent,
                   const std::function<bool(const QString&)>& isRight)
        : Dialog(parent, "frmPassword", "パスワード"),
          questions_(questions),
          isRight_(isRight),
          password_(passwordBox("txtPassword")) {
        password_->setAccessibleName("パスワード");
        body()->addWidget(password_);
        addButtons({kOk, kCancel});
        auto* readOnly = new QPushButton("読み取り専用で開く");
        readOnly->setObjectName("btnReadOnly");
        // Push buttons in a dialog are auto-default in Qt, so without this Enter could choose
        // reading only.
        readOnly->setAutoDefault(false);
        body()->addWidget(readOnly);
        connect(readOnly, &QPushButton::clicked, this, [this] {
            // Set before the dialog closes, because the caller reads answer() and not the result
            // of exec(), which could not tell reading only from a right password.
            answer_ = Questions::PasswordAnswer::kReadOnly;
            accept();
        });
        // A default button would take Enter while the password box has the focus. Here the key
        // follows the order given to leadEnter().
        button(kOk)->setDefault(false);
        button(kOk)->setAutoDefault(false);
        leadEnter({password_, button(kOk)});
        password_->setFocus();
    }

    Questions::PasswordAnswer answer() const { return answer_; }

  private:
    HelpTopic helpTopic() const override { return HelpTopic::kPassword; }
    // A wrong password leaves the answer at cancelled, so giving up afterwards still reports that.
    // The text is selected for the next attempt to replace it.
    bool apply() override {
        if (isRight_(password_->text())) {
            answer_ = Questions::PasswordAnswer::kAccepted;
            return true;
        }
        questions_.tell(Questions::Icon::kNone, "パスワードが違います。");
        password_->selectAll();
        password_->setFocus();
        return false;
    }

    Questions& questions_;
    const std::function<bool(const QString&)>& isRight_;
    QLineEdit* password_;
    Questions::PasswordAnswer answer_ = Questions::PasswordAnswer::kCancelled;
};

class NewPasswordDialog : public Dialog {
  public:
    NewPasswordDialog(Document& document, QWidget* parent)
        : Dialog(parent, "frmPassNew", "パスワード登録"),
          document_(document),
          old_(passwordBox("txtPassOld")),
          new_(passwordBox("txtPassword")),
          again_(passwordBox("txtPassword2")) {
        auto* form = new QFormLayout;
        // The number 0 means that there is no old password to ask for, and the focus then starts
        // in the new one.
        old_->setEnabled(document.passwordNumber() != 0);
        addRow(form, "旧パスワード", old_);
        addRow(form, "新パスワード", new_);
        addRow(form, "確認", again_);
        body()->addLayout(form);
        addButtons({kOk, kCancel});
        button(kOk)->setDefault(false);
        button(kOk)->setAutoDefault(false);
        leadEnter({old_, new_, again_, button(kOk)});
        (old_->isEnabled() ? old_ : new_)->setFocus();
    }

  private:
    HelpTopic helpTopic() const override { return HelpTopic::kPassword; }
    // With the focus in the box that is meant.
    bool refuse(const char* message, QLineEdit* box) {
        box->setFocus();
        box->selectAll();
        return tell(message);
    }
    bool tell(const char* message) {
        document_.questions().tell(Questions::Icon::kNone, message);
        return false;
    }

    // An empty new password takes the old one away.
    bool apply() override {
        // Read before the write, since the closing message depends on whether there was a password
        // until now.
        const std::int32_t now = document_.passwordNumber();
        if (now != 0) {
            if (old_->text().isEmpty()) return refuse("旧パスワードを入力して下さい。", old_);
            // The numbers are compared, not the texts, as the document is asked only for a number.
            if (passwordNumber(old_->text()) != now)
                return refuse("旧パスワードが違います。", old_);
        } else if (new_->text().isEmpty()) {
            return refuse("パスワードを入力して下さい。", new_);
        }
        if (new_->text() != again_->text())
            return refuse("[確認]ボックスのパスワードが違います。再入力して下さい。", again_);
        // With an old password, two empty new boxes pass the comparison above and store 0, which
        // removes it. Without one they were refused earlier.
        if (!document_.setPasswordNumber(new_->text().isEmpty() ? 0 : passwordNumber(new_->text())))
            return false;
        tell(now == 0 ? "パスワードが登録されました。" : "パスワードが変更されました。");
        return true;
    }

    Document& document_;
    QLineEdit* old_;
    QLineEdit* new_;
    QLineEdit* again_;
};

}  // namespace

Questions::PasswordAnswer showPasswordDialog(
    Questions& questions, QWidget* parent,
    const std::function<bool(const QString& password)>& isRight) {
    PasswordDialog dialog(questions, parent, isRight);
    dialog.exec();
    return dialog.answer();
}

void showNewPasswordDialog(Document& document, QWidget* parent) {
    NewPasswordDialog(document, parent).exec();
}

}  // namespace designer
