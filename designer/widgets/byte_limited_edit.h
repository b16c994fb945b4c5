// Text boxes whose text goes into a form: at most so many bytes of code page 932, and no character
// that the form cannot hold. That is so for keys, paste, drop and input methods alike; of a text
// that is too long, what fits is taken. A text that was set stays as it is until the user changes
// it.
#pragma once

#include <QLineEdit>

#include "desktop/plain_text_edit.h"

namespace designer {

struct TextLimit {
    int bytes;
    bool unicode = false;        // any character, each of two bytes then
    const char* forbidden = "";  // further characters that do not enter
    bool characters = false;     // so many characters, whatever their bytes
    bool oneLine = false;        // line breaks become blanks, and Enter is for the dialog
    bool keepsBreaks = false;    // a box of one line, which shows them as blanks
};

// Says with a beep, in a tip below the box, why it does not take what was entered.
void tellBelow(QWidget& box, const QString& text);

// The text after an edit that ended before `cursor`, which moves with what is left out. The user is
// told below the box which characters these were.
QString limited(QWidget& box, const QString& text, int& cursor, const TextLimit& limit,
                bool severalLines);

class ByteLimitedEdit : public QLineEdit {
    Q_OBJECT

  public:
    ByteLimitedEdit(const char* name, const TextLimit& limit);

    QString value() const { return text(); }
    void setValue(const QString& text);

  Q_SIGNALS:
    void edited(const QString& text);

  protected:
    void mouseDoubleClickEvent(QMouseEvent* event) override;  // selects all

  private:
    void limitText();

    TextLimit limit_;
};

// Lines end with CR LF.
class ByteLimitedText : public ox::PlainTextEdit {
    Q_OBJECT

  public:
    ByteLimitedText(const char* name, const TextLimit& limit);

    void allowBreaks(bool allow) { limit_.oneLine = !allow; }
    QString value() const { return shown_; }
    void setValue(const QString& text);
    QSize sizeHint() const override;  // a few lines; more where a page has room

  Q_SIGNALS:
    void edited(const QString& text);

  protected:
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    // Selects all of a query or formula, and a word of a text for readers.
    void mouseDoubleClickEvent(QMouseEvent* event) override;

  private:
    void limitText();

    TextLimit limit_;
    QString shown_;
};

}  // namespace designer
