// Fonts of a form: which its pages use, and how the numbers of a file's fonts become those of the
// document's own table, where a font's number is its index.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "designer-engine/form_document.h"

namespace ox {

// Calls fn with every font id that texts, fields and grids of a section name and stores what it
// returns. False when the text of a grid has no room for its new numbers: it keeps the old ones.
bool visitFonts(SectionSlot& section, const std::function<std::int32_t(std::int32_t id)>& fn);

// The same for the text of a grid whose columns have fonts of their own. True when an id changed.
bool visitColumnFonts(std::string& gridText, const std::function<std::int32_t(std::int32_t)>& fn);

void addUsedFonts(FormDocument& document, SectionSlot& section);

// The used fonts that the table has, in order of first use: the font table of a written file.
std::vector<FontEntry> usedFontEntries(const FormDocument& document);

// Takes the fonts of a file into the form's table by face name and lists them as used. The result
// gives the new number of each font whose number changed.
using FontRemap = std::unordered_map<std::int32_t, std::int32_t>;
FontRemap mergeFontTable(FormDocument& document, const std::vector<FontEntry>& fileFonts);
bool remapFonts(SectionSlot& section, const FontRemap& remap);  // as visitFonts()

// A list of fonts as text, "id,face,TrueType flag,pitch and family,character set," for each.
//
// Adds the faces of such a list that the table lacks; their number is the result. changes gets
// every font whose number differs or that was added.
struct FontChange {
    std::int32_t listed;
    std::int32_t own;  // in the table
};
std::int32_t checkFontInfo(FormModel& form, std::string_view fontList,
                           std::vector<FontChange>& changes);
// The list of the fonts of these ids; written counts them, as ids without a font are passed over.
std::string fontInfo(const FormModel& form, const std::vector<std::int32_t>& ids,
                     std::int32_t& written);

}  // namespace ox
