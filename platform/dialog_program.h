// The program that shows dialogs for hosts that have a display and no handlers of their own, so
// that no host gets a toolkit into its process. The two exchange one message each way, over a
// socket that is the program's standard input; a program that ends without an answer counts as
// none.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>

#include "platform/print_dialogs.h"

namespace platform::inline oxlayer {

constexpr char kDialogProgram[] = "bin/oxeldialog101";

enum class DialogKind : std::uint32_t { kPrint, kPrinterSettings, kMessage, kHelp };

struct DialogMessage {
    std::uint32_t version = 0x4F580001;  // another one is refused, as is another size
    DialogKind kind = DialogKind::kPrint;
    std::int32_t answer = 0;  // 0: cancelled
    std::uint32_t flags = 0;
    std::uint16_t fromPage = 0;
    std::uint16_t toPage = 0;
    std::uint16_t lowestPage = 0;
    std::uint16_t highestPage = 0;
    std::uint16_t copies = 0;
    std::uint16_t unused = 0;
    DEVMODE devMode;
    char name[512] = {};   // the printer, the caption, the place in the help page
    char text[4096] = {};  // the message, the path of the help page
};
static_assert(std::has_unique_object_representations_v<DialogMessage>);

// False, and as much as there is room for, when a text is too long.
template <std::size_t size>
bool putText(char (&field)[size], std::string_view text) {
    const std::size_t length = text.copy(field, size - 1);
    field[length] = '\0';
    return length == text.size();
}
template <std::size_t size>
std::string textOf(const char (&field)[size]) {
    const std::string_view text(field, size);
    return std::string(text.substr(0, text.find('\0')));
}

bool putDialog(DialogMessage& message, const PRINTDLG& dialog);
// False when what came cannot be the settings of a printer.
bool takeDialog(const DialogMessage& message, PRINTDLG& dialog);

// The host's side: waits for the user's answer, which replaces the message. False where there is no
// display or no such program, and when it ended without an answer.
bool askDialogProgram(DialogMessage& message);

// The program's side.
bool receiveDialog(int socket, DialogMessage& message);
bool sendDialog(int socket, const DialogMessage& message);

}  // namespace platform::inline oxlayer
