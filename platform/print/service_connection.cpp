/*
 * Wraps the CUPS library to limit how long the print service can hold up the host program and to
 * keep SIGPIPE away from it. A caller holds a ServiceCall for the whole exchange, opens a
 * Connection, builds a Message with newRequest and wantAttributes, and hands it to ask. The answer
 * is read with textOf, textsOf and numberIn. Failures are translated from the library's status
 * into the last system error.
 */
#include "platform/print/service_connection.h"

#include "platform/files.h"
#include "platform/print.h"

namespace platform::inline oxlayer {

ServiceCall::ServiceCall() {
    static constinit ForkSafeOnce started;
    started([] {
        struct sigaction ofHost;
        ::sigaction(SIGPIPE, nullptr, &ofHost);
        httpInitialize();
        ::sigaction(SIGPIPE, &ofHost, nullptr);
    });
    sigemptyset(&brokenPipe_);
    sigaddset(&brokenPipe_, SIGPIPE);
    sigset_t pending;
    sigpending(&pending);
    // Asked before blocking: a SIGPIPE that was already waiting belongs to the host, and the
    // destructor then leaves it.
    wasPending_ = sigismember(&pending, SIGPIPE) == 1;
    ::pthread_sigmask(SIG_BLOCK, &brokenPipe_, &ofThread_);
}

ServiceCall::~ServiceCall() {
    constexpr timespec kAtOnce{};
    // Takes out what the library raised before the old mask returns, or it could be delivered on
    // unblocking. With a zero timeout the call fails at once when none is left, which ends the
    // loop.
    while (!wasPending_ && sigtimedwait(&brokenPipe_, nullptr, &kAtOnce) == SIGPIPE) {
    }
    ::pthread_sigmask(SIG_SETMASK, &ofThread_, nullptr);
}

namespace {

// Once an answer has not come in time, the library's further attempts end at once.
int giveUp(http_t* http, void*) {
    constexpr double kNoTime = 0.001;
    httpSetTimeout(http, kNoTime, giveUp, nullptr);
    // 0 tells the library to stop waiting; another value would make it go on.
    return 0;
}

}  // namespace

bool canAskService() {
    constexpr std::size_t kOpenAtOnce = 3;
    return hasFreeDescriptors(kOpenAtOnce);
}

Connection connect(double answerSeconds) {
    if (!canAskService()) return nullptr;
    // The library's own callback would ask for a password on the terminal.
    cupsSetPasswordCB2([](const char*, http_t*, const char*, const char*,
                          void*) -> const char* { return nullptr; },
                       nullptr);
    Connection http(httpConnect2(cupsServer(), ippPort(), nullptr, AF_UNSPEC, cupsEncryption(), 1,
                                 kConnectMs, nullptr));
    // Limits the wait for answers; connecting has its own limit, kConnectMs.
    if (http) httpSetTimeout(http.get(), answerSeconds, giveUp, nullptr);
    return http;
}

// Reads the library's status of the last request, so it must come before another one is made.
void setServiceError() {
    switch (cupsLastError()) {
        case IPP_STATUS_ERROR_NOT_FOUND:
            return SetLastError(1801);
        case IPP_STATUS_ERROR_FORBIDDEN:
        case IPP_STATUS_ERROR_NOT_AUTHENTICATED:
        case IPP_STATUS_ERROR_NOT_AUTHORIZED:
        case IPP_STATUS_ERROR_CUPS_AUTHENTICATION_CANCELED:
            return SetLastError(5);
        case IPP_STATUS_ERROR_NOT_POSSIBLE:
        case IPP_STATUS_ERROR_BAD_REQUEST:
        case IPP_STATUS_ERROR_ATTRIBUTES_OR_VALUES:
            return SetLastError(87);
        default:
            return SetLastError(RPC_S_SERVER_UNAVAILABLE);  // or it cannot do it
    }
}

bool setUnreachable() {
    SetLastError(RPC_S_SERVER_UNAVAILABLE);
    return false;
}

namespace {

std::string printerUri(const std::string& printer) {
    char uri[HTTP_MAX_URI];
    // The queue name is escaped, so Front Desk becomes Front%20Desk; port 0 leaves the port out.
    httpAssembleURIf(HTTP_URI_CODING_ALL, uri, sizeof uri, "ipp", nullptr, "localhost", 0,
                     "/printers/%s", printer.c_str());
    return uri;
}

}  // namespace

Message newRequest(ipp_op_t operation, const std::string& printer) {
    Message request(ippNewRequest(operation));
    if (!printer.empty())
        ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_URI, "printer-uri", nullptr,
                     printerUri(printer).c_str());
    ippAddString(request.get(), IPP_TAG_OPERATION, IPP_TAG_NAME, "requesting-user-name", nullptr,
                 cupsUser());
    return request;
}

Message newRequest(ipp_op_t operation, const std::string& printer, std::uint32_t job) {
    Message request = newRequest(operation, printer);
    ippAddInteger(request.get(), IPP_TAG_OPERATION, IPP_TAG_INTEGER, "job-id",
                  static_cast<int>(job));
    return request;
}

void wantAttributes(const Message& request, std::span<const char* const> names) {
    ippAddStrings(request.get(), IPP_TAG_OPERATION, IPP_TAG_KEYWORD, "requested-attributes",
                  static_cast<int>(names.size()), nullptr, names.data());
}

Message ask(http_t* http, Message request, const char* resource) {
    // cupsDoRequest frees the request even when it fails, hence the release.
    Message answer(cupsDoRequest(http, request.release(), resource));
    // An answer can also carry a refusal, so the status is checked as well.
    if (answer && cupsLastError() <= IPP_STATUS_OK_EVENTS_COMPLETE) return answer;
    setServiceError();
    return nullptr;
}

std::string textOf(ipp_attribute_t* attribute) {
    const char* text = attribute ? ippGetString(attribute, 0, nullptr) : nullptr;
    return text ? text : "";
}

std::vector<std::string> textsOf(ipp_attribute_t* attribute) {
    std::vector<std::string> texts;
    // ippGetCount gives 0 for a null attribute, which yields an empty list.
    for (int i = 0; i < ippGetCount(attribute); ++i)
        if (const char* text = ippGetString(attribute, i, nullptr)) texts.emplace_back(text);
    return texts;
}

std::int32_t numberIn(const Message& answer, const char* name, ipp_tag_t type) {
    ipp_attribute_t* const found = ippFindAttribute(answer.get(), name, type);
    // A missing number and a real 0 look the same to the caller.
    return found ? ippGetInteger(found, 0) : 0;
}

}  // namespace platform::inline oxlayer
