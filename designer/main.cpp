#include <QApplication>

#include "desktop/handlers.h"
#include "designer/document/document.h"
#include "designer/window/main_window.h"
#include "designer/window/message_questions.h"

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    ox::installDesktopHandlers();
    designer::Settings settings;
    designer::MessageQuestions questions;
    designer::Document document(settings, questions);
    if (!document.start()) return 1;
    designer::MainWindow window(document);
    window.restorePlaces();
    if (argc > 1) document.openForm(QString::fromLocal8Bit(argv[1]));
    window.show();
    return QApplication::exec();
}
