// Double clicks on buttons that open or close a dialog.
#pragma once

namespace ox {

// Many people double-click every button. From now on, in the whole program, the second click does
// nothing where the first one opened or closed a dialog and so brought another window under the
// mouse.
void guardDoubleClicks();

}  // namespace ox
