/*
 * Stands between the user and the report session when data are read or saved. Reading starts at
 * once under a progress window. Both ways of saving first let the user back out, and word their
 * question more strongly when the data on the screen did not come from the target. What the
 * session's calls return is not looked at here.
 */
#include "designer/reports/data_commands.h"

#include <QFileDialog>
#include <QFileInfo>

#include "designer/document/forms_folder.h"
#include "designer/document/text_bytes.h"
#include "designer/reports/progress_window.h"
#include "platform/files.h"

namespace designer {

void readData(ReportSession& session, QWidget* parent) {
    ProgressWindow progress(parent);
    session.readData(progress);
}

void saveDataAsText(ReportSession& session, QWidget* parent) {
    QFileDialog dialog(parent, QStringLiteral("ﾃｷｽﾄﾌｧｲﾙ"));
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setOption(QFileDialog::DontConfirmOverwrite);  // asked below
    dialog.setNameFilters({QStringLiteral("ﾃｷｽﾄﾌｧｲﾙ(*.txt)"), QStringLiteral("すべて(*)")});
    dialog.setDefaultSuffix("txt");
    // An empty result means there is no file to suggest; the dialog then starts in the folder of
    // the form, if there is one.
    const QString suggestion = findFile(session.settings().text.path, session.document().folder());
    if (!suggestion.isEmpty()) {
        dialog.setDirectory(QFileInfo(suggestion).absolutePath());
        // Other data would replace all that the file has.
        if (session.cameFromTextFile(suggestion) || !platform::fileExists(suggestion.toStdString()))
            dialog.selectFile(QFileInfo(suggestion).fileName());
    } else if (const QString folder = session.document().folder(); !folder.isEmpty()) {
        dialog.setDirectory(folder);
    }
    if (dialog.exec() != QDialog::Accepted) return;
    const QString path = dialog.selectedFiles().value(0);
    if (path.isEmpty()) return;
    QString question = QStringLiteral("ファイル %1 に上書きしてもよろしいですか。").arg(path);
    if (!session.cameFromTextFile(path))
        question += QStringLiteral(
            "\n\n画面のデータはこのファイルから読み込んだものではないため、"
            "ファイルの内容は、すべて画面のデータに置き換わります。");
    // Existence is tested first, so a new file is written without a question.
    if (platform::fileExists(path.toStdString()) &&
        !session.document().questions().confirm(question, QStringLiteral("データ保存")))
        return;
    session.saveTextFile(path);
}

void saveDataInWorkbook(ReportSession& session, QWidget* parent, const QString& title) {
    QString question = QStringLiteral(
        "Excelファイルにデータを保存します。(Microsoft Excelが起動している場合は、"
        "終了して下さい。)よろしいですか？");
    if (!session.cameFromWorkbook())
        question += QStringLiteral(
            "\n\n画面のデータはこのシートから読み込んだものではないため、"
            "登録した範囲にあるデータは、画面のデータに置き換わります。");
    if (!session.document().questions().confirm(question, title)) return;
    // Made only after the question, so there is none while the user still decides.
    ProgressWindow progress(parent);
    session.saveWorkbook(progress);
}

}  // namespace designer
