// Texts of a page: of TEXT, DATA, TEXT2 and DATA2 objects, grid cells and free text calls. The
// caller
//   1. makes the fonts with selectTextFonts (fonts.h),
//   2. sets text colour, background mode and brush of the target through the device layer, and on a
//      PDF job the writer's colours, fill, pen and outline,
//   3. calls a draw function of this header or of object_text.h, which breaks the text into lines
//      and places and writes them.
// Lines that do not fit into the frame are left out. A date, an amount or another code that would
// lose its end by that is written in one line, as narrow as it must be. CR LF, LF and CR end a
// line.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/form/field_values.h"
#include "engine/form/records.h"

namespace ox {

struct OutputContext;

// Any text in the frame of a record, whose own text is not read; its colour fc is that of
// underlines and external characters. drawTextString draws as TEXT and DATA objects do,
// drawTextBlock as TEXT2, DATA2, the cells of column grids and free texts do. After a character
// that the PDF writer cannot embed, context.text->pdfTextError is -1 and pdfTextErrorChar that
// character; the rest is there.
std::int32_t drawTextString(OutputContext&, const TextRecord&, std::u16string_view text,
                            TextSource);
std::int32_t drawTextBlock(OutputContext&, const Text2Record&, std::u16string_view text,
                           TextSource);

}  // namespace ox
