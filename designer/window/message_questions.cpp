#include "designer/window/message_questions.h"

#include <QApplication>
#include <QFileDialog>
#include <QGridLayout>
#include <QMessageBox>

#include "designer/properties/password_dialogs.h"

namespace designer {
namespace {

constexpr QMessageBox::Icon kIcons[] = {QMessageBox::NoIcon, QMessageBox::Information,
                                        QMessageBox::Warning, QMessageBox::Critical};

// While a dialog asks, the pointer does not tell to wait, whatever is going on.
class UsualPointer {
  public:
    UsualPointer() {
        if (busy_) QApplication::setOverrideCursor(Qt::ArrowCursor);
    }
    ~UsualPointer() {
        if (busy_) QApplication::restoreOverrideCursor();
    }
    UsualPointer(const UsualPointer&) = delete;
    UsualPointer& operator=(const UsualPointer&) = delete;

  private:
    const bool busy_ = QApplication::overrideCursor() != nullptr;
};

QMessageBox::StandardButton show(QMessageBox::Icon icon, const QString& text,
                                 QMessageBox::StandardButtons buttons,
                                 QMessageBox::StandardButton escape) {
    const UsualPointer pointer;
    QMessageBox box(icon, QStringLiteral("OxelReport101"), text, buttons,
                    QApplication::activeWindow());
    box.setTextFormat(Qt::PlainText);
    box.setEscapeButton(escape);
    // A short text leaves no room for the title beside the window's buttons.
    if (auto* const grid = qobject_cast<QGridLayout*>(box.layout())) {
        const int title = box.fontMetrics().horizontalAdvance(box.windowTitle());
        grid->addItem(new QSpacerItem(5 * title / 2, 0), grid->rowCount(), 0, 1,
                      grid->columnCount());
    }
    return static_cast<QMessageBox::StandardButton>(box.exec());
}

}  // namespace

bool MessageQuestions::confirm(const QString& question) {
    return show(QMessageBox::Question, question, QMessageBox::Yes | QMessageBox::No,
                QMessageBox::No) == QMessageBox::Yes;
}

Questions::Answer MessageQuestions::ask(const QString& question) {
    switch (show(QMessageBox::Question, question,
                 QMessageBox::Yes | QMessageBox::No | QMessageBox::Cancel, QMessageBox::Cancel)) {
        case QMessageBox::Yes:
            return Answer::kYes;
        case QMessageBox::No:
            return Answer::kNo;
        default:
            return Answer::kCancel;
    }
}

void MessageQuestions::tell(Icon icon, const QString& message) {
    show(kIcons[static_cast<int>(icon)], message, QMessageBox::Ok, QMessageBox::Ok);
}

Questions::PasswordAnswer MessageQuestions::askPassword(
    const std::function<bool(const QString&)>& isRight) {
    const UsualPointer pointer;
    return showPasswordDialog(*this, QApplication::activeWindow(), isRight);
}

std::optional<QString> MessageQuestions::askSavePath(const QString& suggestion) {
    const UsualPointer pointer;
    QFileDialog dialog(QApplication::activeWindow(), QStringLiteral("名前をつけてﾌｫｰﾑを保存"));
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setNameFilters({QStringLiteral("ﾌｫｰﾑ(*.oxf)"), QStringLiteral("すべて(*)")});
    dialog.setDefaultSuffix("oxf");
    if (!suggestion.isEmpty()) dialog.selectFile(suggestion);
    if (dialog.exec() != QDialog::Accepted) return std::nullopt;
    return dialog.selectedFiles().value(0);
}

void MessageQuestions::setBusy(bool busy) {
    if (busy)
        QApplication::setOverrideCursor(Qt::WaitCursor);
    else
        QApplication::restoreOverrideCursor();
}

}  // namespace designer
