// A text box for a file or folder, with a button that lets the user choose it.
#pragma once

#include <QLineEdit>
#include <QWidget>

namespace designer {

class PathBox : public QWidget {
    Q_OBJECT

  public:
    // filter: of a file dialog, "kind (*.ending)"; empty for a folder. preset: shown while nothing
    // is chosen.
    PathBox(const char* name, const QString& title, const QString& filter, const QString& preset);

    void setValue(const QString& path);

  Q_SIGNALS:
    void edited(const QString& path);

  private:
    void choose();

    const QString title_;
    const QString filter_;
    QLineEdit* path_;
};

}  // namespace designer
