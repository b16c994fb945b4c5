#include "designer/widgets/value_controls.h"

#include <QElapsedTimer>
#include <QEvent>
#include <QGuiApplication>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLabel>
#include <QListView>
#include <QSignalBlocker>
#include <QStyleHints>
#include <QStyleOptionFocusRect>
#include <QStylePainter>
#include <algorithm>

#include "desktop/digit_keys.h"

namespace designer {
namespace {

// Enables a caption with the widget beside it.
class CaptionFollower : public QObject {
  public:
    CaptionFollower(QLabel* caption, QWidget* widget) : QObject(widget), caption_(caption) {
        caption->setEnabled(widget->isEnabled());
        widget->installEventFilter(this);
    }
    bool eventFilter(QObject* widget, QEvent* event) override {
        if (event->type() == QEvent::EnabledChange)
            caption_->setEnabled(static_cast<QWidget*>(widget)->isEnabled());
        return false;
    }

  private:
    QLabel* caption_;
};

// Finds what is typed: the entry that is exactly that, before those that only begin so.
class ChoiceView : public QListView {
  public:
    void keyboardSearch(const QString& text) override {
        const int pause = QGuiApplication::styleHints()->keyboardInputInterval();
        const bool goesOn = last_.isValid() && last_.elapsed() <= pause;
        typed_ = goesOn ? typed_ + text : text;
        last_.start();
        QListView::keyboardSearch(text);
        const QModelIndexList exact = model()->match(
            model()->index(0, modelColumn()), Qt::DisplayRole, typed_, 1, Qt::MatchFixedString);
        if (!exact.isEmpty()) setCurrentIndex(exact.first());
    }

  private:
    QString typed_;
    QElapsedTimer last_;
};

}  // namespace

CheckBox::CheckBox(const char* name, const QString& caption) : QCheckBox(caption) {
    setObjectName(name);
    connect(this, &QCheckBox::clicked, this, [this](bool on) { Q_EMIT edited(on); });
}

ChoiceList::ChoiceList(const char* name) {
    constexpr int kVisibleItems = 20;
    setObjectName(name);
    setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon);
    setMinimumContentsLength(8);
    setMaxVisibleItems(kVisibleItems);
    setStyleSheet("combobox-popup: 0");  // some styles show all items at once
    setView(new ChoiceView);
    view()->setVerticalScrollBarPolicy(Qt::ScrollBarAsNeeded);
    connect(this, &QComboBox::activated, this,
            [this](int row) { Q_EMIT edited(rows_ ? row : itemData(row).toInt()); });
}

ChoiceList::ChoiceList(const char* name, std::initializer_list<const char16_t*> captions)
    : ChoiceList(name) {
    for (const char16_t* caption : captions) add(count(), QString::fromUtf16(caption));
}

void ChoiceList::showRowsOf(QAbstractItemModel* model) {
    rows_ = true;
    setModel(model);
}

void ChoiceList::setValue(int value) {
    const int row = rows_ ? value : findData(value);
    setCurrentIndex(row >= 0 && row < count() ? row : -1);
}

NumberBox::NumberBox(const char* name, int most, int first, int last) : first_(first), last_(last) {
    ox::typeDigits(this);
    setObjectName(name);
    setRange(0, most);
    connect(this, &QSpinBox::valueChanged, this, &NumberBox::edited);
}

void NumberBox::setValue(int value) {
    const QSignalBlocker quiet(this);
    QSpinBox::setValue(value);
}

void NumberBox::stepBy(int steps) {
    QSpinBox::setValue(std::clamp(value() + steps, first_, last_));
}

ValueBar::ValueBar(const QString& name) : QScrollBar(Qt::Horizontal) {
    setObjectName(name);
    setFocusPolicy(Qt::StrongFocus);
}

// Qt's scroll bars go left with the right arrow key.
void ValueBar::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Left)
        triggerAction(SliderSingleStepSub);
    else if (event->key() == Qt::Key_Right)
        triggerAction(SliderSingleStepAdd);
    else
        QScrollBar::keyPressEvent(event);
}

void ValueBar::paintEvent(QPaintEvent* event) {
    QScrollBar::paintEvent(event);
    if (!hasFocus()) return;
    QStyleOptionFocusRect frame;
    frame.initFrom(this);
    QStylePainter(this).drawPrimitive(QStyle::PE_FrameFocusRect, frame);
}

void addRow(QFormLayout* form, const QString& caption, QWidget* widget) {
    auto* label = new QLabel(caption);
    new CaptionFollower(label, widget);
    widget->setAccessibleName(caption);
    form->addRow(label, widget);
}

void showWholeNames(QTableView* table) {
    const QHeaderView& names = *table->horizontalHeader();
    for (int i = 0; i < names.count(); ++i)
        table->setColumnWidth(i, std::max(names.sectionSize(i), names.sectionSizeHint(i)));
}

}  // namespace designer
