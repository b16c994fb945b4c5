// A widget that shows a window of the platform layer: what the engine draws on its device context
// appears here after update().
#pragma once

#include <QWidget>

#include "platform/types.h"

namespace ox {

class SurfaceWidget : public QWidget {
    Q_OBJECT

  public:
    explicit SurfaceWidget(QWidget* parent = nullptr);
    ~SurfaceWidget() override;

    // For calls that take a window. Device contexts got from it draw on the old pixels once the
    // widget has a new size: get them again at resized().
    platform::HWND surface() const { return surface_; }
    // Pixels of the surface to a unit of the widget, above 1 on fine screens.
    double scale() const { return scale_; }

  Q_SIGNALS:
    void resized();

  protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

  private:
    const double scale_;
    platform::HWND surface_;
};

// The widget that shows the window; the active window for others, as an owner of dialogs.
QWidget* widgetOf(platform::HWND window);

}  // namespace ox
