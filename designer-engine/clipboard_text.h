// Objects as text, for the clipboard and for parts files: a header line, then a line for each
// object in drawing order, that of a group followed by its members. Fields are decimal numbers
// between commas; a text comes last. Lines end with CR LF, the text is in code page 932.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "designer-engine/new_object.h"
#include "designer-engine/objects.h"

namespace ox {

// Places and sizes of the n-th object are shifted by an amount out of this table, which belongs to
// the stored format. It hides them from a casual look and protects nothing.
constexpr std::array<std::int32_t, 59> kDisguise = {
    -97353, -47298, -67452, -89897, 14252,  -79381, 17463,  11564,  73621,  53031,  97798,  -19542,
    94211,  57673,  32361,  60738,  43575,  22831,  -89442, -56007, 19572,  67068,  -57535, 61790,
    -94471, 89789,  30829,  48073,  -44066, -87903, 98198,  -32762, -64497, 16239,  95170,  -53391,
    88447,  -81500, 32227,  -57904, -75309, 75694,  49624,  -35368, -66559, -42758, -30661, 76130,
    38271,  47336,  62126,  -23587, -66224, -34456, 26041,  -57760, -41762, 85867,  -18686,
};
constexpr std::int32_t disguiseOffset(std::int32_t ordinal) {
    return 60 * kDisguise[ordinal % kDisguise.size()];
}

struct ClipHeader {
    std::int32_t view = 0;  // where it was copied; 0 in a parts file
    std::int32_t page = 0;
    std::optional<Box> area;  // around the copied objects
};

struct ClipContent {
    ClipHeader header;
    std::vector<NewObject> objects;
};

// The selected objects of a page.
std::string clipText(const SectionSlot& section, const ClipHeader& header);

// Nothing unless the whole text is sound. Objects of the first generation come as those of the
// second; kinds that are not known are left out, as are texts without a character.
std::optional<ClipContent> parseClipText(std::string_view text);

}  // namespace ox
