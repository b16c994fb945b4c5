/*
 * Passes clipboard text to the host's functions where the handler has them, and otherwise keeps it
 * in one string of the process under a mutex.
 */
#include "platform/clipboard.h"

#include <mutex>
#include <utility>

#include "platform/fork_safe.h"

namespace platform::inline oxlayer {
namespace {

HandlerSlot<ClipboardHandler> handler;
ForkSafe<std::mutex> mutex;
std::optional<std::string> ownText;

}  // namespace

bool setClipboardText(HWND owner, std::string_view text) {
    // put and get are tested separately: a handler with one of them leaves the other direction to
    // ownText.
    if (const auto host = handler.get(); host.put) return host.put(owner, std::string(text));
    const std::lock_guard lock(mutex);
    ownText = text;
    return true;
}

std::optional<std::string> clipboardText(HWND owner) {
    if (const auto host = handler.get(); host.get) return host.get(owner);
    const std::lock_guard lock(mutex);
    return ownText;
}

void setClipboardHandler(ClipboardHandler newHandler, SetHandler how) {
    handler.set(std::move(newHandler), how);
}

}  // namespace platform::inline oxlayer
