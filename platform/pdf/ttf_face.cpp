/*
 * Turns the raw tables of a font into the numbers, names, widths and outlines that embedding it
 * needs. The constructor reads all plain values once, and the const methods look up characters and
 * glyphs in the same tables later. Characters go through the character map, or through HarfBuzz
 * where that map is empty. Outlines come from the drawing code, from HarfBuzz or straight from
 * "glyf". After construction only the HarfBuzz font is still to be made, once and on first use,
 * which lets threads share a face.
 */
#include "platform/pdf/ttf_face.h"

#include <hb-ot.h>

#include <algorithm>
#include <memory>
#include <mutex>
#include <new>
#include <utility>

#include "platform/codepage.h"
#include "platform/draw/canvas.h"
#include "platform/draw/glyph_font.h"
#include "platform/font/font_face.h"
#include "platform/fork_safe.h"
#include "platform/free_memory.h"
#include "platform/pdf/quadratic_outline.h"

namespace platform::inline oxlayer {

namespace {

// Looks for an encoding record of platform 3, encoding 0, which marks a symbol font; the records
// take 8 bytes each from byte 4 on. A face without any "cmap" counts as symbolic too.
bool isSymbolic(const BigEndian& cmap) {
    for (std::size_t i = 0; i < cmap.u16(2); ++i) {
        const BigEndian map = cmap.from(4 + i * 8);
        if (map.u16(0) == 3 && map.u16(2) == 0) return true;
    }
    return cmap.size() == 0;
}

}  // namespace

TrueTypeFace::Tables TrueTypeFace::readTables(const FontFace& font) {
    Tables tables;
    // A table that is absent or empty gets no entry, so table() answers with an empty span for it.
    for (const std::uint32_t tag :
         {fontTag("head"), fontTag("OS/2"), fontTag("post"), fontTag("name"), fontTag("cmap"),
          fontTag("maxp"), fontTag("hhea"), fontTag("hmtx"), fontTag("loca"), fontTag("glyf"),
          fontTag("CFF "), fontTag("cvt "), fontTag("fpgm"), fontTag("prep")})
        if (const auto bytes = font.table(tag); !bytes.empty()) tables[tag] = bytes;
    return tables;
}

// The order of the steps matters: capHeight may fall back on unitsPerEm, embeddedName on the
// result of readName(), and the character map is read only once `symbolic` is known.
TrueTypeFace::TrueTypeFace(Tables faceTables, const FontFace* installed)
    : isDrawn(installed && installed->variable), tables_(std::move(faceTables)), font_(installed) {
    const BigEndian head = table(fontTag("head"));
    unitsPerEm = head.u16(18);
    xMin = head.s16(36);
    yMin = head.s16(38);
    xMax = head.s16(40);
    yMax = head.s16(42);
    bold = head.u16(44) & 1;
    italic = head.u16(44) & 2;
    longOffsets_ = head.u16(50) != 0;

    const BigEndian os2 = table(fontTag("OS/2"));
    weight = os2.u16(4);
    // The first two numbers of the face's classification: a text face, and the kind of its serifs.
    const int serifs = os2.u16(32) & 0xFF;
    // The high byte must be 2 and the low byte 2 to 10: 0x0203 counts as a face with serifs,
    // 0x020B does not.
    serif = os2.u16(32) >> 8 == 2 && serifs >= 2 && serifs <= 10;
    ascender = os2.s16(68);
    descender = os2.s16(70);
    // Tables before version 2 have no capital height, so seven tenths of the em stand in: 1433 for
    // an em of 2048. Without the table the height stays 0.
    if (os2.size() > 0) capHeight = os2.u16(0) >= 2 ? os2.s16(88) : unitsPerEm * 7 / 10;

    const BigEndian post = table(fontTag("post"));
    // A fixed-point number; the fraction of a negative one counts upwards.
    italicAngle = static_cast<std::int32_t>(post.u32(4)) / 65536;
    fixedPitch = post.u32(12) != 0;

    glyphs_ = BigEndian(table(fontTag("maxp"))).u16(4);
    // A full record takes 4 bytes, so the count is held to what "hmtx" really has: 1000 announced
    // in a table of 400 bytes become 100. metrics() relies on this to find the last full record.
    fullMetrics_ = std::min<int>(BigEndian(table(fontTag("hhea"))).u16(34),
                                 static_cast<int>(table(fontTag("hmtx")).size() / 4));
    readName();
    embeddedName = isDrawn && !font_->weightName.empty() ? font_->weightName : postScriptName;
    symbolic = isSymbolic(table(fontTag("cmap")));
    // The shaper reads the rare formats, and it is not loaded for the others.
    if (!symbolic) characterMap_ = CharacterMap::ofFace(table(fontTag("cmap")));
}

// Makes the HarfBuzz font on the first call. The callback gets `this` as its reader and hands out
// the table bytes without copying them, so neither the face nor those bytes may move or go away
// while the font lives.
hb_font_t* TrueTypeFace::shaper() const {
    shaperOnce_([this] {
        const auto readTable = [](hb_face_t*, hb_tag_t tag, void* reader) {
            const auto bytes = static_cast<const TrueTypeFace*>(reader)->table(tag);
            return hb_blob_create(reinterpret_cast<const char*>(bytes.data()),
                                  static_cast<unsigned>(bytes.size()), HB_MEMORY_MODE_READONLY,
                                  nullptr, nullptr);
        };
        hb_face_t* face =
            hb_face_create_for_tables(readTable, const_cast<TrueTypeFace*>(this), nullptr);
        // The font holds its own reference to the HarfBuzz face, so ours can be dropped at once.
        // The shared pointer already owns the font when the check below throws.
        const std::shared_ptr<hb_font_t> made(hb_font_create(face), hb_font_destroy);
        hb_face_destroy(face);
        // Without memory there is a face without letters, which would stay.
        if (face == hb_face_get_empty() || made.get() == hb_font_get_empty())
            throw std::bad_alloc();
        // An immutable HarfBuzz font can be used by several threads at the same time.
        shaper_ = made;
        hb_font_make_immutable(shaper_.get());
    });
    return shaper_.get();
}

// The lock is held while a face is built, so two threads that ask for the same font get the same
// object. Null is a key like the others and leads to a face without tables. If building throws,
// the entry stays null and the next call tries again.
std::shared_ptr<const TrueTypeFace> TrueTypeFace::shared(const FontFace* font) {
    struct Known {
        ForkSafe<std::mutex> mutex;
        std::map<const FontFace*, std::shared_ptr<const TrueTypeFace>> faces;
    };
    auto& [mutex, faces] = madeOnce([] { return Known(); });
    const std::lock_guard lock(mutex);
    auto& face = faces[font];
    if (!face) face = std::make_shared<TrueTypeFace>(font ? readTables(*font) : Tables(), font);
    return face;
}

std::span<const std::uint8_t> TrueTypeFace::table(std::uint32_t tag) const {
    const auto found = tables_.find(tag);
    return found == tables_.end() ? std::span<const std::uint8_t>() : found->second;
}

// Takes the first record with name number 6, the PostScript name, and stops there. Without such a
// record the name stays empty.
void TrueTypeFace::readName() {
    constexpr std::size_t kLongest = 128;
    const std::span<const std::uint8_t> bytes = table(fontTag("name"));
    const BigEndian name = bytes;
    for (std::size_t i = 0; i < name.u16(2); ++i) {
        const BigEndian record = name.from(6 + i * 12);
        if (record.u16(6) != 6) continue;

        // Offset and length come from the file, so both are cut to the table; otherwise subspan()
        // would reach past its end. A name of 300 bytes is also cut to 128.
        const std::size_t start = std::min<std::size_t>(name.u16(4) + record.u16(10), bytes.size());
        const std::size_t length =
            std::min({std::size_t{record.u16(8)}, kLongest, bytes.size() - start});
        const auto text = bytes.subspan(start, length);
        const int platformId = record.u16(0);
        // These platforms store big-endian UTF-16, the others single bytes. An odd byte at the end
        // is dropped by the loop.
        if (platformId == 0 || platformId == 3 || (platformId == 2 && record.u16(2) == 1)) {
            std::u16string units;
            for (std::size_t at = 0; at + 1 < length; at += 2)
                units.push_back(static_cast<char16_t>(BigEndian(text).u16(at)));
            postScriptName = cp932FromUtf16(units);
        } else {
            postScriptName.assign(text.begin(), text.end());
        }
        return;
    }
}

// The backslash's glyph is also the answer when the face has neither yen sign, as both lookups
// then give -1.
int TrueTypeFace::glyphOf(char32_t character) const {
    // As on a device: some Japanese faces have the half-width yen sign at the backslash only.
    constexpr char32_t kYen = 0xA5, kWideYen = 0xFFE5;
    const int glyph = mappedGlyph(character);
    return character == kYen && glyph == mappedGlyph(kWideYen) ? mappedGlyph(U'\\') : glyph;
}

// A character map may name glyphs that the face does not have, so numbers from glyphs_ on count as
// missing, just like 0.
int TrueTypeFace::mappedGlyph(char32_t character) const {
    std::uint32_t glyph = 0;
    if (characterMap_.empty())
        hb_font_get_nominal_glyph(shaper(), character, &glyph);
    else
        glyph = characterMap_.glyph(character);
    // Glyph 0 is the box that stands for what the face lacks.
    return glyph > 0 && glyph < static_cast<std::uint32_t>(glyphs_) ? static_cast<int>(glyph) : -1;
}

GlyphMetrics TrueTypeFace::metrics(int glyph) const {
    // Without a full record there is no last advance to repeat, and `full - 1` below would wrap
    // around.
    if (glyph < 0 || fullMetrics_ == 0) return {};
    if (isDrawn)
        return {static_cast<std::uint16_t>(font_->advance(static_cast<std::uint32_t>(glyph))), 0};
    const BigEndian hmtx = table(fontTag("hmtx"));
    const auto index = static_cast<std::size_t>(glyph);
    const auto full = static_cast<std::size_t>(fullMetrics_);
    if (index < full) return {hmtx.u16(index * 4), hmtx.u16(index * 4 + 2)};
    // Glyphs behind the full records share the last advance and have only a bearing of their own.
    // With 3 full records, glyph 5 takes its advance from byte 8 and its bearing from byte 16.
    return {hmtx.u16((full - 1) * 4), hmtx.u16(full * 4 + (index - full) * 2)};
}

// font_ is dereferenced for drawn and for bold letters. isDrawn implies an installed font, but a
// caller that passes isBold has to make sure of one. Drawing at a size of one em makes the result
// come out in design units.
std::string TrueTypeFace::outline(int glyph, bool isBold) const {
    if (glyph < 0 || glyph >= glyphs_) return {};
    if (isDrawn || isBold) {
        const double em = unitsPerEm;
        Outline drawn;
        GlyphFont::get(*font_, {em, 0, 0, em}, isBold)
            ->addOutline(static_cast<std::uint32_t>(glyph), {0, 0}, drawn);
        return quadraticOutline(drawn);
    }
    if (table(fontTag("glyf")).empty()) {
        // The library draws nothing when it has no memory, and tells nobody.
        constexpr std::size_t kRoom = 1 << 20;
        return withFreeMemory(kRoom, [&] { return quadraticOutline(shaper(), glyph); });
    }
    const BigEndian loca = table(fontTag("loca"));
    const std::span<const std::uint8_t> glyf = table(fontTag("glyf"));
    const auto index = static_cast<std::size_t>(glyph);
    // Short offsets are stored halved, so 150 means byte 300. A glyph ends where the next one
    // starts; equal offsets are a glyph without ink, such as a space, and offsets that run
    // backwards or past the table are treated the same way.
    const std::size_t start = longOffsets_ ? loca.u32(index * 4) : loca.u16(index * 2) * 2u;
    const std::size_t end = longOffsets_ ? loca.u32(index * 4 + 4) : loca.u16(index * 2 + 2) * 2u;
    if (start >= end || end > glyf.size()) return {};
    return {glyf.begin() + static_cast<std::ptrdiff_t>(start),
            glyf.begin() + static_cast<std::ptrdiff_t>(end)};
}

// buildSubset() needs this to be true first: it takes the first 54 bytes of "head" and the first
// 36 of "hhea" without asking for their size.
bool TrueTypeFace::hasProgram() const {
    const bool drawn = !table(fontTag("glyf")).empty() && !table(fontTag("loca")).empty() &&
                       table(fontTag("maxp")).size() >= 32;
    return unitsPerEm > 0 && fullMetrics_ > 0 && table(fontTag("head")).size() >= 54 &&
           table(fontTag("hhea")).size() >= 36 && !table(fontTag("cmap")).empty() &&
           (isDrawn || drawn || !table(fontTag("CFF ")).empty());
}

}  // namespace platform::inline oxlayer
