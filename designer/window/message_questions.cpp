/*
 * Puts a document's questions to the user as dialogs over the active window and turns the answers
 * into plain return values. The message boxes go through show(), which settles what Escape means
 * and, where asked, what Enter presses; the password and file dialogs are opened directly. A
 * UsualPointer lives as long as each of these calls waits, so that a waiting pointer set by
 * setBusy() gives way to an arrow and comes back afterwards.
 */
#include "designer/window/message_questions.h"

#include <QAbstractButton>
#include <QApplication>
#include <QFileDialog>
#include <QFileInfo>
#include <QGridLayout>
#include <QMessageBox>

#include "designer/document/forms_folder.h"
#include "designer/properties/password_dialogs.h"
#include "desktop/help_window.h"

namespace designer {
namespace {

// Indexed by the numeric value of Icon in tell(), so the order has to follow that enumeration.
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
    // A copy would take a second cursor off Qt's stack for the one that was put there.
    UsualPointer(const UsualPointer&) = delete;
    UsualPointer& operator=(const UsualPointer&) = delete;

  private:
    // Read once, before the constructor's body runs, so that the destructor takes a cursor off the
    // stack exactly when the constructor put one on.
    const bool busy_ = QApplication::overrideCursor() != nullptr;
};

// With NoButton for enter, Qt picks the default button itself, which for Yes and No is Yes.
QMessageBox::StandardButton show(QMessageBox::Icon icon, const QString& title, const QString& text,
                                 QMessageBox::StandardButtons buttons,
                                 QMessageBox::StandardButton escape,
                                 QMessageBox::StandardButton enter = QMessageBox::NoButton) {
    const UsualPointer pointer;
    QMessageBox box(icon, title, text, buttons, ox::askingWindow());
    // Keeps Qt from taking a text with angle brackets for rich text.
    box.setTextFormat(Qt::PlainText);
    box.setEscapeButton(escape);
    box.setDefaultButton(enter);
    // As on the program's own dialogs.
    for (QAbstractButton* const button : box.buttons()) button->setIcon({});
    // A short text leaves no room for the title beside the window's buttons.
    if (auto* const grid = qobject_cast<QGridLayout*>(box.layout())) {
        // An empty item across all columns of a new last row forces the width: a title 100 pixels
        // wide gives at least 250. The layout owns the item.
        const int width = box.fontMetrics().horizontalAdvance(title);
        grid->addItem(new QSpacerItem(5 * width / 2, 0), grid->rowCount(), 0, 1,
                      grid->columnCount());
    }
    return static_cast<QMessageBox::StandardButton>(box.exec());
}

}  // namespace

bool MessageQuestions::confirm(const QString& question, const QString& title) {
    return show(QMessageBox::Question, title, question, QMessageBox::Yes | QMessageBox::No,
                QMessageBox::No) == QMessageBox::Yes;
}

// Differs from confirm() in that Enter, too, means No.
bool MessageQuestions::confirmLoss(const QString& question, const QString& title) {
    return show(QMessageBox::Question, title, question, QMessageBox::Yes | QMessageBox::No,
                QMessageBox::No, QMessageBox::No) == QMessageBox::Yes;
}

Questions::Answer MessageQuestions::ask(const QString& question, const QString& title) {
    switch (show(QMessageBox::Question, title, question,
                 QMessageBox::Yes | QMessageBox::No | QMessageBox::Cancel, QMessageBox::Cancel)) {
        case QMessageBox::Yes:
            return Answer::kYes;
        case QMessageBox::No:
            return Answer::kNo;
        // Escape and closing the box arrive here as Cancel.
        default:
            return Answer::kCancel;
    }
}

void MessageQuestions::tell(Icon icon, const QString& message, const QString& title) {
    show(kIcons[static_cast<int>(icon)], title, message, QMessageBox::Ok, QMessageBox::Ok);
}

Questions::PasswordAnswer MessageQuestions::askPassword(
    const std::function<bool(const QString&)>& isRight) {
    const UsualPointer pointer;
    return showPasswordDialog(*this, ox::askingWindow(), isRight);
}

std::optional<QString> MessageQuestions::askSavePath(const QString& suggestion) {
    const UsualPointer pointer;
    QFileDialog dialog(ox::askingWindow(), QStringLiteral("名前をつけてﾌｫｰﾑを保存"));
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setNameFilters({QStringLiteral("ﾌｫｰﾑ(*.oxf)"), QStringLiteral("すべて(*)")});
    dialog.setDefaultSuffix("oxf");
    if (!suggestion.isEmpty()) dialog.selectFile(suggestion);
    if (dialog.exec() != QDialog::Accepted) return std::nullopt;
    const QString chosen = dialog.selectedFiles().value(0);
    // An existing file keeps its name whatever its ending; only a new name goes through
    // withEnding().
    const QString path = QFileInfo::exists(chosen) ? chosen : withEnding(chosen, "oxf");
    // The dialog has asked about the name that it knows.
    if (path != chosen && QFileInfo::exists(path) && !confirmOverwrite(*this, path))
        return std::nullopt;
    return path;
}

QString MessageQuestions::askOpenPath(const QString& neighbour) {
    const UsualPointer pointer;
    return QFileDialog::getOpenFileName(
        ox::askingWindow(), QStringLiteral("フォームファイルを開く"),
        neighbour.isEmpty() ? QString() : QFileInfo(neighbour).path(),
        QStringLiteral("ﾌｫｰﾑ(*.oxf);;すべて(*)"));
}

// Works on a stack, so each call with true needs one with false.
void MessageQuestions::setBusy(bool busy) {
    if (busy)
        QApplication::setOverrideCursor(Qt::WaitCursor);
    else
        QApplication::restoreOverrideCursor();
}

}  // namespace designer
