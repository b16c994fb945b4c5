/*
 * Paints a push button with a swatch of its colour and opens the colour dialog on a click. A
 * choice that differs is stored through setValue(), then announced with edited(); setValue()
 * called from outside only repaints. Colours stay integers here and become QColor just for
 * painting and for the dialog.
 */
#include "designer/widgets/colour_button.h"

#include <QColorDialog>
#include <QStyleOptionButton>
#include <QStylePainter>

#include "designer/document/units.h"

namespace designer {

ColourButton::ColourButton(const char* name, const QString& accessibleName) {
    setObjectName(name);
    setAccessibleName(accessibleName);
    setFocusPolicy(Qt::StrongFocus);
    connect(this, &QAbstractButton::clicked, this, [this] {
        const std::optional<int> chosen = askColour(colour_, this);
        if (!chosen || *chosen == colour_) return;
        // Stored first, so that whoever receives edited() already reads the new colour from
        // value().
        setValue(*chosen);
        Q_EMIT edited(*chosen);
    });
}

void ColourButton::setValue(int colour) {
    colour_ = colour;
    update();
}

QSize ColourButton::sizeHint() const {
    const int height = fontMetrics().height() + 12;
    // A font 16 pixels high gives a button of 70 by 28.
    return {height * 5 / 2, height};
}

void ColourButton::paintEvent(QPaintEvent*) {
    QStylePainter painter(this);
    QStyleOptionButton option;
    option.initFrom(this);
    option.state |= isDown() ? QStyle::State_Sunken : QStyle::State_Raised;
    painter.drawControl(QStyle::CE_PushButton, option);
    // drawRect() with a pen reaches one pixel further right and down than the rectangle's size, so
    // 6 there leaves the same margin of 5 on all sides.
    const QRect swatch = rect().adjusted(5, 5, -6, -6);
    painter.setPen(palette().color(QPalette::Mid));
    painter.setBrush(toColour(colour_));
    constexpr double kDisabled = 0.35;  // as icons; a pattern would pass for a hatch
    if (!isEnabled()) painter.setOpacity(kDisabled);
    painter.drawRect(swatch);
}

std::optional<int> askColour(int colour, QWidget* parent) {
    const QColor chosen = QColorDialog::getColor(toColour(colour), parent);
    if (!chosen.isValid()) return std::nullopt;
    return fromColour(chosen);
}

}  // namespace designer
