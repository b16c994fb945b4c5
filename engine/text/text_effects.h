// Effects on texts. Each character of a text is an object of its own: its shadow starts at its own
// foot and grows with it.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "engine/form/records.h"
#include "engine/output/text_state.h"
#include "engine/paint/effect.h"
#include "engine/text/text_bevel.h"

namespace ox {

struct EffectGlyph {
    std::u16string_view text;
    double x = 0;  // where it is written, in device pixels
    double y = 0;
    platform::RECT extent;   // around its ink at any angle, without the outline
    std::int32_t angle = 0;  // degrees
};

// Characters that are filled with a pattern or have an outline are drawn as paths.
constexpr bool drawsAsPaths(const Text2Record& record, const TextFont& font) {
    return record.fpat != 1 || (font.trueType && record.outline == 1);
}

// Characters in their text's font and colours. A pattern or gradient fills the text's frame (device
// pixels) and shows through them.
class GlyphObject : public EffectObject {
  public:
    GlyphObject(const Text2Record& record, const TextFont& font,
                std::span<const EffectGlyph> glyphs, const platform::RECT& frame)
        : record_(record), font_(font), glyphs_(glyphs), frame_(frame) {}

    platform::RECT extent(const OutputContext&) const override;
    void draw(OutputContext&, const EffectView&, EffectInk) const override;
    std::string look(const OutputContext&) const override;
    EffectView view(const OutputContext& context, const platform::RECT& page) const override {
        return fineView(context, page);
    }

  private:
    void writeGlyphs(OutputContext&, const EffectView&) const;
    platform::RECT fillBox(const EffectView&) const;

    const Text2Record& record_;
    const TextFont& font_;
    std::span<const EffectGlyph> glyphs_;
    platform::RECT frame_;
};

bool needsTextEffects(const OutputContext&, const Text2Record&);
// Draws the shadows, then the fade-outs or soft edges, then the bevelled characters, and on a
// PDF those with a fill that the writer does not know. True when the characters themselves are on
// the page with that.
bool drawTextEffects(OutputContext&, const Text2Record&, const TextFont&,
                     std::span<const EffectGlyph>);

StrokeWidth measureStrokeWidth(OutputContext&, const TextFont&);

}  // namespace ox
