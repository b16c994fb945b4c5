// What a designer asks about a form file before it opens it, and the conversion of old forms.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/form/section_slot.h"

namespace ox {

// The version word; -1 when the file cannot be opened, -2 when it is shorter.
std::int32_t formFileVersion(std::string_view path);

// 0: no password, or no such file.
std::int32_t formFilePasswordCheck(std::string_view path);

enum ConversionError : std::int32_t {
    kConvertOpen = -1,
    kConvertCreate = -2,  // also when both paths mean one file
    kConvertShortStart = -3,
    kConvertVersion = -4,  // not an old form
    kConvertShortLongHeader = -5,
    kConvertShortHeader = -6,
    kConvertWriteHeader = -7,
    kConvertDirectory = -9,
    kConvertWriteDirectory = -10,
    kConvertFonts = -12,
    kConvertWriteFonts = -13,
    kConvertShortSection = -20,
    kConvertShortSection501 = -21,
    kConvertRecords = -23,
    kConvertWriteSections = -27,
    kConvertReplace = -15,
};

// Writes a form of a version up to 501 as version 801 with objects of the second generation. The
// new file appears whole or not at all.
std::int32_t convertOldForm(std::string_view oldPath, std::string_view newPath);

// For a section of an old form, which has no objects of the second generation.
void convertSection(SectionSlot& section, bool characterFill);

}  // namespace ox
