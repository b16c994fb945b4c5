// The tables of font files, high bytes first. Those that are read come from outside: whatever
// points past a table's end reads as zero or as missing.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>

namespace platform::inline oxlayer {

class BigEndian {
  public:
    BigEndian() = default;
    BigEndian(std::span<const std::uint8_t> tableBytes) : bytes_(tableBytes) {}

    std::uint16_t u16(std::size_t at) const {
        return at + 2 <= bytes_.size()
                   ? static_cast<std::uint16_t>(bytes_[at] << 8 | bytes_[at + 1])
                   : 0;
    }
    std::int16_t s16(std::size_t at) const { return static_cast<std::int16_t>(u16(at)); }
    std::uint32_t u32(std::size_t at) const {
        return at + 4 <= bytes_.size() ? std::uint32_t{bytes_[at]} << 24 | bytes_[at + 1] << 16 |
                                             bytes_[at + 2] << 8 | bytes_[at + 3]
                                       : 0;
    }
    BigEndian from(std::size_t at) const { return bytes_.subspan(std::min(at, bytes_.size())); }
    std::size_t size() const { return bytes_.size(); }

  private:
    std::span<const std::uint8_t> bytes_;
};

// Appends a number to a table that is being written.
inline void put16(std::string& out, std::size_t value) {
    out.push_back(static_cast<char>(value >> 8));
    out.push_back(static_cast<char>(value));
}

// One of the maps in a "cmap" table, in one of the two usual formats.
class CharacterMap {
  public:
    CharacterMap() = default;  // empty
    // Empty when the map has another format.
    explicit CharacterMap(BigEndian map);
    // The map of the most characters in a "cmap" table, as everybody chooses it.
    static CharacterMap ofFace(BigEndian cmap);

    bool empty() const { return runs_ == 0; }
    // The glyphs of the characters from the first one on, 0 where there is none.
    void read(char32_t first, std::span<std::uint16_t> glyphs) const;
    std::uint32_t glyph(char32_t character) const {
        std::uint16_t found = 0;
        read(character, {&found, 1});
        return found;
    }

  private:
    // Characters whose glyphs are told together.
    struct Run {
        std::uint32_t first;
        std::size_t glyphs;  // where they are listed; 0: each follows the one before
        std::uint32_t delta;
    };
    std::uint32_t endOf(std::size_t run) const;
    Run run(std::size_t number) const;

    BigEndian map_;
    bool grouped_ = false;  // format 12, else 4
    std::size_t runs_ = 0;
};

}  // namespace platform::inline oxlayer
