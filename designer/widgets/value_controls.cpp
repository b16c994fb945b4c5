/*
 * Wraps Qt's input widgets so that edited tells of what the user does and not of what setValue()
 * sets. The drop-down list can hold keyboard choices back: before_ keeps the row from before the
 * keys, commit() confirms the new one, and losing the focus brings the old one back. Its list view
 * notes in found_ the row that keys reached, for leavePopup() to take over. Two functions at the
 * end add a captioned form row and widen table columns.
 */
#include "designer/widgets/value_controls.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QEvent>
#include <QGuiApplication>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLabel>
#include <QListView>
#include <QMouseEvent>
#include <QRegularExpression>
#include <QSignalBlocker>
#include <QStyleHints>
#include <QStyleOptionFocusRect>
#include <QStylePainter>
#include <algorithm>
#include <cmath>
#include <utility>

#include "desktop/digit_keys.h"

namespace designer {
namespace {

// Enables a caption with the widget beside it.
class CaptionFollower : public QObject {
  public:
    // The widget owns the follower; the caption is only referred to, and gets the widget's state
    // at once.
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

// Finds what is typed: the entry that is exactly that, but for its unit, before those that only
// begin so. Knows what keys have found, as the current entry follows the mouse too.
class ChoiceView : public QListView {
  public:
    // Reading clears it, so that one find is used once.
    int takeFound() { return std::exchange(found_, -1); }  // the row, or -1

    void keyboardSearch(const QString& text) override {
        const int pause = QGuiApplication::styleHints()->keyboardInputInterval();
        const bool goesOn = last_.isValid() && last_.elapsed() <= pause;
        // Keys within the pause add up: "1" and then "0" search for "10", after a longer pause for
        // "0".
        typed_ = goesOn ? typed_ + text : text;
        last_.start();
        QListView::keyboardSearch(text);
        const QModelIndex exact = exactEntry();
        // The base class takes an entry that begins so: for "10" that may be "100%", and this
        // moves on to "10%".
        if (exact.isValid()) setCurrentIndex(exact);
        found_ = currentIndex().row();
    }

  protected:
    QModelIndex moveCursor(CursorAction action, Qt::KeyboardModifiers keys) override {
        const QModelIndex entry = QListView::moveCursor(action, keys);
        found_ = entry.row();
        return entry;
    }
    void showEvent(QShowEvent* event) override {
        // Otherwise an old find would count as a choice when the list closes.
        found_ = -1;  // keys search in the closed list too
        QListView::showEvent(event);
    }

  private:
    QModelIndex exactEntry() const {
        for (const QModelIndex& entry :
             model()->match(model()->index(0, modelColumn()), Qt::DisplayRole, typed_, -1))
            if (const QString rest = entry.data().toString().mid(typed_.size());
                rest.isEmpty() || rest == u"%")
                return entry;
        return {};
    }

    int found_ = -1;
    QString typed_;
    QElapsedTimer last_;
};

}  // namespace

CheckBox::CheckBox(const char* name, const QString& caption) : QCheckBox(caption) {
    setObjectName(name);
    // setChecked() does not send clicked, so a value set by code stays silent.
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
    connect(this, &QComboBox::activated, this, &ChoiceList::choose);
    // Set after setView(), on the view in use: one filter sees its keys, the other the mouse
    // presses of the popup window.
    view()->installEventFilter(this);
    view()->window()->installEventFilter(this);  // which the clicks beside it reach
}

ChoiceList::ChoiceList(const char* name, std::initializer_list<const char16_t*> captions)
    : ChoiceList(name) {
    // The value is the number of entries so far, so the captions get 0, 1, 2 in order.
    for (const char16_t* caption : captions) add(count(), QString::fromUtf16(caption));
}

void ChoiceList::showRowsOf(QAbstractItemModel* model) {
    valuesAreRows_ = true;
    setModel(model);
}

void ChoiceList::setValue(int value) {
    const int found = valuesAreRows_ ? value : findData(value);
    // An unknown value or a row past the end shows no entry.
    const int row = found >= 0 && found < count() ? found : -1;
    if (before_ == row) return;  // it has not changed while keys look for another
    before_.reset();
    setCurrentIndex(row);
}

void ChoiceList::clear() {
    // A kept row would point into entries that are gone.
    before_.reset();
    QComboBox::clear();
}

void ChoiceList::choose(int row) {
    // Reset before the signal, so that a slot that calls setValue() or commit() finds nothing
    // pending.
    before_.reset();
    Q_EMIT edited(valuesAreRows_ ? row : itemData(row).toInt());
}

void ChoiceList::commit() {
    if (before_) choose(currentIndex());
}

void ChoiceList::leavePopup() {
    const int row = static_cast<ChoiceView*>(view())->takeFound();
    hidePopup();
    if (row < 0 || row == currentIndex()) return;
    {
        const QSignalBlocker quiet(this);
        setCurrentIndex(row);
    }
    choose(row);
}

// What keys have found in the open list counts when Tab or a click beside it ends the choice, and
// not when Escape does.
bool ChoiceList::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::MouseButtonPress && watched == view()->window()) {
        const QPoint place = static_cast<QMouseEvent*>(event)->position().toPoint();
        if (!view()->window()->rect().contains(place)) leavePopup();
    } else if (event->type() == QEvent::KeyPress && watched == view()) {
        const int key = static_cast<QKeyEvent*>(event)->key();
        if (key == Qt::Key_Tab || key == Qt::Key_Backtab) {
            leavePopup();
            QCoreApplication::sendEvent(this, event);  // on to the next row or widget
            // The view must not handle the Tab as well.
            return true;
        }
    }
    return QComboBox::eventFilter(watched, event);
}

