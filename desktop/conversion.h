// Text that an input method is still converting when the user goes on to something else.
#pragma once

#include <QObject>
#include <QString>

namespace ox {

// The text in focus gets what is being converted, as if the user had confirmed it.
void endConversion();

// As long as this lives, the program takes what was converted only once. ibus hands it over again a
// moment after a conversion was ended, when another text may be in focus, and whenever taking it
// moves the focus.
class ConvertedOnce : public QObject {
  public:
    ConvertedOnce();

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    bool isConverting_ = false;
    QString taken_;  // what was converted last, until another text is
};

// As long as this lives, whatever the mouse is pressed on, whatever its wheel turns and wherever
// the focus goes in the whole program finds the text complete.
class ConversionGuard : public ConvertedOnce {
  protected:
    bool eventFilter(QObject* object, QEvent* event) override;
};

}  // namespace ox
