/*
 * Tests the preview link against a fake program that listens at the real socket path inside a
 * temporary folder. The fixture points the environment at that folder, and Preview accepts
 * connections on its own thread, records each message and answers it with one byte. A test reads
 * the record through messages(), which first waits until the expected number has come.
 */
#include "runtime/oxalib101/preview_link.h"

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <cstring>
#include <fstream>
#include <thread>
#include <vector>

#include "platform/files.h"
#include "tests/support/temp_folder.h"

namespace ox {
namespace {

class PreviewLink : public testing::Test {
  protected:
    // The oxelreport folder has to exist before a Preview is made, since bind creates the socket
    // file but no folders.
    PreviewLink() {
        ::setenv("XDG_RUNTIME_DIR", folder_.path().c_str(), 1);
        ::setenv("OXELREPORT_SETTINGS", path("settings.ini").c_str(), 1);
        ::mkdir(path("oxelreport").c_str(), 0700);
    }
    ~PreviewLink() override {
        ::unsetenv("XDG_RUNTIME_DIR");
        ::unsetenv("OXELREPORT_SETTINGS");
    }
    std::string path(const std::string& name) const { return folder_.path() + "/" + name; }

  private:
    const test::TempFolder folder_;
};

// Plays the preview program for as many messages as it is to get; refuses those of command 03.
class Preview {
  public:
    Preview(const std::string& path, std::size_t count) {
        listener_ = ::socket(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0);
        sockaddr_un address{};
        address.sun_family = AF_UNIX;
        std::strcpy(address.sun_path, path.c_str());
        ::bind(listener_, reinterpret_cast<sockaddr*>(&address), sizeof address);
        ::listen(listener_, 4);
        // The thread starts last, when the socket already listens; a client that connects before
        // accept runs is simply queued.
        thread_ = std::thread([this, count] { answer(count); });
    }
    ~Preview() { ::close(listener_); }

    std::vector<std::string> messages() {
        // The join makes messages_ readable without a lock. It must happen exactly once per
        // Preview: a second join throws, and destroying a thread that is still joinable ends the
        // process.
        thread_.join();
        return messages_;
    }

  private:
    void answer(std::size_t count) {
        while (messages_.size() < count) {
            const int connection = ::accept(listener_, nullptr, nullptr);
            char text[300];
            for (ssize_t size; (size = ::recv(connection, text, sizeof text, 0)) > 0;) {
                messages_.emplace_back(text, static_cast<std::size_t>(size));
                const char answer = messages_.back() != "03";
                ::send(connection, &answer, 1, MSG_NOSIGNAL);
            }
            ::close(connection);
        }
    }

    int listener_ = -1;
    std::vector<std::string> messages_;
    std::thread thread_;
};

TEST_F(PreviewLink, StartsTheProgramAndGreetsItTwice) {
    EXPECT_EQ(sendToPreview("07", PreviewStart::kNever), 0);
    // Has to come before setPreviewProgram, because the path set there stays for the rest of the
    // process.
    EXPECT_EQ(sendToPreview("01", PreviewStart::kWhenNeeded), kPreviewNotInstalled);
    EXPECT_EQ(previewFolder(), "");
    setPreviewProgram(path("none"));
    EXPECT_EQ(sendToPreview("01", PreviewStart::kWhenNeeded), kPreviewNotStarted);

    // The temporary stream closes the script at the end of the statement; Linux refuses to run a
    // file that is still open for writing.
    std::ofstream(path("preview")) << "#!/bin/sh\ntouch " << path("started") << "\n";
    ::chmod(path("preview").c_str(), 0700);
    setPreviewProgram(path("preview"));
    std::int32_t result = -1;
    std::thread caller([&] { result = sendToPreview("11title", PreviewStart::kWhenNeeded); });
    while (!platform::fileExists(path("started"))) ::usleep(10000);
    // Listens only after the script has run, so the caller's first connection fails and its
    // retries are what reach this socket.
    Preview preview(path("oxelreport/preview"), 3);
    caller.join();
    EXPECT_EQ(result, 0);
    EXPECT_EQ(preview.messages(), (std::vector<std::string>{"99:  ", "99:  ", "11title"}));
}

TEST_F(PreviewLink, TellsWhatARunningProgramAnswers) {
    // Each call opens a connection of its own, so the two messages come through two rounds of
    // accept.
    Preview preview(path("oxelreport/preview"), 2);
    EXPECT_EQ(sendToPreview("03", PreviewStart::kWhenNeeded), kPreviewRefused);
    EXPECT_EQ(sendToPreview("07", PreviewStart::kNever), 0);
    EXPECT_EQ(preview.messages(), (std::vector<std::string>{"03", "07"}));
}

}  // namespace
}  // namespace ox
