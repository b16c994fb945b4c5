// The native methods that drive the preview program.
#include "engine/api/exported.h"
#include "engine/form/error_codes.h"
#include "engine/form/is_within.h"
#include "runtime/oxalib101/java_call.h"
#include "runtime/oxalib101/preview_link.h"

using namespace ox;

namespace {

// Messages begin with their number in two digits.
std::string numbered(jint number, std::string_view content) {
    const std::string digits = std::to_string(number);
    return (digits.size() < 2 ? "0" : "") + digits + std::string(content);
}

}  // namespace

OX_NATIVE(jint, SendPrvCommand)(JNIEnv*, jclass, jint command) {
    return numberOf([&]() -> jint {
        constexpr jint kEnd = 7;
        if (!isWithin(command, 1, kEnd)) return kBadArgument;
        return sendToPreview(numbered(command, ""),
                             command == kEnd ? PreviewStart::kNever : PreviewStart::kWhenNeeded);
    });
}

OX_NATIVE(jint, SetPrvString)(JNIEnv* env, jclass, jint setting, jstring value) {
    return numberOf([&]() -> jint {
        constexpr jint kProgram = 15;
        constexpr std::size_t kLongest = 260;
        if (!isWithin(setting, 11, 17)) return kBadArgument;
        const JavaName given(env, value, TextForm::k932);
        const std::string text(textOrEmpty(given));
        if (text.size() > kLongest) return kBadArgument;
        if (setting != kProgram)
            return sendToPreview(numbered(setting, text), PreviewStart::kWhenNeeded);
        setPreviewProgram(text);
        return kOk;
    });
}

OX_NATIVE(jint, SetPrvLong)(JNIEnv*, jclass, jint setting, jint value) {
    return numberOf([&]() -> jint {
        if (!isWithin(setting, 21, 29)) return kBadArgument;
        return sendToPreview(numbered(setting, std::to_string(value)), PreviewStart::kWhenNeeded);
    });
}

OX_NATIVE(jstring, GetInstallDir)(JNIEnv* env, jclass) {
    return textOf(env, __func__,
                  [&] { return javaResult(env, kOk, previewFolder(), TextForm::kUtf8); });
}
