// A screen in memory for one test and the programs that it starts.
#pragma once

#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <optional>
#include <string>
#include <vector>

extern char** environ;

namespace ox::test {

// A program that runs as long as this lives.
class RunningProgram {
  public:
    explicit RunningProgram(std::vector<std::string> command) {
        std::vector<char*> arguments;
        for (std::string& argument : command) arguments.push_back(argument.data());
        arguments.push_back(nullptr);
        if (::posix_spawnp(&id_, arguments[0], nullptr, nullptr, arguments.data(), environ) != 0)
            id_ = 0;
    }
    ~RunningProgram() {
        if (id_ == 0) return;
        ::kill(id_, SIGTERM);
        ::waitpid(id_, nullptr, 0);
    }
    RunningProgram(const RunningProgram&) = delete;
    RunningProgram& operator=(const RunningProgram&) = delete;

  private:
    pid_t id_ = 0;
};

// Of X11. Ready once it is made.
class MemoryDisplay {
  public:
    MemoryDisplay() {
        std::array<int, 2> ready{};
        if (::pipe(ready.data()) != 0) return;
        // It stays, else it drops its next client when the last one goes.
        server_.emplace(std::vector<std::string>{"Xvfb", name, "-noreset", "-screen", "0",
                                                 "1280x800x24", "-displayfd",
                                                 std::to_string(ready[1])});
        ::close(ready[1]);
        for (char c = 0; ::read(ready[0], &c, 1) == 1 && c != '\n';) continue;
        ::close(ready[0]);
    }

    // A number of its own: servers that look for a free one at the same time take it from each
    // other.
    const std::string name = ':' + std::to_string(1000 + ::getpid() % 50000);

  private:
    std::optional<RunningProgram> server_;
};

}  // namespace ox::test
