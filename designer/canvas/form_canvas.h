// The picture of the current page, or of one section, with rulers that go along with it. The
// editing library draws it; it is drawn anew when it is shown next after something has changed.
#pragma once

#include <QMouseEvent>
#include <QWidget>
#include <functional>
#include <optional>

#include "designer/canvas/rubber_band.h"
#include "designer/document/document.h"
#include "designer/widgets/surface.h"

namespace designer {

class FormCanvas;

class Ruler : public QWidget {
  public:
    Ruler(Qt::Orientation orientation, FormCanvas*& canvas, QWidget* parent);

    Surface& surface() { return surface_; }
    void setMark(std::optional<QPoint> place);  // on the form

  protected:
    void paintEvent(QPaintEvent* event) override;

  private:
    Qt::Orientation orientation_;
    FormCanvas*& canvas_;  // the one that the ruler stands beside
    Surface surface_;
    std::optional<QPoint> mark_;
};

class FormCanvas : public QWidget {
    Q_OBJECT

  public:
    FormCanvas(Document& document, QWidget* parent);

    void setRulers(Ruler* across, Ruler* down);
    // Draws the objects in place of the library's call: the data of a report.
    void setObjectPainter(std::function<void()> paint) { paintObjects_ = std::move(paint); }

    // What it shows, in twips of the zoomed page. frame: what can be seen of it.
    void place(QPoint origin, const QRect& frame);
    PageMap map() const;

    // Of several canvases only one has the current page; the others keep their picture.
    void setCurrent(bool current);
    bool isCurrent() const { return current_; }

    enum class Stale { kNothing, kMarks, kObjects, kView };
    void redraw(Stale stale);
    bool isStale() const { return stale_ >= Stale::kObjects; }
    // What has to be drawn anew, now. All drawing calls of the library go to this canvas then.
    void draw();

    // The page that Document::visitPages has come to, without what is selected on it.
    void drawVisited();

    void showBand(const RubberBand& band);
    void hideBand() { showBand({}); }
    const RubberBand& band() const { return band_; }

  Q_SIGNALS:
    void pressed(QMouseEvent* event);
    void moved(QMouseEvent* event);
    void released(QMouseEvent* event);
    void doubleClicked(QMouseEvent* event);

  protected:
    void changeEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override { Q_EMIT pressed(event); }
    void mouseMoveEvent(QMouseEvent* event) override { Q_EMIT moved(event); }
    void mouseReleaseEvent(QMouseEvent* event) override { Q_EMIT released(event); }
    void mouseDoubleClickEvent(QMouseEvent* event) override { Q_EMIT doubleClicked(event); }

  private:
    bool fit();
    void attach();
    void drawPage();

    Document& document_;
    Surface surface_;
    Ruler* across_ = nullptr;
    Ruler* down_ = nullptr;
    std::function<void()> paintObjects_;
    QPoint origin_;
    QRect frame_;
    bool current_ = true;
    Stale stale_ = Stale::kView;
    RubberBand band_;
};

}  // namespace designer
