#include "designer/widgets/help.h"

#include <QMessageBox>

#include "designer/document/text_bytes.h"
#include "platform/help.h"

namespace designer {

void showHelp(QWidget* opener, const QString& topic) {
    if (!platform::showHelp(0, "OXREPORT101.chm", toBytes(topic).constData()))
        QMessageBox::information(opener, QStringLiteral("OxelReport101"),
                                 QStringLiteral("ヘルプはインストールされていません。"));
}

}  // namespace designer
