// The fonts that texts are measured and drawn with, and what those lack.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/form/records.h"
#include "engine/output/text_state.h"
#include "platform/font.h"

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

}  // namespace ox
