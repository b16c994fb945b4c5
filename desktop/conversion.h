// Text that an input method is still converting when the user goes on to something else.
#pragma once

#include <QObject>

namespace ox {

// The text in focus gets what is being converted, as if the user had confirmed it.
void endConversion();

// As long as this lives, whatever the mouse is pressed on, whatever its wheel turns and wherever
// the focus goes in the whole program finds the text complete.
class ConversionGuard : public QObject {
  public:
    ConversionGuard();

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;
};

}  // namespace ox
