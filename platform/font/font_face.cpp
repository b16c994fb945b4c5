#include "platform/font/font_face.h"

#include FT_ADVANCES_H
#include FT_TRUETYPE_TABLES_H
#include FT_OUTLINE_H

#include <fcntl.h>
#include <hb-ot.h>
#include <hb.h>
#include <sys/mman.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <new>
#include <string_view>

#include "platform/files.h"
#include "platform/font.h"
#include "platform/fork_safe.h"

namespace platform::inline oxlayer {

namespace {

// FreeType wants faces opened and closed by one thread at a time.
ForkSafe<std::mutex> libraryMutex;

FT_Library library() {
    return madeOnce([] {
        FT_Library made = nullptr;
        succeeded(FT_Init_FreeType(&made));
        return made;
    });
}

constinit const GlyphShape kNoShape;

// Code pages 932 and 1252 and the symbol page in ulCodePageRange1.
constexpr std::uint32_t kJapanesePage = 1u << 17;
constexpr std::uint32_t kSymbolPage = 1u << 31;

// The letters of the original platform's average width with their weights out of 1000.
constexpr std::string_view kAverageLetters = "abcdefghijklmnopqrstuvwxyz ";
constexpr int kAverageWeights[] = {64, 14, 27, 35, 100, 20, 14, 42, 63, 3, 6,  35, 20, 56,
                                   56, 17, 4,  49, 56,  71, 31, 10, 18, 3, 18, 2,  166};

}  // namespace

FontFace::File::File(const std::string& path) {
    const platform::File file(::open(path.c_str(), O_RDONLY | O_CLOEXEC));
    const std::int64_t size = file.size();
    if (size <= 0) return;
    const auto length = static_cast<std::size_t>(size);
    void* const mapped = ::mmap(nullptr, length, PROT_READ, MAP_PRIVATE, file.handle(), 0);
    if (mapped != MAP_FAILED)
        bytes = {static_cast<const std::uint8_t*>(mapped), length};
    else if (errno == ENOMEM)
        throw std::bad_alloc();
}

FontFace::File::~File() {
    if (!bytes.empty()) ::munmap(const_cast<std::uint8_t*>(bytes.data()), bytes.size());
}

std::unique_ptr<FontFace> FontFace::load(const std::string& path, int index) {
    File file(path);
    if (file.bytes.empty()) return nullptr;
    FT_Face face = nullptr;
    {
        const std::lock_guard lock(libraryMutex);
        if (!succeeded(FT_New_Memory_Face(library(), file.bytes.data(),
                                          static_cast<FT_Long>(file.bytes.size()), index, &face)))
            return nullptr;
        if (!FT_IS_SCALABLE(face) || face->units_per_EM == 0 || face->num_glyphs <= 0) {
            FT_Done_Face(face);
            return nullptr;
        }
    }
    std::unique_ptr<FontFace> made(new FontFace(path, index, std::move(file), face));
    made->readCharacters();
    made->readMetrics();
    return made;
}

bool succeeded(FT_Error error) {
    if (FT_ERROR_BASE(error) == FT_Err_Out_Of_Memory) throw std::bad_alloc();
    return error == 0;
}

FontFace::FontFace(std::string name, int number, File file, FT_Face face)
    : path(std::move(name)), index(number), file_(std::move(file)), face_(face) {}

FontFace::~FontFace() {
    for (auto& shape : shapes_) delete shape.load();
    {
        const std::lock_guard lock(libraryMutex);
        FT_Done_Face(face_);
    }
    if (shaper_) hb_font_destroy(shaper_);
}

hb_font_t* FontFace::shaper() const {
    shaperOnce_([this] {
        hb_blob_t* file = hb_blob_create(reinterpret_cast<const char*>(file_.bytes.data()),
                                         static_cast<unsigned>(file_.bytes.size()),
                                         HB_MEMORY_MODE_READONLY, nullptr, nullptr);
        hb_face_t* face = hb_face_create(file, static_cast<unsigned>(index) & 0xFFFF);
        hb_blob_destroy(file);
        shaper_ = hb_font_create(face);
        hb_face_destroy(face);
        hb_font_make_immutable(shaper_);
    });
    return shaper_;
}

void FontFace::readCharacters() {
    // Symbol faces have their characters at U+F000 up; programs name them by single bytes.
    symbolic = FT_Select_Charmap(face_, FT_ENCODING_UNICODE) != 0 &&
               FT_Select_Charmap(face_, FT_ENCODING_MS_SYMBOL) == 0;
    const auto put = [this](FT_ULong character, FT_UInt glyph) {
        if (character >= 0x110000 || glyph > 0xFFFF) return;
        auto& page = pages_[character >> 8];
        if (!page) page = std::make_unique<Page>();
        (*page)[character & 0xFF] = static_cast<std::uint16_t>(glyph);
    };
    FT_UInt glyph = 0;
    for (FT_ULong c = FT_Get_First_Char(face_, &glyph); glyph != 0;
         c = FT_Get_Next_Char(face_, c, &glyph)) {
        put(c, glyph);
        if (symbolic && c >= 0xF020 && c <= 0xF0FF) put(c - 0xF000, glyph);
    }

    if (readAdvances()) return;
    std::vector<FT_Fixed> advances(static_cast<std::size_t>(face_->num_glyphs));
    succeeded(FT_Get_Advances(face_, 0, static_cast<FT_UInt>(advances.size()), FT_LOAD_NO_SCALE,
                              advances.data()));
    advances_.assign(advances.begin(), advances.end());
}

// Straight from the file's table, which FreeType would look up glyph by glyph.
bool FontFace::readAdvances() {
    const auto* header = static_cast<const TT_HoriHeader*>(FT_Get_Sfnt_Table(face_, FT_SFNT_HHEA));
    if (!header || !FT_IS_SFNT(face_) || FT_HAS_MULTIPLE_MASTERS(face_)) return false;
    const std::span<const std::uint8_t> bytes = tableInFile(HB_TAG('h', 'm', 't', 'x'));
    constexpr std::size_t kEntry = 4;  // the width and the space before the glyph
    const auto glyphs = static_cast<std::size_t>(face_->num_glyphs);
    const std::size_t stated = std::min<std::size_t>(header->number_Of_HMetrics, glyphs);
    if (stated == 0 || bytes.size() < stated * kEntry) return false;
    advances_.resize(glyphs);
    for (std::size_t i = 0; i < stated; ++i)
        advances_[i] = bytes[i * kEntry] << 8 | bytes[i * kEntry + 1];
    std::fill(advances_.begin() + static_cast<std::ptrdiff_t>(stated), advances_.end(),
              advances_[stated - 1]);  // the rest are as wide as the last
    return true;
}

void FontFace::readMetrics() {
    unitsPerEm = face_->units_per_EM;
    box = face_->bbox;
    cellAscent = typoAscent = face_->ascender;
    cellDescent = -face_->descender;
    typoDescent = face_->descender;
    maxWidth = face_->max_advance_width;
    fixedPitch = advance(glyph(U'i')) == advance(glyph(U'W'));
    trueType = FT_IS_SFNT(face_) != 0;
    japanese = glyph(U'あ') != 0 && glyph(U'漢') != 0;

    if (const auto* os2 = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face_, FT_SFNT_OS2))) {
        typoAscent = os2->sTypoAscender;
        typoDescent = os2->sTypoDescender;
        lineGap = os2->sTypoLineGap;
        if (os2->usWinAscent + os2->usWinDescent > 0) {
            cellAscent = os2->usWinAscent;
            cellDescent = os2->usWinDescent;
        }
        // A face may hold the signs of several languages; the file says which it is made for.
        const bool named = os2->version != 0xFFFF && os2->version > 0 && os2->ulCodePageRange1 != 0;
        if (named) {
            japanese = japanese && (os2->ulCodePageRange1 & kJapanesePage) != 0;
            symbolic = symbolic || (os2->ulCodePageRange1 & kSymbolPage) != 0;
        }
    }
    if (const auto* post =
            static_cast<const TT_Postscript*>(FT_Get_Sfnt_Table(face_, FT_SFNT_POST)))
        italicAngle = static_cast<double>(post->italicAngle) / 65536;

    if (japanese) {
        const int sum = typoAscent - typoDescent;
        cellAscent = sum > 0 ? typoAscent * unitsPerEm / sum : unitsPerEm * 88 / 100;
        cellDescent = unitsPerEm - cellAscent;
        averageWidth = unitsPerEm / 2;
        return;
    }
    std::int64_t weighted = 0;
    for (std::size_t i = 0; i < kAverageLetters.size(); ++i)
        weighted += std::int64_t{kAverageWeights[i]} *
                    advance(glyph(static_cast<char32_t>(kAverageLetters[i])));
    averageWidth = static_cast<int>(weighted / 1000);
    if (averageWidth <= 0) averageWidth = unitsPerEm / 2;
}

