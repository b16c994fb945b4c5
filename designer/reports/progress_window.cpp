/*
 * Shows the state of a long piece of work in a modal window and tells the work when the user has
 * cancelled. begin() makes the window without showing it, advance() shows and serves it at
 * intervals, and end() destroys it. A cancel is written through a reference into cancelled_ of the
 * owner, and advance() hands it on as its result.
 */
#include "designer/reports/progress_window.h"

#include <QApplication>
#include <QDialog>
#include <QHBoxLayout>
#include <QPushButton>
#include <QVBoxLayout>

namespace designer {

class ProgressWindow::Window : public QDialog {
  public:
    Window(QWidget* parent, const char* name, const QString& caption, bool& cancelled)
        : QDialog(parent, Qt::Dialog | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
          cancelled_(cancelled),
          bar_(new QProgressBar),
          title_(new QLabel(QStringLiteral("読込ﾚｺｰﾄﾞ数"))),
          count_(new QLabel) {
        setObjectName(name);
        setWindowModality(Qt::ApplicationModal);
        bar_->setObjectName("ProgressBar1");
        bar_->setMinimumWidth(bar_->fontMetrics().averageCharWidth() * 50);
        title_->setObjectName("lblReadRecordTitle");
        count_->setObjectName("lblReadRecord");
        auto* const cancel = new QPushButton(caption);
        cancel->setObjectName("CommandCancel");
        cancel->setDefault(true);
        // The call is virtual, so it ends in reject() below. Escape and the close button of the
        // window get there too.
        connect(cancel, &QPushButton::clicked, this, &QDialog::reject);

        auto* const counts = new QHBoxLayout;
        counts->addWidget(title_);
        counts->addWidget(count_, 1);
        auto* const all = new QVBoxLayout(this);
        all->setSizeConstraint(QLayout::SetFixedSize);
        all->addWidget(bar_);
        all->addLayout(counts);
        all->addWidget(cancel, 0, Qt::AlignHCenter);
    }

    void setTotal(int total) {
        bar_->setRange(0, total);  // 0: it runs to and fro
        bar_->setTextVisible(total > 0);
        title_->setVisible(total == 0);
        count_->setVisible(total == 0);
    }
    void showDone(int done) {
        bar_->setValue(done);
        count_->setNum(done);
    }
    // Hidden, it would let other windows be used.
    void reject() override {
        cancelled_ = true;
        // The window stays, but takes no second press, until the work has noticed and calls end().
        setEnabled(false);
    }

  private:
    bool& cancelled_;
    QProgressBar* bar_;
    QLabel* title_;
    QLabel* count_;
};

ProgressWindow::ProgressWindow(QWidget* parent, const char* name, const QString& caption)
    : parent_(parent), name_(name), caption_(caption) {}

ProgressWindow::~ProgressWindow() = default;

void ProgressWindow::begin(const QString& caption, int total) {
    // A second begin() before end() keeps the window, the running time and a cancel already given;
    // only title and total change.
    if (!window_) {
        cancelled_ = false;
        window_ = std::make_unique<Window>(parent_, name_, caption_, cancelled_);
        sinceShown_.start();
    }
    window_->setWindowTitle(caption);
    window_->setTotal(total);
}

bool ProgressWindow::advance(int done) {
    constexpr qint64 kPatience = 50;  // ms; what is shorter needs no window
    // Time counts from begin() or from the last serving, so work that ends within 50 ms never
    // shows a window.
    if (!window_ || sinceShown_.elapsed() < kPatience) return !cancelled_;
    if (!window_->isVisible()) window_->show();
    window_->showDone(done);
    QApplication::processEvents();
    // Started after the events, so that the time they take is not counted as work.
    sinceShown_.start();
    return !cancelled_;
}

void ProgressWindow::end() {
    window_.reset();
}

}  // namespace designer
