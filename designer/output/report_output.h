// Prints the open form with the data of the report, or writes them into a report document or a PDF
// file. In form design there are no data, and a file holds the current page.
#pragma once

#include <QString>

#include "designer/output/page_range.h"
#include "designer/reports/report_session.h"
#include "engine/output/output_kind.h"

namespace designer {

struct ReportOutputRequest {
    ox::OutputKind target = ox::OutputKind::kPdf;  // or a printer or report document
    PageRange pages;                               // of the data
    bool colour = true;
    bool cutTexts = true;      // that are too long for their field; else they are left out
    QString numberFill = "*";  // a character for numbers that are too long, or empty

    PrintOptions print;  // of a printer

    QString path;  // of a file, as the rest
    bool embedFonts = false;
    QString surrogateFonts;
};

const char* messageTitle(ox::OutputKind target);

// Offers to save a changed form first. False, and told: nothing was printed, or the file is as it
// was before.
bool makeOutput(ReportSession& session, const ReportOutputRequest& request);

}  // namespace designer
