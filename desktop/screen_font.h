// The font of a form as a font of the desktop, so that a text looks alike on its page and in the box
// where it is typed.
#pragma once

#include <QFont>
#include <QString>

namespace ox {

// points: at 100 %, already multiplied with the zoom.
QFont screenFont(const QString& face, double points, bool bold, bool italic);

}  // namespace ox
