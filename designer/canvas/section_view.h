// One section of a form of variable length: its name, its part of the canvas and the bar under it
// that changes its height.
#pragma once

#include <QLabel>
#include <QPushButton>
#include <QWidget>

#include "designer/canvas/form_canvas.h"

namespace designer {

// A thin handle that is dragged up and down.
class HeightBar : public QWidget {
    Q_OBJECT

  public:
    explicit HeightBar(QWidget* parent);

  Q_SIGNALS:
    void pressed();
    void dragged(int pixels);  // since the press
    void released(int pixels);

  protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

  private:
    int wayOf(const QMouseEvent* event) const;

    double start_ = 0;
    bool held_ = false;
};

class SectionView : public QWidget {
    Q_OBJECT

  public:
    // Pixels. The bar lies over the upper edge of the next section.
    static constexpr int kBar = 6;
    static constexpr int kCaption = 17;
    static constexpr int kHead = kBar + kCaption;
    static constexpr int kRuler = 18;

    SectionView(Document& document, Ruler& across, QWidget* parent);

    void setKey(const QString& key);
    void setCurrent(bool current);
    // height: twips. width: pixels of the canvas.
    void fit(int twips, int zoom, int width);
    // left: pixels from the edge, also under the ruler.
    void layOut(int left, bool rulers, int width);
    void setMark(std::optional<QPoint> place) { down_.setMark(place); }
    int slotHeight() const { return kHead + shownHeight_; }
    int twips() const { return twips_; }

    FormCanvas& canvas() { return canvas_; }
    HeightBar& bar() { return bar_; }

  Q_SIGNALS:
    void closeWanted();

  private:
    QLabel caption_;
    QPushButton close_;
    FormCanvas canvas_;
    FormCanvas* own_ = &canvas_;
    Ruler down_;
    HeightBar bar_;
    int twips_ = 0;
    int shownHeight_ = 0;
};

}  // namespace designer
