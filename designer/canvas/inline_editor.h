// The box on the canvas in which texts, masks and values are typed. Leaving it stores what was
// typed.
#pragma once

#include <functional>

#include "desktop/plain_text_edit.h"

namespace designer {

struct Typing {
    enum class Kind {
        kWords,  // of a text object
        kMask,   // of a text field
        kValue,  // of a field while a report is printed
    };
    Kind kind = Kind::kWords;
    QString text;  // lines end with CR LF, here as well as in store()
    QFont font;
    bool oneLine = false;
    bool selected = true;
    // False: refused, and the box stays open. Called only for a text that has changed.
    std::function<bool(const QString& text)> store;
};

class InlineEditor : public ox::PlainTextEdit {
    Q_OBJECT

  public:
    explicit InlineEditor(QWidget* parent);

    void open(QWidget* canvas, const QRect& place, const Typing& typing);
    bool isOpen() const { return open_; }
    const Typing& typing() const { return typing_; }
    // False: refused.
    bool commit();
    void discard();

  Q_SIGNALS:
    void opened();
    void closed();

  protected:
    void mousePressEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

  private:
    bool accepts(const QString& typed) const;
    bool breaksLines() const;
    void limitText();
    QString typed() const;

    Typing typing_;
    QString before_;
    bool open_ = false;
    bool committing_ = false;
};

}  // namespace designer
