// Reads the parts of a form file of any version. Only what is asked for is read: the header, the
// page directory, the font table, or one section. A section is checked once here, so that its
// readers can follow draw list and groups without looking for damage.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/form/form_model.h"
#include "engine/form/form_source.h"

namespace ox {

constexpr std::int32_t kMaxSections = 10000;
constexpr std::int32_t kMaxFonts = 10000;

// The header as stored, brought to the layout of the newest version; its values are not checked. A
// file of the oldest format gets version 100. False when the file is too short.
bool readFormHeader(FormSource& source, FormHeader& header);

enum class HeaderError { kNone, kTooShort, kNotAForm, kUnknownVersion, kBadCheckValue };

// As readFormHeader, with the checks of a runtime job, which refuses version 100. Section and font
// counts out of range count as "not a form".
HeaderError readRuntimeFormHeader(FormSource& source, FormHeader& header);

bool readSectionDirectory(FormSource& source, const FormHeader& header,
                          std::vector<SectionEntry>& directory);
// In the order of the file.
bool readFontTable(FormSource& source, const FormHeader& header, std::vector<FontEntry>& fonts);

// A table whose index is the font id, with zero entries in the gaps. Negative ids are left out.
std::vector<FontEntry> indexFontsById(const std::vector<FontEntry>& fonts);

// Number of the page from 1; 0 when no page has exactly this key.
std::int32_t findSectionByKey(const std::vector<SectionEntry>& directory, std::string_view key);

enum class SectionError { kNone, kShortHeader, kShortRecords, kLostRecords };

// Leaves the slot alone on failure. position is in the file: data start + offset of the page's
// entry, whose length the page must fill.
SectionError readSection(FormSource& source, std::int32_t version, std::int64_t position,
                         std::int64_t length, SectionSlot& slot);

// Makes a page (from 1) current in a form whose header and directory are set. In a variable-length
// form the section takes the page parameters of the form.
SectionError readRuntimeSection(FormSource& source, std::int32_t pageNumber, FormModel& form);

// The height of a section of a variable-length form in twips; -1 when it cannot be read.
std::int32_t readSectionHeight(FormSource& source, const FormHeader& header,
                               const SectionEntry& entry);

}  // namespace ox
