/*
 * Writes a new TrueType file that holds only the chosen glyphs and the parts they are composed of.
 * buildSubset() walks a GlyphList that can grow during the walk, and collects outlines, their
 * offsets and the widths. It then adjusts copies of the face's other tables to the new glyph count
 * and format. fontFile() lays everything out behind a directory and sets the checksum last, when
 * all other bytes are final.
 */
#include "platform/pdf/ttf_subset.h"

#include <algorithm>
#include <bit>
#include <unordered_map>
#include <utility>
#include <vector>

namespace platform::inline oxlayer {
namespace {

void put32(std::string& out, std::size_t value) {
    put16(out, value >> 16);
    put16(out, value);
}
// Overwrites bytes that are already there, so the string must reach at least to `at + 1`.
void set16(std::string& out, std::size_t at, std::size_t value) {
    out[at] = static_cast<char>(value >> 8);
    out[at + 1] = static_cast<char>(value);
}
void set32(std::string& out, std::size_t at, std::size_t value) {
    set16(out, at, value >> 16);
    set16(out, at + 2, value);
}

std::string text(std::span<const std::uint8_t> bytes) {
    return {bytes.begin(), bytes.end()};
}

BigEndian tableOf(const std::string& bytes) {
    return std::span(reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size());
}

// The glyphs of the new font in their order, growing by the parts of composite ones.
class GlyphList {
  public:
    // A glyph listed twice gets two places but keeps its first number for use as a part: {36, 36}
    // fills places 1 and 2, and composites refer to 1. An entry of -1 never matches a part, since
    // part numbers are unsigned.
    explicit GlyphList(std::span<const int> characters) {
        sources_.push_back(-1);  // glyph 0 has no outline
        for (const int glyph : characters) {
            numbers_.try_emplace(glyph, sources_.size());
            sources_.push_back(glyph);
        }
    }

    std::size_t size() const { return sources_.size(); }
    int source(std::size_t number) const { return sources_[number]; }

    // The glyph's outline with its parts renumbered; parts that are new join the list.
    std::string outline(const TrueTypeFace& face, std::size_t number, bool isBold) {
        std::string bytes = face.outline(sources_[number], isBold);
        const BigEndian source = tableOf(bytes);
        // Only a negative number of contours marks a composite glyph; simple and empty ones need
        // no change.
        if (source.s16(0) >= 0) return bytes;

        constexpr int kWords = 0x1, kScale = 0x8, kMore = 0x20, kTwoScales = 0x40, kMatrix = 0x80;
        int flags = kMore;
        // The parts follow the 10 bytes of the glyph's header. The size check ends the walk in a
        // cut outline whose flags still promise more.
        for (std::size_t at = 10; (flags & kMore) && at + 4 <= bytes.size();) {
            flags = source.u16(at);
            const int part = source.u16(at + 2);
            // A new part takes the next free number and is appended, so the loop in buildSubset()
            // reaches it later and renumbers its own parts in turn. As a known glyph is not added
            // again, glyphs that refer to each other cannot make this endless.
            const auto [entry, isNew] = numbers_.try_emplace(part, sources_.size());
            if (isNew) sources_.push_back(part);
            set16(bytes, at + 2, entry->second);
            // The length of a record depends on its flags. With 0x29 (words, one scale, more to
            // come) it is 4 + 4 + 2 = 10 bytes.
            at += 4 + (flags & kWords ? 4 : 2);
            at += flags & kScale ? 2 : flags & kTwoScales ? 4 : flags & kMatrix ? 8 : 0;
        }
        return bytes;
    }

