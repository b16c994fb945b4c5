// Text that an input method is still converting when the user goes on to something else.
#pragma once

#include <QObject>
#include <QString>

class QAbstractItemView;

namespace ox {

// The text in focus gets what is being converted, as if the user had confirmed it.
void endConversion();

// As long as this lives, the program takes what was converted only once, and nothing that was
// deleted while it was converted. ibus hands over again what was converted a moment after that was
// ended, when another text may be in focus, and whenever taking it moves the focus; what was
// deleted comes when the text is left.
class ConvertedOnce : public QObject {
  public:
    ConvertedOnce();

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    QString shown_;  // in conversion
    QString over_;   // taken or deleted last, until another text is converted
};

// As long as this lives, whatever the mouse is pressed on, whatever its wheel turns and wherever
// the focus goes in the whole program finds the text complete.
class ConversionGuard : public ConvertedOnce {
  protected:
    bool eventFilter(QObject* object, QEvent* event) override;
};

// Lets one text after the other be converted for a cell whose editor opened with the first. The
// view would give the focus to the editor as soon as that has a text, and so end the next
// conversion, which has begun by then.
class CellTyping : public QObject {
  public:
    explicit CellTyping(QAbstractItemView& view);

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    QAbstractItemView& view_;
};

}  // namespace ox
