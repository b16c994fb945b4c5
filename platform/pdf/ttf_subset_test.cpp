/*
 * Builds subsets of installed fonts and reads them back with FreeType, to compare their glyphs
 * with those of the complete font files. tablesOf() fetches the tables of a named font,
 * faceNamed() makes a face of them, and subsetOf() turns characters into glyphs and builds the
 * program. Character i of the text is then asked for as code kFirstSubsetCode + i. Further tests
 * leave tables out, cut them or overwrite them, and compare the character lookup with FreeType's.
 */
#include "platform/pdf/ttf_subset.h"

#include <ft2build.h>
#include <gtest/gtest.h>
#include FT_BBOX_H
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <array>
#include <fstream>
#include <iterator>

#include "platform/draw/test_page.h"
#include "platform/font.h"

namespace platform::inline oxlayer {
namespace {

// Reads font programs with another library.
class FontProgram {
  public:
    // FreeType does not copy a font given in memory, so the bytes move into the member first and
    // stay there until the destructor has closed the face.
    explicit FontProgram(std::string fileBytes) : bytes_(std::move(fileBytes)) {
        FT_Init_FreeType(&library_);
        error = FT_New_Memory_Face(library_, reinterpret_cast<const FT_Byte*>(bytes_.data()),
                                   static_cast<FT_Long>(bytes_.size()), 0, &face);
    }
    // The face goes before the library it belongs to, and only if it was opened.
    ~FontProgram() {
        if (error == 0) FT_Done_Face(face);
        FT_Done_FreeType(library_);
    }
    FontProgram(const FontProgram&) = delete;
    FontProgram& operator=(const FontProgram&) = delete;

    // The outline's points and the advance, in design units.
    std::vector<long> shape(char32_t character) const {
        std::vector<long> numbers;
        // An empty result means that the glyph could not be loaded. A glyph without ink still
        // gives one number, its advance.
        if (error != 0 || FT_Load_Char(face, character, FT_LOAD_NO_SCALE) != 0) return numbers;
        numbers.push_back(face->glyph->advance.x);
        const FT_Outline& outline = face->glyph->outline;
        for (int i = 0; i < outline.n_points; ++i)
            numbers.insert(numbers.end(), {outline.points[i].x, outline.points[i].y});
        return numbers;
    }

    // The box of the ink and the advance, in design units.
    std::array<double, 5> extent(char32_t character) const {
        FT_BBox box{};
        if (error != 0 || FT_Load_Char(face, character, FT_LOAD_NO_SCALE) != 0) return {};
        // This measures the curves themselves and not their control points, so cubic and quadratic
        // versions of a letter can be compared.
        FT_Outline_Get_BBox(&face->glyph->outline, &box);
        return {double(box.xMin), double(box.yMin), double(box.xMax), double(box.yMax),
                double(face->glyph->advance.x)};
    }

    FT_Error error = 0;
    FT_Face face = nullptr;

