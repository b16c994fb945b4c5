#include "platform/message_box.h"

#include <cstdio>
#include <utility>

#include "platform/mixed_text.h"

namespace platform::inline oxlayer {

namespace {

HandlerSlot<MessageBoxHandler> messageBox;

}  // namespace

std::int32_t MessageBox(HWND owner, const char* text, const char* caption, std::uint32_t flags) {
    const std::string message = utf8Text(text ? text : "");
    const std::string title = utf8Text(caption ? caption : "");
    if (const MessageBoxHandler handler = messageBox.get())
        if (const std::int32_t answer = handler(owner, message, title, flags)) return answer;
    std::fprintf(stderr, "%s%s%s\n", title.c_str(), title.empty() ? "" : ": ", message.c_str());
    return IDOK;
}

void setMessageBoxHandler(MessageBoxHandler handler, SetHandler how) {
    messageBox.set(std::move(handler), how);
}

}  // namespace platform::inline oxlayer
