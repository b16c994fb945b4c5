// Text that an input method is still converting when the user goes on to something else.
#pragma once

#include <QAbstractNativeEventFilter>
#include <QObject>
#include <QString>

class QAbstractItemView;
class QInputMethodEvent;
class QInputMethodQueryEvent;

namespace ox {

// The text in focus gets what is being converted, as if the user had confirmed it.
void endConversion();

// As long as this lives, whatever the mouse is pressed on, whatever its wheel turns and wherever
// the focus goes, to other programs too, finds the text complete, in the whole program. Each text
// is taken once: ibus hands it over again a moment after its conversion was ended, when another
// text may be in focus, and whenever taking it moves the focus. What was deleted it hands over when
// the text is left.
class ConversionGuard : public QObject, QAbstractNativeEventFilter {
  public:
    ConversionGuard();

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;
    bool nativeEventFilter(const QByteArray& type, void* message, qintptr* result) override;

  private:
    void takeHidden();
    void take(const QString& text);
    void forgetHidden();
    bool wasTaken(QInputMethodEvent& input);

    QString shown_;   // in conversion
    QString hidden_;  // a moment ago, and not taken
    QString over_;    // taken or deleted last, until another text is converted
};

// Lets one text after the other be converted for a cell whose editor opened with the first. The
// view would give the focus to the editor as soon as that has a text, and so end the next
// conversion, which has begun by then. The view keeps it until a key is pressed, and as long the
// editor has the policy Qt::NoFocus.
class CellTyping : public QObject {
  public:
    explicit CellTyping(QAbstractItemView& view);

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    bool tellPlace(QInputMethodQueryEvent& query);

    QAbstractItemView& view_;
};

}  // namespace ox
