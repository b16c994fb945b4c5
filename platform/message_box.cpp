#include "platform/message_box.h"

#include <cstdio>
#include <utility>

#include "platform/handler_slot.h"
#include "platform/mixed_text.h"

namespace platform {

namespace {

HandlerSlot<MessageBoxHandler> messageBox;

}  // namespace

std::int32_t MessageBox(HWND owner, const char* text, const char* caption, std::uint32_t flags) {
    const std::string message = utf8Text(text ? text : "");
    const std::string title = utf8Text(caption ? caption : "");
    if (const MessageBoxHandler handler = messageBox.get())
        return handler(owner, message, title, flags);
    std::fprintf(stderr, "%s%s%s\n", title.c_str(), title.empty() ? "" : ": ", message.c_str());
    return IDOK;
}

void setMessageBoxHandler(MessageBoxHandler handler) {
    messageBox.set(std::move(handler));
}

}  // namespace platform
