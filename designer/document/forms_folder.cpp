#include "designer/document/forms_folder.h"

#include <QCoreApplication>
#include <QDir>
#include <QStandardPaths>

namespace designer {

QString formsFolder() {
    const QString folder =
        QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation) + "/OxelReport";
    if (QFileInfo(folder).isDir()) return folder;
    const QDir copies(folder + QStringLiteral("/サンプル"));
    if (!copies.mkpath(".")) return QDir::homePath();
    const QDir samples(QCoreApplication::applicationDirPath() + "/../share/oxelreport/samples");
    for (const QFileInfo& file : samples.entryInfoList(QDir::Files))
        QFile::copy(file.filePath(), copies.filePath(file.fileName()));
    return folder;
}

}  // namespace designer
