// A face whose characters go into the document: as a row of small fonts, each of at most ten
// characters under one-byte codes.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/pdf/pdf_objects.h"
#include "engine/pdf/ttf_face.h"

namespace ox {

class EmbeddedFont {
  public:
    // The first small font is made at once, with the space in it.
    // `vertical`: characters take their forms for vertical lines.
    EmbeddedFont(PdfObjects& documentObjects, std::shared_ptr<const TrueTypeFace> trueTypeFace,
                 bool vertical);

    struct Code {
        int font = 0;  // 0: the face has no glyph for the character
        char code = 0;
    };
    Code codeOf(char32_t character);
    // For a glyph that is known already: a form of the character for one of its uses.
    Code codeOf(std::u16string_view character, int glyph);

    // Fills the objects that were kept for the small fonts, once all characters are known.
    void write() const;

  private:
    struct Subset {
        int object;  // the first of four: font, descriptor, character map, program
        std::vector<std::u16string> characters;
        std::vector<int> glyphs;
    };
    Code add(std::u16string_view character, int glyph);
    void write(const Subset& subset) const;

    PdfObjects& objects_;
    std::shared_ptr<const TrueTypeFace> face_;
    bool verticalForms_;
    std::vector<Subset> subsets_;
    std::unordered_map<char32_t, Code> codes_;
    std::map<std::pair<std::u16string, int>, Code> codesOfForms_;
};

// The entries of a font descriptor that follow from the face alone.
std::string descriptorEntries(const TrueTypeFace& face, std::string_view fontName);

}  // namespace ox
