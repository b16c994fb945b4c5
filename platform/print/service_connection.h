// Questions to the print service, and what its answers hold. All of it happens within a
// ServiceCall.
#pragma once

#include <cups/cups.h>
#include <signal.h>

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "platform/fork_safe.h"

namespace platform::inline oxlayer {

constexpr int kConnectMs = 300;
// A service that hangs must not hold up those who only ask for printers.
constexpr double kListSeconds = 2;
constexpr double kAnswerSeconds = 30;

// A service that goes away in the middle of a call raises a signal that would end the host program.
// The library has the whole process ignore it from its start on; but how the host takes that
// signal, and what its child programs inherit, is the host's matter. So it is kept away from this
// thread only and only while the library works.
class ServiceCall {
  public:
    ServiceCall();
    ~ServiceCall();
    ServiceCall(const ServiceCall&) = delete;
    ServiceCall& operator=(const ServiceCall&) = delete;

  private:
    const ForkPause pause_;
    sigset_t brokenPipe_;
    sigset_t ofThread_;
    bool wasPending_;
};

struct CloseHttp {
    void operator()(http_t* http) const { httpClose(http); }
};
using Connection = std::unique_ptr<http_t, CloseHttp>;
struct DeleteIpp {
    void operator()(ipp_t* message) const { ippDelete(message); }
};
using Message = std::unique_ptr<ipp_t, DeleteIpp>;

// The library reads for each thread once which service is meant, and takes the local one where it
// cannot open the file that says so.
bool canAskService();
Connection connect(double answerSeconds = kAnswerSeconds);

// As the last system error.
void setServiceError();
bool setUnreachable();  // gives false

// The printer is left out of questions about all of them.
Message newRequest(ipp_op_t operation, const std::string& printer = {});
// About a job of this printer.
Message newRequest(ipp_op_t operation, const std::string& printer, std::uint32_t job);

void wantAttributes(const Message& request, std::span<const char* const> names);
template <std::size_t N>
void wantAttributes(const Message& request, const char* const (&names)[N]) {
    wantAttributes(request, std::span(names));
}

// Null when the service refuses or does not answer.
Message ask(http_t* http, Message request, const char* resource);

std::string textOf(ipp_attribute_t* attribute);
std::vector<std::string> textsOf(ipp_attribute_t* attribute);
std::int32_t numberIn(const Message& answer, const char* name, ipp_tag_t type);  // 0 without it

// Attributes of all objects follow each other, with a nameless one between two objects.
template <typename Object, typename Read>
std::vector<Object> readObjects(ipp_t* answer, ipp_tag_t group, Read&& read) {
    std::vector<Object> objects;
    bool inObject = false;
    for (ipp_attribute_t* attribute = ippFirstAttribute(answer); attribute;
         attribute = ippNextAttribute(answer)) {
        if (ippGetGroupTag(attribute) != group || !ippGetName(attribute)) {
            inObject = false;
            continue;
        }
        if (!inObject) objects.emplace_back();
        inObject = true;
        read(objects.back(), attribute);
    }
    return objects;
}

}  // namespace platform::inline oxlayer
