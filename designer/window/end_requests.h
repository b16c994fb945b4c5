// The end of a session, of a terminal or by `kill` comes as a signal. The window is then closed as
// its user would close it, with the questions about what is not saved.
#pragma once

#include <QSocketNotifier>
#include <QWidget>
#include <memory>

namespace designer {

class EndRequests {
  public:
    explicit EndRequests(QWidget& window);
    ~EndRequests();
    EndRequests(const EndRequests&) = delete;
    EndRequests& operator=(const EndRequests&) = delete;

  private:
    std::unique_ptr<QSocketNotifier> requested_;
};

// Menus and dialogs above the window go first, each of which may ask and stay.
void closeWithAllAbove(QWidget& window);

}  // namespace designer
