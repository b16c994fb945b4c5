// The parts of a text that records and callers separate by one delimiter, such as the TAB-separated
// parameters of a grid. Split once, then read by number.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace ox {

// As C reads a number: blanks, a sign, digits; 0 when there is none. Values out of range stop at
// the limits.
std::int32_t toNumber(std::string_view text);

class TokenList {
  public:
    // delimiter: below 0x40, where code page 932 has no second bytes of characters.
    explicit TokenList(std::string text, char delimiter = '\t');

    std::size_t size() const { return ends_.size(); }
    std::string_view operator[](std::int64_t n) const;  // empty for a token that is not there
    std::int32_t number(std::int64_t n) const { return toNumber((*this)[n]); }

  private:
    std::size_t begin(std::int64_t n) const { return n == 0 ? 0 : ends_[n - 1] + 1; }

    std::string text_;
    std::vector<std::size_t> ends_;  // position behind each token
};

}  // namespace ox
