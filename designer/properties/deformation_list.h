// The shapes into which a text can be bent, as pictures.
#pragma once

#include <QListWidget>

#include "designer/widgets/sample_painter.h"

namespace designer {

inline constexpr int kDeformations = 26;

class DeformationList : public QListWidget {
    Q_OBJECT

  public:
    explicit DeformationList(const char* name);

    void drawPictures(SamplePainter& samples);  // once; takes a moment
    void setValue(int shape);                   // from 1; 0 chooses none

  Q_SIGNALS:
    void edited(int shape);
};

QImage deformationPicture(SamplePainter& samples, int shape, int degree, QSize size);

}  // namespace designer
