#pragma once

#include <QDialog>

namespace designer {

class AboutBox : public QDialog {
    Q_OBJECT

  public:
    explicit AboutBox(QWidget* parent);
};

}  // namespace designer
