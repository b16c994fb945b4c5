// Boxes of numbers in which digits are typed as they stand on the keys.
#pragma once

#include <QWidget>

namespace ox {

// Keeps input methods away, which would make full-width digits that the box refuses.
void typeDigits(QWidget* box);

}  // namespace ox
