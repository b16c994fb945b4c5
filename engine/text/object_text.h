// Which text an object shows, and its way to the layout.
#pragma once

#include <cstdint>
#include <string>

#include "engine/form/field_values.h"
#include "engine/form/records.h"
#include "engine/form/section_slot.h"

namespace ox {

struct OutputContext;

// The form's characters that may not begin or end a line are in use from here on.
void setLineBreakLists(OutputContext&);

// The text of an object of the current section. The record is the stored one or a working copy with
// the overrides of a field; index is where the text itself is stored. value is the field's value,
// or null to show the edit mask, as the designer does. 0, or a negative value when nothing was
// drawn.
std::int32_t drawTextObjectString(OutputContext&, std::int32_t index, const TextRecord&);
std::int32_t drawDataObjectString(OutputContext&, std::int32_t index, const DataRecord&,
                                  const DataValue* value);
std::int32_t drawText2ObjectString(OutputContext&, std::int32_t index, const Text2Record&);
std::int32_t drawData2ObjectString(OutputContext&, std::int32_t index, const Data2Record&,
                                   const DataValue* value);

// The value of a field or grid cell as it is drawn with this line feed: a single line shows all
// lines of the value behind each other.
std::u16string shownValue(std::u16string value, std::uint8_t lineFeed);

// The whole text of a TEXT, DATA, TEXT2 or DATA2 object. Objects of a single line (lineFeed 2 and
// above) lose their CR and LF.
std::string joinTextString(const SectionSlot&, RecordKind, std::int32_t index);
std::u16string joinText2StringW(const SectionSlot&, std::int32_t index);  // TEXT2 with unicode 1
// The edit mask of a DATA or DATA2 object, which is the second item of its text. False when the
// text has no items; mask is then the whole text.
bool getDataMask(const SectionSlot&, RecordKind, std::int32_t index, std::string& mask);

// A record as drawTextBlock reads it.
Text2Record textLayoutOf(const TextRecord&);
Text2Record textLayoutOf(const Data2Record&);

}  // namespace ox
