// A print service for one test, with a queue "office" whose printer is played by the test. Nothing
// of the machine's own service is touched.
#pragma once

#include <cups/cups.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <poll.h>
#include <signal.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <string>
#include <thread>

#include "tests/support/temp_folder.h"

extern char** environ;

namespace ox::test {

// Of a command in the shell.
inline std::string outputOf(const std::string& command) {
    std::string text;
    FILE* pipe = ::popen(command.c_str(), "r");
    char block[4096];
    while (const std::size_t count = std::fread(block, 1, sizeof block, pipe))
        text.append(block, count);
    ::pclose(pipe);
    return text;
}

// Whether it comes true within a minute, which only a failure takes.
template <typename Test>
bool waitFor(Test&& test) {
    for (int i = 0; i < 1200; ++i) {
        if (test()) return true;
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    return false;
}

// In a PostScript document that was received, with those that stay blank.
inline int sidesOf(const std::string& printed) {
    int sides = 0;
    for (std::size_t at = 0; (at = printed.find("\n%%Page: ", at)) != printed.npos; ++at) ++sides;
    return sides;
}

// A printer on the network: takes what is sent to it over one connection after another.
class NetworkPrinter {
  public:
    NetworkPrinter() {
        listener_ = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t length = sizeof address;
        ::bind(listener_, reinterpret_cast<sockaddr*>(&address), length);
        ::listen(listener_, 4);
        ::getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &length);
        port = ntohs(address.sin_port);
    }
    ~NetworkPrinter() { ::close(listener_); }
    NetworkPrinter(const NetworkPrinter&) = delete;
    NetworkPrinter& operator=(const NetworkPrinter&) = delete;

    std::string receive() const {
        pollfd waiting{listener_, POLLIN, 0};
        if (::poll(&waiting, 1, 60000) != 1) return {};
        const int connection = ::accept(listener_, nullptr, nullptr);
        std::string received;
        char block[4096];
        for (ssize_t count; (count = ::read(connection, block, sizeof block)) > 0;)
            received.append(block, static_cast<std::size_t>(count));
        ::close(connection);
        return received;
    }

    int port = 0;

  private:
    int listener_ = -1;
};

class PrintService {
  public:
    // driver: a PPD file, for a printer that has trays and papers to choose; else it takes
    // anything.
    explicit PrintService(const std::string& driver = {}) {
        ::chmod(folder().c_str(), 0755);  // the print service has a user of its own
        for (const char* part : {"spool", "cache", "state", "temp", "ppd"})
            std::filesystem::create_directory(folder() + '/' + part);
        ::chmod((folder() + "/temp").c_str(), 0777);
        std::ofstream(folder() + "/cupsd.conf")
            << "Listen " << socket() << "\nLogLevel info\nBrowsing Off\n"
            << "<Location />\nOrder allow,deny\nAllow all\n</Location>\n"
            << "<Policy default>\n<Limit All>\nOrder allow,deny\nAllow all\n</Limit>\n</Policy>\n";
        std::ofstream(folder() + "/cups-files.conf")
            << "ServerRoot " << folder() << "\nRequestRoot " << folder() << "/spool\nCacheDir "
            << folder() << "/cache\nStateDir " << folder() << "/state\nTempDir " << folder()
            << "/temp\nAccessLog " << folder() << "/access\nErrorLog " << folder()
            << "/error\nPageLog " << folder() << "/pages\nPrintcap " << folder() << "/printcap\n";
        addQueue("office", driver, "DefaultPrinter");
    }
    ~PrintService() { stop(); }
    PrintService(const PrintService&) = delete;
    PrintService& operator=(const PrintService&) = delete;

    static bool isInstalled() { return ::access(kProgram, X_OK) == 0; }

    // Another queue to the same printer, before start().
    void addQueue(const std::string& name, const std::string& driver = {},
                  const std::string& kind = "Printer") const {
        std::ofstream(folder() + "/printers.conf", std::ios::app)
            << "<" << kind << ' ' << name << ">\nDeviceURI socket://127.0.0.1:" << device.port
            << "/?waiteof=false&snmp=false\nState Idle\nAccepting Yes\nShared No\n</" << kind
            << ">\n";
        if (!driver.empty()) std::ofstream(folder() + "/ppd/" + name + ".ppd") << driver;
    }

    // From now on this process and the programs that it starts print there.
    bool start() {
        const std::string config = folder() + "/cupsd.conf";
        const std::string files = folder() + "/cups-files.conf";
        const char* arguments[] = {kProgram, "-f",          "-c",   config.c_str(),
                                   "-s",     files.c_str(), nullptr};
        if (::posix_spawn(&service_, kProgram, nullptr, nullptr,
                          const_cast<char* const*>(arguments), environ) != 0)
            return false;
        ::cupsSetServer(socket().c_str());
        ::setenv("CUPS_SERVER", socket().c_str(), 1);
        // Most users have no PATH to the programs that manage printers.
        ::setenv("PATH", (std::getenv("PATH") + std::string(":/usr/sbin")).c_str(), 1);
        // Without the settings that keep other tests away from printers.
        const char* const settings = std::getenv("XDG_CONFIG_HOME");
        settingsBefore_ = settings ? settings : "";
        ::setenv("XDG_CONFIG_HOME", folder().c_str(), 1);
        return waitFor([&] { return listens(); });  // its socket is there a little earlier
    }
    void stop() {
        if (service_ <= 0) return;
        goOn();
        ::kill(service_, SIGTERM);
        ::waitpid(service_, nullptr, 0);
        service_ = 0;
        ::cupsSetServer(nullptr);
        ::unsetenv("CUPS_SERVER");
        ::setenv("XDG_CONFIG_HOME", settingsBefore_.c_str(), 1);
    }

    // It takes connections and answers nobody until it goes on.
    void hang() const { ::kill(service_, SIGSTOP); }
    void goOn() const { ::kill(service_, SIGCONT); }

    std::string folder() const { return temp_.path(); }
    std::string socket() const { return folder() + "/cups.sock"; }
    std::string log() const { return outputOf("tail -30 " + folder() + "/error"); }

    const NetworkPrinter device;

  private:
    bool listens() const {
        constexpr int kMilliseconds = 1000;
        http_t* const http = ::httpConnect2(socket().c_str(), 0, nullptr, AF_UNSPEC,
                                            HTTP_ENCRYPTION_NEVER, 1, kMilliseconds, nullptr);
        ::httpClose(http);
        return http;
    }

    static constexpr const char* kProgram = "/usr/sbin/cupsd";
    const TempFolder temp_{"/tmp"};  // the name of a socket has room for 107 bytes
    pid_t service_ = 0;
    std::string settingsBefore_;
};

}  // namespace ox::test
