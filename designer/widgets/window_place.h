// Where the windows that stand beside the main one were when they were closed.
#pragma once

#include <QWidget>

#include "designer/document/settings.h"

namespace designer {

// What a window can fill on its screen: all but its title.
QRect roomOf(const QWidget& window);

// key: of "… Left", "… Top", "… Width" and "… Height". A window that has none yet gets a usual
// size; all are wholly on the screen.
void restorePlace(QWidget& window, const Settings& settings, const NumberKey& key);
void keepPlace(const QWidget& window, Settings& settings, const NumberKey& key);

}  // namespace designer
