// A text box of several lines into which an empty clipboard can be pasted: Qt 6.4 looks at the
// first format without asking whether there is one, which ends the program.
#pragma once

#include <QMimeData>
#include <QPlainTextEdit>

namespace ox {

class PlainTextEdit : public QPlainTextEdit {
  public:
    using QPlainTextEdit::QPlainTextEdit;

  protected:
    void insertFromMimeData(const QMimeData* source) override {
        if (source && !source->formats().isEmpty()) QPlainTextEdit::insertFromMimeData(source);
    }
};

}  // namespace ox
