// Text that a caller writes on the current page in a box of its own, in 0.01 mm from the corner of
// the page or label, with a font that stays until the next one is set.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/api/free_shapes.h"
#include "engine/form/field_values.h"

namespace ox {

struct FreeFont;
struct TextFont;

// kFontNotEmbeddable on a PDF job when the face cannot be embedded; the font counts all the same.
std::int32_t setFreeFont(Job&, const FreeFont&);
TextFont freeTextFont(const Job&);

struct FreeTextFormat {
    std::int32_t charPitch = 0;  // points between characters and lines, may be negative
    std::int32_t linePitch = 0;
    std::int32_t align = 0;      // 0 left, 1 right, 2 centre, 3 justified
    std::int32_t direction = 0;  // 0 horizontal, 1 vertical, 2 and 3 the same reversed
    std::int32_t lineFeed = 0;   // 0 lines in order, 1 in reverse order, 2 a single line
    std::int32_t kinsoku = 0;    // keeps punctuation off the ends of lines
    std::int32_t wordWrap = 0;   // keeps words whole
};
std::int32_t checkFreeText(Job&, const FreeTextFormat&);  // what drawFreeText refuses
// kCharacterNotEmbeddable when the PDF lacks a character; the rest is there.
std::int32_t drawFreeText(Job&, const FreeBox&, const FreeTextFormat&, std::u16string_view text,
                          TextSource);

// One line that fills its box. Characters are as wide as the box allows and between minPercent and
// maxPercent as high as they are at their natural shape. align: 0 left, 1 right, 2 centre.
std::int32_t drawFittedText(Job&, const FreeBox&, std::int32_t align, std::int32_t maxPercent,
                            std::int32_t minPercent, std::u16string_view text);

}  // namespace ox
