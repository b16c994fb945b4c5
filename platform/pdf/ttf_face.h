// What a PDF file needs of a face, out of its tables. Outlines of another kind become those of
// TrueType.
#pragma once

#include <algorithm>
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <span>
#include <string>

#include "platform/font_tables.h"
#include "platform/fork_safe.h"

struct hb_font_t;

namespace platform::inline oxlayer {

class FontFace;

// A table's tag as a number, first letter in the high byte.
constexpr std::uint32_t fontTag(const char (&name)[5]) {
    std::uint32_t tag = 0;
    for (int i = 0; i < 4; ++i) tag = tag << 8 | static_cast<std::uint8_t>(name[i]);
    return tag;
}

struct GlyphMetrics {
    std::uint16_t advance = 0;
    std::uint16_t bearing = 0;
};

// Any thread may use a face at any time.
class TrueTypeFace {
  public:
    // Their bytes must outlive the face.
    using Tables = std::map<std::uint32_t, std::span<const std::uint8_t>>;
    static Tables readTables(const FontFace& font);  // those that are read here
    explicit TrueTypeFace(Tables faceTables, const FontFace* installed = nullptr);
    // The one of the process for an installed face; one of no use for null.
    static std::shared_ptr<const TrueTypeFace> shared(const FontFace* font);
    TrueTypeFace(const TrueTypeFace&) = delete;
    TrueTypeFace& operator=(const TrueTypeFace&) = delete;

    const bool isDrawn;  // outlines and widths are not those of the tables but of drawn pages
    int unitsPerEm = 0;  // 0: no "head" table, the face is of no use
    int xMin = 0, yMin = 0, xMax = 0, yMax = 0;
    int ascender = 0;  // typographic
    int descender = 0;
    int capHeight = 0;
    int weight = 0;
    int italicAngle = 0;  // whole degrees
    bool bold = false;
    bool italic = false;
    bool fixedPitch = false;
    bool serif = false;
    bool symbolic = false;
    std::string postScriptName;
    std::string embeddedName;  // in documents that hold the face: tells its weight, too

    // Design units as thousandths of an em.
    int perMille(int units) const { return units * 1000 / unitsPerEm; }

    // The face can be embedded: outlines and all that leads to them are there.
    bool hasProgram() const;
    int glyphOf(char32_t character) const;  // -1: none
    GlyphMetrics metrics(int glyph) const;
    // An entry of "glyf". `isBold`: made so, of an installed face that has no bold letters.
    std::string outline(int glyph, bool isBold = false) const;
    std::span<const std::uint8_t> table(std::uint32_t tag) const;  // empty when missing

  private:
    void readName();
    int mappedGlyph(char32_t character) const;
    hb_font_t* shaper() const;

    Tables tables_;
    const FontFace* const font_;
    int glyphs_ = 0;
    bool longOffsets_ = false;
    int fullMetrics_ = 0;
    CharacterMap characterMap_;
    mutable ForkSafeOnce shaperOnce_;
    mutable std::shared_ptr<hb_font_t> shaper_;  // reads the tables here
};

}  // namespace platform::inline oxlayer
