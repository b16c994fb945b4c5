// What the PDF writer asks of the font layer: the facts of an installed face.
#pragma once

#include <string>
#include <string_view>

#include "platform/types.h"

namespace platform::inline oxlayer {
class FontFace;
}

namespace ox {

// Of a font whose cell is 100 units high.
struct CellMetrics {
    int ascent = 0;
    int descent = 0;
    int internalLeading = 0;
};

struct InstalledFace {
    std::string name;       // the face that was really chosen: another one when it is not installed
    bool scalable = false;  // the rest is only there for a scalable face
    bool japanese = false;  // its character set is Shift-JIS
    CellMetrics metrics;
    double slant = 0;  // of its own italic letters, 0 for a face that has none
    const platform::FontFace* face = nullptr;
};

// These read through the platform's fonts.
InstalledFace readInstalledFace(platform::HDC dc, const std::string& face);

// A character, which may have a variation selector, as a device shows it in a face.
struct InstalledGlyph {
    int glyph = 0;         // 0: no installed face has the character
    bool ownFace = false;  // else that of another face
    bool upright = false;  // across the line of an "@" face, which runs down the page
    // In thousandths of an em: right of where others begin, and above.
    int right = 0;
    int up = 0;
    const platform::FontFace* face = nullptr;  // that has it
};

// A face to ask for many characters: its font is made once.
class ShownFace {
  public:
    explicit ShownFace(const std::string& face);
    ~ShownFace();
    ShownFace(const ShownFace&) = delete;
    ShownFace& operator=(const ShownFace&) = delete;

    InstalledGlyph glyphOf(platform::HDC dc, std::u16string_view character) const;

  private:
    platform::HFONT font_;
};

}  // namespace ox
