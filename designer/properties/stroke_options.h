// The choices that texts and shapes share: styles of lines, their ends and corners.
#pragma once

#include "designer/widgets/picture_options.h"
#include "designer/widgets/sample_painter.h"

namespace designer {

PictureOptions* lineStyleOptions(const char* name, const QString& title);
PictureOptions* lineCapOptions(SamplePainter& samples);
PictureOptions* lineJoinOptions(SamplePainter& samples);

// A line of a picture's height, wide enough to show how it is drawn; from left to right.
ObjectRecord sampleLine(QSize picture);

}  // namespace designer
