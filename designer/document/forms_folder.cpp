/*
 * Works out where form files are: the folder that dialogs begin in, the whole path of a file that
 * a report names, and the path of a file to be written. Only formsFolder() changes anything on
 * disk; findFile() may return the path of a file that does not exist.
 */
#include "designer/document/forms_folder.h"

#include <QCoreApplication>
#include <QDir>
#include <QStandardPaths>

#include "designer/document/text_bytes.h"
#include "platform/files.h"

namespace designer {

QString formsFolder() {
    const QString folder =
        QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation) + "/OxelReport";
    // A folder that exists is left as it is, so samples that the user has deleted do not come
    // back.
    if (QFileInfo(folder).isDir()) return folder;
    // Making this subfolder makes the forms folder above it as well.
    const QDir copies(folder + QStringLiteral("/サンプル"));
    if (!copies.mkpath(".")) return QDir::homePath();
    const QDir samples(QCoreApplication::applicationDirPath() + "/../share/oxelreport/samples");
    for (const QFileInfo& file : samples.entryInfoList(QDir::Files))
        QFile::copy(file.filePath(), copies.filePath(file.fileName()));
    return folder;
}

QString findFile(const QString& written, const QString& folder) {
    const QString name = trimBlanks(written);
    if (name.isEmpty()) return {};
    const auto resolve = [](const QString& path) {
        return QFileInfo(QString::fromStdString(platform::resolvePath(path.toStdString())));
    };
    const QFileInfo here = resolve(name);
    if (here.isAbsolute() || folder.isEmpty()) return here.absoluteFilePath();
    const QFileInfo beside = resolve(folder + u'/' + name);
    return (beside.exists() || !here.exists() ? beside : here).absoluteFilePath();
}

QString withEnding(const QString& path, const QString& ending) {
    // Only what follows the last dot is compared. With the ending csv, list.CSV stays as it is and
    // report.1.2 becomes report.1.2.csv.
    const bool ends = QFileInfo(path).suffix().compare(ending, Qt::CaseInsensitive) == 0;
    return ends ? path : path + u'.' + ending;
}

}  // namespace designer
