/*
 * Turns text and caption into UTF-8 and hands them to the host's handler, or to the dialog program
 * if no handler is set. An answer other than 0 goes back to the caller; on 0 the message is
 * written to standard error and counts as confirmed with IDOK. A locked set of messages keeps the
 * dialog program from being asked twice about the same one.
 */
#include "platform/message_box.h"

#include <cstdio>
#include <mutex>
#include <set>
#include <utility>

#include "platform/dialog_program.h"
#include "platform/fork_safe.h"
#include "platform/mixed_text.h"

namespace platform::inline oxlayer {

namespace {

HandlerSlot<MessageBoxHandler> messageBox;

// A damaged form says the same on each of a thousand pages: people answer it once.
struct Shown {
    ForkSafe<std::mutex> guard;
    std::set<std::string> messages;

    bool add(const std::string& message) {
        const std::lock_guard lock(guard);
        return messages.insert(message).second;
    }
    void remove(const std::string& message) {
        const std::lock_guard lock(guard);
        messages.erase(message);
    }
};

std::int32_t showByProgram(const std::string& text, const std::string& caption,
                           std::uint32_t flags) {
    Shown& shown = madeOnce([] { return Shown(); });
    const std::string whole = caption + "\n" + text;
    // Entered before the question is put, so that a second thread does not ask the same while the
    // first still waits. A repeat goes to standard error.
    if (!shown.add(whole)) return 0;
    DialogMessage message;
    message.kind = DialogKind::kMessage;
    message.flags = flags;
    putText(message.text, text);
    putText(message.name, caption);
    if (askDialogProgram(message)) return message.answer;
    shown.remove(whole);  // nobody has seen it
    return 0;
}

}  // namespace

std::int32_t MessageBox(HWND owner, const char* text, const char* caption, std::uint32_t flags) {
    const std::string message = utf8Text(text ? text : "");
    const std::string title = utf8Text(caption ? caption : "");
    const MessageBoxHandler handler = messageBox.get();
    // A handler that returns 0 leads straight to standard error, not to the dialog program.
    if (const std::int32_t answer =
            handler ? handler(owner, message, title, flags) : showByProgram(message, title, flags))
        return answer;
    std::fprintf(stderr, "%s%s%s\n", title.c_str(), title.empty() ? "" : ": ", message.c_str());
    return IDOK;
}

void setMessageBoxHandler(MessageBoxHandler handler, SetHandler how) {
    messageBox.set(std::move(handler), how);
}

}  // namespace platform::inline oxlayer
