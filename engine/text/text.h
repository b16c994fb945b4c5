// Texts of a page: of TEXT, DATA, TEXT2 and DATA2 objects, grid cells and free text calls. The
// caller
//   1. makes the fonts with selectTextFonts,
//   2. sets text colour, background mode and brush of the target through the device layer, and on a
//      PDF job the writer's colours, fill, pen and outline,
//   3. calls one of the draw functions, which break the text into lines, place and write them.
// A text that does not fit is cut at its frame, but a number is written narrower. CR LF, LF and CR
// end a line.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/form/field_values.h"
#include "engine/form/records.h"
#include "engine/form/section_slot.h"
#include "engine/output/text_state.h"
#include "platform/font.h"
#include "platform/types.h"

namespace ox {

struct OutputContext;

// The font of a record by the form's font table. An id that the form lacks gives an empty face,
// which the system answers with its default.
TextFont textFontOf(const OutputContext&, const TextRecord&);

// A font of size x 200 / unitsPerPixel x sizeScale / 100 pixels. unitsPerPixel is 144000 / dpi of
// its device, sizeScale a zoom in percent. The caller owns it; 0 when none can be made.
platform::HFONT createTextFont(OutputContext&, const TextFont&, std::int32_t unitsPerPixel,
                               std::int32_t sizeScale);
// Per mille of a face's natural width to a width of half its height.
std::int32_t fontWidthFactor(OutputContext&, const std::string& face);

// Makes the fonts of the texts that follow, unless they are there already, and selects the face in
// the PDF writer of a PDF job. No device context needs to hold them: the draw functions select them
// and put back what was selected. 0; kNoFont when one cannot be made; kFontNotEmbeddable when the
// PDF writer refuses the face: texts are drawn all the same, and context.text->refusedFace keeps
// the first such face.
std::int32_t selectTextFonts(OutputContext&, const TextFont&);
// The next text has its fonts looked for anew: those that were missing may have come.
void forgetFonts(TextState&);
// A call that draws texts forgets what those before it lacked, notes what each of its own texts
// does, and says it in the end: kCharacterNotEmbeddable for a character that no installed font has;
// for texts that no font is for kFontNotEmbeddable on a PDF job, else kNoFont.
void forgetLacks(TextState&);
void noteLacks(TextState&, const platform::FontRuler&, std::u16string_view text);
std::int32_t lackOfFonts(const OutputContext&);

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

// Any text in the frame of a record, whose own text is not read; its colour fc is that of
// underlines and external characters. drawTextString draws as TEXT and DATA objects do,
// drawTextBlock as TEXT2, DATA2, the cells of column grids and free texts do. After a character
// that the PDF writer cannot embed, context.text->pdfTextError is -1 and pdfTextErrorChar that
// character; the rest is there.
std::int32_t drawTextString(OutputContext&, const TextRecord&, std::u16string_view text,
                            TextSource);
std::int32_t drawTextBlock(OutputContext&, const Text2Record&, std::u16string_view text,
                           TextSource);

// The whole text of a TEXT, DATA, TEXT2 or DATA2 object. Objects of a single line (lineFeed 2 and
// above) lose their CR and LF.
std::string joinTextString(const SectionSlot&, RecordKind, std::int32_t index);
std::u16string joinText2StringW(const SectionSlot&, std::int32_t index);  // TEXT2 with unicode 1
// The edit mask of a DATA or DATA2 object, which is the second item of its text. False when the
// text has no items; mask is then the whole text.
bool getDataMask(const SectionSlot&, RecordKind, std::int32_t index, std::string& mask);

// Half-width are U+0001..U+007E and half-width katakana, all others are full-width.
bool isFullWidthW(char16_t unit);
// Widths in half-width cells: 2 for a full-width character.
std::int32_t widthOfW(std::u16string_view text);
std::u16string_view leftByWidthW(std::u16string_view text, std::int32_t cells);

double toRadians(std::int32_t degrees);
// Of length 1, along a line at this angle.
struct LineDirection {
    double cosine = 1;
    double sine = 0;
};
LineDirection directionOf(std::int32_t degrees);
// Draw a character of this half size at (x - offset.x, y - offset.y) to turn it about its centre
// instead of its corner.
platform::POINT rotateOffset(double halfWidth, double halfHeight, std::int32_t degrees);

// The pen of the character outlines of texts on the target; 0 when it cannot be made.
platform::HPEN createTextLinePen(const Text2Record&, std::int32_t dpi, std::int32_t zoom);
// A record as drawTextBlock reads it.
Text2Record textLayoutOf(const TextRecord&);
Text2Record textLayoutOf(const Data2Record&);

}  // namespace ox
