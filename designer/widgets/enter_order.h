// Enter leads from one box to the next instead of confirming the dialog.
#pragma once

#include <QWidget>
#include <vector>

namespace designer {

// The last widget is only led to; buttons are not pressed. Who meant a new line types on: so the
// next box selects its text only where the reason is that of Tab, for numbers.
void leadEnter(const std::vector<QWidget*>& widgets, Qt::FocusReason reason = Qt::OtherFocusReason);

}  // namespace designer
