/*
 * Finds the glyphs of characters in a font's "cmap" table. ofFace picks one map, the constructor
 * learns its format and number of runs, and read goes through the runs that touch the wanted
 * range, while endOf and run hide how the two formats store them. The search needs runs sorted by
 * their last character.
 */
#include "platform/font_tables.h"

#include <ranges>
#include <utility>

namespace platform::inline oxlayer {

namespace {

// Format 4: four lists, of which the second stands behind a number without a meaning.
constexpr std::size_t kEnds = 14;
// Format 12: groups of first and last character and first glyph.
constexpr std::size_t kGroups = 16, kGroup = 12;

}  // namespace

CharacterMap::CharacterMap(BigEndian map) : map_(map), grouped_(map.u16(0) == 12) {
    // The count comes from the file; the table's size caps it, which bounds the loop in read.
    if (grouped_)
        runs_ = std::min<std::size_t>(map.u32(12), map.size() / kGroup);
    else if (map.u16(0) == 4)
        runs_ = map.u16(6) / 2;
}

CharacterMap CharacterMap::ofFace(BigEndian cmap) {
    constexpr std::pair<int, int> kPlatforms[] = {{3, 10}, {0, 6}, {0, 4}, {3, 1},
                                                  {0, 3},  {0, 2}, {0, 1}, {0, 0}};
    // Preference is the outer loop, so the order of different encodings in the table does not
    // matter.
    for (const auto& [platformId, encoding] : kPlatforms)
        for (std::size_t i = 0; i < cmap.u16(2); ++i)
            if (const BigEndian record = cmap.from(4 + i * 8);
                record.u16(0) == platformId && record.u16(2) == encoding)
                return CharacterMap(cmap.from(record.u32(4)));
    return {};
}

std::uint32_t CharacterMap::endOf(std::size_t run) const {
    return grouped_ ? map_.u32(kGroups + run * kGroup + 4) : map_.u16(kEnds + run * 2);
}

CharacterMap::Run CharacterMap::run(std::size_t number) const {
    if (grouped_) {
        const BigEndian group = map_.from(kGroups + number * kGroup);
        // Wraps around: with first character 32 and first glyph 3 the delta is -29 modulo 2^32,
        // and character 33 gets glyph 4.
        return {.first = group.u32(0), .glyphs = 0, .delta = group.u32(8) - group.u32(0)};
    }
    const std::size_t size = runs_ * 2;  // of each list
    // With 3 runs the starts stand at 22, the deltas at 28, the offsets at 34. Run 1 has its
    // offset at 36; a 4 there puts its glyphs at 40.
    const std::size_t starts = kEnds + size + 2, deltas = starts + size, offsets = deltas + size;
    const std::size_t at = number * 2;
    const std::uint16_t offset = map_.u16(offsets + at);  // counted from where it stands
    return {.first = map_.u16(starts + at),
            .glyphs = offset ? offsets + at + offset : 0,
            .delta = map_.u16(deltas + at)};
}

void CharacterMap::read(char32_t first, std::span<std::uint16_t> glyphs) const {
    std::ranges::fill(glyphs, 0);
    const std::uint32_t end = first + static_cast<std::uint32_t>(glyphs.size());
    const auto all = std::views::iota(std::size_t{0}, runs_);
    const auto begin = std::ranges::lower_bound(all, std::uint32_t{first}, {},
                                                [this](std::size_t i) { return endOf(i); });
    for (std::size_t i = static_cast<std::size_t>(begin - all.begin()); i < runs_; ++i) {
        const Run found = run(i);
        if (found.first >= end) return;
        const std::uint32_t last = std::min(endOf(i), end - 1);
        for (std::uint32_t c = std::max<std::uint32_t>(found.first, first); c <= last; ++c) {
            std::uint32_t glyph = c;
            if (found.glyphs) glyph = map_.u16(found.glyphs + (c - found.first) * 2);
            // A listed 0 means no glyph, so the delta must not be added.
            if (found.glyphs && glyph == 0) continue;
            glyph += found.delta;
            // Format 4 counts modulo 65536: 0x41 with delta 0xFFE2 gives 0x23. A format 12 glyph
            // beyond 16 bits stays 0.
            if (!grouped_ || glyph <= 0xFFFF) glyphs[c - first] = static_cast<std::uint16_t>(glyph);
        }
    }
}

}  // namespace platform::inline oxlayer
