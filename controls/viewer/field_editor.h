// The boxes in which a field is filled in, laid over its place on the page. One is open at a time.
// Which values are taken: input_fields.h.
#pragma once

#include <optional>

#include <QObject>
#include <QRect>

#include "controls/viewer/input_fields.h"
#include "desktop/typing_conversion.h"

class QComboBox;
class QLineEdit;
class QPlainTextEdit;

namespace ox::controls {

class FieldEditor : public QObject {
    Q_OBJECT

  public:
    explicit FieldEditor(QWidget& window);

    // place: the field in the window, at this scale. The box stays within the area.
    void open(const InputField& field, const QRect& place, const QRect& area, int scale);
    // What was typed or chosen since the box was opened or this was asked last; nothing when the
    // text is as it was then.
    std::optional<std::u16string> takeTyped();
    // Puts what an input method still holds into the text.
    void endTyping();
    // Hides the box. The focus goes to the window, whose host may show another document then.
    void close();

  Q_SIGNALS:
    void nextWanted(bool backwards);  // by Tab or Return; backwards by Shift+Tab

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    bool hasFocus() const;
    QString typed() const;

    const ConversionGuard conversionGuard_;
    QWidget& window_;
    QLineEdit* line_;
    QPlainTextEdit* lines_;
    QComboBox* editableList_;
    QComboBox* list_;
    QWidget* open_ = nullptr;
    QString taken_;  // of the text, last
    bool isNumeric_ = false;
};

}  // namespace ox::controls