std::uint32_t FontFace::variation(char32_t character, char32_t selector) const {
    hb_codepoint_t found = 0;
    return hb_font_get_variation_glyph(shaper(), character, selector, &found) ? found : 0;
}

std::uint32_t FontFace::vertical(std::uint32_t glyph) const {
    verticalOnce_([this] { readVerticalForms(); });
    return glyph < vertical_.size() && vertical_[glyph] ? vertical_[glyph] : glyph;
}

void FontFace::readVerticalForms() const {
    hb_face_t* face = hb_font_get_face(shaper());
    const hb_tag_t features[] = {HB_TAG('v', 'e', 'r', 't'), HB_TAG_NONE};
    hb_set_t* lookups = hb_set_create();
    hb_set_t* forms = hb_set_create();
    hb_ot_layout_collect_lookups(face, HB_OT_TAG_GSUB, nullptr, nullptr, features, lookups);
    for (hb_codepoint_t lookup = HB_SET_VALUE_INVALID; hb_set_next(lookups, &lookup);)
        hb_ot_layout_lookup_collect_glyphs(face, HB_OT_TAG_GSUB, lookup, nullptr, forms, nullptr,
                                           nullptr);

    // One shaping of every character that may have another form tells them all.
    hb_buffer_t* buffer = hb_buffer_create();
    hb_buffer_set_direction(buffer, HB_DIRECTION_TTB);
    hb_buffer_set_script(buffer, HB_SCRIPT_HIRAGANA);
    for (std::size_t page = 0; page < pages_.size(); ++page)
        for (std::size_t i = 0; pages_[page] && i < 256; ++i)
            if (const std::uint16_t glyph = (*pages_[page])[i]; hb_set_has(forms, glyph))
                hb_buffer_add(buffer, static_cast<hb_codepoint_t>(page << 8 | i), glyph);
    hb_buffer_set_content_type(buffer, HB_BUFFER_CONTENT_TYPE_UNICODE);
    hb_buffer_set_cluster_level(buffer, HB_BUFFER_CLUSTER_LEVEL_CHARACTERS);
    hb_shape(shaper(), buffer, nullptr, 0);

    vertical_.resize(advances_.size());
    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    for (unsigned i = 0; i < count; ++i)
        if (infos[i].cluster < vertical_.size() && infos[i].codepoint != 0)
            vertical_[infos[i].cluster] = static_cast<std::uint16_t>(infos[i].codepoint);
    hb_buffer_destroy(buffer);
    hb_set_destroy(forms);
    hb_set_destroy(lookups);
}

