// What the objects of an embedded font have in common, however its characters are coded.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "platform/pdf/ttf_face.h"

namespace platform::inline oxlayer {

// The name of a part of the face. Readers may keep fonts by name, so each part has its own.
std::string subsetName(const TrueTypeFace& face, int objectNumber);

// The entries of a font descriptor that follow from the face alone.
std::string descriptorEntries(const TrueTypeFace& face, std::string_view fontName);

// The character map that readers copy texts by: what each code stands for, from the first one on.
std::string unicodeMap(const TrueTypeFace& face, std::uint32_t firstCode, int digitsOfCode,
                       std::span<const std::u16string> characters);

}  // namespace platform::inline oxlayer
