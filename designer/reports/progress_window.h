// The window of a long piece of work, with the button that ends it. While it stands no other window
// of the program takes part in anything.
#pragma once

#include <QElapsedTimer>
#include <QLabel>
#include <QProgressBar>
#include <memory>

#include "designer/reports/progress.h"

namespace designer {

class ProgressWindow : public Progress {
  public:
    // name: of the window; caption: of its button.
    explicit ProgressWindow(QWidget* parent, const char* name = "DataGetCancel",
                            const QString& caption = QStringLiteral("キャンセル"));
    ~ProgressWindow() override;

    void begin(const QString& caption, int total) override;
    bool advance(int done) override;
    void end() override;

  private:
    class Window;

    QWidget* const parent_;
    const char* const name_;
    const QString caption_;
    std::unique_ptr<Window> window_;
    QElapsedTimer sinceShown_;
    bool cancelled_ = false;
};

}  // namespace designer
