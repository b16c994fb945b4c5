// The link to the preview program, which shows report documents in a window of its own. It listens
// at the socket oxelreport/preview in the user's runtime folder and answers each message, a short
// text, with one byte: 0 refuses it.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace ox {

enum PreviewError : std::int32_t {
    kPreviewNotInstalled = -120,
    kPreviewNotStarted = -121,
    kPreviewRefused = -122,
};

// Starts the program when it does not run; else a message that needs no program goes to nobody.
enum class PreviewStart { kWhenNeeded, kNever };
std::int32_t sendToPreview(std::string_view message, PreviewStart start);

// In place of the installed one.
void setPreviewProgram(std::string path);
std::string previewFolder();  // of the installed one; empty when unknown

}  // namespace ox
