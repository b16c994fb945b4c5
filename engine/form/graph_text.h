// Where the tokens of a graph's text stand that depend on its number of series and categories.
#pragma once

#include <algorithm>
#include <cstdint>

#include "engine/form/token_list.h"

namespace ox {

class GraphText {
  public:
    explicit GraphText(const TokenList& tokens)
        : tokens_(tokens), base_(tokens[13] == "V7" ? 37 : 13), single_(tokens.number(1) == 6) {}

    bool isSingleValue() const { return single_; }  // one category of one series
    std::int64_t seriesCountToken() const { return base_; }
    std::int64_t categoryCountToken() const { return base_ + 7 * storedSeries() + 1; }
    std::int64_t queryToken() const {
        return single_ ? base_ + 8 : base_ + 7 * storedSeries() + 2 * storedCategories() + 2;
    }
    std::int64_t seriesCount() const { return single_ ? 1 : storedSeries(); }
    std::int64_t categoryCount() const {
        return single_ ? 1 : std::max<std::int64_t>(storedCategories(), 1);
    }

  private:
    std::int64_t storedSeries() const { return tokens_.number(base_); }
    std::int64_t storedCategories() const { return tokens_.number(categoryCountToken()); }

    const TokenList& tokens_;
    std::int64_t base_;
    bool single_;
};

}  // namespace ox
