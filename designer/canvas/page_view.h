// A form of fixed length: one page with rulers and scroll bars, its position, size and number under
// it.
#pragma once

#include <QLabel>
#include <QScrollBar>
#include <QWidget>

#include "designer/canvas/canvas_host.h"
#include "designer/canvas/form_canvas.h"
#include "designer/canvas/scrolling.h"

namespace designer {

class PageView : public QWidget, public CanvasHost {
    Q_OBJECT

  public:
    PageView(Document& document, QWidget* parent);

    // After a change of page, paper, zoom or settings.
    void refresh();
    void forgetPlace() { paper_ = {}; }  // the next page is shown from its corner
    // Brings a form place into the middle.
    void centre(QPoint place);

    FormCanvas& canvas() override { return canvas_; }
    QRect visiblePart() const override;
    bool scroll(Direction direction) override;
    void showPointer(QPoint place, QPoint snapped) override;

  Q_SIGNALS:
    void scrolled();

  protected:
    void resizeEvent(QResizeEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

  private:
    void layOut();
    void fitCanvas();
    void scrollCanvas();
    void turnPage(int page);

    Document& document_;
    QWidget frame_;
    QWidget acrossFrame_;
    QWidget downFrame_;
    FormCanvas canvas_;
    FormCanvas* current_ = &canvas_;
    Ruler across_;
    Ruler down_;
    QScrollBar horizontal_;
    QScrollBar vertical_;
    QWidget panel_;
    QLabel size_;
    QLabel place_;
    QLabel page_;
    QScrollBar pages_;
    QSize paper_;
    ScrollAxis x_;
    ScrollAxis y_;
};

}  // namespace designer
