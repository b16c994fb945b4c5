// One face of an installed font file. What measuring needs is read once, when the face is loaded,
// and never changes; outlines and what shaping needs are added on demand. Any thread may use a face
// at any time.
#pragma once

#include <ft2build.h>
#include FT_FREETYPE_H

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "platform/fork_safe.h"

struct hb_font_t;

namespace platform::inline oxlayer {

// An outline in design units, y upwards.
struct GlyphShape {
    std::vector<FT_Vector> points;
    std::vector<char> tags;
    std::vector<short> contours;
    int flags = 0;
};

// A result of FreeType; lack of memory is thrown, since a text would be missing unnoticed.
bool succeeded(FT_Error error);

class FontFace {
  public:
    // Null when the file is no scalable font.
    static std::unique_ptr<FontFace> load(const std::string& path, int index);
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

    // 0, the glyph for missing characters, where there is none.
    std::uint32_t glyph(char32_t character) const {
        const auto& page = character < 0x110000 ? pages_[character >> 8] : pages_[0];
        return page && character < 0x110000 ? (*page)[character & 0xFF] : 0;
    }
    int advance(std::uint32_t glyph) const {  // design units
        return glyph < advances_.size() ? advances_[glyph] : 0;
    }
    // That of the character followed by a variation selector; 0 where the face does not know it.
    std::uint32_t variation(char32_t character, char32_t selector) const;
    // The form for vertical lines; the glyph itself where it has none.
    std::uint32_t vertical(std::uint32_t glyph) const;
    // Lives as long as the face.
    const GlyphShape& shape(std::uint32_t glyph) const;

    // As GetFontData.
    std::uint32_t table(std::uint32_t tag, std::uint32_t offset, void* buffer,
                        std::uint32_t size) const;
    // As fontTable; lives as long as the face.
    std::span<const std::uint8_t> mappedTable(std::uint32_t tag) const;

  private:
    class File {  // mapped
      public:
        explicit File(const std::string& path);  // empty when it cannot be read
        File(File&& other) noexcept : bytes(std::exchange(other.bytes, {})) {}
        ~File();

        std::span<const std::uint8_t> bytes;
    };

    FontFace(std::string path, int index, File file, FT_Face face);
    hb_font_t* shaper() const;
    void readMetrics();
    void readCharacters();
    bool readAdvances();
    void readVerticalForms() const;
    std::span<const std::uint8_t> tableInFile(std::uint32_t tag) const;

    using Page = std::array<std::uint16_t, 256>;
    std::array<std::unique_ptr<Page>, 0x1100> pages_;
    std::vector<std::int32_t> advances_;

    mutable ForkSafeOnce verticalOnce_;
    mutable std::vector<std::uint16_t> vertical_;  // by glyph, 0 where there is no other form

    mutable ForkSafe<std::mutex> mutex_;  // of face_, which FreeType lets one thread use at a time
    const File file_;
    const FT_Face face_;
    mutable ForkSafeOnce shaperOnce_;
    mutable hb_font_t* shaper_ = nullptr;
    mutable ForkSafeOnce shapesOnce_;
    mutable std::vector<std::atomic<const GlyphShape*>> shapes_;
};

}  // namespace platform::inline oxlayer
