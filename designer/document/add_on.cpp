/*
 * Looks at the disk on each call, so the next call notices a file added meanwhile.
 */
#include "designer/document/add_on.h"

#include <QFileInfo>

namespace designer {

bool hasMicroBarcodeAddOn(const Settings& settings) {
    constexpr char kFile[] = "/mbdllsvr.ini";
    return QFileInfo::exists(QString("/etc/oxelreport") + kFile) ||
           QFileInfo::exists(settings.dataFolder() + kFile);
}

}  // namespace designer
