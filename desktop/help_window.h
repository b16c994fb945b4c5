// Shows the help pages beside the other windows, also while a dialog waits for its answer.
#pragma once

#include <QLineEdit>
#include <QTextBrowser>
#include <QUrl>
#include <QWidget>

namespace ox {

class HelpWindow : public QWidget {
  public:
    // opener: the window that it is to stand beside, if any.
    explicit HelpWindow(QWidget* opener = nullptr);

    // contents: the page that the button 目次 leads to.
    void open(const QUrl& page, const QUrl& contents);

  protected:
    bool event(QEvent* event) override;

  private:
    void addTools();
    void find(int step);
    void stayUsable();

    QTextBrowser* pages_;
    QLineEdit* wanted_;
    QUrl contents_;
};

// What a message or dialog that knows no window belongs to: the active one. Never the help, which
// itself belongs to whatever dialog is open.
QWidget* askingWindow();

}  // namespace ox
