#include "engine/output/context.h"

#include <cmath>

#include "engine/form/field_values.h"
#include "engine/output/text_state.h"
#include "engine/pdf/pdf_writer.h"

namespace ox {

namespace {

// Charts and turned texts stand where they do by this value of a full turn, not by the exact one.
constexpr double kFullTurn = 6.28318;

template <typename Function>
std::array<double, 361> tableOfDegrees(Function function) {
    std::array<double, 361> table;
    for (std::size_t degrees = 0; degrees < table.size(); ++degrees)
        table[degrees] = function(static_cast<double>(degrees) * kFullTurn / 360);
    return table;
}

void deleteDc(platform::HDC dc) {
    if (dc) platform::DeleteDC(dc);
}

}  // namespace

OutputContext::OutputContext()
    : fieldValues(std::make_unique<FieldValues>()),
      fields(fieldValues.get()),
      text(std::make_unique<TextState>()) {}

OutputContext::~OutputContext() {
    deleteDc(shadowSheet);
    deleteDc(compatibleDc);
    for (const platform::HBITMAP pattern : patternBitmaps)
        if (pattern) platform::DeleteObject(pattern);
}

const std::array<double, 361>& OutputContext::cosTable() {
    static const auto table = tableOfDegrees([](double angle) { return std::cos(angle); });
    return table;
}

const std::array<double, 361>& OutputContext::sinTable() {
    static const auto table = tableOfDegrees([](double angle) { return std::sin(angle); });
    return table;
}

}  // namespace ox
