// Grids and big objects (barcodes, images and graphs), which keep their content as a text of their
// own. Info is GridInfo or BigInfo of info_fields.h.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "designer-engine/form_document.h"

namespace ox {

// A new object, or another in the place of the selected one. The content has contentLen bytes; a
// length that no object holds is refused.
template <class Info>
std::int32_t createContentObject(FormDocument&, const Info&, const char* content);
template <class Info>
std::int32_t replaceContentObject(FormDocument&, const Info&, const char* content);
// The selected object keeps its content, whose length info must have.
template <class Info>
std::int32_t changeContentObject(FormDocument&, const Info&);

// The one selected object; nothing when it is of another kind.
template <class Info>
struct ContentObject {
    Info info;
    std::string content;
};
template <class Info>
std::optional<ContentObject<Info>> selectedContentObject(FormDocument&);

}  // namespace ox