  private:
    std::string bytes_;
    FT_Library library_ = nullptr;
};

// A file that cannot be opened gives an empty string, which FontProgram then reports as an error.
std::string fileBytes(const char* path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

TrueTypeFace::Tables tablesOf(const char* name) {
    const TestPage page(1, 1);
    const HFONT font =
        CreateFontA(100, 0, 0, 0, FW_NORMAL, 0, 0, 0, DEFAULT_CHARSET, 0, 0, 0, 0, name);
    const HGDIOBJ previous = SelectObject(page.dc, font);
    auto tables = TrueTypeFace::readTables(*fontFace(page.dc));
    // The font has to be out of the device context before it is deleted.
    SelectObject(page.dc, previous);
    DeleteObject(font);
    return tables;
}

// The face cannot be copied; returning it unnamed builds it directly in the caller's place. No
// installed font is passed, so isDrawn is false and the outlines come from the tables.
TrueTypeFace faceNamed(const char* name) {
    return TrueTypeFace(tablesOf(name));
}

// A character that the face lacks goes in as -1 and keeps its place, so the codes of those after
// it do not shift.
std::string subsetOf(const TrueTypeFace& face, std::u32string_view characters) {
    std::vector<int> glyphs;
    for (const char32_t character : characters) glyphs.push_back(face.glyphOf(character));
    return buildSubset(face, glyphs);
}

TEST(TrueTypeSubset, DrawsTheSameGlyphs) {
    struct Case {
        const char* name;
        const char* path;
        std::u32string_view characters;
    };
    // Accented letters and many kana are put together from other glyphs.
    for (const auto& [name, path, characters] :
         {Case{"DejaVu Sans", "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf",
               U" Aéîõ\u01D5\U0001D538"},
          {"IPAMincho", "/usr/share/fonts/opentype/ipafont-mincho/ipam.ttf", U"請求書がぱヴ１"}}) {
        const TrueTypeFace face = faceNamed(name);
        const FontProgram whole(fileBytes(path));
        const std::string program = subsetOf(face, characters);
        const FontProgram subset(program);
        ASSERT_EQ(subset.error, 0);
        // The sum of a whole font file is this constant once the adjustment in "head" is right.
        EXPECT_EQ(tableChecksum(program), 0xB1B0AFBA);
        for (std::size_t i = 0; i < characters.size(); ++i) {
            const auto shape = whole.shape(characters[i]);
            EXPECT_EQ(subset.shape(kFirstSubsetCode + static_cast<char32_t>(i)), shape)
                << name << i;
            // Keeps two empty results from passing as equal: the space must give at least its
            // advance, the other characters also points.
            EXPECT_GT(shape.size(), characters[i] == U' ' ? 0U : 1U);
        }
    }
}

// Curves of the other kind come as near as whole units allow.
TEST(TrueTypeSubset, FacesWithCubicOutlinesKeepTheirShapes) {
    const TrueTypeFace face = faceNamed("Nimbus Roman");
    ASSERT_TRUE(face.hasProgram());
    // Makes sure that the outlines really have to be converted; with a "glyf" table they would
    // just be copied.
    ASSERT_TRUE(face.table(fontTag("glyf")).empty());
    const FontProgram whole(fileBytes(installedFont("Nimbus Roman", false, false).path.c_str()));
    constexpr std::u32string_view kCharacters = U" Rg&8%";
    const std::string program = subsetOf(face, kCharacters);
    const FontProgram subset(program);
    ASSERT_EQ(subset.error, 0);
    for (std::size_t i = 0; i < kCharacters.size(); ++i) {
        const auto expected = whole.extent(kCharacters[i]);
        const auto found = subset.extent(kFirstSubsetCode + static_cast<char32_t>(i));
        // The four sides of the box and the advance may each be off by one unit, which leaves room
        // for rounding.
        for (std::size_t side = 0; side < expected.size(); ++side)
            EXPECT_NEAR(found[side], expected[side], 1) << i << ' ' << side;
    }
}

TEST(TrueTypeSubset, OptionalTablesMayBeMissing) {
    auto tables = tablesOf("DejaVu Sans");
    for (const std::uint32_t tag : {fontTag("cvt "), fontTag("fpgm"), fontTag("prep")})
        tables.erase(tag);
    const TrueTypeFace face(std::move(tables));
    ASSERT_TRUE(face.hasProgram());
    // More than 10 numbers means the advance and at least five points, so the letter has a real
    // outline.
    EXPECT_GT(FontProgram(subsetOf(face, U"A")).shape(kFirstSubsetCode).size(), 10U);
}

TEST(TrueTypeSubset, AMissingGlyphKeepsItsCode) {
    const TrueTypeFace face = faceNamed("DejaVu Sans");
    // The empty glyph takes code 0x28 and answers with its advance alone, while B moves on to 0x29
    // and must look as it does in a subset of its own.
    const std::vector<int> glyphs{-1, face.glyphOf(U'B')};
    const FontProgram subset(buildSubset(face, glyphs));
    EXPECT_EQ(subset.shape(kFirstSubsetCode).size(), 1U);
    EXPECT_EQ(subset.shape(kFirstSubsetCode + 1),
              FontProgram(subsetOf(face, U"B")).shape(kFirstSubsetCode));
}

// A font file may be cut or lie about its sizes: whatever is left must be read without harm.
TEST(TrueTypeFace, DamagedTablesDoNoHarm) {
    // One face with "glyf" and one without, so that both ways to an outline meet the damage.
    for (const char* name : {"DejaVu Sans", "Nimbus Roman"}) {
        const auto sound = tablesOf(name);
        for (const auto& [tag, bytes] : sound) {
            // Nothing at all, a piece of the header, half of the table, and all but the last byte.
            // readTables() leaves out empty tables, so the last length cannot wrap below zero.
            for (const std::size_t length :
                 {std::size_t{0}, std::size_t{5}, bytes.size() / 2, bytes.size() - 1}) {
                auto tables = sound;
                tables[tag] = bytes.first(length);
                const TrueTypeFace face(std::move(tables));
                // The result is dropped, since the test only asks that reading comes to an end
                // without a crash. hasProgram() is asked first because buildSubset() depends on
                // it.
                if (face.hasProgram()) subsetOf(face, U"Aé\u0416\U0001D538");
            }
            auto tables = sound;
            // With all bits set, counts and offsets are as large as they can be and signed numbers
            // are -1, so an outline looks composite and each part announces another. The vector is
            // declared before the face because the face only refers to its bytes.
            const std::vector<std::uint8_t> damaged(bytes.size(), 0xFF);
            tables[tag] = damaged;
            const TrueTypeFace face(std::move(tables));
            if (face.hasProgram()) subsetOf(face, U"Aé\u0416\U0001D538");
        }
        // The undamaged tables must still give a real letter; otherwise the rounds above would
        // prove little.
        const FontProgram whole(subsetOf(TrueTypeFace(sound), U"A"));
        EXPECT_GT(whole.shape(kFirstSubsetCode).size(), 10U);
    }
}

TEST(TrueTypeFace, ReadsNameAndCharacters) {
    const TrueTypeFace face = faceNamed("DejaVu Sans");
    const FontProgram whole(fileBytes("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf"));
    EXPECT_EQ(face.postScriptName, "DejaVuSans");
    // The range goes past 0xFFFF, so characters beyond the first 65536 are compared as well.
    for (char32_t character = 1; character < 0x1E000; ++character) {
        const auto glyph = static_cast<int>(FT_Get_Char_Index(whole.face, character));
        // FreeType answers 0 for a missing character where glyphOf() answers -1, so the two are
        // brought together first.
        ASSERT_EQ(std::max(face.glyphOf(character), 0), glyph)
            << std::hex << std::uint32_t{character};
    }
}

}  // namespace
}  // namespace platform::inline oxlayer
