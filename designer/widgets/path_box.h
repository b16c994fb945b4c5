// A text box for a file or folder, with a button that lets the user choose it.
#pragma once

#include <QWidget>

namespace designer {

class ByteLimitedEdit;

class PathBox : public QWidget {
    Q_OBJECT

  public:
    // filter: of a file dialog, "kind (*.ending)"; empty for a folder. preset: shown while nothing
    // is chosen. buttonName: for those who look for the button from outside.
    PathBox(const char* name, const QString& title, const QString& filter,
            const QString& preset = {}, const char* buttonName = "");

    void setValue(const QString& path);
    // Where names without a folder are, and the choice begins.
    void setFolder(const QString& folder) { folder_ = folder; }
    // The file is one to be written: the user may name a new one, which gets the ending.
    void setWritten(const QString& ending) { ending_ = ending; }

  Q_SIGNALS:
    void edited(const QString& path);

  private:
    void choose();

    const QString title_;
    const QString filter_;
    QString ending_;
    QString folder_;
    ByteLimitedEdit* path_;
};

}  // namespace designer
