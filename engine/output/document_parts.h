// What a job that plays a report document takes from the document in place of this machine: forms,
// pictures and user-defined characters. Names mean nothing on disk then.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string_view>

#include "engine/form/form_source.h"
#include "engine/output/text_state.h"

namespace ox {

class FormModel;

// A user-defined character as its writer's machine drew it: a bitmap file of 24 bits.
struct RecordedChar {
    std::span<const std::uint8_t> bitmap;
    // A glyph of 100 x 100 in any colour, to be drawn over the character's cell; else the ink alone
    // in the text's colour, at 1440 dots per inch, turned as the text is.
    bool isGlyph = false;
    std::int32_t offsetX = 0;  // 0.01 mm from the ink's corner to where the text is written
    std::int32_t offsetY = 0;
};

class DocumentParts {
  public:
    virtual ~DocumentParts() = default;
    // By the number that a recorded call gives, in decimal; null when there is none.
    virtual std::unique_ptr<FormSource> form(std::string_view number) const = 0;
    virtual std::optional<std::span<const std::uint8_t>> picture(std::string_view name) const = 0;
    // The form is the one in use, for characters that name its fonts.
    virtual std::optional<RecordedChar> externalChar(const FormModel& form, const TextFont& font,
                                                     platform::COLORREF colour,
                                                     char16_t unit) const = 0;
};

}  // namespace ox
