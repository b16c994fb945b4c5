/*
 * Converts texts between the encoding of a job's caller and code page 932. Each conversion asks
 * CallerTexts, which is made from the job's string mode, and leaves the bytes as they are when
 * that is not UTF-8.
 */
#include "runtime/call.h"

#include "engine/api/answer.h"
#include "engine/form/cut_text.h"
#include "engine/job/job_context.h"
#include "platform/codepage.h"

namespace ox {

CallerTexts::CallerTexts(const OutputContext& job) {
    constexpr std::int32_t kUtf8Strings = 2;
    areUtf8 = job.stringMode == kUtf8Strings;
}

CallerTexts::CallerTexts(const Job& job) : CallerTexts(static_cast<const OutputContext&>(job)) {}

std::string callerText(CallerTexts caller, const char* text) {
    const std::string_view given = textOrEmpty(text);
    return usesUtf8(caller) ? platform::cp932FromUtf8(given) : std::string(given);
}

std::string markedCallerText(CallerTexts caller, const char* text) {
    const std::string_view given = textOrEmpty(text);
    return usesUtf8(caller) ? platform::markedFromUtf16(platform::utf16FromUtf8(given))
                            : std::string(given);
}

std::string answerFor(CallerTexts caller, std::string text) {
    return usesUtf8(caller) ? platform::utf8From932(text) : text;
}

void giveBarcodeText(CallerTexts caller, const std::string& text, char* buffer, std::size_t room) {
    if (!buffer) return;
    const std::string answer = answerFor(caller, text);
    // The byte taken off is for the closing zero, which the size given to copyAnswer() counts
    // again: a room of 100 asks for at most 99 bytes of text.
    const std::string_view cut =
        usesUtf8(caller) ? cutUtf8(answer, kBarcodeTextRoom - 1) : cutText(answer, room - 1);
    copyAnswer(cut, static_cast<std::int32_t>(cut.size()) + 1, buffer);
}

}  // namespace ox
