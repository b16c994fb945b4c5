// What the controls ask about the kinds of output.
#pragma once

#include "engine/output/output_kind.h"

namespace ox::controls {

// Written as a whole when it ends.
constexpr bool isDocumentKind(OutputKind kind) {
    return kind == OutputKind::kReport || kind == OutputKind::kPdf || kind == OutputKind::kXps;
}
// Ends as bytes that the control has.
constexpr bool isFileKind(OutputKind kind) {
    return isDocumentKind(kind) || isImageKind(kind);
}

}  // namespace ox::controls
