// Leads Tab through a window as it is read.
#pragma once

#include <QWidget>

namespace designer {

// Qt goes by the order in which widgets were made. This goes by the layouts: row after row, and a
// group to its end before the next one.
void orderTabs(QWidget& window);

}  // namespace designer
