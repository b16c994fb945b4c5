// One face of an installed font file. What measuring needs is read out of the file's tables;
// outlines and what shaping needs are added on demand. Any thread may use a face at any time.
#pragma once

#include <ft2build.h>
#include FT_FREETYPE_H

#include <array>
#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/font_tables.h"
#include "platform/fork_safe.h"

struct hb_face_t;
struct hb_font_t;

namespace platform::inline oxlayer {

// An outline in design units, y upwards. Releases of FreeType differ in the types of its marks.
struct GlyphShape {
    std::vector<FT_Vector> points;
    std::vector<std::remove_pointer_t<decltype(FT_Outline::tags)>> tags;
    std::vector<std::remove_pointer_t<decltype(FT_Outline::contours)>> contours;
    int flags = 0;
};

// A result of FreeType; lack of memory is thrown, since a text would be missing unnoticed.
bool succeeded(FT_Error error);

FT_Library openFreeType();

class FontFace {
  public:
    // Null when the file is no scalable font.
    static std::unique_ptr<FontFace> load(const std::string& path, int index);
    // The one of the process, which stays. Null as above, until the next call.
    static const FontFace* shared(const std::string& path, int index);
    ~FontFace();
    FontFace(const FontFace&) = delete;
    FontFace& operator=(const FontFace&) = delete;

    const std::string path;
    const int index;

    int unitsPerEm = 0;
    // The cell of the original platform in design units. That of a Japanese face is one em high and
    // its average character half an em wide, whatever the file says.
    int cellAscent = 0;
    int cellDescent = 0;
    int averageWidth = 0;
    int maxWidth = 0;
    int lineGap = 0;
    int typoAscent = 0;
    int typoDescent = 0;
    FT_BBox box{};
    double italicAngle = 0;
    bool japanese = false;
    bool symbolic = false;
    bool fixedPitch = false;
    bool trueType = false;  // a file of tables; others give no font data
    // One weight of a file that has many, or outlines of the newest format, "CFF2": most readers of
    // its tables find other letters there, or none. shape() and advance() have the right ones.
    bool variable = false;
    std::string weightName;  // of a variable face; the tables tell that of the file's usual weight

    // 0, the glyph for missing characters, where there is none.
    std::uint32_t glyph(char32_t character) const {
        if (character >= 0x10000) return rareGlyph(character);
        const Page* page = pages_[character >> 8].load(std::memory_order_acquire);
        if (!page) page = &readPage(character >> 8);
        return (*page)[character & 0xFF];
    }
    int advance(std::uint32_t glyph) const {  // design units
        return glyph < glyphs_ ? widths_.u16(std::min(glyph, statedWidths_ - 1) * 4) : 0;
    }
    // That of the character followed by a variation selector; 0 where the face does not know it.
    std::uint32_t variation(char32_t character, char32_t selector) const;
    // The form for vertical lines; the glyph itself where it has none that stands as it should.
    std::uint32_t vertical(std::uint32_t glyph) const;
    // Points and small kana stand low in a horizontal line. How far, in design units, such a glyph
    // has to go up in a vertical one, and as far right; what lies along the line only goes up. 0
    // where the face has forms for that.
    int raised(std::uint32_t glyph) const;
    // Lives as long as the face.
    const GlyphShape& shape(std::uint32_t glyph) const;

    // Where it stands in the mapped file, for as long as the face lives; empty when there is none.
    // The tag has its first letter in the high byte.
    std::span<const std::uint8_t> table(std::uint32_t tag) const {
        return trueType ? tableInFile(tag) : std::span<const std::uint8_t>();
    }
    // For the library that shapes texts and cuts fonts; the caller destroys it.
    hb_face_t* newShaperFace() const;

  private:
    class File {  // mapped
      public:
        explicit File(const std::string& path);  // empty when it cannot be read
        File(File&& other) noexcept : bytes(std::exchange(other.bytes, {})) {}
        ~File();

        std::span<const std::uint8_t> bytes;
    };

    struct Description;

    FontFace(std::string path, int index, File file);
    bool readTables();
    bool readByFreeType();
    void readWidths(std::uint32_t stated);
    void takeDescription(const Description& text);
    FT_Face opened() const;
    hb_font_t* shaper() const;
    void readVerticalForms() const;
    void checkVerticalForms() const;
    std::size_t directory() const;
    bool endsWithin(std::uint32_t tag) const;  // whether the file is cut off in a table
    std::span<const std::uint8_t> tableInFile(std::uint32_t tag) const;

    using Page = std::array<std::uint16_t, 256>;
    const Page& readPage(std::size_t number) const;
    void readGlyphs(char32_t first, std::span<std::uint16_t> glyphs) const;
    std::uint32_t rareGlyph(char32_t character) const;
    bool hasInk(std::uint32_t glyph) const;

    CharacterMap characters_;  // empty where FreeType has to be asked
    bool symbolMap_ = false;   // which has them at U+F000 up; programs name them by single bytes
    mutable std::array<std::atomic<const Page*>, 256> pages_{};  // of the characters below 0x10000
    std::uint32_t glyphs_ = 0;
    BigEndian outlines_;  // where those of each glyph begin; empty where FreeType has to be asked
    bool longOffsets_ = false;
    BigEndian widths_;                // as in the file: the width and the space before the glyph
    std::uint32_t statedWidths_ = 0;  // the glyphs behind are as wide as the last of these
    std::vector<std::uint8_t> ownWidths_;

    mutable ForkSafeOnce verticalOnce_;
    mutable std::vector<std::uint16_t> vertical_;  // by glyph, 0 where there is no other form
    mutable std::map<std::uint32_t, int> raised_;

    mutable ForkSafe<std::mutex> mutex_;  // of face_, which FreeType lets one thread use at a time
    const File file_;
    mutable ForkSafeOnce faceOnce_;
    mutable FT_Face face_ = nullptr;
    mutable ForkSafeOnce shaperOnce_;
    mutable hb_font_t* shaper_ = nullptr;
    mutable ForkSafeOnce shapesOnce_;
    mutable std::vector<std::atomic<const GlyphShape*>> shapes_;
};

}  // namespace platform::inline oxlayer
