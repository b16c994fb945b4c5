// Where the tokens of a graph's text stand that depend on its number of items and series.
#pragma once

#include <algorithm>
#include <cstdint>

#include "engine/job/token_list.h"

namespace ox {

class GraphText {
  public:
    explicit GraphText(const TokenList& tokens)
        : tokens_(tokens), base_(tokens[13] == "V7" ? 37 : 13), single_(tokens.number(1) == 6) {}

    bool isSingleValue() const { return single_; }  // one item of one series
    std::int64_t itemCountToken() const { return base_; }
    std::int64_t seriesCountToken() const { return base_ + 7 * storedItems() + 1; }
    std::int64_t queryToken() const {
        return single_ ? base_ + 8 : base_ + 7 * storedItems() + 2 * storedSeries() + 2;
    }
    std::int64_t itemCount() const { return single_ ? 1 : storedItems(); }
    std::int64_t seriesCount() const {
        return single_ ? 1 : std::max<std::int64_t>(storedSeries(), 1);
    }

  private:
    std::int64_t storedItems() const { return tokens_.number(base_); }
    std::int64_t storedSeries() const { return tokens_.number(seriesCountToken()); }

    const TokenList& tokens_;
    std::int64_t base_;
    bool single_;
};

}  // namespace ox
