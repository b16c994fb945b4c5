#include "designer/window/start_up.h"

#include <QApplication>
#include <QDir>
#include <QFileDialog>
#include <QFileInfo>
#include <QFontInfo>
#include <QLibraryInfo>
#include <QPalette>
#include <QSplashScreen>
#include <QTranslator>
#include <csignal>
#include <future>
#include <optional>

#include "designer/document/document.h"
#include "designer/document/forms_folder.h"
#include "designer/document/label_kinds.h"
#include "designer/document/setting_keys.h"
#include "designer/document/work_files.h"
#include "designer/widgets/icons.h"
#include "designer/window/end_requests.h"
#include "designer/window/log_out.h"
#include "designer/window/main_window.h"
#include "designer/window/message_questions.h"
#include "designer/window/splash.h"
#include "desktop/handlers.h"

namespace designer {
namespace {

// Without a work folder no form can be open, so the user chooses one that works or gives up.
bool findWorkFolder(Settings& settings, Questions& questions) {
    while (!takesWorkFiles(settings.workFolder(), settings.get(keys::kWorkFileName))) {
        questions.tell(Questions::Icon::kWarning,
                       QStringLiteral("作業ﾌｫﾙﾀﾞを使用できません。別のﾌｫﾙﾀﾞを指定して下さい。"));
        const QString folder = QFileDialog::getExistingDirectory(
            nullptr, QStringLiteral("作業ﾌｫﾙﾀﾞの指定"), QDir::homePath());
        if (folder.isEmpty()) return false;
        settings.set(keys::kWorkDirectory, folder);
        settings.save();
    }
    return true;
}

// What the desktop's font is called here. Where it is only known as "Sans Serif", Qt looks through
// all fonts again for each script.
std::future<QString> findDefaultFont() {
    return std::async(
        [font = QFont(QApplication::font().families())] { return QFontInfo(font).family(); });
}

void setDefaultFont(const QString& family) {
    QFont font = QApplication::font();
    if (font.family() == family) return;  // it follows the desktop's settings
    font.setFamily(family);
    QApplication::setFont(font);
}

}  // namespace

CommandLine readCommandLine(const QStringList& arguments) {
    CommandLine line;
    for (const QString& argument : arguments)
        if (argument.startsWith('-'))
            line.splash = argument.compare("-h", Qt::CaseInsensitive) != 0;
        else
            line.form = argument;
    return line;
}

int runDesigner(int argc, char** argv) {
    // A warning for a terminal that is gone, or a word to a lost server, must not end the program.
    std::signal(SIGPIPE, SIG_IGN);
    QApplication application(argc, argv);
    QApplication::setApplicationName("OxelReport101");
    QApplication::setApplicationVersion(OX_VERSION);
    QApplication::setDesktopFileName("oxelreport101");
    QApplication::setWindowIcon(programIcon());
    // Some desktops with dark colours leave that of hints black. This one reads on any ground.
    QPalette hints;
    hints.setColor(QPalette::PlaceholderText, QColor(128, 128, 128));
    QApplication::setPalette(hints);
    // Buttons of Qt's own dialogs speak the program's language.
    QTranslator translator;
    if (translator.load("qtbase_ja", QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QApplication::installTranslator(&translator);
    ox::installDesktopHandlers();
    std::future<QString> defaultFont = findDefaultFont();

    Settings settings;
    MessageQuestions questions;
    if (!findWorkFolder(settings, questions)) return 1;
    CommandLine line = readCommandLine(QApplication::arguments().mid(1));
    if (!line.form.isEmpty()) line.form = QFileInfo(line.form).absoluteFilePath();
    // Where file dialogs begin, and what names without a folder mean.
    QDir::setCurrent(formsFolder());
    std::optional<QSplashScreen> splash;
    if (line.splash) {
        splash.emplace(splashPicture());
        splash->show();
    }
    provideLabelKinds(settings);
    std::future<void> marked = std::async([&settings] { settings.setStarting(true); });
    Document document(settings, questions);
    if (!document.start()) {
        marked.wait();
        settings.setStarting(false);
        return 1;
    }
    setDefaultFont(defaultFont.get());
    MainWindow window(document);
    const EndRequests requests(window);
    const LogOut logOut(window);
    marked.wait();
    window.restorePlaces();
    window.show();
    if (splash) splash->finish(&window);
    marked = std::async([&settings] { settings.setStarting(false); });
    if (!line.form.isEmpty() && document.openForm(line.form)) {
        document.recentFiles().add(line.form);
        document.refreshView();  // the menu lists it
    }
    window.offerWizard();
    const int result = QApplication::exec();
    marked.wait();
    return result;
}

}  // namespace designer
