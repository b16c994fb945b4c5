// Shows report documents in a window, where their fields are filled in and which prints and saves
// them.
//
// Usage: view_report DOCUMENT
#include <QApplication>
#include <QCloseEvent>
#include <QFileInfo>
#include <QLibraryInfo>
#include <QMainWindow>
#include <QMenuBar>
#include <QMessageBox>
#include <QScreen>
#include <QTranslator>

#include "oxrvw101.h"

class Window : public QMainWindow {
  public:
    explicit Window(const QString& document) : viewer_(new COxrvw101Ctrl(this)) {
        connect(viewer_, &COxrvw101Ctrl::failed, this, [this](int number, const QString& text) {
            if (number != kCancelled) QMessageBox::warning(this, windowTitle(), text);
        });
        viewer_->setToolBar(1);
        viewer_->setFormDrag(1);
        viewer_->setLocked(0);
        viewer_->setFieldFrame(1);
        viewer_->setMaxPage(-1);
        viewer_->setOutDevice(5);
        viewer_->setFileName(document);
        setCentralWidget(viewer_);

        QMenu* const file = menuBar()->addMenu("ファイル(&F)");
        file->addAction("開く(&O)...", QKeySequence::Open, this, [this] {
            if (!mayDropValues()) return;
            const int result = viewer_->ShowFileDialog(1);
            if (result != kCancelled) beginDocument(result == 0);
        });
        file->addAction("保存(&S)...", QKeySequence::Save, this, [this] { save(); });
        file->addAction("印刷(&P)...", QKeySequence::Print, this,
                        [this] { viewer_->PrintDialog(); });
        file->addAction("終了(&X)", QKeySequence::Quit, this, [this] { close(); });
        resize(QSize(900, 1000).boundedTo(screen()->availableSize() * 0.9));
        show();
        beginDocument(viewer_->Show() == 0);
    }

  protected:
    void closeEvent(QCloseEvent* event) override { event->setAccepted(mayDropValues()); }

  private:
    static constexpr int kCancelled = -1033;  // the choice of a file

    // What is saved next is proposed under the name of the document that is shown.
    void beginDocument(bool isShown) {
        viewer_->setSaveFileName(QFileInfo(viewer_->FileName()).absoluteFilePath());
        keepState(isShown);
    }
    void keepState(bool isShown) {
        setWindowTitle(QFileInfo(viewer_->SaveFileName()).fileName());
        saved_ = isShown ? viewer_->DocumentData() : QByteArray();
    }
    bool save() {
        if (viewer_->ShowFileDialog(0) != 0 || viewer_->SaveFile() != 0) return false;
        keepState(true);
        return true;
    }
    // Asks first when something was typed since the document was opened or saved.
    bool mayDropValues() {
        if (saved_.isEmpty() || viewer_->DocumentData() == saved_) return true;
        const auto answer =
            QMessageBox::question(this, windowTitle(), "入力した内容を保存しますか",
                                  QMessageBox::Save | QMessageBox::Discard | QMessageBox::Cancel);
        return answer == QMessageBox::Discard || (answer == QMessageBox::Save && save());
    }

    COxrvw101Ctrl* const viewer_;
    QByteArray saved_;  // the document with its values; empty when none is shown
};

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    if (argc != 2) {
        qCritical("Usage: %s DOCUMENT", argv[0]);
        return 2;
    }
    QTranslator translator;  // of Qt's own buttons
    if (translator.load("qtbase_ja", QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        application.installTranslator(&translator);
    const Window window(QString::fromLocal8Bit(argv[1]));
    return application.exec();
}
