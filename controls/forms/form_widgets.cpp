/*
 * Stands in for a control without a window on a Qt form. The widget owns the control, stays hidden
 * when the form runs and shows a sign only after showDesign. Properties set on the widget by the
 * form pass through event to the control.
 */
#include <QDynamicPropertyChangeEvent>
#include <QMetaProperty>
#include <QPainter>

#include "include/oxforms.h"

OxFormWidget::OxFormWidget(QObject* control, QWidget* parent) : QWidget(parent), control_(control) {
    control->setParent(this);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    hide();
}

void OxFormWidget::showDesign() {
    show();
}

QSize OxFormWidget::sizeHint() const {
    return {32, 32};
}

// Forms keep the control's properties as dynamic ones of this widget.
bool OxFormWidget::event(QEvent* event) {
    if (event->type() == QEvent::DynamicPropertyChange) {
        const QByteArray name = static_cast<QDynamicPropertyChangeEvent*>(event)->propertyName();
        // Only names that the control declares are passed on; setProperty with another name would
        // give it a dynamic property.
        if (control_->metaObject()->indexOfProperty(name) >= 0)
            control_->setProperty(name, property(name));
    }
    return QWidget::event(event);
}

void OxFormWidget::paintEvent(QPaintEvent*) {
    constexpr int kMark = 16;
    QPainter painter(this);
    painter.fillRect(rect(), QColor(255, 255, 0));
    painter.setPen(QColor(128, 128, 128));
    // drawRect reaches one pixel beyond the width and height it is given, hence the 1 taken off.
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
    painter.setPen(Qt::black);
    painter.drawRect(rect().adjusted(1, 1, -2, -2));
    // A sheet with lines of text.
    const QPoint corner((width() - kMark) / 2, (height() - kMark) / 2);
    painter.drawRect(QRect(corner + QPoint(2, 0), QSize(11, kMark - 1)));
    for (int y = 3; y < kMark - 2; y += 3)
        painter.drawLine(corner + QPoint(4, y), corner + QPoint(11, y));
}

Oxrlib101Widget::Oxrlib101Widget(QWidget* parent) : OxFormWidget(new COxrlib101Ctl, parent) {}

OxwlibWidget::OxwlibWidget(QWidget* parent) : OxFormWidget(new OxwlibCtl, parent) {}
