// What the platform layer asks of a desktop: message boxes, the print dialog, the clipboard, help
// pages and colours, all from Qt.
#pragma once

namespace ox {

// Once in a program, after its QApplication is made; without one it does nothing. Libraries may
// call it too: handlers that the host program has set stay. Where the application has no display,
// dialogs count as cancelled at once and messages go to standard error.
void installDesktopHandlers();

}  // namespace ox
