// A face whose characters go into the document: as a row of small fonts, each of at most ten
// characters under one-byte codes. PdfFonts decides which faces do.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/pdf/pdf_objects.h"
#include "platform/pdf/ttf_face.h"

namespace ox {

class EmbeddedFont {
  public:
    // The first small font is made at once, with the space in it.
    EmbeddedFont(platform::PdfObjects& documentObjects,
                 std::shared_ptr<const platform::TrueTypeFace> trueTypeFace);

    const platform::TrueTypeFace& face() const { return *face_; }
    struct Code {
        int font;
        char code;
    };
    // A glyph of the face, and what readers copy of it.
    Code codeOf(std::u16string_view character, int glyph);

    // Fills the objects that were kept for the small fonts, once all characters are known.
    void write() const;

  private:
    struct Subset {
        int object;  // the first of four: font, descriptor, character map, program
        std::vector<std::u16string> characters;
        std::vector<int> glyphs;
    };
    void write(const Subset& subset) const;

    platform::PdfObjects& objects_;
    std::shared_ptr<const platform::TrueTypeFace> face_;
    std::vector<Subset> subsets_;
    std::map<std::pair<std::u16string, int>, Code> codes_;
};

}  // namespace ox
