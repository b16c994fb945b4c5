// Queries of text fields that stand for a value which the designer knows: PAGE, YEAR ... Columns
// with one take nothing from the source of the data.
#pragma once

#include <QString>
#include <vector>

#include "designer/reports/report_data.h"

namespace designer {

enum class ReservedWord {
    kNone,
    kPage,
    kYear,
    kShortYear,
    kMonth,
    kDay,
    kHour,
    kMinute,
    kSecond,
    kSum,  // a blank; databases put a sum in its place
};

ReservedWord reservedWord(const QString& query);
// At this moment. PAGE has none here: ReportSession::value().
QString reservedValue(ReservedWord word);

// One for each column; all kNone when the report has them switched off.
std::vector<ReservedWord> reservedWords(const std::vector<ReportColumn>& columns, bool off);

}  // namespace designer
