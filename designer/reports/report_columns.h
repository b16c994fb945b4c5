// What the form says about its fields, as far as data for them are concerned.
#pragma once

#include <QString>
#include <QStringList>
#include <cstdint>
#include <string>
#include <vector>

#include "designer/reports/report_data.h"

namespace designer {

inline constexpr int kMaxReportColumns = 5000;

// How many columns the current page of the form takes.
int reportColumnCount(std::int32_t form);
// In the order in which calculations need them.
std::vector<ReportColumn> reportColumns(std::int32_t form);

// The fields that can be key fields.
QStringList textFieldNames(std::int32_t form);
// Of a grid: the names of its columns, empty where it has none.
QStringList gridColumnNames(std::int32_t form, const ReportColumn& grid);
bool isScatterGraph(std::int32_t form, const ReportColumn& graph);
// Of a text field, or of each column of a grid.
std::vector<std::string> editMasks(std::int32_t form, const ReportColumn& field);

}  // namespace designer