void ChoiceList::keyPressEvent(QKeyEvent* event) {
    if (!confirmsKeys_) return QComboBox::keyPressEvent(event);
    if (before_ && (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter))
        return commit();
    const int row = currentIndex();
    {
        // Blocked signals keep activated from reaching choose(), so the keys change the row
        // without sending edited.
        const QSignalBlocker quiet(this);
        QComboBox::keyPressEvent(event);
    }
    // Only the first move is noted: from row 2 down to 3 and 4, before_ stays 2.
    if (row != currentIndex() && !before_) before_ = row;
}

void ChoiceList::focusOutEvent(QFocusEvent* event) {
    // A popup that opens is no real leaving, so the pending choice survives it. Otherwise the old
    // row returns, without edited.
    if (before_ && event->reason() != Qt::PopupFocusReason) setCurrentIndex(*before_);
    if (event->reason() != Qt::PopupFocusReason) before_.reset();
    QComboBox::focusOutEvent(event);
}

void ChoiceList::wheelEvent(QWheelEvent* event) {
    // An ignored event goes on to the parent, which may scroll, and the value stays.
    if (confirmsKeys_)
        event->ignore();
    else
        QComboBox::wheelEvent(event);
}

NumberBox::NumberBox(const char* name, int most, int first, int last) : first_(first), last_(last) {
    ox::typeDigits(this);
    setObjectName(name);
    // Typing may go from 0 to most, while stepBy() stays within first_ and last_.
    setRange(0, most);
    connect(this, &QSpinBox::valueChanged, this, &NumberBox::edited);
}

void NumberBox::setValue(int value) {
    if (value == this->value()) return;  // an emptied box stays empty
    const QSignalBlocker quiet(this);
    QSpinBox::setValue(value);
}

void NumberBox::stepBy(int steps) {
    // The base class's setValue(), as the one above blocks signals and edited would be lost. With
    // 1 to 10, one step down from a typed 50 gives 10.
    QSpinBox::setValue(std::clamp(value() + steps, first_, last_));
}

QValidator::State NumberBox::validate(QString& text, int& cursor) const {
    // An empty box counts as 0, unless a special text stands for the lowest value.
    const bool isZero = text.isEmpty() && specialValueText().isEmpty();
    return isZero ? QValidator::Acceptable : QSpinBox::validate(text, cursor);
}

int NumberBox::valueFromText(const QString& text) const {
    return text.isEmpty() ? 0 : QSpinBox::valueFromText(text);
}

AmountBox::AmountBox(const QString& name) {
    constexpr double kMost = 999'999'999'999'999;
    ox::typeDigits(this);
    setObjectName(name);
    setDecimals(3);
    setRange(-kMost, kMost);
    setButtonSymbols(NoButtons);
    connect(this, &QDoubleSpinBox::valueChanged, this, &AmountBox::edited);
}

void AmountBox::setValue(double value) {
    // For instance "1." reads as 1, and setting 1 must not remove the point.
    if (value == this->value()) return;  // what is being typed stays as it is
    const QSignalBlocker quiet(this);
    QDoubleSpinBox::setValue(value);
}

// Pasted amounts may have commas.
QValidator::State AmountBox::validate(QString& text, int& cursor) const {
    // Also lets half-typed amounts through, such as an empty text, "-" or "5.".
    static const QRegularExpression kAmount(
        QRegularExpression::anchoredPattern("-?[0-9]*[.]?[0-9]*"));
    // Counted while the commas are still there: in "1,234,567" a cursor at 5 has one before it and
    // moves to 4.
    cursor -= static_cast<int>(text.left(cursor).count(u','));
    text.remove(u',');
    return kAmount.match(text).hasMatch() ? QValidator::Acceptable : QValidator::Invalid;
}

double AmountBox::valueFromText(const QString& text) const {
    return text.toDouble();  // 0 without a digit
}

QString AmountBox::textFromValue(double value) const {
    return QString::number(value, 'f', QLocale::FloatingPointShortest);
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
    // Columns only grow: 60 with a hint of 80 becomes 80, while 120 stays.
    for (int i = 0; i < names.count(); ++i)
        table->setColumnWidth(i, std::max(names.sectionSize(i), names.sectionSizeHint(i)));
}

}  // namespace designer
