// The native methods of the Java class oxr101.Oxalib101.
#include <algorithm>
#include <vector>

#include "engine/job/creation_error.h"
#include "engine/job/settings.h"
#include "engine/output/context.h"
#include "include/oxrapi101.h"
#include "runtime/call.h"
#include "runtime/oxalib101/java_call.h"

using namespace ox;

namespace {

// The elements of a Java array, which stays locked no longer than the call.
template <typename Call>
jint withBytes(JNIEnv* env, jbyteArray data, jint size, Call call) {
    if (!data || size < 0 || size > env->GetArrayLength(data)) return kBadArgument;
    jbyte* bytes = env->GetByteArrayElements(data, nullptr);
    if (!bytes) return kNoMemory;
    const jint result = call(bytes);
    env->ReleaseByteArrayElements(data, bytes, JNI_ABORT);
    return result;
}

// But for so many bytes at its end.
jint copyDocument(JNIEnv* env, jint handle, jint size, jbyteArray out, jint leftOut = 0) {
    const std::int32_t whole = oxGetLong(handle, OX_GET_DOCUMENT_SIZE);
    if (whole < 0) return whole;
    const jint needed = whole - leftOut;
    if (!out || size < needed || env->GetArrayLength(out) < needed) return kBadArgument;
    std::vector<char> document(static_cast<std::size_t>(whole));
    const std::int32_t result = oxGetDocument(handle, document.data());
    if (result == kOk)
        env->SetByteArrayRegion(out, 0, needed, reinterpret_cast<const jbyte*>(document.data()));
    return result;
}

}  // namespace

OX_NATIVE(jint, Create)
(JNIEnv* env, jclass, jint kind, jint, jint, jint, jint width, jint height, jstring path) {
    return numberOf([&] {
        setLastOpenError(kBadArgument);  // for a path that is refused
        return oxCreate(kind, 0, 0, 0, width, height, JavaName(env, path, TextForm::kUtf8));
    });
}

OX_NATIVE(jint, GetOpenError)(JNIEnv*, jclass) {
    return oxGetOpenError();
}

OX_NATIVE(jint, Close)(JNIEnv*, jclass, jint handle) {
    return oxClose(handle);
}

OX_NATIVE(jint, SetForm)
(JNIEnv* env, jclass, jint handle, jstring path, jint page, jstring pageKey, jint zoom, jint x,
 jint y) {
    return numberOf([&] {
        return oxSetForm(handle, JavaName(env, path, TextForm::kUtf8), page,
                         JavaText(env, pageKey, textFormOf(handle)), zoom, x, y);
    });
}

OX_NATIVE(jint, SetSection)(JNIEnv* env, jclass, jint handle, jstring name) {
    return numberOf([&] { return oxSetSection(handle, JavaText(env, name, textFormOf(handle))); });
}

OX_NATIVE(jint, StartDoc)(JNIEnv* env, jclass, jint handle, jstring name, jstring outputFile) {
    return numberOf([&] {
        return oxStartDoc(handle, JavaText(env, name, valueFormOf(handle)),
                          JavaName(env, outputFile, TextForm::kUtf8));
    });
}

OX_NATIVE(jint, EndPage)(JNIEnv*, jclass, jint handle) {
    return oxEndPage(handle);
}

OX_NATIVE(jint, EndDoc)(JNIEnv*, jclass, jint handle) {
    return oxEndDoc(handle);
}

OX_NATIVE(jint, AbortDoc)(JNIEnv*, jclass, jint handle) {
    return oxAbortDoc(handle);
}

OX_NATIVE(jint, DrawForm)(JNIEnv*, jclass, jint handle, jint mode) {
    return oxDrawForm(handle, mode);
}

OX_NATIVE(jint, DrawSection)(JNIEnv*, jclass, jint handle, jint mode) {
    return oxDrawSection(handle, mode);
}

OX_NATIVE(jint, GetDocument)(JNIEnv* env, jclass, jint handle, jint size, jbyteArray out) {
    return numberOf([&] { return copyDocument(env, handle, size, out); });
}

OX_NATIVE(jint, GetData)(JNIEnv* env, jclass, jint handle, jint kind, jint size, jbyteArray out) {
    constexpr jint kDocument = 5;
    if (kind != kDocument) return 0;
    return numberOf([&] {
        const auto job = findContext(handle);
        const bool endsWithZero = job && job->outputKind == OutputKind::kPdf;
        return copyDocument(env, handle, size, out, endsWithZero ? 1 : 0);
    });
}

OX_NATIVE(jint, SetLong)(JNIEnv*, jclass, jint handle, jint key, jint value) {
    return oxSetLong(handle, key, value);
}

OX_NATIVE(jint, GetLong)(JNIEnv*, jclass, jint handle, jint key) {
    return oxGetLong(handle, key);
}

OX_NATIVE(jint, SetString)(JNIEnv* env, jclass, jint handle, jint key, jstring text) {
    return numberOf([&] {
        const TextForm form = isMarkedKey(key) ? valueFormOf(handle) : textFormOf(handle);
        return oxSetString(handle, key, JavaName(env, text, form));
    });
}

