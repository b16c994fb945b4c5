/*
 * Compares FontFace with what FreeType says of the same installed files, then feeds it altered
 * copies of such files. A test reads an installed font into memory, changes a few bytes of its
 * table directory or character map and loads the result through a temporary file. So a missing
 * table, a symbol map or a false length can be tried without fonts made for it. The tests need
 * installed fonts, among them the families they look up by key.
 */
#include "platform/font/font_face.h"

#include <gtest/gtest.h>

#include <fstream>
#include <stdexcept>

#include "platform/codepage.h"
#include "platform/files.h"
#include "platform/font/installed_fonts.h"

namespace platform::inline oxlayer {
namespace {

// The face as FreeType tells it, which knows every kind of font file.
class FreeTypeFace {
  public:
    explicit FreeTypeFace(const std::string& path) {
        FT_Init_FreeType(&library_);
        FT_New_Face(library_, path.c_str(), 0, &face_);
    }
    // FT_Done_FreeType also frees the faces opened from the library, so face_ needs no call of its
    // own.
    ~FreeTypeFace() { FT_Done_FreeType(library_); }
    FT_Face operator->() const { return face_; }
    FT_Face get() const { return face_; }

  private:
    FT_Library library_ = nullptr;
    FT_Face face_ = nullptr;
};

std::unique_ptr<FontFace> loadFrom(std::span<const std::uint8_t> file) {
    const std::string path = createTemporaryFile("font");
    // The stream is a temporary, so it is flushed and closed at the end of this statement, before
    // load() opens the path.
    std::ofstream(path, std::ios::binary)
        .write(reinterpret_cast<const char*>(file.data()),
               static_cast<std::streamsize>(file.size()));
    auto face = FontFace::load(path, 0);
    // From here on the path is gone, so whatever the face reads on demand, as for shape(), has to
    // come from the mapping it keeps.
    deleteFile(path);
    return face;
}

TEST(FontFace, CharactersAndWidthsAreThoseOfFreeType) {
    std::vector<InstalledFont> fonts;
    for (const FontFamily& family : InstalledFonts().families())
        fonts.insert(fonts.end(), family.members.begin(), family.members.end());
    ASSERT_FALSE(fonts.empty());
    for (const InstalledFont& font : fonts) {
        // FreeTypeFace opens face 0 of a file, so there is nothing to compare the further faces of
        // a collection with.
        if (font.index != 0) continue;
        const auto face = FontFace::load(font.path, 0);
        const FreeTypeFace known(font.path);
        ASSERT_TRUE(face && known.get()) << font.path;
        EXPECT_EQ(face->unitsPerEm, known->units_per_EM) << font.path;
        EXPECT_EQ(face->maxWidth, known->max_advance_width) << font.path;
        // But for characters that have a glyph without ink: another font has them.
        int different = 0;
        // The range goes past 0x10000 to try both the pages and rareGlyph(). A difference is
        // forgiven only where FontFace gives 0 and FreeType's glyph loads without outline points.
        for (char32_t c = 0; c < 0x30000; ++c)
            if (const FT_UInt glyph = FT_Get_Char_Index(known.get(), c); face->glyph(c) != glyph)
                different += face->glyph(c) != 0 ||
                             FT_Load_Glyph(known.get(), glyph, FT_LOAD_NO_SCALE) != 0 ||
                             known->glyph->outline.n_points != 0;
        EXPECT_EQ(different, 0) << font.path;
        // A face without one of these gives glyph 0, and then the width of that glyph is compared.
        for (const char32_t c : {U'W', U'漢'}) {
            FT_Load_Glyph(known.get(), face->glyph(c), FT_LOAD_NO_SCALE);
            EXPECT_EQ(face->advance(face->glyph(c)), known->glyph->metrics.horiAdvance)
                << font.path;
        }
    }
}

std::unique_ptr<FontFace> faceOf(const char16_t* key, std::string_view withoutTable = "") {
    const InstalledFonts installed;
    const FontFamily* const family = installed.find(key);
    if (!family) throw std::runtime_error("a font for the tests is missing");
    auto bytes = *readFile(family->members.front().path);
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    // The first match is taken for the tag in the table directory near the start of the file. With
    // another first letter there, a search by tag no longer finds the table.
    if (!withoutTable.empty()) bytes[text.find(withoutTable)] = '-';
    return loadFrom(bytes);
}

// Proportional faces have the wide hyphen as its own vertical form. A sign without a vertical form
// lies along the line.
TEST(FontFace, SignsTurnWithAVerticalLineAndPointsRise) {
    for (const char16_t* key : {u"ipagothic", u"ipapgothic", u"ipapmincho", u"ipamjmincho"}) {
        const auto face = faceOf(key);
        EXPECT_EQ(face->vertical(face->glyph(U'－')), face->glyph(U'－')) << utf8FromUtf16(key);
        EXPECT_NE(face->vertical(face->glyph(U'ー')), face->glyph(U'ー')) << utf8FromUtf16(key);
        EXPECT_NE(face->vertical(face->glyph(U'「')), face->glyph(U'「')) << utf8FromUtf16(key);
        EXPECT_EQ(face->raised(face->glyph(U'、')), 0);
    }
    // Without its substitution table the face has no vertical forms to offer, so raised() has to
    // give a distance. With an em of 2048 units, the point must rise by more than 1024 and the
    // small kana by more than 102.
    const auto face = faceOf(u"ipagothic", "GSUB");
    EXPECT_GT(face->raised(face->glyph(U'、')), face->unitsPerEm / 2);
    EXPECT_GT(face->raised(face->glyph(U'っ')), face->unitsPerEm / 20);
    EXPECT_EQ(face->raised(face->glyph(U'あ')), 0);
}

TEST(FontFace, SymbolsAreNamedBySingleBytes) {
    const InstalledFonts installed;
    const FontFamily* const sans = installed.find(u"liberationsans");
    ASSERT_TRUE(sans);
    const std::string& usual = sans->members.front().path;
    auto bytes = *readFile(usual);
    // Its map of the usual characters becomes one of symbols, the others those of an unknown maker.
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    // A directory entry holds tag, checksum, offset and length, four bytes each, so the offset
    // stands 8 bytes behind the start of the tag.
    const BigEndian file = std::span<const std::uint8_t>(bytes);
    const std::size_t cmap = file.u32(text.find("cmap") + 8);
    // The count of records is at byte 2 of the map, and from byte 4 on each record has 8 bytes:
    // platform, encoding and a long offset. Platform 3 with encoding 0 is the mark of a symbol
    // map.
    for (std::size_t at = cmap + 4; at < cmap + 4 + file.u16(cmap + 2) * 8u; at += 8) {
        const bool usual = file.u16(at) == 3;
        bytes[at + 1] = usual ? 3 : 7;
        bytes[at + 3] = 0;
    }
    const auto face = loadFrom(bytes);
    ASSERT_TRUE(face);
    EXPECT_TRUE(face->symbolic);
    EXPECT_EQ(face->glyph(U'A'), FontFace::load(usual, 0)->glyph(U'A'));
    EXPECT_FALSE(face->shape(face->glyph(U'A')).points.empty());
}

// Texts would be measured with them, and no letter drawn.
TEST(FontFace, DamagedFilesAreRefused) {
    const InstalledFonts installed;
    const FontFamily* const sans = installed.find(u"liberationsans");
    ASSERT_TRUE(sans);
    const auto usual = *readFile(sans->members.front().path);
    EXPECT_FALSE(loadFrom(std::span(usual).first(usual.size() / 4))) << "cut off";
    const std::string_view text(reinterpret_cast<const char*>(usual.data()), usual.size());
    for (const char* table : {"head", "hhea", "loca", "maxp"}) {
        auto bytes = usual;
        // This is the high byte of a big-endian length, so the table claims at least 0x7F000000
        // bytes and ends far behind the file.
        bytes[text.find(table) + 12] = 0x7F;  // its length
        EXPECT_FALSE(loadFrom(bytes)) << table;
    }
}

}  // namespace
}  // namespace platform::inline oxlayer
