// A sunken field that shows a sample as large as a page has room for.
#pragma once

#include <QFrame>
#include <QImage>
#include <functional>

namespace designer {

class SampleView : public QFrame {
  public:
    // draw: the picture in logical pixels, of SamplePainter.
    explicit SampleView(std::function<QImage(QSize size)> draw);

    void redraw();
    QSize sizeHint() const override;

  protected:
    void paintEvent(QPaintEvent* event) override;

  private:
    std::function<QImage(QSize size)> draw_;
    QImage picture_;
    QSize drawn_;
};

}  // namespace designer
