#include "platform/programs.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <sched.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstddef>
#include <memory>

#include "platform/files.h"

extern char** environ;

namespace platform::inline oxlayer {

namespace {

struct Start {
    char* const* command = nullptr;
    posix_spawn_file_actions_t files;
    posix_spawnattr_t attributes;
    int error = -1;
};

// Runs in the memory of the process that called, as after vfork, while its thread waits.
int startFromBetween(void* data) {
    Start& start = *static_cast<Start*>(data);
    pid_t program = 0;
    start.error = ::posix_spawnp(&program, start.command[0], &start.files, &start.attributes,
                                 start.command, environ);
    return 0;
}

// The process between ends at once, which leaves the program without a parent that it could
// signal. Its own end is silent too: it has no signal for that.
void startOrphan(Start& start) {
    constexpr std::size_t kStackSize = 64 * 1024;
    const auto stack = std::make_unique<std::max_align_t[]>(kStackSize / sizeof(std::max_align_t));
    // A handler of the host must not run in the process between.
    sigset_t all;
    sigset_t before;
    ::sigfillset(&all);
    ::pthread_sigmask(SIG_SETMASK, &all, &before);
    const pid_t between =
        ::clone(startFromBetween, stack.get() + kStackSize / sizeof(std::max_align_t),
                CLONE_VM | CLONE_VFORK, &start);
    if (between > 0) ::waitpid(between, nullptr, __WALL);
    ::pthread_sigmask(SIG_SETMASK, &before, nullptr);
}

}  // namespace

std::string libraryPath() {
    static const char here = 0;
    Dl_info library{};
    return ::dladdr(&here, &library) != 0 && library.dli_fname ? library.dli_fname : "";
}

// Libraries lie in lib/, or one folder deeper where each kind of processor has its own.
std::string installedPath(std::string_view name) {
    const std::string library = libraryPath();
    if (library.empty()) return {};
    const std::string libraries = folderOf(library);
    for (const char* up : {"../", "../../"}) {
        const std::string path = libraries + up + std::string(name);
        if (::access(path.c_str(), F_OK) == 0) return path;
    }
    return {};
}

bool startProgram(std::vector<std::string> command, int input) {
    std::vector<char*> words;
    for (std::string& word : command) words.push_back(word.data());
    words.push_back(nullptr);

    Start start;
    start.command = words.data();
    ::posix_spawn_file_actions_init(&start.files);
    if (input >= 0)
        ::posix_spawn_file_actions_adddup2(&start.files, input, STDIN_FILENO);
    else
        ::posix_spawn_file_actions_addopen(&start.files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    // Whoever reads the host's output waits for all that hold it.
    for (const int output : {STDOUT_FILENO, STDERR_FILENO})
        ::posix_spawn_file_actions_addopen(&start.files, output, "/dev/null", O_WRONLY, 0);
    ::posix_spawn_file_actions_addclosefrom_np(&start.files, STDERR_FILENO + 1);

    // Signals that the host ignores or blocks are none of the program's business.
    sigset_t signals;
    ::posix_spawnattr_init(&start.attributes);
    ::sigemptyset(&signals);
    ::posix_spawnattr_setsigmask(&start.attributes, &signals);
    ::sigfillset(&signals);
    ::posix_spawnattr_setsigdefault(&start.attributes, &signals);
    ::posix_spawnattr_setflags(&start.attributes,
                               POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);
    startOrphan(start);
    ::posix_spawnattr_destroy(&start.attributes);
    ::posix_spawn_file_actions_destroy(&start.files);
    return start.error == 0;
}

}  // namespace platform::inline oxlayer
