// Check boxes, lists and number boxes to be bound in dialogs: setValue() is silent, edited() is the
// user's. They may show nothing when the value is not among what they offer.
#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QScrollBar>
#include <QSpinBox>
#include <QTableView>
#include <initializer_list>
#include <optional>

namespace designer {

class CheckBox : public QCheckBox {
    Q_OBJECT

  public:
    CheckBox(const char* name, const QString& caption);

    void setValue(int value) { setChecked(value != 0); }

  Q_SIGNALS:
    void edited(int value);
};

class ChoiceList : public QComboBox {
    Q_OBJECT

  public:
    explicit ChoiceList(const char* name);
    // The values are the places in the list.
    ChoiceList(const char* name, std::initializer_list<const char16_t*> captions);

    void add(int value, const QString& caption) { addItem(caption, value); }
    // The values are the rows of a shared model.
    void showRowsOf(QAbstractItemModel* model);
    void setValue(int value);
    void clear();

    // For a list whose choice acts at once: what keys find while it is closed is only shown, until
    // Enter or commit(). Leaving the list takes it back.
    void confirmKeys() { confirmsKeys_ = true; }
    void commit();

  Q_SIGNALS:
    void edited(int value);  // also when the shown entry is chosen again

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

  private:
    void choose(int row);
    void leavePopup();

    bool valuesAreRows_ = false;
    bool confirmsKeys_ = false;
    std::optional<int> before_;  // the row before keys found another one
};

class NumberBox : public QSpinBox {
    Q_OBJECT

  public:
    // 0 to `most` can be typed; the arrows stop at `first` and `last`.
    NumberBox(const char* name, int most, int first, int last);

    void setValue(int value);
    void stepBy(int steps) override;
    // An emptied box is one of 0, unless that has a text of its own.
    QValidator::State validate(QString& text, int& cursor) const override;
    int valueFromText(const QString& text) const override;

  Q_SIGNALS:
    void edited(int value);

  private:
    int first_, last_;
};

// Amounts of any size that a double holds exactly. Keys other than digits, "-" and "." do nothing.
class AmountBox : public QDoubleSpinBox {
    Q_OBJECT

  public:
    explicit AmountBox(const QString& name);

    void setValue(double value);
    QValidator::State validate(QString& text, int& cursor) const override;
    double valueFromText(const QString& text) const override;
    QString textFromValue(double value) const override;

  Q_SIGNALS:
    void edited(double value);
};

// A level scroll bar that keys can move, and which shows that they would.
class ValueBar : public QScrollBar {
  public:
    explicit ValueBar(const QString& name);

  protected:
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
};

// A row of a form. The widget is found by its caption; disabled, it disables the caption too.
void addRow(QFormLayout* form, const QString& caption, QWidget* widget);
// Widens columns whose names would be cut.
void showWholeNames(QTableView* table);

}  // namespace designer
