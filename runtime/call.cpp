#include "runtime/call.h"

#include "engine/api/answer.h"
#include "engine/form/cut_text.h"
#include "engine/output/context.h"
#include "platform/codepage.h"

namespace ox {

bool usesUtf8(const OutputContext& job) {
    constexpr std::int32_t kUtf8Strings = 2;
    return job.stringMode == kUtf8Strings;
}

std::string callerText(const OutputContext& job, const char* text) {
    const std::string_view given = textOrEmpty(text);
    return usesUtf8(job) ? platform::cp932FromUtf8(given) : std::string(given);
}

std::string answerFor(const OutputContext& job, std::string text) {
    return usesUtf8(job) ? platform::utf8From932(text) : text;
}

void giveBarcodeText(const OutputContext& job, const std::string& text, char* buffer,
                     std::size_t room) {
    if (!buffer) return;
    if (usesUtf8(job)) {
        copyAnswer(platform::utf8From932(text), kBarcodeTextRoom, buffer);
    } else {
        const std::string_view cut = cutText(text, room - 1);
        copyAnswer(cut, static_cast<std::int32_t>(cut.size()) + 1, buffer);
    }
}

}  // namespace ox
