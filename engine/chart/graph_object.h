// Charts of a form, whose parameters stand in the object's text.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/chart/chart.h"
#include "engine/form/records.h"

namespace ox {

// inColour: of the job. Without values of the job, the chart shows those in its text. Nothing when
// there are none at all.
std::optional<ChartParams> chartFromInfo(bool inColour, const BigRecord&, const std::string& info,
                                         std::optional<std::string_view> values);

}  // namespace ox
