/*
 * Sets the value or an attribute of a form's field by its name, from texts in code page 932, UTF-8
 * or UTF-16. Several calls first let callOfOwner take them over; then withField checks the name
 * and finds the job, and perform is given a record such as SetFieldText. Barcodes go through
 * setBarcode, which checks the data and hands out the readable text before it sets the field.
 */
#include <algorithm>

#include "engine/api/answer.h"
#include "engine/recording/recorder.h"
#include "include/oxrapi101.h"
#include "platform/codepage.h"
#include "runtime/call.h"

using namespace ox;

namespace {

// A name in code page 932 passes untested, and the UTF-16 overload below accepts whatever it gets.
// withField picks the overload by the type of the name.
bool isName(const OutputContext& job, const char* name) {
    return !usesUtf8(job) || platform::isValidUtf8(name);
}
bool isName(const OutputContext&, const ox_char16*) {
    return true;
}

// Calls with a name answer for a missing one before they look at their job. A damaged name means no
// field, whatever is left of it.
template <typename Name, typename Call>
std::int32_t withField(std::int32_t handle, const Name* name, Call call) {
    // isName reads the name, so null must be caught before it. A null name with a wrong handle
    // therefore gives kBadArgument, not the error of the handle.
    if (!name) return kBadArgument;
    return withContext(handle, [&](OutputContext& job) {
        return isName(job, name) ? call(job) : std::int32_t{kBadArgument};
    });
}

// Values that code page 932 cannot hold travel as UTF-16.
bool isWide(CallerTexts caller, const char* value) {
    // A UTF-8 caller's value goes the wide way whatever it holds. A code page 932 caller's does so
    // if it is marked, as by the bytes EF BB BF before UTF-8 text.
    return usesUtf8(caller) || platform::utf8OfMarked(textOrEmpty(value));
}
// Must take unmarked text too: when just the value is marked, the field's name is still converted
// here.
std::u16string wideText(CallerTexts caller, const char* text) {
    return usesUtf8(caller) ? platform::utf16FromUtf8(textOrEmpty(text))
                            : platform::utf16FromMarked(textOrEmpty(text));
}

// deliver(job, text) decides whether the barcode is set; another result than 0 is that of the call.
template <typename Deliver>
std::int32_t setBarcode(std::int32_t handle, const char* name, const char* data, Deliver deliver) {
    return withField(handle, name, [&](OutputContext& job) {
        const std::string field = callerText(job, name);
        const std::string value = markedCallerText(job, data);
        std::string text;
        if (const std::int32_t refusal = fieldBarcodeText(job, field, value, text)) {
            // Refused data must not leave the old barcode in the field, or it would be drawn with
            // the next record. The caller gets the reason for the refusal, not the result of the
            // clearing.
            perform(job, SetFieldBarcode{field, {}});
            return refusal;
        }
        // Runs before the field is set. If the caller's room is too small, the field stays as it
        // was, so asking for the size of an accepted barcode's text changes nothing.
        const std::int32_t result = deliver(job, text);
        return result ? result : perform(job, SetFieldBarcode{field, value});
    });
}

}  // namespace

OX_API std::int32_t oxSetFieldText(std::int32_t handle, const char* name, const char* text) {
    // __func__ is the name of the exported call, so this test must stay in its body: a shared
    // helper would pass on its own name. It comes before the checks, so the owner's call gets the
    // arguments as they were given.
    if (const auto owners = callOfOwner(handle, __func__, oxSetFieldText))
        return owners(handle, name, text);
    return withField(handle, name, [&](OutputContext& job) {
        // The value decides the way, not the name. The name then follows it into UTF-16, as the
        // record holds both in one encoding.
        if (isWide(job, text)) {
            const std::u16string field = wideText(job, name), value = wideText(job, text);
            return perform(job, SetFieldTextW{field, value});
        }
        return perform(job, SetFieldText{name, textOrEmpty(text)});
    });
}

OX_API std::int32_t oxSetFieldTextW(std::int32_t handle, const ox_char16* name,
                                    const ox_char16* text) {
    return withField(handle, name, [&](OutputContext& job) {
        return perform(job, SetFieldTextW{name, std::u16string(textOrEmpty(text))});
    });
}

