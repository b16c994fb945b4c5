#include "runtime/oxalib101/java_text.h"

#include "engine/api/field_setters.h"
#include "engine/output/context.h"
#include "platform/codepage.h"
#include "runtime/call.h"

namespace ox {
namespace {

std::u16string unitsOf(JNIEnv* env, jstring text, char cellSeparator) {
    std::u16string units;
    if (!text) return units;
    units.resize(static_cast<std::size_t>(env->GetStringLength(text)));
    env->GetStringRegion(text, 0, static_cast<jsize>(units.size()),
                         reinterpret_cast<jchar*>(units.data()));
    return cellSeparator ? endCellsAtZeros(std::move(units), cellSeparator) : units;
}

}  // namespace

TextForm textFormOf(std::int32_t handle) {
    const auto job = findContext(handle);
    return job && usesUtf8(*job) ? TextForm::kUtf8 : TextForm::k932;
}

TextForm valueFormOf(std::int32_t handle) {
    return textFormOf(handle) == TextForm::kUtf8 ? TextForm::kUtf8 : TextForm::kMarked;
}

char cellSeparatorOf(std::int32_t handle) {
    const auto job = findContext(handle);
    return job ? job->gridCellSeparator : ',';
}

JavaText::JavaText(JNIEnv* env, jstring text, TextForm form, char cellSeparator)
    : isNull_(text == nullptr) {
    const std::u16string units = unitsOf(env, text, cellSeparator);
    text_ = form == TextForm::kUtf8     ? platform::utf8FromUtf16(units)
            : form == TextForm::kMarked ? platform::markedFromUtf16(units)
                                        : platform::cp932FromUtf16(units);
}

JavaName::JavaName(JNIEnv* env, jstring text, TextForm form) : JavaText(env, text, form) {
    if (text_.find('\0') != std::string::npos) throw HasZero();
}

JavaWideText::JavaWideText(JNIEnv* env, jstring text, char cellSeparator)
    : isNull_(text == nullptr), text_(unitsOf(env, text, cellSeparator)) {}

jstring javaResult(JNIEnv* env, std::int32_t code, std::string_view text, TextForm form) {
    std::u16string result = platform::utf16FromUtf8(std::to_string(code));
    result += u':';
    result +=
        form == TextForm::kUtf8 ? platform::utf16FromUtf8(text) : platform::utf16From932(text);
    return env->NewString(reinterpret_cast<const jchar*>(result.data()),
                          static_cast<jsize>(result.size()));
}

}  // namespace ox
