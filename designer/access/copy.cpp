/*
 * Has the separate program oxelaccess101 copy an Access database into tables.db in this object's
 * temporary folder. make() checks that the program and the database exist, then starts the process
 * and waits for it in short steps. path() names a complete copy only after make() has returned
 * true.
 */
#include "designer/access/copy.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QProcess>

#include "platform/files.h"

namespace designer {

bool AccessCopy::make(const QString& path, const std::function<bool()>& keepWaiting) {
    const QString program = QCoreApplication::applicationDirPath() + "/oxelaccess101";
    if (!QFileInfo::exists(program)) {
        error_ = QStringLiteral(
            "Accessファイルを読み込むプログラム oxelaccess101 がありません。mdbtools-dev を"
            "インストールしてビルドして下さい。");
        return false;
    }
    const QString file = QString::fromStdString(platform::resolvePath(path.toStdString()));
    if (!QFileInfo(file).isFile()) {
        error_ = QStringLiteral("ファイルが見つかりません。");
        return false;
    }
    QProcess copy;
    copy.setStandardOutputFile(QProcess::nullDevice());
    copy.start(program, {QFileInfo(file).absoluteFilePath(), folder_.filePath("tables.db")});
    constexpr int kPatience = 30;  // ms
    // waitForFinished() is also false when the process never started, so the state is asked too.
    // Otherwise keepWaiting gets its turn about every 30 ms.
    while (!copy.waitForFinished(kPatience) && copy.state() != QProcess::NotRunning)
        if (!keepWaiting()) {
            copy.kill();
            // Waits until the killed process is really gone, so that it no longer writes into the
            // folder.
            copy.waitForFinished();
            return false;
        }
    if (copy.exitStatus() == QProcess::NormalExit && copy.exitCode() == 0 &&
        copy.error() != QProcess::FailedToStart)
        return true;
    error_ = QStringLiteral("Accessデータベースとして読み込めません。") +
             QString::fromUtf8(copy.readAllStandardError()).trimmed();
    return false;
}

QString AccessCopy::path() const {
    return folder_.filePath("tables.db");
}

}  // namespace designer
