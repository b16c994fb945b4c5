// Shows a report document in a window, where its fields can be filled in. Ctrl+P prints, Ctrl+S
// saves it with what was typed.
//
// Usage: view_report DOCUMENT
#include <QApplication>
#include <QMainWindow>
#include <QMessageBox>
#include <QScreen>
#include <QShortcut>

#include "oxrvw101.h"

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    if (argc != 2) {
        qCritical("Usage: %s DOCUMENT", argv[0]);
        return 2;
    }
    QMainWindow window;
    auto* viewer = new COxrvw101Ctrl(&window);
    QObject::connect(viewer, &COxrvw101Ctrl::failed, &window, [&](int number, const QString& text) {
        constexpr int kCancelled = -1033;  // the choice of a file
        if (number == kCancelled) return;
        QMessageBox::warning(&window, window.windowTitle(), text);
    });
    viewer->setToolBar(1);
    viewer->setPopupMenu(1);
    viewer->setFormDrag(1);
    viewer->setLocked(0);
    viewer->setFieldFrame(1);
    viewer->setMaxPage(-1);
    viewer->setFileName(QString::fromLocal8Bit(argv[1]));
    viewer->Show();

    new QShortcut(QKeySequence::Print, &window, [=] { viewer->PrintDialog(); });
    new QShortcut(QKeySequence::Save, &window, [=] {
        viewer->setOutDevice(5);
        if (viewer->ShowFileDialog(0) == 0) viewer->SaveFile();
    });
    window.setCentralWidget(viewer);
    window.setWindowTitle(viewer->FileName());
    window.resize(QSize(900, 1000).boundedTo(window.screen()->availableSize() * 0.9));
    window.show();
    return application.exec();
}
