// The clipboard as a place for text in code page 932, kept byte for byte. A host program with a
// desktop connects it to that of the desktop; else it is shared by the documents of the process.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "platform/handler_slot.h"
#include "platform/types.h"

namespace platform::inline oxlayer {

// False when another program holds the clipboard.
bool setClipboardText(HWND owner, std::string_view text);
// Nothing when the clipboard holds no text.
std::optional<std::string> clipboardText(HWND owner);

// put should offer the bytes in a format of their own, which get prefers, and the converted text
// for other programs: a trip through other encodings changes some characters and the lengths.
struct ClipboardHandler {
    std::function<bool(HWND owner, const std::string& text)> put;
    std::function<std::optional<std::string>(HWND owner)> get;

    explicit operator bool() const { return put || get; }
};
void setClipboardHandler(ClipboardHandler handler, SetHandler how = SetHandler::kAlways);

}  // namespace platform::inline oxlayer