  private:
    std::vector<int> sources_;
    std::unordered_map<int, std::size_t> numbers_;
};

// Codes from kFirstSubsetCode on, each a segment of its own.
std::string characterMap(const TrueTypeFace& face, std::size_t characters) {
    // The extra segment is the closing one for code 0xFFFF, which the format demands.
    const std::size_t segments = characters + 1;
    // Values for a binary search over the segments: 6 segments give a power of 2, a range of 8 and
    // a rest of 12 - 8 = 4.
    const auto power = static_cast<std::size_t>(std::bit_width(segments) - 1);
    const std::size_t range = std::size_t{2} << power;

    std::string out;
    put16(out, 0);
    put16(out, 1);
    put16(out, 3);
    put16(out, face.symbolic ? 0 : 1);
    put32(out, 12);
    // The length counts 14 bytes of header, 2 of padding and four arrays of 2 bytes for each
    // segment: 64 for 6 segments.
    for (const std::size_t value : {std::size_t{4}, 16 + segments * 8, std::size_t{0}, segments * 2,
                                    range, power, segments * 2 - range})
        put16(out, value);
    const auto putCodes = [&] {
        for (std::size_t i = 0; i < characters; ++i) put16(out, kFirstSubsetCode + i);
        put16(out, 0xFFFF);
    };
    // End codes come first, then the padding, then start codes. Both lists are equal because a
    // segment covers a single code.
    putCodes();
    put16(out, 0);
    putCodes();
    // The glyph is code plus delta, modulo 0x10000: 0x28 + 0xFFD9 gives 1, and 0x2A gives 3.
    for (std::size_t i = 0; i < characters; ++i) put16(out, 0x10000 - kFirstSubsetCode + 1);
    put16(out, 1);  // the last segment leads to glyph 0
    // Range offsets of zero tell readers to use the deltas.
    out.append(segments * 2, '\0');
    return out;
}

// The offset table, the directory and the tables behind it.
std::string fontFile(std::vector<std::pair<std::uint32_t, std::string>> tables) {
    // A face may lack its optional tables; outlines must be there, even if no glyph has any.
    std::erase_if(tables, [](const auto& table) {
        return table.second.empty() && table.first != fontTag("glyf");
    });
    // Counted after the empty tables are gone, since the directory must match what follows. For 12
    // tables the power is 3, the range 128 and the rest 64.
    const std::size_t count = tables.size();
    const auto power = static_cast<std::size_t>(std::bit_width(count) - 1);
    const std::size_t range = std::size_t{16} << power;

    std::string out;
    put32(out, 0x00010000);
    put16(out, count);
    put16(out, range);
    put16(out, power);
    put16(out, count * 16 - range);
    std::size_t offset = 12 + count * 16;
    for (const auto& [tag, bytes] : tables) {
        put32(out, tag);
        put32(out, tableChecksum(bytes));
        put32(out, offset);
        put32(out, bytes.size());
        // The directory holds the true length, but the next table starts at a multiple of four: 54
        // bytes of "head" take up 56. The loop below pads in the same way, and the two must agree.
        offset += (bytes.size() + 3) / 4 * 4;
    }
    std::size_t head = 0;
    for (const auto& [tag, bytes] : tables) {
        if (tag == fontTag("head")) head = out.size();
        out.append(bytes).resize((out.size() + 3) / 4 * 4);
    }
    // The field was zero when the sum was taken, so filling in the difference makes the whole file
    // add up to 0xB1B0AFBA. The addition works out because tables start at multiples of four.
    set32(out, head + 8, 0xB1B0AFBA - tableChecksum(out));
    return out;
}

}  // namespace

// Adds big-endian words of 32 bits and lets the sum wrap. A short end counts as if padded with
// zeros: 01 02 03 04 05 gives 0x06020304.
std::uint32_t tableChecksum(std::string_view table) {
    std::uint32_t sum = 0;
    for (std::size_t i = 0; i < table.size(); ++i)
        sum += std::uint32_t{static_cast<std::uint8_t>(table[i])} << (3 - i % 4) * 8;
    return sum;
}

// The face must have passed hasProgram(), which vouches for the table sizes used here.
std::string buildSubset(const TrueTypeFace& face, std::span<const int> characters, bool hasCodes,
                        bool isBold) {
    GlyphList glyphs(characters);
    std::string outlines;
    std::string metrics;
    std::vector<std::size_t> offsets{0};
    // Others have no instructions.
    const bool isTrueType = !isBold && !face.isDrawn && !face.table(fontTag("glyf")).empty();
    const auto instructions = [&](const char(&table)[5]) {
        return isTrueType ? text(face.table(fontTag(table))) : std::string();
    };
    std::size_t mostContours = 0, mostPoints = 0;
    // The size is asked for anew each time, because outline() may append parts. Those get outlines
    // and widths as well, but no codes.
    for (std::size_t i = 0; i < glyphs.size(); ++i) {
        // An entry of -1 has no outline but takes the advance of glyph 0.
        const GlyphMetrics pair = face.metrics(std::max(glyphs.source(i), 0));
        const std::string bytes = glyphs.outline(face, i, isBold);
        put16(metrics, pair.advance);
        // Readers move an outline that begins elsewhere.
        put16(metrics, isTrueType ? pair.bearing : tableOf(bytes).u16(2));
        if (!isTrueType && !bytes.empty()) {
            const std::size_t contours = tableOf(bytes).u16(0);
            mostContours = std::max(mostContours, contours);
            // The last contour's entry holds the index of the last point, so one more is the
            // number of points. With 2 contours it lies at byte 12.
            mostPoints =
                std::max(mostPoints, tableOf(bytes).u16(8 + contours * 2) + std::size_t{1});
        }
        // The append happens before the new size is worked out, so the padding counts the added
        // bytes. Even offsets are also what the short form of "loca" needs.
        outlines.append(bytes).resize((outlines.size() + 3) / 4 * 4);
        offsets.push_back(outlines.size());
    }

    std::string head = text(face.table(fontTag("head")).first(54));
    // The short form stores half the offset in 16 bits and so ends at 131070 bytes.
    const bool longOffsets =
        BigEndian(face.table(fontTag("head"))).u16(50) != 0 || outlines.size() / 2 > 0xFFFF;
    // fontFile() sums the file with this field at zero before it fills it in.
    set32(head, 8, 0);
    set16(head, 50, longOffsets);
    std::string loca;
    for (const std::size_t offset : offsets)
        longOffsets ? put32(loca, offset) : put16(loca, offset / 2);

    std::string maxp = text(face.table(fontTag("maxp")));
    if (!isTrueType) {
        // Converted outlines get a fresh version 1.0 table with their own maxima. The resize below
        // fills the remaining limits with zeros, as there are no instructions.
        maxp = {0, 1, 0, 0, 0, 0};
        for (const std::size_t most :
             {mostPoints, mostContours, std::size_t{0}, std::size_t{0}, std::size_t{1}})
            put16(maxp, most);
    }
    maxp.resize(32);
    set16(maxp, 4, glyphs.size());
    std::string hhea = text(face.table(fontTag("hhea")).first(36));
    // The loop above wrote advance and bearing for every glyph, so all records are full ones.
    set16(hhea, 34, glyphs.size());
    // Without the list of glyph names, which counts all glyphs of the face.
    std::string post = text(face.table(fontTag("post")));
    post.resize(std::min<std::size_t>(post.size(), 32));
    // Version 3 of this table is the bare header of 32 bytes and says that there are no glyph
    // names.
    if (post.size() == 32) set32(post, 0, 0x00030000);

    return fontFile({{fontTag("maxp"), std::move(maxp)},
                     {fontTag("head"), std::move(head)},
                     {fontTag("cvt "), instructions("cvt ")},
                     {fontTag("fpgm"), instructions("fpgm")},
                     {fontTag("hhea"), std::move(hhea)},
                     {fontTag("post"), std::move(post)},
                     {fontTag("prep"), instructions("prep")},
                     {fontTag("hmtx"), std::move(metrics)},
                     {fontTag("loca"), std::move(loca)},
                     {fontTag("cmap"), hasCodes ? characterMap(face, characters.size()) : ""},
                     {fontTag("glyf"), std::move(outlines)},
                     {fontTag("name"), text(face.table(fontTag("name")))}});
}

}  // namespace platform::inline oxlayer
