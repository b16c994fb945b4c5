#include "designer/widgets/icons.h"

#include <QFile>
#include <QGuiApplication>
#include <QIconEngine>
#include <QPainter>
#include <QPalette>
#include <QPixmapCache>
#include <QSvgRenderer>

// Resources of a static library come in only when they are asked for, from outside a namespace.
static void loadPictures() {
    Q_INIT_RESOURCE(icons);
}

namespace designer {
namespace {

// The colours that the pictures are drawn in, and what stands for them on dark ground.
struct Colour {
    const char* drawn;
    const char* onDark;
};
constexpr Colour kColours[] = {
    {"#3a4250", "#d5dae2"},  // lines
    {"#ffffff", "#3b4049"},  // paper
    {"#1f6fd0", "#6cb0ff"},  // what the tool is about
    {"#cfe2f8", "#2c4a6e"},  // its surface
    {"#d9822b", "#f3b266"},  // what is new or points
    {"#c93c3c", "#ff8a80"},  // what goes away
};

bool isDark() {
    return QGuiApplication::palette().color(QPalette::Button).lightness() < 128;
}

class ThemedIcon : public QIconEngine {
  public:
    explicit ThemedIcon(QString name) : name_(std::move(name)) {}

    void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State) override {
        constexpr double kDisabled = 0.35;
        if (mode == QIcon::Disabled) painter->setOpacity(kDisabled);
        QSvgRenderer(picture(isDark())).render(painter, rect);
    }

    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override {
        const QString key = QStringLiteral("designer/%1/%2/%3/%4")
                                .arg(name_)
                                .arg(size.width())
                                .arg(mode == QIcon::Disabled)
                                .arg(isDark());
        QPixmap pixmap;
        if (QPixmapCache::find(key, &pixmap)) return pixmap;
        pixmap = QPixmap(size);
        pixmap.fill(Qt::transparent);
        QPainter painter(&pixmap);
        paint(&painter, QRect(QPoint(), size), mode, state);
        painter.end();
        QPixmapCache::insert(key, pixmap);
        return pixmap;
    }

    QIconEngine* clone() const override { return new ThemedIcon(name_); }

  private:
    QByteArray picture(bool dark) const {
        QFile file(":/designer/icons/" + name_ + ".svg");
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
    loadPictures();
    return QIcon(new ThemedIcon(name));
}

QIcon programIcon() {
    loadPictures();
    return QIcon(":/designer/icons/oxelreport101.svg");
}

}  // namespace designer
