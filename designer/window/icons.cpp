/*
 * Turns a name into a QIcon whose picture is rendered from an SVG resource at each painting. The
 * icon engine holds nothing but the name; paint() reads the file, swaps the colour codes when the
 * palette's button colour is dark, and gives the result to Qt's SVG renderer. No picture is kept
 * here, so a changed palette shows at the next painting.
 */
#include "designer/window/icons.h"

#include <QFile>
#include <QGuiApplication>
#include <QIconEngine>
#include <QPainter>
#include <QPalette>
#include <QPixmapCache>
#include <QSvgRenderer>

namespace designer {
namespace {

// The colours that the pictures are drawn in, and what stands for them on dark ground.
struct Colour {
    const char* drawn;
    const char* onDark;
};
// The rows are applied in turn to the whole text of the file. A drawn colour must be spelled there
// exactly as here, and no onDark may equal the drawn of a later row, or it would be replaced
// twice.
constexpr Colour kColours[] = {
    {"#3a4250", "#d5dae2"},  // lines
    {"#ffffff", "#3b4049"},  // paper
    {"#1f6fd0", "#6cb0ff"},  // what the tool is about
    {"#cfe2f8", "#2c4a6e"},  // its surface
    {"#d9822b", "#f3b266"},  // what is new or points
    {"#c93c3c", "#ff8a80"},  // what goes away
};

class ThemedIcon : public QIconEngine {
  public:
    explicit ThemedIcon(QString name) : name_(std::move(name)) {}

    void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State) override {
        const bool dark = QGuiApplication::palette().color(QPalette::Button).lightness() < 128;
        if (mode == QIcon::Disabled) painter->setOpacity(0.35);
        QSvgRenderer(source(dark)).render(painter, rect);
    }

    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override {
        return scaledPixmap(size, mode, state, 1);
    }

    QPixmap scaledPixmap(const QSize& size, QIcon::Mode mode, QIcon::State state, qreal) override {
        QPixmap pixmap(size);
        // A new pixmap has undefined contents, and the picture need not cover all of it.
        pixmap.fill(Qt::transparent);
        QPainter painter(&pixmap);
        paint(&painter, QRect(QPoint(), size), mode, state);
        return pixmap;
    }

    QIconEngine* clone() const override { return new ThemedIcon(name_); }
    QString key() const override { return QStringLiteral("oxelreport"); }

  private:
    QByteArray source(bool dark) const {
        QFile file(":/designer/icons/" + name_ + ".svg");
        // Without a file the renderer gets no bytes and draws nothing.
        if (!file.open(QIODevice::ReadOnly)) return {};
        QByteArray svg = file.readAll();
        if (dark)
            for (const Colour& colour : kColours) svg.replace(colour.drawn, colour.onDark);
        return svg;
    }

    const QString name_;
};

}  // namespace

QIcon themedIcon(const QString& name) {
    return QIcon(new ThemedIcon(name));
}

}  // namespace designer
