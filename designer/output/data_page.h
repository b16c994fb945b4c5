// Draws the page of the report's data that the session shows, on the canvas of the document.
#pragma once

#include "designer/reports/report_session.h"

namespace designer {

// Where a label lies from the first one, in twips of the form; it counts from 0.
QPoint labelPlace(const LabelSheet& labels, int label);

void drawDataPage(const ReportSession& session);

}  // namespace designer
