// The font of the form as a font of the desktop, so that a text looks alike on the canvas and in
// the box where it is typed.
#pragma once

#include <QFont>
#include <QString>

namespace designer {

// points: at 100 %, already multiplied with the zoom.
QFont screenFont(const QString& face, double points, bool bold, bool italic);

}  // namespace designer