OX_NATIVE(jint, SetStringW)(JNIEnv* env, jclass, jint handle, jint key, jstring text) {
    return numberOf([&] { return oxSetStringW(handle, key, JavaWideText(env, text)); });
}

OX_NATIVE(jstring, GetString)(JNIEnv* env, jclass, jint handle, jint key) {
    return textOf(env, __func__, [&] {
        std::vector<char> text(1000);
        if (key == OX_STRING_PDF) {
            const std::int32_t size = oxGetLong(handle, OX_GET_DOCUMENT_SIZE);
            if (size <= 0) return javaResult(env, size, {}, TextForm::k932);
            text.resize(static_cast<std::size_t>(size) + 1);
        }
        const std::int32_t length = oxGetString(handle, key, text.data());
        const TextForm form = key == OX_STRING_PDF ? TextForm::k932 : textFormOf(handle);
        return javaResult(env, length, {text.data(), static_cast<std::size_t>(std::max(length, 0))},
                          form);
    });
}

OX_NATIVE(jint, SetFieldText)(JNIEnv* env, jclass, jint handle, jstring name, jstring text) {
    return numberOf([&] {
        return oxSetFieldText(handle, JavaText(env, name, textFormOf(handle)),
                              JavaText(env, text, valueFormOf(handle)));
    });
}

OX_NATIVE(jint, SetFieldTextW)(JNIEnv* env, jclass, jint handle, jstring name, jstring text) {
    return numberOf(
        [&] { return oxSetFieldTextW(handle, JavaWideText(env, name), JavaWideText(env, text)); });
}

OX_NATIVE(jint, SetFieldGrid)
(JNIEnv* env, jclass, jint handle, jstring name, jint row, jstring text) {
    return numberOf([&] {
        return oxSetFieldGrid(handle, JavaText(env, name, textFormOf(handle)), row,
                              JavaText(env, text, valueFormOf(handle), cellSeparatorOf(handle)));
    });
}

OX_NATIVE(jint, SetFieldGridW)
(JNIEnv* env, jclass, jint handle, jstring name, jint row, jstring text) {
    return numberOf([&] {
        return oxSetFieldGridW(handle, JavaWideText(env, name), row,
                               JavaWideText(env, text, cellSeparatorOf(handle)));
    });
}

OX_NATIVE(jstring, SetFieldBarcode)(JNIEnv* env, jclass, jint handle, jstring name, jstring data) {
    return textOf(env, __func__, [&] {
        const TextForm form = textFormOf(handle);
        const JavaText field(env, name, form), value(env, data, valueFormOf(handle));
        return sizedText(env, form, [&](std::int32_t size, char* text) {
            return oxSetFieldBarcodeEx(handle, field, value, size, text);
        });
    });
}

OX_NATIVE(jint, SetFieldImage)(JNIEnv* env, jclass, jint handle, jstring name, jstring path) {
    return numberOf([&] {
        return oxSetFieldImage(handle, JavaText(env, name, textFormOf(handle)),
                               JavaName(env, path, TextForm::kUtf8));
    });
}

OX_NATIVE(jint, SetFieldImageData)
(JNIEnv* env, jclass, jint handle, jstring name, jint size, jbyteArray data) {
    return numberOf([&] {
        const JavaText field(env, name, textFormOf(handle));
        return withBytes(env, data, size, [&](const jbyte* bytes) {
            return oxSetFieldImageData(handle, field, size, bytes);
        });
    });
}

OX_NATIVE(jint, SetFieldGraph)(JNIEnv* env, jclass, jint handle, jstring name, jstring data) {
    return numberOf([&] {
        const TextForm form = textFormOf(handle);
        return oxSetFieldGraph(handle, JavaText(env, name, form), JavaText(env, data, form, ','));
    });
}

OX_NATIVE(jint, SetFieldLong)
(JNIEnv* env, jclass, jint handle, jstring name, jint key, jint value) {
    return numberOf([&] {
        return oxSetFieldLong(handle, JavaText(env, name, textFormOf(handle)), key, value);
    });
}

OX_NATIVE(jint, GetFieldLong)(JNIEnv* env, jclass, jint handle, jstring name, jint item) {
    return numberOf(
        [&] { return oxGetFieldLong(handle, JavaText(env, name, textFormOf(handle)), item); });
}

OX_NATIVE(jstring, GetFieldString)(JNIEnv* env, jclass, jint handle, jint item, jstring name) {
    return textOf(env, __func__, [&] {
        const JavaText field(env, name, textFormOf(handle));
        return sizedText(env, textFormOf(handle), [&](std::int32_t size, char* buffer) {
            return oxGetFieldString(handle, field, item, size, buffer);
        });
    });
}

OX_NATIVE(jstring, GetFieldPoint)(JNIEnv* env, jclass, jint handle, jstring name) {
    return textOf(env, __func__, [&] {
        const JavaText field(env, name, textFormOf(handle));
        return sizedText(env, textFormOf(handle), [&](std::int32_t size, char* buffer) {
            return oxGetFieldPointEx(handle, field, size, buffer);
        });
    });
}

