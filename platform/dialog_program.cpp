/*
 * Lets a separate program show a dialog and brings back its answer. The host fills a message,
 * askDialogProgram sends it over a socket pair and waits, and takeDialog moves the answer into the
 * print settings; the program uses the same send and receive functions at its end. Failures are
 * reported as false, and the caller's message or settings then stay as they were.
 */
#include "platform/dialog_program.h"

#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>

#include "platform/programs.h"

namespace platform::inline oxlayer {

namespace {

bool hasDisplay() {
    for (const char* const name : {"WAYLAND_DISPLAY", "DISPLAY"})
        if (const char* const display = std::getenv(name); display && *display) return true;
    return false;
}

}  // namespace

bool putDialog(DialogMessage& message, const PRINTDLG& dialog) {
    message.flags = dialog.Flags;
    message.fromPage = dialog.nFromPage;
    message.toPage = dialog.nToPage;
    message.lowestPage = dialog.nMinPage;
    message.highestPage = dialog.nMaxPage;
    message.copies = dialog.nCopies;
    message.devMode = dialog.devMode;
    return putText(message.name, dialog.deviceName);
}

bool takeDialog(const DialogMessage& message, PRINTDLG& dialog) {
    constexpr DEVMODE kOwn;
    const DEVMODE& settings = message.devMode;
    // The sizes must be those of this build's DEVMODE, and a printer must be named. The test comes
    // before the first assignment, so a refused answer changes nothing.
    if (settings.dmSize != kOwn.dmSize || settings.dmDriverExtra != kOwn.dmDriverExtra ||
        message.name[0] == '\0')
        return false;
    dialog.Flags = message.flags;
    dialog.nFromPage = message.fromPage;
    dialog.nToPage = message.toPage;
    dialog.nMinPage = message.lowestPage;
    dialog.nMaxPage = message.highestPage;
    dialog.nCopies = message.copies;
    dialog.devMode = settings;
    dialog.hasDevMode = true;
    dialog.deviceName = textOf(message.name);
    return true;
}

bool receiveDialog(int socket, DialogMessage& message) {
    DialogMessage received;
    ssize_t size;
    // With MSG_TRUNC the full length of a longer message is returned, so it fails the size test
    // instead of passing as a cut one. A closed socket gives 0 and fails too.
    do size = ::recv(socket, &received, sizeof received, MSG_TRUNC);
    while (size < 0 && errno == EINTR);
    if (size != sizeof received || received.version != DialogMessage{}.version) return false;
    message = received;
    return true;
}

bool sendDialog(int socket, const DialogMessage& message) {
    // MSG_NOSIGNAL turns a closed other end into an error; otherwise SIGPIPE could end the host.
    return ::send(socket, &message, sizeof message, MSG_NOSIGNAL) == sizeof message;
}

bool askDialogProgram(DialogMessage& message) {
    if (!hasDisplay()) return false;
    const std::string program = installedPath(kDialogProgram);
    if (program.empty()) return false;
    int ends[2];
    if (::socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends) != 0) return false;
    const bool started = startProgram({program}, ends[1]);
    ::close(ends[1]);
    DialogMessage answer;
    // The host's copy of the program's end is closed before this wait, or recv could not notice
    // that the program has ended.
    const bool answered = started && sendDialog(ends[0], message) &&
                          receiveDialog(ends[0], answer) && answer.kind == message.kind;
    ::close(ends[0]);
    if (answered) message = answer;
    return answered;
}

}  // namespace platform::inline oxlayer
