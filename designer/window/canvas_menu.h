// The menu of the right mouse button on the canvas.
#pragma once

#include <QPoint>

#include "designer/window/workspace.h"

namespace designer {

void showCanvasMenu(const Workspace& workspace, QPoint globalPosition);

}  // namespace designer
