// User-defined characters: fonts do not carry them, so they come from a file of pictures that the
// designer writes, or else from the system's font of user characters.
#pragma once

#include <bitset>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/output/document_parts.h"
#include "platform/file_state.h"
#include "platform/types.h"

namespace ox {

struct OutputContext;

constexpr std::int32_t kGlyphSide = 100;
// Ink, in rows from the top.
using GlyphInk = std::bitset<kGlyphSide * kGlyphSide>;

// The file, little-endian: int16 format, glyph count and side (always 100); the int16 codes, lead
// byte
// * 256 + trail byte; then the glyphs, one bit a pixel in rows padded to four bytes, 0 for ink.
class ExternalCharFile {
  public:
    // A file that is not of this form, too short for its count, or closed to this user holds no
    // glyph. Throws where it cannot be read for a moment.
    explicit ExternalCharFile(const std::string& path);

    bool isOf(const std::string& path) const;  // and not written again since
    std::optional<GlyphInk> glyph(std::uint16_t code) const;

  private:
    std::string path_;
    platform::FileState state_;
    std::vector<std::uint8_t> bytes_;
    std::size_t count_ = 0;
};

// From the job's external-character file.
std::optional<GlyphInk> findExternalGlyph(OutputContext&, char16_t unit);
// As the system draws it; nothing when it has no such character.
std::optional<GlyphInk> renderSystemExternalChar(OutputContext&, char16_t unit);

// Characters as a report document carries them. Nothing, or false, for a damaged picture.
std::optional<GlyphInk> glyphOf(const RecordedChar&);
bool drawRecordedChar(OutputContext&, const RecordedChar&, platform::POINT origin);

// Draws a glyph over the page, its paper transparent, into a box of this size about a centre,
// turned counter-clockwise.
void drawGlyphImage(OutputContext&, const GlyphInk&, platform::COLORREF colour,
                    platform::POINT centre, platform::SIZE size, std::int32_t degrees);

}  // namespace ox
