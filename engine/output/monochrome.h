// What a job without colours makes of those that forms and callers give.
#pragma once

#include "engine/output/context.h"

namespace ox {

// Black, and white for what lies behind.
inline platform::COLORREF inkColour(const OutputContext& context, platform::COLORREF colour) {
    return context.colourMode ? colour : 0;
}
inline platform::COLORREF groundColour(const OutputContext& context, platform::COLORREF colour) {
    return context.colourMode ? colour : 0xFFFFFF;
}

// Shapes and texts of a form keep theirs in a PDF all the same.
inline bool keepsFormColours(const OutputContext& context) {
    return context.colourMode || context.pdfWriter;
}

// A form's record as it is drawn. What draws it takes its colours as they are, so that those a
// caller sets afterwards stay on a job without colours too.
template <class Record>
Record inked(const OutputContext& context, Record record) {
    if (keepsFormColours(context)) return record;
    record.fc = inkColour(context, record.fc);
    record.bc = groundColour(context, record.bc);
    if constexpr (requires { record.outlineColor; })
        record.outlineColor = inkColour(context, record.outlineColor);
    // A gradient from black to the paper's white would take a part of the letters away.
    if constexpr (requires { record.align + record.fpat; }) {
        constexpr std::int32_t kFirstGradient = 101, kLastGradient = 107, kSolid = 1;
        if (record.fpat >= kFirstGradient && record.fpat <= kLastGradient) record.fpat = kSolid;
    }
    return record;
}

}  // namespace ox
