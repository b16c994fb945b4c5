/*
 * Starts a shell through startProgram() and checks that the host notices nothing: no inherited
 * descriptor, no child to wait for, no SIGCHLD. The shell answers through a pipe.
 */
#include "platform/programs.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <string_view>

namespace platform::inline oxlayer {
namespace {

volatile sig_atomic_t childrenEnded = 0;

TEST(Programs, LeaveNothingToTheHost) {
    struct sigaction before;
    struct sigaction counting {};
    counting.sa_handler = [](int) { childrenEnded = 1; };
    ::sigaction(SIGCHLD, &counting, &before);
    const int leaked = ::dup2(STDERR_FILENO, 77);  // passed on to every ordinary child
    std::array<int, 2> ends;
    ASSERT_EQ(::pipe2(ends.data(), O_CLOEXEC), 0);

    // The end that it writes to is its standard input.
    ASSERT_TRUE(startProgram({"sh", "-c", "[ -e /proc/$$/fd/77 ] || echo closed >&0"}, ends[1]));
    ::close(ends[1]);
    std::array<char, 100> text{};
    ssize_t size = 0;
    // read() answers 0 only once no writer is left, which is why the test closed its own end
    // above.
    while (const ssize_t more =
               ::read(ends[0], text.data() + size, text.size() - static_cast<std::size_t>(size)))
        size += more;
    EXPECT_EQ(std::string_view(text.data()), "closed\n");
    // No child of any kind is left, not even one made by clone() without a signal, which __WALL
    // would include.
    EXPECT_EQ(::waitpid(-1, nullptr, __WALL), -1);
    EXPECT_FALSE(startProgram({"/no/such/program"}));
    EXPECT_EQ(childrenEnded, 0);
    ::close(ends[0]);
    ::close(leaked);
    ::sigaction(SIGCHLD, &before, nullptr);
}

}  // namespace
}  // namespace platform::inline oxlayer