OX_NATIVE(jstring, GetFormString)(JNIEnv* env, jclass, jint handle, jint item) {
    return textOf(env, __func__, [&] {
        return sizedText(env, textFormOf(handle), [&](std::int32_t size, char* buffer) {
            return oxGetFormString(handle, item, size, buffer);
        });
    });
}

OX_NATIVE(jint, DrawLine)(JNIEnv*, jclass, jint handle, jint sx, jint sy, jint ex, jint ey) {
    return oxDrawLine(handle, sx, sy, ex, ey);
}

OX_NATIVE(jint, DrawBox)
(JNIEnv*, jclass, jint handle, jint sx, jint sy, jint ex, jint ey, jint radius, jint corners) {
    return oxDrawBox(handle, sx, sy, ex, ey, radius, corners);
}

OX_NATIVE(jint, DrawEllipse)(JNIEnv*, jclass, jint handle, jint sx, jint sy, jint ex, jint ey) {
    return oxDrawEllipse(handle, sx, sy, ex, ey);
}

OX_NATIVE(jint, DrawArc)
(JNIEnv*, jclass, jint handle, jint sx, jint sy, jint ex, jint ey, jint startX, jint startY,
 jint endX, jint endY, jint mode) {
    return oxDrawArc(handle, sx, sy, ex, ey, startX, startY, endX, endY, mode);
}

OX_NATIVE(jint, DrawPolygon)
(JNIEnv* env, jclass, jint handle, jint close, jint mode, jstring points) {
    return numberOf([&] {
        return oxDrawPolygon(handle, close, mode, JavaText(env, points, textFormOf(handle)));
    });
}

OX_NATIVE(jint, DrawImage)
(JNIEnv* env, jclass, jint handle, jint sx, jint sy, jint ex, jint ey, jint dpi, jint mode,
 jstring path) {
    return numberOf([&] {
        return oxDrawImage(handle, sx, sy, ex, ey, dpi, mode, JavaName(env, path, TextForm::kUtf8));
    });
}

OX_NATIVE(jint, DrawImageData)
(JNIEnv* env, jclass, jint handle, jint sx, jint sy, jint ex, jint ey, jint dpi, jint mode,
 jint size, jbyteArray data) {
    return numberOf([&] {
        return withBytes(env, data, size, [&](const jbyte* bytes) {
            return oxDrawImageData(handle, sx, sy, ex, ey, dpi, mode, bytes, size);
        });
    });
}

OX_NATIVE(jint, DrawGraph)
(JNIEnv* env, jclass, jint handle, jint kind, jint x, jint y, jint width, jint height, jstring data,
 jstring fontInfo, jstring numInfo, jstring info1, jstring info2) {
    return numberOf([&] {
        const TextForm form = textFormOf(handle), names = valueFormOf(handle);
        return oxDrawGraph(handle, kind, x, y, width, height, JavaText(env, data, form, ','),
                           JavaText(env, fontInfo, form), JavaText(env, numInfo, names),
                           JavaText(env, info1, names), JavaText(env, info2, names));
    });
}

OX_NATIVE(jstring, DrawBarcode)
(JNIEnv* env, jclass, jint handle, jint sx, jint sy, jint barHeight, jstring barSize, jint charGap,
 jint kind, jint checkDigit, jint angle, jstring data) {
    return textOf(env, __func__, [&] {
        const TextForm form = textFormOf(handle);
        const JavaText widths(env, barSize, form), value(env, data, valueFormOf(handle));
        char none = 0;
        return sizedText(env, form, [&](std::int32_t size, char* text) {
            return oxDrawBarcodeEx(handle, sx, sy, barHeight, widths, charGap, kind, checkDigit,
                                   angle, value, size, text ? text : &none);
        });
    });
}

OX_NATIVE(jint, SetFont)
(JNIEnv* env, jclass, jint handle, jstring face, jint size, jint italic, jint bold, jint scale,
 jint angle) {
    return numberOf([&] {
        return oxSetFont(handle, JavaText(env, face, textFormOf(handle)), size, italic, bold, scale,
                         angle);
    });
}

OX_NATIVE(jint, DrawText)
(JNIEnv* env, jclass, jint handle, jint sx, jint sy, jint ex, jint ey, jint charPitch,
 jint linePitch, jint align, jint direction, jint lineFeed, jint kinsoku, jint wordWrap,
 jstring text) {
    return numberOf([&] {
        return oxDrawText(handle, sx, sy, ex, ey, charPitch, linePitch, align, direction, lineFeed,
                          kinsoku, wordWrap, JavaText(env, text, valueFormOf(handle)));
    });
}

OX_NATIVE(jint, DrawTextW)
(JNIEnv* env, jclass, jint handle, jint sx, jint sy, jint ex, jint ey, jint charPitch,
 jint linePitch, jint align, jint direction, jint lineFeed, jint kinsoku, jint wordWrap,
 jstring text) {
    return numberOf([&] {
        return oxDrawTextW(handle, sx, sy, ex, ey, charPitch, linePitch, align, direction, lineFeed,
                           kinsoku, wordWrap, JavaWideText(env, text));
    });
}
