// The log-out of a desktop asks what closing the window asks, but the window stays: another program
// may still keep the session.
#pragma once

#include <QSessionManager>

#include "designer/window/main_window.h"

namespace designer {

class LogOut : public QObject {
  public:
    explicit LogOut(MainWindow& window);

  protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;

  private:
    void ask(QSessionManager& session);
    void hold();

    MainWindow& window_;
    Document& document_;
    EditPane& pane_;
    bool agreed_ = false;  // to the end that follows, unless the user goes on working
    bool holds_ = false;
};

}  // namespace designer
