// Whoever sits before the screen, if anyone does.
#pragma once

#include <functional>

namespace ox {

// Whether a dialog would be seen: there is a QApplication, and it has a real display.
bool userIsThere();

// Runs the call on the thread of the QApplication, where windows live, and waits for its end. False
// when it did not run: there is no application, or its event loop does not turn.
bool runOnDesktop(const std::function<void()>& call);

}  // namespace ox
