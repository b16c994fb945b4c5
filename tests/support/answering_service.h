// A print service that gives every client what the test wants to be answered.
#pragma once

#include <cups/cups.h>
#include <sys/socket.h>
#include <unistd.h>

#include <functional>
#include <memory>
#include <string>
#include <thread>

#include "tests/support/temp_folder.h"

namespace ox::test {

// Listens on a local socket in a temporary folder and makes it the default server of the CUPS
// library, so that requests from the code under test are answered here. One thread accepts clients
// one after another and takes requests from each until answer() returns false. The callable runs
// on that thread, so data it shares with the test is touched from two threads.
class AnsweringService {
  public:
    // Fills the answer to a question.
    using Answer = std::function<void(ipp_t* question, ipp_t* answer)>;

    explicit AnsweringService(Answer fill) : fill_(std::move(fill)) {
        const std::string socket = temp_.path() + "/socket";
        http_addr_t address{};
        address.un.sun_family = AF_LOCAL;
        socket.copy(address.un.sun_path, sizeof address.un.sun_path - 1);
        listener_ = ::httpAddrListen(&address, 0);
        thread_ = std::thread([this] {
            while (http_t* const client = ::httpAcceptConnection(listener_, 1)) {
                while (answer(client)) {
                }
                ::httpClose(client);
            }
        });
        ::cupsSetServer(socket.c_str());
    }
    ~AnsweringService() {
        ::cupsSetServer(nullptr);
        ::shutdown(listener_, SHUT_RDWR);
        // The shutdown makes the waiting accept fail, which ends the thread's loop. The descriptor
        // is closed only after join(), when the thread no longer uses it.
        thread_.join();
        ::close(listener_);
    }
    AnsweringService(const AnsweringService&) = delete;
    AnsweringService& operator=(const AnsweringService&) = delete;

  private:
    // False once the client has gone.
    bool answer(http_t* client) const {
        using Message = std::unique_ptr<ipp_t, void (*)(ipp_t*)>;
        char resource[HTTP_MAX_URI];
        if (::httpReadRequest(client, resource, sizeof resource) != HTTP_STATE_POST) return false;
        while (::httpUpdate(client) == HTTP_STATUS_CONTINUE) {
        }
        // A client that sent this header may hold back the body until it gets the go-ahead, so the
        // reply must come before ippRead().
        if (::httpGetExpect(client) == HTTP_STATUS_CONTINUE)
            ::httpWriteResponse(client, HTTP_STATUS_CONTINUE);
        const Message question(::ippNew(), ::ippDelete);
        if (::ippRead(client, question.get()) != IPP_STATE_DATA) return false;
        // The reply takes over the id of the request, by which the client matches the two.
        const Message reply(::ippNewResponse(question.get()), ::ippDelete);
        fill_(question.get(), reply.get());
        ::httpClearFields(client);
        ::httpSetLength(client, ::ippLength(reply.get()));
        ::httpWriteResponse(client, HTTP_STATUS_OK);
        return ::ippWrite(client, reply.get()) == IPP_STATE_DATA && ::httpFlushWrite(client) >= 0;
    }

    const TempFolder temp_{"/tmp"};  // the name of a socket has room for 107 bytes
    const Answer fill_;
    int listener_ = -1;
    std::thread thread_;
};

}  // namespace ox::test
