// What a job puts out. Callers give the number.
#pragma once

#include <cstdint>

namespace ox {

// The values are fixed because callers pass them as numbers; 6 and 8 have no name here.
enum class OutputKind : std::int32_t {
    kNone = 0,
    kWindow = 1,
    kPrinter = 2,
    kBitmap = 3,
    kMetafiles = 4,
    kReport = 5,
    kSpool = 7,
    kPdf = 9,
    kJpeg = 10,
    kTiff = 11,
    kPng = 12,
    kXps = 13,
};

constexpr bool isImageKind(OutputKind kind) {
    return kind == OutputKind::kBitmap || kind == OutputKind::kJpeg || kind == OutputKind::kTiff ||
           kind == OutputKind::kPng;
}
constexpr bool isRecordingKind(OutputKind kind) {
    return kind == OutputKind::kReport || kind == OutputKind::kSpool;
}
// A window, metafiles and XPS belong to none of these three groups, so code that branches on them
// must handle those kinds itself.
constexpr bool isPagedKind(OutputKind kind) {
    return kind == OutputKind::kPrinter || kind == OutputKind::kPdf;
}

}  // namespace ox
