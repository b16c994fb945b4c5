// Enter leads from one box to the next instead of confirming the dialog.
#pragma once

#include <QWidget>
#include <vector>

namespace designer {

// The last widget is only led to. Text of the next box is selected; buttons are not pressed.
void leadEnter(const std::vector<QWidget*>& widgets);

}  // namespace designer
