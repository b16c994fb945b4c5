/*
 * Maps a font file into memory and answers for one face in it: the glyph of a character, its
 * width, its outline and its form in vertical text. load() reads the file's own tables where they
 * suffice and turns to FreeType for other faces. Costlier things, such as the FreeType face, the
 * HarfBuzz font, pages of glyph numbers, vertical forms and outlines, are made when first needed
 * and then kept. Atomic slots and the face's mutex let threads share them, and a separate lock
 * covers opening and closing in FreeType. shared() drops no face once it is loaded, so its
 * pointers stay valid.
 */
#include "platform/font/font_face.h"

#include FT_ADVANCES_H
#include FT_MODULE_H
#include FT_TRUETYPE_TABLES_H
#include FT_OUTLINE_H

#include <fcntl.h>
#include <hb-ot.h>
#include <hb.h>
#include <sys/mman.h>

#include <algorithm>
#include <cerrno>
#include <map>
#include <new>
#include <stdexcept>
#include <string_view>

#include "platform/codepage.h"
#include "platform/files.h"
#include "platform/fork_safe.h"
#include "platform/system_error.h"

namespace platform::inline oxlayer {

namespace {

// FreeType wants faces opened and closed by one thread at a time.
ForkSafe<std::mutex> libraryMutex;

FT_Library library() {
    return madeOnce([] { return openFreeType(); });
}

// Returned by reference for glyph numbers out of range, so it has to be static.
constinit const GlyphShape kNoShape;

// Code pages 932 and 1252 and the symbol page in ulCodePageRange1.
constexpr std::uint32_t kJapanesePage = 1u << 17;
constexpr std::uint32_t kSymbolPage = 1u << 31;

// The letters of the original platform's average width with their weights out of 1000.
constexpr std::string_view kAverageLetters = "abcdefghijklmnopqrstuvwxyz ";
// One weight for each letter above in the same order, the space last with 166. They add up to
// 1000, by which takeDescription divides.
constexpr int kAverageWeights[] = {64, 14, 27, 35, 100, 20, 14, 42, 63, 3, 6,  35, 20, 56,
                                   56, 17, 4,  49, 56,  71, 31, 10, 18, 3, 18, 2,  166};

// What is longer one way than the other and turns with a vertical line; the semicolon stands
// upright in many faces.
constexpr std::u32string_view kTurning = U"ー－−‐–—―〜～：（）［］｛｝〈〉《》「」『』【】〔〕";
constexpr std::u32string_view kLow = U"、。，．ぁぃぅぇぉっゃゅょゎゕゖァィゥェォッャュョヮヵヶ";

// Of the list of a face's tables.
constexpr std::size_t kTablesHead = 12, kTableEntry = 16;
constexpr std::uint32_t kAnyTable = 0;

// What has no ink in any face, or need not have any.
constexpr bool isBlank(char32_t c) {
    // readGlyphs treats a glyph without ink as missing unless its character is named here. Without
    // this a plain space would be sought in other fonts.
    constexpr std::u32string_view kOthers =
        U"\u00AD\u115F\u1160\u1680\u2028\u2029\u202F\u205F\u2800\u3000\u3164\uFFA0\uFFFC";
    return c <= U' ' || (c >= 0x7F && c <= 0xA0) || (c >= 0x2000 && c <= 0x200A) ||
           (c >= 0xE000 && c <= 0xF8FF) || isInvisible(c) || isVariationSelector(c) ||
           kOthers.find(c) != kOthers.npos;
}

hb_glyph_extents_t extentsOf(hb_font_t* font, std::uint32_t glyph) {
    // Stays all zero where HarfBuzz knows no extents; a width of 0 then reads as no ink.
    hb_glyph_extents_t box{};
    hb_font_get_glyph_extents(font, glyph, &box);
    return box;
}

// Shared by all pages without a character.
constinit const std::array<std::uint16_t, 256> kNoCharacters{};

}  // namespace

// Where throwUnlessMissing returns, bytes stays empty, and load() takes that for no face.
FontFace::File::File(const std::string& path) {
    const platform::File file(::open(path.c_str(), O_RDONLY | O_CLOEXEC));
    if (!file) throwUnlessMissing(errno);
    const std::int64_t size = file ? file.size() : 0;
    if (size < 0) throwUnlessMissing(errno);
    // An empty file cannot be mapped, as mmap refuses a length of 0.
    if (size <= 0) return;
    const auto length = static_cast<std::size_t>(size);
    // The mapping outlives the descriptor, which is closed at the end of the constructor.
    void* const mapped = ::mmap(nullptr, length, PROT_READ, MAP_PRIVATE, file.handle(), 0);
    if (mapped == MAP_FAILED)
        throwUnlessMissing(errno);
    else
        bytes = {static_cast<const std::uint8_t*>(mapped), length};
}

FontFace::File::~File() {
    if (!bytes.empty()) ::munmap(const_cast<std::uint8_t*>(bytes.data()), bytes.size());
}

std::unique_ptr<FontFace> FontFace::load(const std::string& path, int index) {
    File file(path);
    if (file.bytes.empty()) return nullptr;
    std::unique_ptr<FontFace> made(new FontFace(path, index, std::move(file)));
    // readTables may have filled some fields before it gives up, so readByFreeType has to set or
    // clear whatever it relies on.
    return made->readTables() || made->readByFreeType() ? std::move(made) : nullptr;
}

const FontFace* FontFace::shared(const std::string& path, int index) {
    struct Loaded {
        ForkSafe<std::mutex> guard;
        std::map<std::pair<std::string, int>, std::unique_ptr<const FontFace>> faces;
    };
    auto& [guard, faces] = madeOnce([] { return Loaded(); });
    const std::lock_guard lock(guard);
    auto& face = faces[{path, index}];
    // A null entry is tried again at each question, so a file that comes back is found. The lock
    // is held while loading, which keeps two threads from loading the same face twice.
    if (!face) face = load(path, index);
    return face.get();
}

bool succeeded(FT_Error error) {
    // The base is the error without the number of the module that reports it. Lack of memory must
    // not pass for a damaged file, since that verdict would be kept.
    if (FT_ERROR_BASE(error) == FT_Err_Out_Of_Memory) throw std::bad_alloc();
    return error == 0;
}

FT_Library openFreeType() {
    FT_Library made = nullptr;
    succeeded(FT_Init_FreeType(&made));
    // It leaves out the parts that it has no memory for, and letters would be missing from then on.
    for (const char* part : {"sfnt", "truetype", "cff", "psnames", "smooth", "raster1"})
        if (!FT_Get_Module(made, part)) {
            FT_Done_FreeType(made);
            throw std::bad_alloc();
        }
    return made;
}

FontFace::FontFace(std::string name, int number, File file)
    : path(std::move(name)), index(number), file_(std::move(file)) {}

FontFace::~FontFace() {
    for (auto& shape : shapes_) delete shape.load();
    // Pages without characters all point to the one static array, which must not be deleted.
    for (auto& page : pages_)
        if (page != &kNoCharacters) delete page.load();
    // FreeType and HarfBuzz read straight from the mapped file, so both let go of it here, before
    // file_ is destroyed as a member.
    if (face_) {
        const std::lock_guard lock(libraryMutex);
        FT_Done_Face(face_);
    }
    if (shaper_) hb_font_destroy(shaper_);
}

// Null where FreeType refuses the file.
FT_Face FontFace::opened() const {
    faceOnce_([this] {
        const std::lock_guard lock(libraryMutex);
        if (!succeeded(FT_New_Memory_Face(library(), file_.bytes.data(),
                                          static_cast<FT_Long>(file_.bytes.size()), index, &face_)))
            face_ = nullptr;
    });
    return face_;
}

// Without memory the library gives a face without letters, which would stay.
hb_face_t* FontFace::newShaperFace() const {
    hb_blob_t* const file = hb_blob_create_or_fail(
        reinterpret_cast<const char*>(file_.bytes.data()),
        static_cast<unsigned>(file_.bytes.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    // The lower 16 bits of index are the face's place in a collection, the upper ones name a
    // variation: 0x20001 is face 1 with variation 2.
    hb_face_t* const made =
        file ? hb_face_create(file, static_cast<unsigned>(index) & 0xFFFF) : hb_face_get_empty();
    // Gives up this function's own reference only; the face holds another.
    hb_blob_destroy(file);
    if (made == hb_face_get_empty()) throw std::bad_alloc();
    return made;
}

hb_font_t* FontFace::shaper() const {
    shaperOnce_([this] {
        hb_face_t* const face = newShaperFace();
        hb_font_t* const made = hb_font_create(face);
        hb_face_destroy(face);
        // HarfBuzz reports lack of memory by its shared empty font. shaper_ is set after this
        // test, so the destructor never sees that one.
        if (made == hb_font_get_empty()) throw std::bad_alloc();
        shaper_ = made;
        // From here on several threads may use the font at the same time.
        hb_font_make_immutable(shaper_);
    });
    return shaper_;
}

// What the "OS/2" table says.
struct FontFace::Description {
    int typoAscent = 0;
    int typoDescent = 0;
    int lineGap = 0;
    int winAscent = 0;
    int winDescent = 0;
    std::uint32_t codePages = 0;  // 0 where it names none
};

// Straight from the tables, as FreeType reads them: a page needs no more of most faces, and
// FreeType goes through the whole file when it opens one. False for all but usual TrueType faces,
// and for damaged files: whether letters can be had of them, FreeType must tell before one is
// chosen for a text.
bool FontFace::readTables() {
    constexpr std::uint32_t kPlain = 0x00010000;
    // A variation, another kind of outline or any table that runs past the end of the file is left
    // to FreeType.
    if (index >> 16 != 0 || BigEndian(file_.bytes).from(directory()).u32(0) != kPlain ||
        endsWithin(kAnyTable))
        return false;
    const auto has = [this](std::uint32_t tag, std::size_t size) {
        return tableInFile(tag).size() >= size;
    };
    // Variable faces go to FreeType as well, since their widths and outlines depend on the
    // variation.
    if (!has(HB_TAG('l', 'o', 'c', 'a'), 2) || !has(HB_TAG('g', 'l', 'y', 'f'), 1) ||
        has(HB_TAG('f', 'v', 'a', 'r'), 1))
        return false;

    const BigEndian head = tableInFile(HB_TAG('h', 'e', 'a', 'd'));
    outlines_ = tableInFile(HB_TAG('l', 'o', 'c', 'a'));
    // Nonzero says that the places of the outlines are four-byte numbers rather than two-byte
    // ones.
    longOffsets_ = head.u16(50) != 0;
    const BigEndian hhea = tableInFile(HB_TAG('h', 'h', 'e', 'a'));
    const BigEndian maxp = tableInFile(HB_TAG('m', 'a', 'x', 'p'));
    const BigEndian os2 = tableInFile(HB_TAG('O', 'S', '/', '2'));
    const BigEndian post = tableInFile(HB_TAG('p', 'o', 's', 't'));
    constexpr int kSmallestEm = 16, kLargestEm = 16384;
    const int version = os2.u16(0);
    const Description text = {.typoAscent = os2.s16(68),
                              .typoDescent = os2.s16(70),
                              .lineGap = os2.s16(72),
                              .winAscent = os2.u16(74),
                              .winDescent = os2.u16(76),
                              .codePages = version > 0 ? os2.u32(78) : 0};
    // Has to be set before readWidths, which caps the number of widths by it.
    glyphs_ = maxp.u16(4);
    unitsPerEm = head.u16(18);
    characters_ = CharacterMap::ofFace(tableInFile(HB_TAG('c', 'm', 'a', 'p')));
    readWidths(hhea.u16(34));
    // Sizes are tested only after the fields were read, so BigEndian must bear reads beyond a
    // short table. An "OS/2" version of 0xFFFF counts as no such table.
    if (head.size() < 54 || hhea.size() < 36 || os2.size() < 78 || post.size() < 32 ||
        version == 0xFFFF || text.winAscent + text.winDescent == 0 || unitsPerEm < kSmallestEm ||
        unitsPerEm > kLargestEm || statedWidths_ == 0 || characters_.empty())
        return false;

    box = {.xMin = head.s16(36), .yMin = head.s16(38), .xMax = head.s16(40), .yMax = head.s16(42)};
    maxWidth = hhea.u16(10);
    // A signed number with 16 bits after the point: 0xFFF40000 is -786432, and divided by 65536
    // that makes -12 degrees.
    italicAngle = static_cast<double>(static_cast<std::int32_t>(post.u32(4))) / 65536;
    trueType = true;
    // Comes last because it looks up glyphs and widths, which need the character map, the widths
    // and the em.
    takeDescription(text);
    return true;
}

bool FontFace::readByFreeType() {
    const FT_Face face = opened();
    if (!face || !FT_IS_SCALABLE(face) || face->units_per_EM == 0 || face->num_glyphs <= 0)
        return false;
    // FreeType goes on without the outlines, and all letters would be empty.
    if (endsWithin(HB_TAG('g', 'l', 'y', 'f'))) return false;
    // readGlyphs decides by an empty map that FreeType is to be asked, so what readTables left
    // must go.
    characters_ = {};
    // The symbol map is selected only if there is no Unicode one; the order of the two calls makes
    // it so.
    symbolMap_ = symbolic = FT_Select_Charmap(face, FT_ENCODING_UNICODE) != 0 &&
                            FT_Select_Charmap(face, FT_ENCODING_MS_SYMBOL) == 0;
    glyphs_ = static_cast<std::uint32_t>(face->num_glyphs);
    unitsPerEm = face->units_per_EM;
    box = face->bbox;
    maxWidth = face->max_advance_width;
    trueType = FT_IS_SFNT(face) != 0;
    variable = index >> 16 != 0 || !tableInFile(HB_TAG('C', 'F', 'F', '2')).empty();
    if (const char* name = variable ? FT_Get_Postscript_Name(face) : nullptr) weightName = name;

    statedWidths_ = 0;
    const auto* header = static_cast<const TT_HoriHeader*>(FT_Get_Sfnt_Table(face, FT_SFNT_HHEA));
    // The file's table of widths holds for the default form of a face, so it is not used where the
    // widths can vary.
    if (header && trueType && !FT_HAS_MULTIPLE_MASTERS(face))
        readWidths(header->number_Of_HMetrics);
    if (statedWidths_ == 0) {
        std::vector<FT_Fixed> advances(glyphs_);
        succeeded(FT_Get_Advances(face, 0, glyphs_, FT_LOAD_NO_SCALE, advances.data()));
        // Written like entries of "hmtx", so that one reader serves both sources: 1229 is 0x04CD
        // and becomes 04 CD 00 00. The last two bytes, the side bearing, are not needed.
        for (const FT_Fixed advance : advances)
            ownWidths_.insert(ownWidths_.end(), {static_cast<std::uint8_t>(advance >> 8),
                                                 static_cast<std::uint8_t>(advance), 0, 0});
        // widths_ points into ownWidths_, which must not grow after this.
        widths_ = std::span<const std::uint8_t>(ownWidths_);
        statedWidths_ = glyphs_;
    }

    if (const auto* post = static_cast<const TT_Postscript*>(FT_Get_Sfnt_Table(face, FT_SFNT_POST)))
        italicAngle = static_cast<double>(post->italicAngle) / 65536;
    Description text = {.typoAscent = face->ascender, .typoDescent = face->descender};
    if (const auto* os2 = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2))) {
        text = {.typoAscent = os2->sTypoAscender,
                .typoDescent = os2->sTypoDescender,
                .lineGap = os2->sTypoLineGap,
                .winAscent = os2->usWinAscent,
                .winDescent = os2->usWinDescent,
                .codePages = static_cast<std::uint32_t>(
                    os2->version != 0xFFFF && os2->version > 0 ? os2->ulCodePageRange1 : 0)};
    }
    // FreeType gives the descender as a negative number and the cell wants a positive one: -300
    // becomes 300.
    if (text.winAscent + text.winDescent == 0) {
        text.winAscent = face->ascender;
        text.winDescent = -face->descender;
    }
    takeDescription(text);
    return true;
}

void FontFace::readWidths(std::uint32_t stated) {
    constexpr std::size_t kEntry = 4;
    widths_ = tableInFile(HB_TAG('h', 'm', 't', 'x'));
    statedWidths_ = std::min(stated, glyphs_);
    // A table too short for its count is not used at all: 100 entries need 400 bytes. With 0
    // readTables gives up, and readByFreeType asks for each advance instead.
    if (widths_.size() < statedWidths_ * kEntry) statedWidths_ = 0;
}

void FontFace::takeDescription(const Description& text) {
    fixedPitch = advance(glyph(U'i')) == advance(glyph(U'W'));
    typoAscent = text.typoAscent;
    typoDescent = text.typoDescent;
    lineGap = text.lineGap;
    cellAscent = text.winAscent;
    cellDescent = text.winDescent;
    // A face may hold the signs of several languages; the file says which it is made for.
    japanese = glyph(U'あ') != 0 && glyph(U'漢') != 0;
    // The code pages can take "japanese" away but not grant it, while they can add "symbolic". A
    // face that states none is judged by its glyphs alone.
    if (text.codePages != 0) {
        japanese = japanese && (text.codePages & kJapanesePage) != 0;
        symbolic = symbolic || (text.codePages & kSymbolPage) != 0;
    }

    if (japanese) {
        const int sum = typoAscent - typoDescent;
        // The cell of a Japanese face is exactly one em high, divided as the typographic heights
        // are. With 900 and -300 in an em of 1000 the ascent is 900 * 1000 / 1200 = 750 and the
        // descent 250.
        cellAscent = sum > 0 ? typoAscent * unitsPerEm / sum : unitsPerEm * 88 / 100;
        // Taken as the remainder, so that rounding cannot change the height.
        cellDescent = unitsPerEm - cellAscent;
        averageWidth = unitsPerEm / 2;
        return;
    }
    std::int64_t weighted = 0;
    for (std::size_t i = 0; i < kAverageLetters.size(); ++i)
        weighted += std::int64_t{kAverageWeights[i]} *
                    advance(glyph(static_cast<char32_t>(kAverageLetters[i])));
    averageWidth = static_cast<int>(weighted / 1000);
    // Without usable widths half an em serves, as for Japanese faces.
    if (averageWidth <= 0) averageWidth = unitsPerEm / 2;
}

const FontFace::Page& FontFace::readPage(std::size_t number) const {
    auto page = std::make_unique<Page>();
    // A page is 256 characters: number 0x30 begins at U+3000.
    readGlyphs(static_cast<char32_t>(number << 8), *page);
    const bool any = std::ranges::any_of(*page, [](std::uint16_t glyph) { return glyph != 0; });
    const Page* other = nullptr;
    // The first thread to finish puts its page in place. A slower one gets that page in "other",
    // and its own is freed on return.
    if (!pages_[number].compare_exchange_strong(other, any ? page.get() : &kNoCharacters))
        return *other;  // another thread was faster
    // Ownership passes to pages_ only after the exchange has succeeded.
    return any ? *page.release() : kNoCharacters;
}

std::uint32_t FontFace::rareGlyph(char32_t character) const {
    std::uint16_t found = 0;
    // Asked anew each time and not kept in a page; what lies beyond Unicode's last character has
    // no glyph.
    if (character < 0x110000) readGlyphs(character, {&found, 1});
    return found;
}

bool FontFace::hasInk(std::uint32_t glyph) const {
    // An outline reaches from its own entry to the next one, and equal entries mean that it is
    // empty. For glyph 5 these stand at bytes 20 and 24, or at 10 and 12 with short numbers.
    return longOffsets_ ? outlines_.u32(glyph * 4) != outlines_.u32(glyph * 4 + 4)
                        : outlines_.u16(glyph * 2) != outlines_.u16(glyph * 2 + 2);
}

void FontFace::readGlyphs(char32_t first, std::span<std::uint16_t> glyphs) const {
    if (!characters_.empty()) {
        characters_.read(first, glyphs);
        for (char32_t c = first; std::uint16_t & glyph : glyphs) {
            // Glyph numbers beyond the face's count and glyphs without ink count as missing, so
            // that another font is asked. The blank characters are exempt.
            if (glyph >= glyphs_ || (!hasInk(glyph) && !isBlank(c))) glyph = 0;
            ++c;
        }
        return;
    }
    // A FreeType face serves one thread at a time. It is open by now, since the map is empty only
    // when readByFreeType took over.
    const std::lock_guard lock(mutex_);
    for (char32_t c = first; std::uint16_t & glyph : glyphs) {
        // Symbol faces keep their signs in the private area from U+F000 on: "A", 0x41, is looked
        // up as U+F041 first and as itself after that.
        FT_UInt found =
            symbolMap_ && c >= 0x20 && c <= 0xFF ? FT_Get_Char_Index(face_, 0xF000 + c) : 0;
        if (found == 0) found = FT_Get_Char_Index(face_, c);
        // A page holds 16-bit numbers; a larger one would be cut to a wrong glyph, so it counts as
        // missing.
        glyph = found <= 0xFFFF ? static_cast<std::uint16_t>(found) : 0;
        ++c;
    }
}

std::uint32_t FontFace::variation(char32_t character, char32_t selector) const {
    hb_codepoint_t found = 0;
    return hb_font_get_variation_glyph(shaper(), character, selector, &found) ? found : 0;
}

std::uint32_t FontFace::vertical(std::uint32_t glyph) const {
    verticalOnce_([this] {
        readVerticalForms();
        checkVerticalForms();
    });
    // A zero in the table means no form of its own, and the glyph itself is given back.
    return glyph < vertical_.size() && vertical_[glyph] ? vertical_[glyph] : glyph;
}

int FontFace::raised(std::uint32_t glyph) const {
    // Called for its effect: it fills raised_ at the first use.
    vertical(glyph);
    const auto found = raised_.find(glyph);
    return found == raised_.end() ? 0 : found->second;
}

void FontFace::readVerticalForms() const {
    hb_face_t* face = hb_font_get_face(shaper());
    const hb_tag_t features[] = {HB_TAG('v', 'e', 'r', 't'), HB_TAG_NONE};
    hb_set_t* lookups = hb_set_create();
    hb_set_t* forms = hb_set_create();
    hb_ot_layout_collect_lookups(face, HB_OT_TAG_GSUB, nullptr, nullptr, features, lookups);
    // Collects the glyphs that these lookups accept, not those they produce, so that only
    // characters with a possible vertical form are shaped.
    for (hb_codepoint_t lookup = HB_SET_VALUE_INVALID; hb_set_next(lookups, &lookup);)
        hb_ot_layout_lookup_collect_glyphs(face, HB_OT_TAG_GSUB, lookup, nullptr, forms, nullptr,
                                           nullptr);

    // One shaping of every character that may have another form tells them all.
    hb_buffer_t* buffer = hb_buffer_create();
    hb_buffer_set_direction(buffer, HB_DIRECTION_TTB);
    hb_buffer_set_script(buffer, HB_SCRIPT_HIRAGANA);
    hb_set_t* characters = hb_set_create();
    hb_face_collect_unicodes(face, characters);
    // The cluster carries the number of the plain glyph instead of a place in the text. After
    // shaping it tells which glyph each form belongs to.
    for (hb_codepoint_t c = HB_SET_VALUE_INVALID; hb_set_next(characters, &c);)
        if (const std::uint32_t glyph = this->glyph(c); hb_set_has(forms, glyph))
            hb_buffer_add(buffer, c, glyph);
    const bool hasAll = hb_set_allocation_successful(characters);
    hb_set_destroy(characters);
    hb_buffer_set_content_type(buffer, HB_BUFFER_CONTENT_TYPE_UNICODE);
    // Keeps HarfBuzz from merging clusters, which would lose some of those numbers.
    hb_buffer_set_cluster_level(buffer, HB_BUFFER_CLUSTER_LEVEL_CHARACTERS);
    const bool isShaped = hb_shape_full(shaper(), buffer, nullptr, 0, nullptr);

    // HarfBuzz goes on silently when memory runs out, so each object is asked afterwards.
    const bool isWhole = isShaped && hasAll && hb_set_allocation_successful(lookups) &&
                         hb_set_allocation_successful(forms) &&
                         hb_buffer_allocation_successful(buffer);
    vertical_.resize(glyphs_);
    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    // Some faces list forms without ink.
    for (unsigned i = 0; i < count; ++i)
        if (infos[i].cluster < vertical_.size() && infos[i].codepoint != 0 &&
            extentsOf(shaper(), infos[i].codepoint).width != 0)
            vertical_[infos[i].cluster] = static_cast<std::uint16_t>(infos[i].codepoint);
    hb_buffer_destroy(buffer);
    hb_set_destroy(forms);
    hb_set_destroy(lookups);
    // Thrown only after all objects are released.
    if (!isWhole) throw std::bad_alloc();
}

// Many proportional faces have the wide form of a sign in place of its vertical one, and some have
// no vertical forms at all.
void FontFace::checkVerticalForms() const {
    const auto lies = [this](std::uint32_t glyph) {
        const auto box = extentsOf(shaper(), glyph);
        // HarfBuzz counts height downwards, as a negative number: a dash 800 wide with a height of
        // -60 lies, since 800 > 60.
        return box.width > -box.height;
    };
    for (const char32_t sign : kTurning) {
        const std::uint32_t plain = glyph(sign);
        // A form that lies the same way as the plain sign has not been turned. Zero makes
        // vertical() give the plain glyph.
        if (vertical_[plain] && lies(vertical_[plain]) == lies(plain)) vertical_[plain] = 0;
    }
    for (const char32_t dots : {U'‥', U'…'})
        if (const std::uint32_t plain = glyph(dots); plain != 0 && vertical_[plain] == 0) {
            const auto box = extentsOf(shaper(), plain);
            // Moves the middle of the dots to the middle of the cell. With a cell of 880 and 120
            // that is 380; dots from 0 to 100 have theirs at 50 and rise by 330.
            raised_[plain] = (cellAscent - cellDescent) / 2 - (box.y_bearing + box.height / 2);
        }
    // A face with a vertical form for this comma is taken to have what the other low signs need.
    if (vertical_[glyph(U'、')]) return;
    for (const char32_t character : kLow) {
        const std::uint32_t plain = glyph(character);
        if (plain == 0) continue;
        const auto box = extentsOf(shaper(), plain);
        const int right = box.x_bearing + box.width / 2 - advance(plain) / 2;
        const int up = box.y_bearing + box.height / 2 - (cellAscent - cellDescent) / 2;
        // Sums how far the ink's middle lies from the middle of the cell each way. A comma 350 to
        // the left and 330 below gets 680, a centred sign 0.
        raised_[plain] = -(right + up);
    }
}

const GlyphShape& FontFace::shape(std::uint32_t glyph) const {
    shapesOnce_([this] {
        // A face read from its tables alone may meet FreeType here for the first time, so a
        // refusal shows up only now.
        if (!opened()) throw std::runtime_error("no letters in " + path);
        shapes_ = decltype(shapes_)(glyphs_);
    });
    if (glyph >= shapes_.size()) return kNoShape;
    auto& slot = shapes_[glyph];
    // Pairs with the release below: whoever sees the pointer also sees the finished shape, without
    // taking the lock.
    if (const GlyphShape* made = slot.load(std::memory_order_acquire)) return *made;

    const std::lock_guard lock(mutex_);
    // Another thread may have made the shape during the wait for the lock, which itself gives the
    // order needed here.
    if (const GlyphShape* made = slot.load(std::memory_order_relaxed)) return *made;
    auto made = std::make_unique<GlyphShape>();
    // A glyph that fails or has no outline is kept as an empty shape and not tried again. Lack of
    // memory throws before anything is stored.
    if (succeeded(FT_Load_Glyph(face_, glyph, FT_LOAD_NO_SCALE | FT_LOAD_NO_BITMAP)) &&
        face_->glyph->format == FT_GLYPH_FORMAT_OUTLINE) {
        const FT_Outline& outline = face_->glyph->outline;
        // Copied because FreeType reuses the glyph's memory for the next one it loads.
        made->points.assign(outline.points, outline.points + outline.n_points);
        made->tags.assign(outline.tags, outline.tags + outline.n_points);
        made->contours.assign(outline.contours, outline.contours + outline.n_contours);
        // The copied arrays belong to the vectors, so FreeType must not regard them as its own to
        // free.
        made->flags = outline.flags & ~FT_OUTLINE_OWNER;
    }
    const GlyphShape* shared = made.release();
    slot.store(shared, std::memory_order_release);
    return *shared;
}

// Where the list of the face's tables begins: a collection has several.
std::size_t FontFace::directory() const {
    const BigEndian file = file_.bytes;
    const std::size_t face = static_cast<unsigned>(index) & 0xFFFF;
    // A collection begins with 12 bytes and then has one four-byte place for each face: that of
    // face 2 stands at 12 + 8 = 20. Any other file has its list at the start.
    return file.u32(0) == HB_TAG('t', 't', 'c', 'f') ? file.u32(12 + face * 4) : 0;
}

bool FontFace::endsWithin(std::uint32_t tag) const {
    const BigEndian tables = BigEndian(file_.bytes).from(directory());
    for (std::size_t i = 0; i < tables.u16(4); ++i) {
        const BigEndian entry = tables.from(kTablesHead + i * kTableEntry);
        // Added in 64 bits, as a damaged file may hold numbers whose 32-bit sum wraps round:
        // 0xFFFFFFF0 + 0x20 would give 0x10 and seem to fit.
        if ((tag == kAnyTable || tag == entry.u32(0)) &&
            std::uint64_t{entry.u32(8)} + entry.u32(12) > file_.bytes.size())
            return true;
    }
    return false;
}

std::span<const std::uint8_t> FontFace::tableInFile(std::uint32_t tag) const {
    const std::span<const std::uint8_t> bytes = file_.bytes;
    const BigEndian tables = BigEndian(bytes).from(directory());
    for (std::size_t i = 0; i < tables.u16(4); ++i) {
        const BigEndian entry = tables.from(kTablesHead + i * kTableEntry);
        if (entry.u32(0) != tag) continue;
        // Place and length are both cut to the file: with 1000 bytes, a table of 300 at 900 comes
        // out as 100 bytes. Callers compare sizes to notice that, and a table that is not listed
        // gives an empty span.
        const std::size_t start = std::min<std::size_t>(entry.u32(8), bytes.size());
        return bytes.subspan(start, std::min<std::size_t>(entry.u32(12), bytes.size() - start));
    }
    return {};
}

}  // namespace platform::inline oxlayer
