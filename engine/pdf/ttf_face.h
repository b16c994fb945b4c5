// Reads the tables of a TrueType face. They come from outside: whatever points past a table's end
// reads as zero or as missing.
#pragma once

#include <algorithm>
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <span>
#include <string>

struct hb_font_t;
#include "platform/fork_safe.h"

namespace ox {

class BigEndian {
  public:
    BigEndian() = default;
    BigEndian(std::span<const std::uint8_t> tableBytes) : bytes_(tableBytes) {}

    std::uint16_t u16(std::size_t at) const {
        return at + 2 <= bytes_.size()
                   ? static_cast<std::uint16_t>(bytes_[at] << 8 | bytes_[at + 1])
                   : 0;
    }
    std::int16_t s16(std::size_t at) const { return static_cast<std::int16_t>(u16(at)); }
    std::uint32_t u32(std::size_t at) const { return std::uint32_t{u16(at)} << 16 | u16(at + 2); }
    BigEndian from(std::size_t at) const { return bytes_.subspan(std::min(at, bytes_.size())); }
    std::size_t size() const { return bytes_.size(); }

  private:
    std::span<const std::uint8_t> bytes_;
};

struct GlyphMetrics {
    std::uint16_t advance = 0;
    std::uint16_t bearing = 0;
};

// Any thread may use a face at any time.
class TrueTypeFace {
  public:
    // Their bytes must outlive the face.
    using Tables = std::map<std::uint32_t, std::span<const std::uint8_t>>;
    explicit TrueTypeFace(Tables faceTables);
    // The one face of the process that has these tables of an installed file.
    static std::shared_ptr<const TrueTypeFace> shared(Tables tables);
    TrueTypeFace(const TrueTypeFace&) = delete;
    TrueTypeFace& operator=(const TrueTypeFace&) = delete;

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

    // Design units as thousandths of an em.
    int perMille(int units) const { return units * 1000 / unitsPerEm; }

    // The face can be embedded: outlines and all that leads to them are there.
    bool hasProgram() const;
    int glyphOf(char32_t character) const;          // -1: none
    int verticalGlyphOf(char32_t character) const;  // as it stands in a vertical line
    GlyphMetrics metrics(int glyph) const;
    std::span<const std::uint8_t> outline(int glyph) const;
    std::span<const std::uint8_t> table(std::uint32_t tag) const;  // empty when missing

  private:
    void readName();
    void chooseCharacterMap();
    int mappedGlyph(char32_t character) const;
    hb_font_t* shaper() const;

    Tables tables_;
    int glyphs_ = 0;
    bool longOffsets_ = false;
    int fullMetrics_ = 0;
    BigEndian characterMap_;  // of the two usual formats; empty for others
    mutable platform::ForkSafeOnce shaperOnce_;
    mutable std::shared_ptr<hb_font_t> shaper_;  // reads the tables here
};

}  // namespace ox
