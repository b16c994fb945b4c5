// The boxes for texts of any characters, of one line and of several. Their host sets their look by
// texts as in a style sheet, and hears of every input before the box takes it.
#pragma once

#include <QKeyEvent>
#include <QMap>

#include "designer/widgets/byte_limited_edit.h"

namespace designer {

struct TextBoxEvent {
    bool returnValue = true;    // false: the box does not take the input
    bool cancelBubble = false;  // true: the window around the box does not get it either
    int KeyCode = 0;            // of a key press its character, else the key: 112 is F1
};

using SavedTexts = QMap<QString, QString>;

// What a host gives to a text field, under the names that it is saved with: "BackColor",
// "ForeColor", "IMEMode", "FontSize" and "FontName". An empty text takes it back.
class FieldStyle {
  public:
    explicit FieldStyle(QWidget& field) : field_(field) {}

    // False, and all stays as it was, where the text is none of its kind.
    bool set(const QString& name, const QString& text);
    // In effect; of the font's name only what was set.
    QString value(const QString& name) const;
    void load(const SavedTexts& saved);
    SavedTexts saved() const;

    // 0 leaves the input method alone, 1 turns it on, 2 off, 3 forbids it.
    void setImeMode(int mode);
    int imeMode() const;

  private:
    void show();

    QWidget& field_;
    SavedTexts texts_;
};

int keyCodeOf(const QKeyEvent& event);

// What both boxes share. Box has the signals, Field is the text field.
template <class Box, class Field>
class UnicodeField : public Field {
  public:
    UnicodeField(const char* name, const TextLimit& limit) : Field(name, limit) {}

    QString typedText() const { return this->value(); }
    void putText(const QString& text) {
        this->setValue(text);
        Q_EMIT box().propertyChanged("Text");
    }
    int imeMode() const { return style_.imeMode(); }
    void setImeMode(int mode) {
        style_.setImeMode(mode);
        Q_EMIT box().propertyChanged("IMEMode");
    }
    QString backColour() const { return style_.value("BackColor"); }
    void setBackColour(const QString& text) { setStyle("BackColor", "BackColor", text); }
    QString foreColour() const { return style_.value("ForeColor"); }
    void setForeColour(const QString& text) { setStyle("ForeColor", "ForeColor", text); }
    QString fontSize() const { return style_.value("FontSize"); }
    void setFontSize(const QString& text) { setStyle("FontSize", "fontSize", text); }
    QString fontName() const { return style_.value("FontName"); }
    void setFontName(const QString& text) { style_.set("FontName", text); }

    // A new box shows its own name, which is therefore not saved.
    void readProperties(const SavedTexts& saved) {
        this->setValue(saved.value("Text", this->objectName()));
        style_.load(saved);
    }
    SavedTexts writeProperties() const {
        SavedTexts saved = style_.saved();
        if (typedText() != this->objectName()) saved["Text"] = typedText();
        return saved;
    }

  protected:
    void mouseReleaseEvent(QMouseEvent* event) override {
        TextBoxEvent input;
        Q_EMIT box().Click(&input);
        Field::mouseReleaseEvent(event);
    }
    void mouseDoubleClickEvent(QMouseEvent* event) override {
        TextBoxEvent input;
        Q_EMIT box().DblClick(&input);
        if (input.returnValue) Field::mouseDoubleClickEvent(event);
    }
    void keyPressEvent(QKeyEvent* event) override {
        TextBoxEvent input{.KeyCode = keyCodeOf(*event)};
        Q_EMIT box().KeyDown(&input);
        if (input.returnValue && !event->text().isEmpty()) {
            input.KeyCode = event->text().front().unicode();
            Q_EMIT box().KeyPress(&input);
        }
        if (input.returnValue) Field::keyPressEvent(event);
        if (!input.returnValue || input.cancelBubble) event->accept();
    }
    void keyReleaseEvent(QKeyEvent* event) override {
        TextBoxEvent input{.KeyCode = keyCodeOf(*event)};
        Q_EMIT box().KeyUp(&input);
        if (input.returnValue) Field::keyReleaseEvent(event);
        if (!input.returnValue || input.cancelBubble) event->accept();
    }
    void focusInEvent(QFocusEvent* event) override {
        Field::focusInEvent(event);
        before_ = typedText();
        if (event->reason() == Qt::OtherFocusReason) this->selectAll();  // Tab does it anyway
    }
    void focusOutEvent(QFocusEvent* event) override {
        Field::focusOutEvent(event);
        if (event->reason() == Qt::PopupFocusReason || typedText() == before_) return;
        before_ = typedText();
        TextBoxEvent input;
        Q_EMIT box().Change(&input);
        if (input.returnValue) Q_EMIT box().propertyChanged("Text");
    }

  private:
    Box& box() { return static_cast<Box&>(*this); }
    void setStyle(const char* saved, const char* property, const QString& text) {
        if (style_.set(saved, text)) Q_EMIT box().propertyChanged(property);
    }

    FieldStyle style_{*this};
    QString before_;  // when the focus came
};

class UnicodeTextBox : public UnicodeField<UnicodeTextBox, ByteLimitedEdit> {
    Q_OBJECT
    Q_PROPERTY(QString Text READ typedText WRITE putText)
    Q_PROPERTY(int IMEMode READ imeMode WRITE setImeMode)
    Q_PROPERTY(QString BackColor READ backColour WRITE setBackColour)
    Q_PROPERTY(QString ForeColor READ foreColour WRITE setForeColour)
    Q_PROPERTY(QString fontname READ fontName WRITE setFontName)
    Q_PROPERTY(QString fontSize READ fontSize WRITE setFontSize)

  public:
    using UnicodeField::UnicodeField;

  Q_SIGNALS:
    void Click(TextBoxEvent* EventObject);
    void DblClick(TextBoxEvent* EventObject);
    void KeyPress(TextBoxEvent* EventObject);
    void KeyDown(TextBoxEvent* EventObject);
    void KeyUp(TextBoxEvent* EventObject);
    void Change(TextBoxEvent* EventObject);  // the focus has left an edited text
    void propertyChanged(const QString& name);
};

// Lines end with CR LF.
class UnicodeTextBoxML : public UnicodeField<UnicodeTextBoxML, ByteLimitedText> {
    Q_OBJECT
    Q_PROPERTY(QString Text READ typedText WRITE putText)
    Q_PROPERTY(int IMEMode READ imeMode WRITE setImeMode)
    Q_PROPERTY(QString BackColor READ backColour WRITE setBackColour)
    Q_PROPERTY(QString ForeColor READ foreColour WRITE setForeColour)
    Q_PROPERTY(QString fontname READ fontName WRITE setFontName)
    Q_PROPERTY(QString fontSize READ fontSize WRITE setFontSize)

  public:
    using UnicodeField::UnicodeField;

  Q_SIGNALS:
    void Click(TextBoxEvent* EventObject);
    void DblClick(TextBoxEvent* EventObject);
    void KeyPress(TextBoxEvent* EventObject);
    void KeyDown(TextBoxEvent* EventObject);
    void KeyUp(TextBoxEvent* EventObject);
    void Change(TextBoxEvent* EventObject);
    void propertyChanged(const QString& name);
};

}  // namespace designer
