// Leads page by page from the open form to a registered report, or opens one that is there.
#pragma once

#include <QWidget>

#include "designer/reports/report_session.h"

namespace designer {

// byItself: the program shows it on entering the printing mode, and not because of a command.
void showReportWizard(ReportSession& session, QWidget* parent, bool byItself);

}  // namespace designer
