// The designer until its window stands, with the fonts of this machine and with thousands more. The
// lists of fonts are kept from the first start on.
#include <benchmark/benchmark.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QWidget>
#include <filesystem>
#include <string>

#include "designer/window/start_up.h"
#include "platform/files.h"
#include "tests/support/temp_folder.h"

namespace {

// Copies of one font, each a family of its own.
void installFonts(const std::string& folder, int count) {
    // The family name in the font is overwritten in place, so the new name must have the same
    // number of letters: "Liberation" has 10, and "Face" with the six digits from 100000 on has 10
    // too. The offsets and lengths stored in the font file then stay true.
    const std::string name = "Liberation";
    const auto file =
        platform::readFile("/usr/share/fonts/truetype/liberation/LiberationSans-Regular.ttf");
    // Name tables also hold text as two bytes a letter, high byte first, so the plain search would
    // miss those places.
    const auto wide = [](const std::string& text) {
        std::string bytes;
        for (const char letter : text) bytes += {'\0', letter};
        return bytes;
    };
    std::filesystem::create_directories(folder);
    for (int i = 0; i < count; ++i) {
        const std::string other = "Face" + std::to_string(100000 + i);
        // Each font starts from the file as it was read, as a font already renamed has no
        // "Liberation" left to find.
        std::string font(file.value().begin(), file.value().end());
        for (const auto& [from, to] : {std::pair{name, other}, {wide(name), wide(other)}})
            for (std::size_t at = 0; (at = font.find(from, at)) != font.npos;)
                font.replace(at, from.size(), to);
        platform::replaceFile(folder + '/' + other + ".ttf",
                              {reinterpret_cast<const std::uint8_t*>(font.data()), font.size()});
    }
}

void endWhenShown() {
    // The dispatcher tells this when it has no more events to handle and would wait. A main window
    // that is visible by then ends the process with 0, without destructors or exit handlers.
    QObject::connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock,
                     [] {
                         for (const QWidget* window : QApplication::topLevelWidgets())
                             if (window->inherits("QMainWindow") && window->isVisible()) ::_exit(0);
                     });
}

bool start(const std::string& home) {
    // Each start has a process of its own, so nothing is left in memory from the one before.
    const pid_t process = ::fork();
    if (process == 0) {
        ::setenv("HOME", home.c_str(), 1);
        ::setenv("QT_QPA_PLATFORM", "offscreen", 1);
        ::setenv("QT_LOGGING_RULES", "*=false", 1);
        // Run while the application object is being built, when there is a dispatcher to connect
        // to.
        qAddPreRoutine(endWhenShown);
        char name[] = "oxelreport101", *arguments[] = {name, nullptr};
        designer::runDesigner(1, arguments);
        ::_exit(1);
    }
    int status = -1;
    // A status of 0 means that the child left through endWhenShown; a designer that returns
    // without a window gives 1. If the fork failed, nothing is waited for.
    return process > 0 && ::waitpid(process, &status, 0) == process && status == 0;
}

void designerStart(benchmark::State& state) {
    const ox::test::TempFolder home;
    installFonts(home.path() + "/.local/share/fonts", static_cast<int>(state.range(0)));
    // Not timed: this start meets font folders that are still fresh. The one after the pause can
    // keep its lists, which the timed starts then find.
    start(home.path());
    ::sleep(3);  // no list is kept of folders that have just changed
    start(home.path());
    for (auto _ : state)
        if (!start(home.path())) state.SkipWithError("it does not start");
}
// The work is done in child processes, so only real time shows it. The fixed count also stops the
// library from calling the function again and again to find one, with fonts and pause each time.
BENCHMARK(designerStart)
    ->Arg(0)
    ->Arg(2000)
    ->Iterations(30)
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

}  // namespace
