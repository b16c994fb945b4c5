#include "platform/font_tables.h"

#include <ranges>

namespace platform::inline oxlayer {

namespace {

// Format 4: four lists, of which the second stands behind a number without a meaning.
constexpr std::size_t kEnds = 14;
// Format 12: groups of first and last character and first glyph.
constexpr std::size_t kGroups = 16, kGroup = 12;

}  // namespace

CharacterMap::CharacterMap(BigEndian map) : map_(map), grouped_(map.u16(0) == 12) {
    if (grouped_)
        entries_ = std::min<std::size_t>(map.u32(12), map.size() / kGroup);
    else if (map.u16(0) == 4)
        entries_ = map.u16(6) / 2;
}

std::uint32_t CharacterMap::endOf(std::size_t entry) const {
    return grouped_ ? map_.u32(kGroups + entry * kGroup + 4) : map_.u16(kEnds + entry * 2);
}

std::uint16_t CharacterMap::glyphIn(std::size_t entry, char32_t character) const {
    if (grouped_) {
        const BigEndian group = map_.from(kGroups + entry * kGroup);
        const std::uint32_t glyph = group.u32(8) + character - group.u32(0);
        return character < group.u32(0) || glyph > 0xFFFF ? 0 : static_cast<std::uint16_t>(glyph);
    }
    const std::size_t size = entries_ * 2;  // of each list
    const std::size_t starts = kEnds + size + 2, deltas = starts + size, offsets = deltas + size;
    const std::size_t at = entry * 2;
    const std::uint16_t start = map_.u16(starts + at);
    if (character < start) return 0;
    const std::uint16_t offset = map_.u16(offsets + at);
    std::uint32_t glyph = character;
    if (offset > 0) {  // counted from where it stands
        glyph = map_.u16(offsets + at + offset + (character - start) * 2);
        if (glyph == 0) return 0;
    }
    return static_cast<std::uint16_t>(glyph + map_.u16(deltas + at));
}

void CharacterMap::read(char32_t first, std::span<std::uint16_t> glyphs) const {
    const auto all = std::views::iota(std::size_t{0}, entries_);
    std::size_t entry = static_cast<std::size_t>(
        std::ranges::lower_bound(all, std::uint32_t{first}, {},
                                 [this](std::size_t i) { return endOf(i); }) -
        all.begin());
    for (std::uint16_t& glyph : glyphs) {
        while (entry < entries_ && endOf(entry) < first) ++entry;
        glyph = entry < entries_ ? glyphIn(entry, first) : 0;
        ++first;
    }
}

}  // namespace platform::inline oxlayer
