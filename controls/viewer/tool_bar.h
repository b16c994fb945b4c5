// The bar at the foot of the viewer: pages, zoom, and two boxes that tell where one is.
#pragma once

#include <QWidget>

class QLabel;

namespace ox::controls {

class ToolBar : public QWidget {
    Q_OBJECT

  public:
    enum Command { kFirstPage = 1, kPreviousPage, kNextPage, kLastPage, kZoomIn, kZoomOut };

    explicit ToolBar(QWidget* parent);

    // A page count of 0 is no document, a scale of 0 fits the page.
    void tell(int page, int pageCount, int scale);

  Q_SIGNALS:
    void pressed(int command);
    void resized();  // by its contents, which a style of the host's may make larger

  protected:
    void resizeEvent(QResizeEvent* event) override;

  private:
    QLabel* pages_;
    QLabel* scale_;
};

}  // namespace ox::controls
