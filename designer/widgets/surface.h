// What the engine draws for a widget: canvas, ruler or sample. Sizes are logical pixels, of 15
// twips each; the pixels behind them are as many as the screen has.
//
//     void Sample::paintEvent(QPaintEvent*) {
//         if (surface_.fit(size(), devicePixelRatioF())) draw(surface_.dc());
//         QPainter painter(this);
//         surface_.paint(painter, rect());
//     }
#pragma once

#include <QPainter>
#include <QSize>
#include <cstdint>

namespace designer {

constexpr std::int32_t kTwipsPerPixel = 15;

class Surface {
  public:
    Surface() = default;
    ~Surface();
    Surface(const Surface&) = delete;
    Surface& operator=(const Surface&) = delete;

    // True when window or context are new: whoever was given the old ones needs them, and
    // everything has to be drawn again.
    bool fit(QSize size, qreal ratio);

    // Of the platform layer; 0 before fit() and when there is no memory.
    std::int32_t window() const { return window_; }
    std::int32_t dc() const { return dc_; }
    std::int32_t dpi() const { return dpi_; }
    QSize pixels() const { return pixels_; }

    void fill(QColor colour);
    // Remembers the picture and brings it back, so that what is drawn in between costs no new
    // drawing of the rest.
    void keep();
    void restore();
    // The part of the surface, at its own place.
    void paint(QPainter& painter, const QRect& part) const;
    QImage image() const;

  private:
    void close();
    void dropKept();

    std::int32_t window_ = 0;
    std::int32_t dc_ = 0;
    std::int32_t dpi_ = 96;
    qreal ratio_ = 1;
    QSize pixels_;
    std::int32_t keptDc_ = 0;
    std::int32_t kept_ = 0;  // a bitmap
};

}  // namespace designer
