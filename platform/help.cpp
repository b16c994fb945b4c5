/*
 * Finds the page of a help topic on disk and offers it to the host's handler or, if none is set,
 * to the dialog program and then xdg-open. Names that are not valid UTF-8 are read as code page
 * 932 before the path is built.
 */
#include "platform/help.h"

#include <algorithm>
#include <utility>

#include "platform/codepage.h"
#include "platform/dialog_program.h"
#include "platform/files.h"
#include "platform/programs.h"
#include "platform/settings_file.h"

namespace platform::inline oxlayer {
namespace {

HandlerSlot<HelpHandler> handler;

bool showByProgram(const HelpPage& page) {
    DialogMessage message;
    message.kind = DialogKind::kHelp;
    return putText(message.text, page.path) && putText(message.name, page.place) &&
           askDialogProgram(message) && message.answer != 0;
}

std::string toUtf8(std::string_view text) {
    return isValidUtf8(text) ? std::string(text) : utf8From932(text);
}

}  // namespace

std::optional<HelpPage> findHelpPage(std::string_view file, std::string_view topic) {
    const std::string name = toUtf8(topic);
    // Without a '#' the mark is the length, so the whole name is the page; a topic that is empty
    // or starts with '#' names none.
    const std::size_t mark = std::min(name.find('#'), name.size());
    if (mark == 0) return {};
    const auto chosen = layerSetting("Help", "Folder");
    HelpPage page;
    page.path = resolvePath((chosen ? *chosen : installedPath("share/oxelreport/help")) + "/" +
                            toUtf8(file.substr(0, file.rfind('.'))) + "/" + name.substr(0, mark));
    if (!fileExists(page.path)) return {};
    // For "a.htm" the mark is 5, and min(6, 5) keeps substr from throwing; the place is then
    // empty.
    page.place = name.substr(std::min(mark + 1, name.size()));
    return page;
}

bool showHelp(HWND owner, std::string_view file, std::string_view topic) {
    const auto page = findHelpPage(file, topic);
    if (!page) return false;
    const HelpHandler host = handler.get();
    // The host's answer is final: when it returns false, the programs are not tried.
    if (host) return host(owner, *page);
    return showByProgram(*page) || startProgram({"xdg-open", page->path});
}

void setHelpHandler(HelpHandler newHandler, SetHandler how) {
    handler.set(std::move(newHandler), how);
}

}  // namespace platform::inline oxlayer
