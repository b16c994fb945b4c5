/*
 * Keeps one value and shows it twice, on a scroll bar and in a label. value_ holds it exactly,
 * while the bar stands at the nearest place. The setters write value_ and bring bar and label
 * after it with the bar's signals blocked. A move of the bar goes the other way: the connection
 * made in the constructor works out value_ from the place, rewrites the label and emits edited().
 * Once addTo() has put sliders in a form, their labels share the width of the widest reading.
 */
#include "designer/widgets/value_slider.h"

#include <QEvent>
#include <QHBoxLayout>
#include <QSignalBlocker>
#include <cmath>

#include "designer/widgets/value_controls.h"

namespace designer {

ValueSlider::ValueSlider(const char* barName, const char* labelName, const Range& range,
                         const Label& label)
    : range_(range), label_(label), bar_(new ValueBar(barName)), text_(new QLabel) {
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    row->addWidget(bar_, 1);
    row->addWidget(text_);
    bar_->setRange(range.min, range.max);
    bar_->setPageStep(range.page);
    bar_->setMinimumWidth(120);
    text_->setObjectName(labelName);
    text_->setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
    text_->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    // The row has already made the label a child, so showing it here opens no window of its own.
    text_->setVisible(label.unit != nullptr);
    fitLabel();
    setValue(range.offset + range.step * range.min);
    // value_ is set before edited() goes out, so a slot that calls value() gets the new one.
    connect(bar_, &QScrollBar::valueChanged, this, [this](int place) {
        value_ = range_.offset + range_.step * place;
        text_->setText(reading(value_));
        Q_EMIT edited(value_);
    });
}

// Room for the longest reading, so that the bar does not move with the value.
void ValueSlider::fitLabel() {
    int widest = 0;
    for (const int place : {range_.min, range_.max}) {
        const QString text = reading(range_.offset + range_.step * place);
        widest = qMax(widest, text_->fontMetrics().horizontalAdvance(text));
    }
    readingWidth_ = widest + text_->fontMetrics().averageCharWidth() * 2;
    if (form_)
        alignReadings();
    else
        text_->setMinimumWidth(readingWidth_);
}

// The bars of a form are equally long.
void ValueSlider::alignReadings() {
    QList<ValueSlider*> sliders;
    int widest = 0;
    for (int row = 0; row < form_->rowCount(); ++row) {
        const QLayoutItem* field = form_->itemAt(row, QFormLayout::FieldRole);
        // Rows without a field, or with another widget in it, give null and are passed over.
        auto* slider = field ? qobject_cast<ValueSlider*>(field->widget()) : nullptr;
        if (!slider) continue;
        sliders << slider;
        widest = qMax(widest, slider->readingWidth_);
    }
    for (const ValueSlider* slider : sliders) slider->text_->setMinimumWidth(widest);
}

void ValueSlider::setRange(const Range& range) {
    // The bar may have to move into the new range, and its signal would then overwrite value_
    // before it is shown again.
    const QSignalBlocker quiet(bar_);
    range_ = range;
    bar_->setRange(range.min, range.max);
    bar_->setPageStep(range.page);
    setValue(value_);
}

void ValueSlider::setReading(std::function<QString(int value)> reading) {
    customReading_ = std::move(reading);
    fitLabel();
    setValue(value_);
}

void ValueSlider::changeOnRelease() {
    bar_->setTracking(false);
}

void ValueSlider::setValue(int value) {
    const QSignalBlocker quiet(bar_);
    // value_ stays 7 even where offset 0 and step 5 put the bar at place 1 (7 / 5 = 1.4).
    value_ = value;
    // Halves go to the even neighbour.
    bar_->setValue(
        static_cast<int>(std::nearbyint(static_cast<double>(value - range_.offset) / range_.step)));
    text_->setText(reading(value));
}

QString ValueSlider::reading(int value) const {
    if (!label_.unit) return {};
    if (customReading_) return customReading_(value);
    const double shown = value - label_.zero;
    const QString unit = QString::fromUtf16(label_.unit);
    if (label_.decimals < 0) return QString::number(shown / label_.divisor) + unit;
    // With zero 0, divisor 10 and one decimal, 5 gives 5 * 10 / 10 = 5, then 5 / 10, shown as 0.5.
    const double digit = std::pow(10, label_.decimals);  // halves as in setValue()
    return QString::number(std::nearbyint(shown * digit / label_.divisor) / digit, 'f',
                           label_.decimals) +
           unit;
}

void ValueSlider::addTo(QFormLayout* form, const QString& caption, const char* captionName) {
    caption_ = new QLabel(caption);
    caption_->setObjectName(captionName);
    bar_->setAccessibleName(caption);
    // The slider may have been disabled before it had a caption, when changeEvent() had none to
    // follow.
    caption_->setEnabled(isEnabled());
    form->addRow(caption_, this);
    form_ = form;
    alignReadings();
}

void ValueSlider::changeEvent(QEvent* event) {
    QWidget::changeEvent(event);
    if (event->type() == QEvent::EnabledChange && caption_) caption_->setEnabled(isEnabled());
}

}  // namespace designer
