// The window in which a report document is looked at.
#pragma once

#include <QWidget>

#include "designer/document/settings.h"

namespace designer {

// Until the user closes it.
void showReportDocument(const QString& path, Settings& settings, QWidget* parent);

}  // namespace designer
