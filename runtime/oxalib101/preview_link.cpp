/*
 * Passes short messages to a preview program over a Unix socket and starts that program when
 * nobody answers there. sendToPreview opens a Connection, which counts as open only when the peer
 * runs under the same user. If none opens and the caller allows a start, startAndSend launches the
 * path held in the Program record and keeps connecting until it listens. That record is shared by
 * the whole process, so its guard must be held while path or folder is touched.
 */
#include "runtime/oxalib101/preview_link.h"

#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <cstring>
#include <mutex>
#include <optional>
#include <thread>

#include "engine/form/error_codes.h"
#include "platform/files.h"
#include "platform/fork_safe.h"
#include "platform/programs.h"
#include "platform/registry.h"

namespace ox {

namespace {

constexpr std::chrono::milliseconds kPause{500};

std::string socketPath() {
    const char* const folder = std::getenv("XDG_RUNTIME_DIR");
    const std::string runtime =
        folder && *folder ? folder : "/run/user/" + std::to_string(::getuid());
    return runtime + "/oxelreport/preview";
}

class Connection {
  public:
    Connection() : socket_(::socket(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0)) {
        sockaddr_un address{};
        address.sun_family = AF_UNIX;
        const std::string path = socketPath();
        // The cleared address supplies the closing zero, so the path must be shorter than the
        // array. A longer one leaves open_ false, and the destructor still closes the socket.
        if (path.size() >= sizeof address.sun_path) return;
        std::memcpy(address.sun_path, path.c_str(), path.size());
        constexpr timeval kAnswerTime{5, 0};
        ::setsockopt(socket_, SOL_SOCKET, SO_RCVTIMEO, &kAnswerTime, sizeof kAnswerTime);
        ::setsockopt(socket_, SOL_SOCKET, SO_SNDTIMEO, &kAnswerTime, sizeof kAnswerTime);
        open_ =
            ::connect(socket_, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0 &&
            isOurs();
    }
    ~Connection() {
        if (socket_ >= 0) ::close(socket_);
    }
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;

    explicit operator bool() const { return open_; }

    bool send(std::string_view message) const {
        // A sequenced packet socket keeps message borders, so no length goes along. MSG_NOSIGNAL
        // turns a vanished peer into an error instead of a SIGPIPE that could end the host
        // process. No answer within the receive timeout counts as a refusal.
        char answer = 0;
        return ::send(socket_, message.data(), message.size(), MSG_NOSIGNAL) ==
                   static_cast<ssize_t>(message.size()) &&
               ::recv(socket_, &answer, 1, 0) == 1 && answer != 0;
    }

  private:
    // Another user's program must not read what is previewed.
    bool isOurs() const {
        ucred peer{};
        socklen_t size = sizeof peer;
        return ::getsockopt(socket_, SOL_SOCKET, SO_PEERCRED, &peer, &size) == 0 &&
               peer.uid == ::getuid();
    }

    const int socket_;
    bool open_ = false;
};

struct Program {
    platform::ForkSafe<std::mutex> guard;
    std::string folder;
    std::optional<std::string> path;  // known from the first time on

    std::optional<std::string> find() {
        const std::lock_guard lock(guard);
        if (path) return path;
        const auto installed = platform::registryValue(
            platform::HKEY_LOCAL_MACHINE, "Software\\Oxel\\OXELREPORT101", "INSTALLDIR");
        if (!installed) return std::nullopt;
        folder = *installed;
        // Both "/opt/ox" and "/opt/ox/" give "/opt/ox/OxPreview101". An empty folder gets no
        // slash, else the path would start at the root.
        const bool ends = folder.empty() || folder.back() == '/' || folder.back() == '\\';
        path = folder + (ends ? "" : "/") + "OxPreview101";
        return path;
    }
};

Program& program() {
    return platform::madeOnce([] { return Program(); });
}

std::int32_t startAndSend(std::string_view message) {
    constexpr int kTries = 10;
    constexpr std::string_view kGreeting = "99:  ";
    // find returns a copy, so the guard is free again during the start and the pauses.
    const std::optional<std::string> path = program().find();
    if (!path) return kPreviewNotInstalled;
    if (!platform::startProgram({platform::resolvePath(*path)})) return kPreviewNotStarted;
    // Ten tries with a pause of 500 ms after each give the program about five seconds to open its
    // socket.
    for (int i = 0; i < kTries; ++i) {
        if (const Connection preview; preview) {
            preview.send(kGreeting);
            std::this_thread::sleep_for(kPause);
            preview.send(kGreeting);
            return preview.send(message) ? kOk : std::int32_t{kPreviewRefused};
        }
        std::this_thread::sleep_for(kPause);
    }
    return kPreviewNotStarted;
}

}  // namespace

std::int32_t sendToPreview(std::string_view message, PreviewStart start) {
    if (const Connection preview; preview)
        return preview.send(message) ? kOk : std::int32_t{kPreviewRefused};
    return start == PreviewStart::kNever ? std::int32_t{kOk} : startAndSend(message);
}

void setPreviewProgram(std::string path) {
    Program& known = program();
    const std::lock_guard lock(known.guard);
    known.path = std::move(path);
}

std::string previewFolder() {
    // find takes the guard itself, so it must have returned before the guard is locked here.
    program().find();
    const std::lock_guard lock(program().guard);
    return program().folder;
}

}  // namespace ox
