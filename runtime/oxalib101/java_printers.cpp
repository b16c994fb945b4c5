// The native methods about printers, print jobs and the spool service.
#include <algorithm>
#include <array>
#include <cstring>

#include "engine/api/exported.h"
#include "engine/recording/spool_client.h"
#include "include/oxrapi101.h"
#include "runtime/oxalib101/java_call.h"

using namespace ox;

namespace {

// The names of printers are in code page 932 whatever a job says.
JavaText printerName(JNIEnv* env, jstring name) {
    return {env, name, TextForm::k932};
}

}  // namespace

OX_NATIVE(jint, SetDevMode)
(JNIEnv* env, jclass, jint handle, jint mode, jstring printer, jstring settings) {
    return numberOf([&] {
        return oxSetDevMode(handle, mode, JavaText(env, printer, textFormOf(handle)),
                            JavaName(env, settings, TextForm::kUtf8));
    });
}

OX_NATIVE(jstring, PrintDialog)(JNIEnv* env, jclass, jint handle, jstring settings) {
    return textOf(env, __func__, [&] {
        const JavaText request(env, settings, TextForm::k932);
        // Room for any request, and for the longest answer.
        constexpr std::size_t kAnswerRoom = 300;
        std::string text(textOrEmpty(request));
        text.resize(std::max(text.size() + 1, kAnswerRoom));
        const std::int32_t result = oxPrintDialog(handle, text.data());
        return javaResult(env, result, text.c_str(), TextForm::k932);
    });
}

OX_NATIVE(jstring, PrintDialogEx)(JNIEnv* env, jclass, jint handle, jstring settings) {
    return textOf(env, __func__, [&] {
        std::array<char, 1000> text{};
        const std::int32_t result = oxPrintDialogEx(handle, JavaText(env, settings, TextForm::k932),
                                                    text.size(), text.data());
        return javaResult(env, result, text.data(), textFormOf(handle));
    });
}

OX_NATIVE(jstring, GetPrinterName)(JNIEnv* env, jclass) {
    return textOf(env, __func__, [&] { return sizedText(env, TextForm::k932, oxGetPrinterName); });
}

OX_NATIVE(jstring, GetPrinterDevMode)(JNIEnv* env, jclass, jstring printer) {
    return textOf(env, __func__, [&] {
        const JavaText name = printerName(env, printer);
        return sizedText(env, TextForm::k932, [&](std::int32_t size, char* buffer) {
            return oxGetPrinterDevMode(name, size, buffer);
        });
    });
}

OX_NATIVE(jint, MakeDevFile)(JNIEnv* env, jclass, jstring printer, jstring file) {
    return numberOf([&] {
        return oxMakeDevFile(printerName(env, printer), JavaName(env, file, TextForm::kUtf8));
    });
}

OX_NATIVE(jint, SetJobStatus)(JNIEnv* env, jclass, jstring printer, jint jobId, jint command) {
    return numberOf([&] { return oxSetJobStatus(printerName(env, printer), jobId, command); });
}

OX_NATIVE(jint, GetJobStatus)(JNIEnv* env, jclass, jstring printer, jint jobId) {
    return numberOf([&] { return oxGetJobStatus(printerName(env, printer), jobId); });
}

OX_NATIVE(jstring, GetJobInfo)(JNIEnv* env, jclass, jstring printer, jint jobId) {
    return textOf(env, __func__, [&] {
        const JavaText name = printerName(env, printer);
        return sizedText(env, TextForm::k932, [&](std::int32_t size, char* buffer) {
            return oxGetJobInfo(name, jobId, size, buffer);
        });
    });
}

OX_NATIVE(jstring, GetAllJobInfo)(JNIEnv* env, jclass, jstring printer) {
    return textOf(env, __func__, [&] {
        const JavaText name = printerName(env, printer);
        return sizedText(env, TextForm::k932, [&](std::int32_t size, char* buffer) {
            return oxGetAllJobInfo(name, size, buffer);
        });
    });
}

OX_NATIVE(jint, SetPrinterLong)(JNIEnv* env, jclass, jstring printer, jint id, jint value) {
    return numberOf([&] { return oxSetPrinterLong(printerName(env, printer), id, value); });
}

OX_NATIVE(jint, GetPrinterLong)(JNIEnv* env, jclass, jstring printer, jint id) {
    return numberOf([&] { return oxGetPrinterLong(printerName(env, printer), id); });
}

OX_NATIVE(jint, SetPrinterString)(JNIEnv* env, jclass, jstring printer, jint id, jstring value) {
    return numberOf([&] {
        return oxSetPrinterString(printerName(env, printer), id,
                                  JavaText(env, value, TextForm::k932));
    });
}

OX_NATIVE(jstring, GetPrinterString)(JNIEnv* env, jclass, jstring printer, jint id) {
    return textOf(env, __func__, [&] {
        const JavaText name = printerName(env, printer);
        return sizedText(env, TextForm::k932, [&](std::int32_t size, char* buffer) {
            return oxGetPrinterString(name, id, size, buffer);
        });
    });
}

OX_NATIVE(jint, WriteRdfSvc)(JNIEnv* env, jclass, jstring text) {
    return numberOf([&]() -> jint {
        if (!text) return 0;
        const JavaText bytes(env, text, TextForm::k932);
        const char* const first = bytes;
        return sendToSpoolService(
            {reinterpret_cast<const std::uint8_t*>(first), std::strlen(first)});
    });
}

OX_NATIVE(jint, WriteRdfSvcW)(JNIEnv* env, jclass, jstring text) {
    return numberOf([&]() -> jint {
        if (!text) return 0;
        const JavaWideText units(env, text);
        const char16_t* const first = units;
        return sendToSpoolService({reinterpret_cast<const std::uint8_t*>(first),
                                   2 * static_cast<std::size_t>(env->GetStringLength(text))});
    });
}
