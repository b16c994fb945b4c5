#include "designer/window/message_questions.h"

#include <QApplication>
#include <QFileDialog>
#include <QMessageBox>

namespace designer {
namespace {

constexpr QMessageBox::Icon kIcons[] = {QMessageBox::NoIcon, QMessageBox::Information,
                                        QMessageBox::Warning, QMessageBox::Critical};

// A box shows the usual pointer, whatever is going on.
QMessageBox::StandardButton show(QMessageBox::Icon icon, const QString& text,
                                 QMessageBox::StandardButtons buttons,
                                 QMessageBox::StandardButton escape) {
    QMessageBox box(icon, QStringLiteral("OxelReport101"), text, buttons,
                    QApplication::activeWindow());
    box.setTextFormat(Qt::PlainText);
    if (escape != QMessageBox::NoButton) box.setEscapeButton(escape);
    const bool busy = QApplication::overrideCursor() != nullptr;
    if (busy) QApplication::setOverrideCursor(Qt::ArrowCursor);
    const int answer = box.exec();
    if (busy) QApplication::restoreOverrideCursor();
    return static_cast<QMessageBox::StandardButton>(answer);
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
    const std::function<bool(const QString&)>&) {
    return PasswordAnswer::kReadOnly;
}

std::optional<QString> MessageQuestions::askSavePath(const QString& suggestion) {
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
