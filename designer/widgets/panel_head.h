// The title of a side panel with its close button. It is coloured while the panel has the focus.
#pragma once

#include <QLabel>
#include <QToolButton>
#include <QWidget>

namespace designer {

class PanelHead : public QWidget {
    Q_OBJECT

  public:
    // The names are those of the label and the button.
    PanelHead(const QString& title, const char* labelName, const char* buttonName);

    void setTitle(const QString& title) { title_->setText(title); }
    void setActive(bool active);
    void follow(QWidget* content);  // is active while that has the focus

  Q_SIGNALS:
    void closeWanted();

  protected:
    void changeEvent(QEvent* event) override;
    bool eventFilter(QObject* content, QEvent* event) override;

  private:
    QLabel* title_;
    bool active_ = false;
};

}  // namespace designer
