// Pointers for the clicks that only say where: scissors and a magnifier.
#pragma once

#include <QCursor>

#include "designer/canvas/mouse_editor.h"

namespace designer {

QCursor pickPointer(MouseEditor::Pick pick);

}  // namespace designer
