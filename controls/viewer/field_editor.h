// The boxes in which a field is filled in, laid over its place on the page. One is open at a time.
#pragma once

#include <optional>

#include <QObject>
#include <QRect>

#include "controls/viewer/input_fields.h"

class QComboBox;
class QLineEdit;
class QPlainTextEdit;

namespace ox::controls {

class FieldEditor : public QObject {
    Q_OBJECT

  public:
    explicit FieldEditor(QWidget& window);

    // place: the field in the window, at this scale.
    void open(const InputField& field, const QRect& place, int scale);
    bool isOpen() const { return open_ != nullptr; }
    // Hides the box and gives what was typed or chosen; nothing when the text is as it was.
    std::optional<std::u16string> close();

  Q_SIGNALS:
    void nextWanted();  // by Tab or Return

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    QString typed() const;

    QWidget& window_;
    QLineEdit* line_;
    QPlainTextEdit* lines_;
    QComboBox* editableList_;
    QComboBox* list_;
    QWidget* open_ = nullptr;
    QString shown_;  // when it was opened
    bool isNumeric_ = false;
};

}  // namespace ox::controls
