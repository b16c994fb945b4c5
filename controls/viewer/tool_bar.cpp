/*
 * Draws the viewer's tool bar and reports what is clicked on it, without turning pages or scaling
 * by itself. The constructor lines up the buttons and two text boxes, and a click goes out as
 * pressed() with the button's command. Whoever owns the bar acts on that and calls tell() to bring
 * the boxes up to date. A text that needs more room makes the bar itself larger, which
 * resizeEvent() passes on as resized().
 */
#include "controls/viewer/tool_bar.h"

#include <QAbstractButton>
#include <QHBoxLayout>
#include <QLabel>
#include <QPainter>

#include "desktop/screen_font.h"

namespace ox::controls {

namespace {

// The glyph is the number of a ToolBar command, so what a button shows and what it sends are the
// same value.
class GlyphButton : public QAbstractButton {
  public:
    GlyphButton(int glyph, QWidget* parent) : QAbstractButton(parent), glyph_(glyph) {
        // A click must not take the keyboard focus from the widget that has it.
        setFocusPolicy(Qt::NoFocus);
        // The width stays at 20, while the height may grow from 16 to that of the row when the
        // text boxes are taller.
        setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Minimum);
    }
    QSize sizeHint() const override { return {20, 16}; }

  protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        painter.fillRect(rect(), palette().color(QPalette::Button));
        drawFrame(painter);
        drawGlyph(painter);
    }

  private:
    void drawFrame(QPainter& painter) const {
        const int right = width() - 1;
        const int bottom = height() - 1;
        // Two lines that meet at the corner, so one call draws two neighbouring sides in one
        // colour.
        const auto corner = [&](const QColor& colour, int x1, int y1, int x2, int y2, int cornerX,
                                int cornerY) {
            painter.setPen(colour);
            painter.drawLine(x1, y1, cornerX, cornerY);
            painter.drawLine(cornerX, cornerY, x2, y2);
        };
        // Grey and white on the usual face, and what they are to a dark one.
        const QColor grey = palette().color(QPalette::Button).darker(187);
        // A pressed button gets black all round and grey inside its top and left sides, so it
        // looks sunken. The grey inside the bottom and right sides is common to both states and
        // drawn last.
        if (isDown()) {
            painter.setPen(Qt::black);
            painter.drawRect(0, 0, right, bottom);
            corner(grey, 1, bottom - 1, right - 1, 1, 1, 1);
        } else {
            corner(Qt::black, 0, bottom, right, 0, right, bottom);
            // It ends one pixel short at both ends, which leaves the ends of the black sides as
            // they are.
            corner(palette().color(QPalette::Light), 0, bottom - 1, right - 1, 0, 0, 0);
        }
        corner(grey, 1, bottom - 1, right - 1, 1, right - 1, bottom - 1);
    }

    void drawGlyph(QPainter& painter) const {
        painter.setPen(palette().color(QPalette::ButtonText));
        // A button 16 high has its middle row at 7, and the glyphs follow it when the row is
        // taller.
        const int y = height() / 2 - 1;
        // The point of a triangle and the way it opens to.
        const auto across = [&](int x, int step) {
            for (int i = 0; i < 4; ++i) painter.drawLine(x + i * step, y - i, x + i * step, y + i);
        };
        // Four rows of 1, 3, 5 and 7 pixels around column 9. With step 1 the point is on top, with
        // step -1 at the bottom.
        const auto down = [&](int top, int step) {
            for (int i = 0; i < 4; ++i)
                painter.drawLine(9 - i, top + i * step, 9 + i, top + i * step);
        };
        const auto bars = [&](int x) {
            for (const int bar : {x, x + 2}) painter.drawLine(bar, y - 3, bar, y + 3);
        };
        switch (glyph_) {
            case ToolBar::kFirstPage:
                bars(5);
                // The point is at column 9 and the triangle opens to column 12, so it points left,
                // clear of the bars at 5 and 7.
                across(9, 1);
                break;
            case ToolBar::kPreviousPage:
                across(8, 1);
                break;
            case ToolBar::kNextPage:
                across(11, -1);
                break;
            case ToolBar::kLastPage:
                across(9, -1);
                bars(11);
                break;
            case ToolBar::kZoomIn:
                down(y - 2, 1);
                break;
            // What is left is kZoomOut. It starts from its lowest row, as its step goes up.
            default:
                down(y + 2, -1);
        }
    }

    const int glyph_;
};

}  // namespace

ToolBar::ToolBar(QWidget* parent) : QWidget(parent) {
    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(0);
    // Keeps the bar at the size its contents ask for, so a longer text changes the size of the bar
    // and not the room of the buttons.
    row->setSizeConstraint(QLayout::SetFixedSize);
    const auto button = [&](Command command, const char* name, const char* meaning) {
        auto* const button = new GlyphButton(command, this);
        button->setObjectName(QLatin1StringView(name));
        button->setAccessibleName(meaning);
        // The command is captured by value because the click comes long after this constructor has
        // returned.
        connect(button, &QAbstractButton::clicked, this,
                [this, command] { Q_EMIT pressed(command); });
        row->addWidget(button);
    };
    const auto box = [&](int width, const char* name) {
        auto* const label = new QLabel(this);
        label->setMinimumWidth(width);
        label->setObjectName(QLatin1StringView(name));
        label->setFont(screenFont(QStringLiteral("ＭＳ ゴシック"), 9, false, false));
        label->setIndent(2);
        label->setTextFormat(Qt::PlainText);
        row->addWidget(label);
        return label;
    };
    button(kFirstPage, "FirstPage", "先頭ページ");
    button(kPreviousPage, "PrevPage", "前ページ");
    button(kNextPage, "NextPage", "次ページ");
    button(kLastPage, "LastPage", "最終ページ");
    pages_ = box(60, "PageCounter");
    button(kZoomOut, "ZoomOut", "縮小");
    button(kZoomIn, "ZoomIn", "拡大");
    scale_ = box(100, "ScaleBox");
    setAutoFillBackground(true);
    setBackgroundRole(QPalette::Button);
    setCursor(Qt::ArrowCursor);
    // Must follow the making of both boxes, as it writes to them.
    tell(1, 0, 100);
}

void ToolBar::resizeEvent(QResizeEvent*) {
    Q_EMIT resized();
}

// Both patterns give nine characters, as in "    2/ 12" and "  12/1200", so the box keeps its
// width while pages turn. From 10000 pages on the text gets longer.
void ToolBar::tell(int page, int pageCount, int scale) {
    pages_->setText(pageCount <= 0     ? QStringLiteral(" / ")
                    : pageCount < 1000 ? QString::asprintf("  %3d/%3d", page, pageCount)
                                       : QString::asprintf("%4d/%4d", page, pageCount));
    scale_->setText(scale == 0 ? QStringLiteral("ｳｨﾝﾄﾞｳに合わせる")
                               : QString::asprintf("%d%%", scale));
}

}  // namespace ox::controls
