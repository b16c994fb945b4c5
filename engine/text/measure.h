// Measuring of texts, the same on every output: in 1/23040 inch, with the job's measuring font.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "engine/text/text_chars.h"
#include "platform/font.h"

namespace ox {

struct OutputContext;
struct TextState;

// Selects a face in the PDF writer in the style of the current font. As PdfWriter::selectFont.
std::int32_t selectPdfFont(OutputContext&, const std::string& face);

class TextMeasure {
  public:
    explicit TextMeasure(const OutputContext&);

    platform::SIZE extent(std::u16string_view text) const;
    std::int32_t internalLeading() const;
    const platform::FontRuler& ruler() const { return font_; }

  private:
    platform::FontRuler font_;
    std::int32_t factor_;
};

// Notes what the font lacks of them.
void measureCharacters(TextState&, const TextMeasure&, std::u16string_view text,
                       std::span<TextChar> chars);

}  // namespace ox
