// The frame of every native method: its symbol, its result, and no exception that reaches Java.
#pragma once

#include <cstdint>
#include <string>

#include "engine/form/error_codes.h"
#include "runtime/oxalib101/java_text.h"

#define OX_NATIVE(type, name) extern "C" JNIEXPORT type JNICALL Java_oxr101_Oxalib101_##name

namespace ox {

template <typename Call>
jint numberOf(Call call) noexcept {
    constexpr jint kFaultInNative = -1;
    try {
        return call();
    } catch (const JavaName::HasZero&) {
        return kBadArgument;
    } catch (...) {
        return kFaultInNative;
    }
}

// call() gives a Java string; after a fault the result is the name of the native.
template <typename Call>
jstring textOf(JNIEnv* env, const char* native, Call call) noexcept {
    try {
        return call();
    } catch (...) {
        return env->NewStringUTF(native);
    }
}

// ask(size, buffer) answers as the sized calls of the library do.
template <typename Ask>
jstring sizedText(JNIEnv* env, TextForm form, Ask ask) {
    std::int32_t size = ask(0, nullptr);
    std::string text;
    // The answer may have grown since it told its size, as a print queue does.
    while (size > 0 && static_cast<std::size_t>(size) > text.size()) {
        text.assign(static_cast<std::size_t>(size), '\0');
        size = ask(size, text.data());
    }
    return javaResult(env, size, text.c_str(), form);
}

}  // namespace ox
