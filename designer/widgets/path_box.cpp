/*
 * Joins a length-limited text box and a button that opens a dialog. An empty filter asks for a
 * folder, a filter without an ending for an existing file, and a filter with an ending for a file
 * to be written. Edits in the box and choices in the dialog both leave through edited(). A chosen
 * path is not put into the box here: the receiver does that with setValue().
 */
#include "designer/widgets/path_box.h"

#include <QDir>
#include <QFileDialog>
#include <QFileInfo>
#include <QHBoxLayout>
#include <QToolButton>

#include "designer/document/forms_folder.h"
#include "designer/widgets/byte_limited_edit.h"

namespace designer {

constexpr int kLongest = 256;

PathBox::PathBox(const char* name, const QString& title, const QString& filter,
                 const QString& preset, const char* buttonName)
    : title_(title),
      filter_(filter),
      path_(new ByteLimitedEdit(name, {.bytes = kLongest, .unicode = true, .characters = true})) {
    path_->setAccessibleName(title);
    path_->setPlaceholderText(preset);
    path_->setMinimumWidth(path_->fontMetrics().averageCharWidth() * 48);
    auto* const button = new QToolButton;
    button->setObjectName(buttonName);
    button->setText(QStringLiteral("…"));
    button->setAccessibleName(title);
    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->addWidget(path_, 1);
    row->addWidget(button);
    setFocusProxy(path_);
    connect(path_, &ByteLimitedEdit::edited, this, &PathBox::edited);
    connect(button, &QToolButton::clicked, this, &PathBox::choose);
}

void PathBox::setValue(const QString& path) {
    // Equal text is left alone, so handing an edit straight back does not disturb the box while
    // the user types.
    if (path != path_->text()) path_->setText(path);
}

void PathBox::choose() {
    // With nothing entered, the dialog starts from the preset that the box shows.
    const QString at = path_->text().isEmpty() ? path_->placeholderText() : path_->text();
    const QString filters = filter_ + QStringLiteral(";;すべて(*)");
    QString path;
    if (filter_.isEmpty()) {
        path = QFileDialog::getExistingDirectory(this, title_, at);
    } else if (ending_.isEmpty()) {
        path = QFileDialog::getOpenFileName(
            this, title_, at.isEmpty() ? folder_ : findFile(at, folder_), filters);
    } else {
        // filePath() puts the folder before a relative name and leaves an absolute path as it is.
        const QString file = at.isEmpty() ? at : QDir(folder_).filePath(at);
        QFileDialog dialog(this, title_, file.isEmpty() ? folder_ : QFileInfo(file).path(),
                           filters);
        dialog.setAcceptMode(QFileDialog::AcceptSave);
        dialog.setOption(QFileDialog::DontConfirmOverwrite);
        dialog.setDefaultSuffix(ending_);
        if (!file.isEmpty()) dialog.selectFile(file);
        if (dialog.exec() == QDialog::Accepted) path = dialog.selectedFiles().value(0);
    }
    // A cancelled dialog leaves the path empty, and nothing is emitted.
    if (path.isEmpty()) return;
    path_->setFocus();  // so that Enter goes on, and does not ask again
    Q_EMIT edited(path);
}

}  // namespace designer
