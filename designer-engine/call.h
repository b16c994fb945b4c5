// What the exported calls share: finding the document and the codes of their results.
#pragma once

#include <algorithm>
#include <cstdint>
#include <string_view>

#include "designer-engine/form_document.h"
#include "engine/api/exported.h"
#include "include/oxedit101.h"

namespace ox {

constexpr std::int32_t kDone = 0;
constexpr std::int32_t kRefused = BLY_REFUSED;
constexpr std::int32_t kFault = BLY_FAULT;

// call(FormDocument&) gives the result. Every pointer that the call reads or writes follows: a
// missing one is a fault.
template <class Call, class... Pointer>
std::int32_t withDocument(std::int32_t form, Call call, const Pointer*... needed) noexcept {
    if (!(... && needed)) return kFault;
    return guarded<kFault>([&]() -> std::int32_t {
        const auto document = findDocument(form);
        return document ? call(*document) : kFault;
    });
}

// call(FormDocument&) gives the number of selected objects, and kind is that of the last one; a
// failure below 0 leaves kind as it is.
template <class Call>
std::int32_t withSelectedKind(std::int32_t form, std::int32_t* kind, Call call) noexcept {
    return withDocument(
        form,
        [&](FormDocument& document) {
            const std::int32_t count = call(document);
            if (count >= 0) *kind = document.designer.selectedKind;
            return count;
        },
        kind);
}

// Zeros inside the text and the one behind it included. The caller's buffer has the room.
inline void copyOut(std::string_view text, char* out) {
    *std::copy(text.begin(), text.end(), out) = '\0';
}

}  // namespace ox
