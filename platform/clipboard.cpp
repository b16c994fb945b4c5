#include "platform/clipboard.h"

#include <mutex>
#include <utility>

namespace platform {
namespace {

std::mutex mutex;
ClipboardHandler handler;
std::optional<std::string> ownText;

ClipboardHandler currentHandler() {
    const std::lock_guard lock(mutex);
    return handler;
}

}  // namespace

bool setClipboardText(HWND owner, std::string_view text) {
    if (const auto host = currentHandler(); host.put) return host.put(owner, std::string(text));
    const std::lock_guard lock(mutex);
    ownText = text;
    return true;
}

std::optional<std::string> clipboardText(HWND owner) {
    if (const auto host = currentHandler(); host.get) return host.get(owner);
    const std::lock_guard lock(mutex);
    return ownText;
}

void setClipboardHandler(ClipboardHandler newHandler) {
    const std::lock_guard lock(mutex);
    handler = std::move(newHandler);
}

}  // namespace platform
