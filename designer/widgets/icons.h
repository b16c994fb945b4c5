// The designer's own icons, in the colours of the desktop's palette: dark lines on light desktops
// and light ones on dark.
#pragma once

#include <QIcon>

namespace designer {

QIcon themedIcon(const QString& name);  // of icons/, without its ending
QIcon programIcon();                    // in its own colours

}  // namespace designer
