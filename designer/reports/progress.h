// How far a long piece of work is. Reading data and output tell it here; progress_window.h shows it
// with a button to cancel, tests count.
#pragma once

#include <QString>

namespace designer {

class Progress {
  public:
    virtual ~Progress() = default;

    // total 0: not known, the count alone is shown. Called again when more is known.
    virtual void begin(const QString& caption, int total) = 0;
    // To be called as often as work is done: windows are served now and then only. False: the user
    // wants it to end.
    virtual bool advance(int done) = 0;
    virtual void end() = 0;
};

}  // namespace designer