OX_API std::int32_t oxSetFieldGrid(std::int32_t handle, const char* name, std::int32_t row,
                                   const char* text) {
    if (const auto owners = callOfOwner(handle, __func__, oxSetFieldGrid))
        return owners(handle, name, row, text);
    return withField(handle, name, [&](OutputContext& job) {
        // The row goes on unchecked; a number outside the grid is refused behind perform.
        return isWide(job, text)
                   ? perform(job, SetFieldGridW{wideText(job, name), row, wideText(job, text)})
                   : perform(job, SetFieldGrid{name, row, textOrEmpty(text)});
    });
}

OX_API std::int32_t oxSetFieldGridW(std::int32_t handle, const ox_char16* name, std::int32_t row,
                                    const ox_char16* text) {
    return withField(handle, name, [&](OutputContext& job) {
        return perform(job, SetFieldGridW{name, row, std::u16string(textOrEmpty(text))});
    });
}

OX_API std::int32_t oxSetFieldBarcode(std::int32_t handle, const char* name, const char* data,
                                      char* text) {
    if (const auto owners = callOfOwner(handle, __func__, oxSetFieldBarcode))
        return owners(handle, name, data, text);
    return setBarcode(
        handle, name, data, [&](const auto& job, const std::string& readable) -> std::int32_t {
            constexpr std::size_t kMoreThanData = 10;
            // The call is not told the size of the caller's buffer, so the limit follows from the
            // data: 187 bytes allow 197 with the closing zero, unless kBarcodeTextRoom is larger.
            // The caller must have that much room if text is not null.
            giveBarcodeText(job, readable, text,
                            std::max(kBarcodeTextRoom, textOrEmpty(data).size() + kMoreThanData));
            return kOk;
        });
}

OX_API std::int32_t oxSetFieldBarcodeEx(std::int32_t handle, const char* name, const char* data,
                                        std::int32_t size, char* text) {
    return setBarcode(handle, name, data, [&](const auto& job, const std::string& readable) {
        // The result is 0 when the text fits. Otherwise it is the size needed, such as 14 for 13
        // digits, and being other than 0 it keeps setBarcode from setting the field.
        return lacksBuffer(size, text) ? std::int32_t{kNoMemory}
                                       : copyAnswer(answerFor(job, readable), size, text);
    });
}

OX_API std::int32_t oxSetFieldImage(std::int32_t handle, const char* name, const char* path) {
    if (const auto owners = callOfOwner(handle, __func__, oxSetFieldImage))
        return owners(handle, name, path);
    return withField(handle, name, [&](OutputContext& job) {
        // The name is converted from the caller's encoding, but the bytes of the path go on as
        // they came.
        return perform(job, SetFieldImage{callerText(job, name), textOrEmpty(path)});
    });
}

OX_API std::int32_t oxSetFieldImageData(std::int32_t handle, const char* name, std::int32_t size,
                                        const void* data) {
    return withField(handle, name, [&](OutputContext& job) -> std::int32_t {
        // Size 0 may come with a null pointer and gives an empty picture. A negative size must
        // stop here, as the cast below would make it a huge length.
        if (size < 0 || (size > 0 && !data)) return kBadArgument;
        const ByteView picture{static_cast<const std::uint8_t*>(data),
                               static_cast<std::size_t>(size)};
        return perform(job, SetFieldImageData{callerText(job, name), {}, picture});
    });
}

OX_API std::int32_t oxSetFieldGraph(std::int32_t handle, const char* name, const char* data) {
    if (const auto owners = callOfOwner(handle, __func__, oxSetFieldGraph))
        return owners(handle, name, data);
    return withField(handle, name, [&](OutputContext& job) {
        return perform(job, SetFieldGraph{callerText(job, name), callerText(job, data)});
    });
}

OX_API std::int32_t oxSetFieldLong(std::int32_t handle, const char* name, std::int32_t key,
                                   std::int32_t value) {
    return withField(handle, name, [&](OutputContext& job) {
        // Key and value are not checked here. The name may also address a part of a grid, as
        // items@R4 does with its fourth row.
        return perform(job, SetFieldLong{callerText(job, name), key, value});
    });
}
