// Boxes of the dialogs for reports. As all bound widgets they tell of changes by the user only.
#pragma once

#include <QAbstractSpinBox>
#include <QComboBox>

namespace designer {

// A row or column of a worksheet. Arrows go to the next one.
class PlaceBox : public QAbstractSpinBox {
    Q_OBJECT

  public:
    enum Kind { kRow, kLetters, kNumber };
    // optional: "指定なし" stands before the first row or column.
    PlaceBox(const char* name, Kind kind, bool optional);

    void setKind(Kind kind) { kind_ = kind; }
    void setValue(const QString& text);
    void stepBy(int steps) override;

  Q_SIGNALS:
    void edited(const QString& text);

  protected:
    StepEnabled stepEnabled() const override { return StepUpEnabled | StepDownEnabled; }
    QValidator::State validate(QString& text, int& cursor) const override;
    bool eventFilter(QObject* box, QEvent* event) override;  // a double click selects all

  private:
    Kind kind_;
    const bool optional_;
};

// A list of texts; with typing, any other text is taken too.
class TextChoice : public QComboBox {
    Q_OBJECT

  public:
    TextChoice(const char* name, bool typing);

    void setItems(const QStringList& items);
    void setValue(const QString& text);  // also one that is not in the list

  Q_SIGNALS:
    void edited(const QString& text);
};

}  // namespace designer
