// The window in which a report document is looked at.
#pragma once

#include <QWidget>

#include "designer/document/document.h"

namespace designer {

// Until the user closes it.
void showReportDocument(const QString& path, Document& document, QWidget* parent);

}  // namespace designer
