// Texts as pictures: what their effects look like.
#pragma once

#include "designer/widgets/sample_painter.h"

namespace designer {

inline constexpr int kDeformations = 26;

// The shape into which a text is bent, 0 none.
QImage deformedText(SamplePainter& samples, int fontNo, int shape, int degree, QSize size);

// style: 1 raised, 2 sunken.
QImage bevelledText(SamplePainter& samples, int fontNo, int style, QSize size);

// A value as a field with this mask shows it; the mask where it shows none.
QString sampleValue(const QString& mask);

}  // namespace designer
