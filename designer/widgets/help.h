// The help pages, as every window opens them.
#pragma once

#include <QString>
#include <QWidget>

namespace designer {

// Says over the opener that there is no help where none is installed.
void showHelp(QWidget* opener, const QString& topic);

}  // namespace designer