const GlyphShape& FontFace::shape(std::uint32_t glyph) const {
    shapesOnce_(
        [this] { shapes_ = decltype(shapes_)(static_cast<std::size_t>(face_->num_glyphs)); });
    if (glyph >= shapes_.size()) return kNoShape;
    auto& slot = shapes_[glyph];
    if (const GlyphShape* known = slot.load(std::memory_order_acquire)) return *known;

    const std::lock_guard lock(mutex_);
    if (const GlyphShape* known = slot.load(std::memory_order_relaxed)) return *known;
    auto made = std::make_unique<GlyphShape>();
    if (succeeded(FT_Load_Glyph(face_, glyph, FT_LOAD_NO_SCALE | FT_LOAD_NO_BITMAP)) &&
        face_->glyph->format == FT_GLYPH_FORMAT_OUTLINE) {
        const FT_Outline& outline = face_->glyph->outline;
        made->points.assign(outline.points, outline.points + outline.n_points);
        made->tags.assign(outline.tags, outline.tags + outline.n_points);
        made->contours.assign(outline.contours, outline.contours + outline.n_contours);
        made->flags = outline.flags & ~FT_OUTLINE_OWNER;
    }
    const GlyphShape* shared = made.release();
    slot.store(shared, std::memory_order_release);
    return *shared;
}

std::uint32_t FontFace::table(std::uint32_t tag, std::uint32_t offset, void* buffer,
                              std::uint32_t size) const {
    if (!trueType) return GDI_ERROR;
    const FT_ULong name = __builtin_bswap32(tag);
    const std::lock_guard lock(mutex_);
    FT_ULong whole = 0;
    if (!succeeded(FT_Load_Sfnt_Table(face_, name, 0, nullptr, &whole)) || offset > whole)
        return GDI_ERROR;
    const FT_ULong rest = whole - offset;
    if (!buffer) return static_cast<std::uint32_t>(rest);
    FT_ULong wanted = std::min<FT_ULong>(size, rest);
    if (wanted == 0) return 0;  // FreeType would take it for a question about the size
    if (!succeeded(FT_Load_Sfnt_Table(face_, name, offset, static_cast<FT_Byte*>(buffer), &wanted)))
        return GDI_ERROR;
    return static_cast<std::uint32_t>(wanted);
}

std::span<const std::uint8_t> FontFace::mappedTable(std::uint32_t tag) const {
    return trueType ? tableInFile(__builtin_bswap32(tag)) : std::span<const std::uint8_t>();
}

// By the directory of the face, which is one of several in a collection.
std::span<const std::uint8_t> FontFace::tableInFile(std::uint32_t tag) const {
    const std::span<const std::uint8_t> bytes = file_.bytes;
    const auto number = [&](std::size_t at) {
        std::uint32_t value = 0;
        if (at + sizeof value <= bytes.size()) std::memcpy(&value, &bytes[at], sizeof value);
        return __builtin_bswap32(value);
    };
    constexpr std::size_t kHead = 12, kEntry = 16;
    const bool isCollection = number(0) == HB_TAG('t', 't', 'c', 'f');
    const std::size_t face = static_cast<unsigned>(index) & 0xFFFF;
    const std::size_t directory = isCollection ? number(kHead + face * 4) : 0;
    const std::size_t count = number(directory + 4) >> 16;
    for (std::size_t i = 0; i < count; ++i) {
        const std::size_t entry = directory + kHead + i * kEntry;
        if (number(entry) != tag) continue;
        const std::size_t start = std::min<std::size_t>(number(entry + 8), bytes.size());
        return bytes.subspan(start,
                             std::min<std::size_t>(number(entry + 12), bytes.size() - start));
    }
    return {};
}

}  // namespace platform::inline oxlayer
