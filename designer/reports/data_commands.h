// Reading and saving the data of the report, with all that the user is asked and told.
#pragma once

#include <QWidget>

#include "designer/reports/report_session.h"

namespace designer {

// With the settings as they stand.
void readData(ReportSession& session, QWidget* parent);
void saveDataAsText(ReportSession& session, QWidget* parent);
void saveDataInWorkbook(ReportSession& session, QWidget* parent,
                        const QString& title = kProgramTitle);

}  // namespace designer
