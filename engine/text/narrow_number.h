// Numbers that are too long for their frame. Without some of its digits a number would be another
// one, so it neither breaks into lines nor is cut: it is written narrower.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/output/text_state.h"
#include "engine/text/line_layout.h"

namespace ox {

struct OutputContext;

// Whether a text is one number with at most blanks, a currency sign and a usual unit around it.
bool isOneNumber(std::u16string_view text);

// A font in which the characters of a number are as long as their line, until the end of its scope.
class NarrowNumber {
  public:
    // First the blanks around the number give way, which come from its mask.
    NarrowNumber(OutputContext&, std::u16string_view text, std::vector<TextChar>& chars,
                 const LineRules&, std::int64_t extent);
    ~NarrowNumber();
    NarrowNumber(const NarrowNumber&) = delete;
    NarrowNumber& operator=(const NarrowNumber&) = delete;

    TextLine line() const { return line_; }

  private:
    OutputContext& context_;
    TextFont font_;  // as it was before
    TextLine line_;
};

}  // namespace ox
