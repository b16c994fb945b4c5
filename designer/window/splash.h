// The picture that is seen while the program starts.
#pragma once

#include <QPixmap>

namespace designer {

QPixmap splashPicture();

}  // namespace designer
