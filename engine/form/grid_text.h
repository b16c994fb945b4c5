// The TAB-separated text of a grid: what is in it and where. Five tokens for each column stand
// between those of the grid, ten more and a last one for each column behind them.
#pragma once

#include <algorithm>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <utility>

#include "engine/form/token_list.h"

namespace ox {

enum class GridItem : std::int32_t {
    kFieldName,
    kColumnCount,
    kRowCount,
    kFrameLine,  // line kinds
    kRowLine,
    kColumnLine,
    kQuery,
    kOptions,   // 1 only filled rows, + 2 a frame in 3-D
    kVertical,  // 1: rows run across from the right
};

// The first five are in the text of every grid. The fonts of old grids, which have one for all
// columns, are those of the record.
enum class GridColumnItem : std::int32_t {
    kMask,
    kWidth,  // twips; the height of a vertical grid's column
    kAlign,
    kOffsetX,
    kOffsetY,
    kName,
    kFontNo,
    kFontSize,
    kWidthRatio,
    kItalic,
    kBold,
    kPlacement,
    kCharPitch,
    kLinePitch,
    kKeyword,
    kWrapReduction,
};

class GridText {
  public:
    explicit GridText(std::string text)
        : tokens_(std::move(text)), statedColumns_(std::max(number(GridItem::kColumnCount), 0)) {}
    // One to be filled, with all tokens.
    static GridText ofColumns(std::int32_t count) {
        const std::string number = std::to_string(count);
        const std::int64_t behind = kGridTokens - 1 + kColumnTokens * std::int64_t{count};
        return GridText('\t' + number + std::string(static_cast<std::size_t>(behind), '\t'));
    }

    // Those that there is text for; a damaged form may say more.
    std::int32_t columns() const {
        return static_cast<std::int32_t>(
            std::min(statedColumns_, std::int64_t(tokens_.size()) / kCommonTokens));
    }

    // Empty for what the text does not have. column: from 0
    std::string_view token(GridItem item) const { return tokens_[place(item)]; }
    std::string_view token(std::int64_t column, GridColumnItem item) const {
        return tokens_[place(column, item)];
    }
    std::int32_t number(GridItem item) const { return toNumber(token(item)); }
    std::int32_t number(std::int64_t column, GridColumnItem item) const {
        return toNumber(token(column, item));
    }
    bool has(std::int64_t column, GridColumnItem item) const {
        return place(column, item) < static_cast<std::int64_t>(tokens_.size());
    }
    // The n-th token behind the two counts, from 1, whatever it says.
    std::string_view tokenBehindCounts(std::int64_t n) const {
        return tokens_[kHeadTokens - 1 + n];
    }

    // These change what text() gives, not what the functions above read. A token that the text does
    // not have stays missing.
    void set(GridItem item, std::string token) { changed_[place(item)] = std::move(token); }
    void set(std::int64_t column, GridColumnItem item, std::string token) {
        changed_[place(column, item)] = std::move(token);
    }
    void set(GridItem item, std::int32_t number) { set(item, std::to_string(number)); }
    void set(std::int64_t column, GridColumnItem item, std::int32_t number) {
        std::string token = std::to_string(number);
        constexpr std::size_t kFontDigits = 4;  // another font leaves the text as long as it is
        if (item == GridColumnItem::kFontNo && token.size() < kFontDigits)
            token.insert(0, kFontDigits - token.size(), '0');
        set(column, item, std::move(token));
    }
    std::string text() const {
        std::string text;
        for (std::int64_t i = 0; i < static_cast<std::int64_t>(tokens_.size()); ++i) {
            if (i) text += '\t';
            const auto changed = changed_.find(i);
            text += changed == changed_.end() ? tokens_[i] : std::string_view(changed->second);
        }
        return text;
    }

  private:
    static constexpr std::int64_t kHeadTokens = 3;
    static constexpr std::int64_t kGridTokens = 9;
    static constexpr std::int64_t kCommonTokens = 5;  // of a column, also in old grids
    static constexpr std::int64_t kOwnTokens = 10;
    static constexpr std::int64_t kColumnTokens = kCommonTokens + kOwnTokens + 1;

    std::int64_t place(GridItem item) const {
        const auto n = static_cast<std::int64_t>(item);
        return n < kHeadTokens ? n : n + kCommonTokens * statedColumns_;
    }
    std::int64_t place(std::int64_t column, GridColumnItem item) const {
        const auto n = static_cast<std::int64_t>(item);
        if (n < kCommonTokens) return kHeadTokens + kCommonTokens * column + n;
        const std::int64_t own = kGridTokens + kCommonTokens * statedColumns_;
        if (item != GridColumnItem::kWrapReduction)
            return own + kOwnTokens * column + n - kCommonTokens;
        return own + kOwnTokens * statedColumns_ + column;
    }

    TokenList tokens_;
    std::int64_t statedColumns_ = 0;
    std::map<std::int64_t, std::string> changed_;
};

}  // namespace ox
